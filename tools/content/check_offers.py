"""Checks the rules for offers.tsv: products, prices, offers and flying gifts."""
import re
from collections import Counter

from pieces import Flag, at_level, by_name, exchange_price, level_amounts
from rules import need
from tables import amounts, rows
from world import chests

PICTURES = 'OfferStarter', 'OfferEnergy', 'OfferBuilder', 'OfferEvent', 'OfferRush', 'event_teapot', 'event_clock', 'event_carrot', \
    'event_fluff', 'event_phoenix'
# The sort of each condition. An offer has at most one of each sort.
CONDITIONS = {'Didn`t buy': 'bought', 'Buy': 'bought', 'Level': 'level', 'OfferEnd': 'ended', 'OfferCooldown': 'waited'}


def offer_kinds(content):
    """Returns the kinds of offers that the game knows."""
    code = (content.parent / 'src/monetization/offer_kinds.cpp').read_text(encoding='utf-8')
    return re.findall(r'^ +{"(\w+)", {', code, re.MULTILINE)


def asked_for(content):
    """Returns the offers that the code uses by name, with the name of the file."""
    folder = content.parent / 'src/monetization'
    return {uid: file.name for file in folder.glob('offer_*.cpp') for uid in re.findall(r'"([A-Za-z]+\d[a-z]?)"', file.read_text(encoding='utf-8'))}


def dollars(text):  # For example "Cash 5, iap1".
    return int(re.findall(r'\d+', text)[0])


class Worth:
    """The value of currencies and pieces, in crystals."""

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
        """Returns the value of a keeper's chest, which isn't for sale: the average value of its contents. Lamplight is
        converted to crystals as in src/pieces/reward_value.cpp."""
        shares, held = sum(part['Weight'] for part in treasure['PieceWeights']), Counter()
        for part in treasure['PieceWeights']:
            piece = self.pieces[part['Uid']]
            currency, holds = level_amounts(piece.row['gives'])
            held[currency] += treasure['PieceAmount'] * part['Weight'] / shares * at_level(holds, piece.level)
        return sum(number ** .8495 if currency == 'Mana' else number * self.currencies[currency] for currency, number in held.items())


def check_offers(offers, kinds, by_code, chains, progress, events, islands):
    goods = {row['id']: row for row in rows(offers['products'])}
    for product in [f'iap{n}' for n in range(1, 32) if n != 7]:
        need(product in goods, f'offers.tsv: the product {product} is missing, but players may have bought it')
    need(len({row['store_name'] for row in goods.values()}) == len(goods), 'offers.tsv: two products have the same store_name')
    sold = check_listed(goods, progress, islands)

    worth = Worth(chains, {row['key']: float(row['value']) for row in rows(progress['constants'])})
    crystals = check_best(rows(progress['crystal_shop']))
    listed = rows(offers['offers'])
    uids = {row['uid'] for row in listed}
    need(len(uids) == len(listed), 'offers.tsv: two offers have the same uid:',
         *(uid for uid, times in Counter(row['uid'] for row in listed).items() if times > 1))
    for uid, file in by_code.items():
        need(uid in uids, f'src/monetization/{file} uses the offer {uid}, which is missing in offers.tsv')
    contents = {}
    for row in listed:
        need(row['kind'] in kinds, f'{row.where}: {row["uid"]} has an unknown kind. src/monetization/offer_kinds.cpp has:', *kinds)
        check_offer(row, goods, worth)
        check_conditions(row, uids, events, worth.pieces)
        check_tag(row, worth, crystals)
        need(contents.setdefault(row['product'], row['rewards']) == row['rewards'],
             f'{row.where}: {row["uid"]} must have the same rewards as the other offers of its product,', row['product'])
        sold[row['product']] = max(sold[row['product']], 1)
    crossed = {row['sale_price'] for row in rows(progress['builder_shop'])}
    for product in goods:
        need(sold[product] == 1 or product in crossed and not sold[product],
             f'offers.tsv: the product {product} must be sold in exactly one place, not in {sold[product]}')
    check_gifts(rows(offers['flying_gifts']), worth)


def check_listed(goods, progress, islands):
    """Checks the prices in shops and of islands for sale. Returns how often each product is sold."""
    sold = Counter()
    prices = [row['price'] for row in rows(progress['crystal_shop']) + rows(progress['builder_shop'])]
    prices += [f"{row['price']}, {row['product']}" for row in islands if row['product'] != '-']
    for price in prices:
        if product := re.search(r'^Cash .*(iap\d+)', price):
            sold[product[1]] += 1
            need(product[1] in goods and float(goods[product[1]]['price']) == dollars(price) - .01,
                 f'progress.tsv or island.txt has the price "{price}", so {product[1]} must cost {dollars(price) - .01:.2f} in offers.tsv')
    return sold


def check_best(packs):
    """The pack with the tag "Best" must give the most crystals for its price. Returns the price and the number of
    crystals of each pack."""
    crystals = {row['pack']: (dollars(row['price']), amounts(row['products'])[0]['Amount']) for row in packs}
    best = max(crystals, key=lambda pack: crystals[pack][1] / crystals[pack][0])
    for row in packs:
        need(row['tag'] != 'Best' or row['pack'] == best, f'{row.where}: {row["pack"]} has the tag Best, but {best} gives more crystals for the money')
    return crystals.values()


def check_offer(row, goods, worth):
    uid, rewards = f"{row.where}: {row['uid']}", amounts(row['rewards'])
    need(1 <= len(rewards) <= 3, uid, 'must have one to three rewards')
    for pair in rewards:
        need(worth.knows(pair['Currency']) and pair['Amount'] > 0, uid, 'has an unknown reward, or none of it:', pair['Currency'])
    need((row['field'] in ('main', 'any')) != (row['kind'] == 'island'), uid,
         'has the field', row['field'] + ', but must have', 'the island of an event' if row['kind'] == 'island' else 'main or any')
    need(row['field'] == 'main' or all(pair['Currency'] in worth.currencies for pair in rewards), uid,
         'must have no pieces as rewards: they would stay behind on the island of the event')
    if row['product'] not in goods:
        need(False, uid, 'has an unknown product:', row['product'])
    else:
        price = goods[row['product']]['price']
        need(float(price) == dollars(row['price']) - .01, uid, f'has the price {row["price"]}, but its product {row["product"]} costs {price}')
    need(row['speaker'] in worth.pieces and worth.pieces[row['speaker']].has(Flag.Character), uid, 'has an unknown islander as its speaker:', row['speaker'])
    need(worth.knows(row['icon']) or row['icon'] in PICTURES, uid, 'has an unknown icon:', row['icon'])


def check_conditions(row, uids, events, pieces):
    uid, kind = f"{row.where}: {row['uid']}", row['kind']
    conditions = re.findall(r'([A-Z][\w` ]*?):(\S+)', row['conditions'])
    names = [name for name, _ in conditions]
    if kind == 'pack':
        sorts = {CONDITIONS.get(name) for name in names}
        need(None not in sorts and len(sorts) == len(names), uid, 'has an unknown condition, or two of the same sort:', row['conditions'])
        for name, target in conditions:
            need(target.isdigit() if name == 'Level' else target in uids, uid, f'has the condition {name}:{target}, but {target} is no',
                 'number' if name == 'Level' else 'offer')
    elif kind in ('boost', 'rush'):
        need(names == ['EventType'] and conditions[0][1] in events, uid, 'must have a single condition, with a known event: EventType:NAME')
    elif kind == 'portrait':
        need(names == ['Piece'] and conditions[0][1] in pieces and pieces[conditions[0][1]].has(Flag.Artifact), uid,
             'must have a single condition, with a part of a portrait: Piece:NAME')
    else:
        need(not names, uid, 'must have no conditions, because its kind is', kind)
    endless = kind in ('energy', 'more_energy', 'portrait')
    need((int(row['runs_h']) == 0) == endless, uid, 'must have 0' if endless else 'must have more than 0', 'in the column runs_h, because its kind is', kind)


def check_tag(row, worth, crystals):
    """The tag of an offer says how many times as much it is worth as the crystals that the same money buys."""
    cash, total = dollars(row['price']), sum(map(worth.of, amounts(row['rewards'])))
    times = total / cash / max(number / price for price, number in crystals if price <= cash)
    need(float(row['tag']) <= times,
         f'{row.where}: {row["uid"]} has the tag {row["tag"]}, but is worth only {times:.2f} times as much as crystals for the same money')


def check_gifts(gifts, worth):
    groups = {}
    for row in gifts:
        groups.setdefault(row['group'], []).extend(amounts(row['reward']))
    for group, rewards in groups.items():
        need(any(pair['Currency'] != 'NPC_B1' for pair in rewards), f'offers.tsv: group {group} of [flying_gifts] must have more than parts of portraits')
        for pair in rewards:
            name, piece = pair['Currency'], worth.pieces.get(pair['Currency'])
            need(worth.knows(name) and pair['Amount'] > 0 and not (piece and (piece.has(Flag.Bag) or piece.has(Flag.Ignore))),
                 f'offers.tsv: [flying_gifts] cannot give {name}:{pair["Amount"]}')
            need(name in worth.currencies or pair['Amount'] <= 5, 'offers.tsv: [flying_gifts] must not give more than five pieces at once:', name)
