"""The rules of offers.tsv: what is sold for money, at which price, and what flies past."""
import re
from collections import Counter

from pieces import Flag, at_level, by_name, exchange_price, level_amounts
from rules import need
from tables import amounts, rows
from world import chests

PICTURES = 'OfferStarter', 'OfferEnergy', 'OfferBuilder', 'OfferEvent', 'OfferRush', 'event_teapot', 'event_clock', 'event_carrot', \
    'event_fluff', 'event_phoenix'
CONDITIONS = {'Didn`t buy': 'bought', 'Buy': 'bought', 'Level': 'level', 'OfferEnd': 'ended', 'OfferCooldown': 'waited'}  # at most one of each sort


def offer_kinds(content):
    """When an offer comes and goes depends on its kind."""
    code = (content.parent / 'src/monetization/offer_kinds.cpp').read_text(encoding='utf-8')
    return re.findall(r'^ +{"(\w+)", {', code, re.MULTILINE)


def asked_for(content):
    """Offers that the code knows by name, and where."""
    folder = content.parent / 'src/monetization'
    return {uid: file.name for file in folder.glob('offer_*.cpp') for uid in re.findall(r'"([A-Za-z]+\d[a-z]?)"', file.read_text(encoding='utf-8'))}


def dollars(text):  # "Cash 5, iap1"
    return int(re.findall(r'\d+', text)[0])


class Worth:
    """Of currencies and pieces, in crystals."""

    def __init__(self, chains, constants):
        coins, energy = constants['CrystalsToCoins'], constants['EnergyToCoins']
        self.pieces = by_name(chains)
        self.treasures = {chest['Uid']: chest for chest in chests(chains) if self.pieces[chest['Uid']].row['family'] == 'treasure chest'}
        self.currencies = {'Crystals': 1, 'Coins': 1 / coins, 'Energy': energy / coins, 'EventEnergy': energy / coins}

    def knows(self, name):
        return name in self.currencies or name in self.pieces

    def of(self, pair):
        name = pair['Currency']
        if name in self.currencies:
            return pair['Amount'] * self.currencies[name]
        if name in self.treasures:
            return pair['Amount'] * self.found_in(self.treasures[name])
        price = exchange_price(self.pieces[name]) if name in self.pieces else None
        return pair['Amount'] * price['Amount'] * self.currencies.get(price['Currency'], 0) if price else 0

    def found_in(self, treasure):
        """Nobody sells a keeper's treasure: it is worth what it holds, and lamplight what the workshop asks for it."""
        shares, held = sum(part['Weight'] for part in treasure['PieceWeights']), Counter()
        for part in treasure['PieceWeights']:
            piece = self.pieces[part['Uid']]
            currency, holds = level_amounts(piece.row['gives'])
            held[currency] += treasure['PieceAmount'] * part['Weight'] / shares * at_level(holds, piece.level)
        return sum(number ** .8495 if currency == 'Mana' else number * self.currencies[currency] for currency, number in held.items())


def check_offers(offers, kinds, by_code, chains, progress, events, islands):
    goods = {row['id']: row for row in rows(offers['products'])}
    for product in [f'iap{n}' for n in range(1, 32) if n != 7]:
        need(product in goods, product, 'is gone, but players have bought it')
    need(len({row['store_name'] for row in goods.values()}) == len(goods), 'two products share a name in the store')
    sold = check_listed(goods, progress, islands)

    worth = Worth(chains, {row['key']: float(row['value']) for row in rows(progress['constants'])})
    crystals = check_best(rows(progress['crystal_shop']))
    listed = rows(offers['offers'])
    uids = {row['uid'] for row in listed}
    need(len(uids) == len(listed), 'two offers have one uid:', *(uid for uid, times in Counter(row['uid'] for row in listed).items() if times > 1))
    for uid, file in by_code.items():
        need(uid in uids, f'src/monetization/{file}', 'asks for the offer', uid, 'but offers.tsv has none')
    contents = {}
    for row in listed:
        need(row['kind'] in kinds, row.where, 'is of no kind in src/monetization/offer_kinds.cpp, which has', *kinds)
        check_offer(row, goods, worth)
        check_conditions(row, uids, events, worth.pieces)
        check_tag(row, worth, crystals)
        need(contents.setdefault(row['product'], row['rewards']) == row['rewards'], row['uid'], 'shares its product with an offer that holds something else')
        sold[row['product']] = max(sold[row['product']], 1)
    crossed = {row['sale_price'] for row in rows(progress['builder_shop'])}
    for product in goods:
        need(sold[product] == 1 or product in crossed and not sold[product], product, 'is sold', sold[product], 'times')
    check_gifts(rows(offers['flying_gifts']), worth)


def check_listed(goods, progress, islands):
    """What shops and islands sell for money. Answers how often each product is sold."""
    sold = Counter()
    prices = [row['price'] for row in rows(progress['crystal_shop']) + rows(progress['builder_shop'])]
    prices += [f"{row['price']}, {row['product']}" for row in islands if row['product'] != '-']
    for price in prices:
        if product := re.search(r'^Cash .*(iap\d+)', price):
            sold[product[1]] += 1
            need(product[1] in goods and float(goods[product[1]]['price']) == dollars(price) - .01, 'price of', price)
    return sold


def check_best(packs):
    """The pack with this tag gives the most crystals for its price. Answers the prices of all, with their crystals."""
    crystals = {row['pack']: (dollars(row['price']), amounts(row['products'])[0]['Amount']) for row in packs}
    best = max(crystals, key=lambda pack: crystals[pack][1] / crystals[pack][0])
    for row in packs:
        need(row['tag'] != 'Best' or row['pack'] == best, row.where, row['pack'], 'is called the best pack of crystals, but that is', best)
    return crystals.values()


def check_offer(row, goods, worth):
    uid, rewards = f"{row.where}: {row['uid']}", amounts(row['rewards'])
    need(1 <= len(rewards) <= 3, uid, 'holds one to three things')
    for pair in rewards:
        need(worth.knows(pair['Currency']) and pair['Amount'] > 0, uid, 'holds an unknown thing', pair['Currency'])
    need((row['field'] in ('main', 'any')) != (row['kind'] == 'island'), uid, 'is sold in the wrong place:', row['field'])
    need(row['field'] == 'main' or all(pair['Currency'] in worth.currencies for pair in rewards), uid, 'holds pieces that would stay behind on the island')
    if row['product'] not in goods:
        need(False, uid, 'sells', row['product'], 'but there is no such product in [products]')
    else:
        price = goods[row['product']]['price']
        need(float(price) == dollars(row['price']) - .01, uid, 'says', row['price'], 'but', row['product'], 'costs', price)
    need(row['speaker'] in worth.pieces and worth.pieces[row['speaker']].has(Flag.Character), uid, 'is told by nobody')
    need(worth.knows(row['icon']) or row['icon'] in PICTURES, uid, 'has no picture', row['icon'])


def check_conditions(row, uids, events, pieces):
    uid, kind = f"{row.where}: {row['uid']}", row['kind']
    conditions = re.findall(r'([A-Z][\w` ]*?):(\S+)', row['conditions'])
    names = [name for name, _ in conditions]
    if kind == 'pack':
        sorts = {CONDITIONS.get(name) for name in names}
        need(None not in sorts and len(sorts) == len(names), uid, 'has an unknown condition, or two of one sort')
        for name, target in conditions:
            need(target.isdigit() if name == 'Level' else target in uids, uid, name, target)
    elif kind in ('boost', 'rush'):
        need(names == ['EventType'] and conditions[0][1] in events, uid, 'names no event')
    elif kind == 'portrait':
        need(names == ['Piece'] and conditions[0][1] in pieces and pieces[conditions[0][1]].has(Flag.Artifact), uid, 'waits for one part of a portrait')
    else:
        need(not names, uid, 'takes no conditions')
    need((int(row['runs_h']) == 0) == (kind in ('energy', 'more_energy', 'portrait')), uid, 'runs', row['runs_h'], 'hours')


def check_tag(row, worth, crystals):
    """It says how many times as much it holds as the same money buys in crystals."""
    cash, total = dollars(row['price']), sum(map(worth.of, amounts(row['rewards'])))
    times = total / cash / max(number / price for price, number in crystals if price <= cash)
    need(float(row['tag']) <= times, row.where, row['uid'], 'claims to hold', row['tag'], 'times its price; it is', round(times, 2))


def check_gifts(gifts, worth):
    groups = {}
    for row in gifts:
        groups.setdefault(row['group'], []).extend(amounts(row['reward']))
    for group, rewards in groups.items():
        need(any(pair['Currency'] != 'NPC_B1' for pair in rewards), 'flying gifts', group, 'have only portraits')
        for pair in rewards:
            name, piece = pair['Currency'], worth.pieces.get(pair['Currency'])
            need(worth.knows(name) and pair['Amount'] > 0 and not (piece and (piece.has(Flag.Bag) or piece.has(Flag.Ignore))), 'flying gift', name)
            need(name in worth.currencies or pair['Amount'] <= 5, 'flying gift', name, 'needs too much room')
