"""Makes the tables of recipes, the market, the shops and the lottery from progress.tsv."""
from enums import values_of
from pieces import Flag, at_level, exchange_price, level_amounts
from tables import amount, amounts, rows

TABS, RANDOM, BUNDLES, ISLANDS = (values_of('trade/market.h', f'Market{name}') for name in ('TabType', 'RandomType', 'ItemBundle', 'GameType'))
TAGS = values_of('economy/shop_catalogue.h', 'ShopTag')
EVERYWHERE, HOME = ISLANDS['Base'], ISLANDS['Main']
CURRENCIES = {'Coins', 'Crystals', 'Energy', 'EventEnergy', 'Mana', 'MistMana', 'Experience', 'Cash', 'AD'}


def orders(section):
    return [{'Uid': row['uid'], 'Delay': int(row['cook_s']), 'Prices': amounts(row['ingredients']), 'Rewards': amounts(row['unwraps'])} for row in rows(section)]


def description(row):
    """Returns the key of the text that describes what a market slot sells."""
    return 'market.description.' + (row['reward'] if row['random_type'] in ('Base', 'Worker') else row['random_type'])


def market(section):
    table = []
    for row in rows(section):
        coins = row['reward'] in CURRENCIES
        item = {'Uid': int(row['slot']), 'UnlockLevel': int(row['level']), 'Amount': int(row['amount']), 'Capacity': int(row['stock']),
                'TabType': TABS[row['tab']], 'RandomType': RANDOM[row['random_type']], 'Bundle': BUNDLES[row['bundle']],
                'GameType': EVERYWHERE if coins else HOME, 'Weight': {'Uid': row['reward'].strip('-'), 'Weight': int(row['weight'])},
                'IsPermanent': coins, 'Description': description(row)}
        if row['price'] not in ('-', 'from piece'):
            item['Price'] = amount(row['price'])
        if coins:
            icon = 'CoinsShopIcon1' if int(row['amount']) < 500 else 'CoinsShopIcon2'
            item |= {'Name': 'market.name.' + icon, 'Icon': icon}
        table.append(item)
    return table


def crystal_shop(section):
    table = []
    for n, row in enumerate(rows(section), 1):
        price, key = row['price'].split(', ')
        table.append({'Uid': 'Crystals', 'Name': 'shop.name.crystals.' + row['pack'], 'Icon': f'HardShopIcon{n}', 'Products': amounts(row['products']),
                      'Extras': amounts(row['extras']), 'Price': amount(price), 'PurchaseKey': key, 'Tag': TAGS['None' if row['tag'] == '-' else row['tag']], 'IsPermanent': True})
    return table


def energy_shop(section):
    """Don't change the order of the rows: free card, single energy, full pack, video ad. The game finds them by their
    position."""
    table = []
    for n, row in enumerate(rows(section)):
        free = row['row'] == 'free'
        item = {'Uid': 'Energy', 'Name': 'shop.name.energy.' + row['row'], 'Icon': f'EnergyShopIcon{n}', 'Products': amounts(row['products'].split(' (')[0]), 'Extras': amounts(row['extras']),
                'Price': {'Currency': 'Coins', 'Amount': 0} if free else amount(row['price']), 'IsPermanent': not free}
        if free:
            item['Delays'] = [int(seconds) for seconds in row['opens_s_after_midnight'].split()]
        table.append(item)
    full = [item | {'Uid': 'EventEnergy', 'Icon': 'Event' + item['Icon'], 'Products': [pair | {'Currency': 'EventEnergy'} for pair in item['Products']]} for item in table[1:3]]
    return table + full


def builder_shop(section):
    table = []
    for row in rows(section):
        price, _, key = row['price'].partition(', ')
        item = {'Uid': 'Worker', 'Icon': 'icon_Worker', 'Products': [{'Currency': 'WorkerExtra', 'Amount': 1}], 'Price': amount(price), 'IsPermanent': True}
        if key:
            item |= {'PurchaseKey': key, 'SaleKey': row['sale_price']}
        table.append(item)
    return table


def lottery(section):
    return [{'IsMain': row['pool'].startswith('main'), 'IsNeedMore': 'needs more' in row['pool'], 'IsFirst': 'first' in row['pool'], 'Counter': int(row['a_day']),
             'Reward': amount(row['reward']), 'Weights': [int(weight) for weight in row['weights_by_energy_band'].split()]} for row in rows(section)]


def coins(piece):
    """Returns the coins that the piece gives. 0 if it gives something else."""
    currency, brings = level_amounts(piece.row['gives'])
    return at_level(brings, piece.level) if currency == 'Coins' else 0


def check_dishes(progress, pieces):
    """Each dish needs a recipe, and its fruit must be available at its level. A dish must not pay more coins than its
    fruit costs in the market."""
    levels = {row['level']: row for row in rows(progress['levels'])}
    grown = {pair['Currency'][:-1] + '5': int(level) for level, row in levels.items() for pair in amounts(row['new_seeds']) if pair['Amount']}
    cooked = set()
    for row in rows(progress['recipes']):
        cooked.add(row['uid'])
        late = [pair['Currency'] for pair in amounts(row['ingredients']) if grown.get(pair['Currency'], 0) > int(row['level'])]
        if other := [pair['Currency'] for pair in amounts(row['ingredients']) if pair['Currency'] not in pieces or not pieces[pair['Currency']].has(Flag.Ingredient)]:
            raise SystemExit(f'{row.where}: {row["uid"]} can never be cooked, because these are no ingredients: {" ".join(other)}')
        if row['level'] not in levels:
            raise SystemExit(f'{row.where}: there is no level {row["level"]}')
        if late:
            raise SystemExit(f'{row.where}: {row["uid"]} comes at level {row["level"]}, but these ingredients come later: {" ".join(late)}')
        costs = sum(exchange_price(pieces[pair['Currency']])['Amount'] * pair['Amount'] for pair in amounts(row['ingredients']))
        pays = sum(coins(pieces[pair['Currency']]) * pair['Amount'] for pair in amounts(row['unwraps']) if pair['Currency'] in pieces)
        if pays > costs:
            raise SystemExit(f'{row.where}: {row["uid"]} gives {pays} coins, but its ingredients cost only {costs} in the market')
    for name, piece in pieces.items():
        if piece.row['family'] == 'order' and name not in cooked:
            raise SystemExit(f'{piece.row.where}: {name} has no recipe in progress.tsv')


def trade_tables(progress, pieces):
    tables = {'orders': orders(progress['recipes']), 'market': market(progress['market']),
              'shop': crystal_shop(progress['crystal_shop']) + energy_shop(progress['energy_shop']) + builder_shop(progress['builder_shop']),
              'lottery': lottery(progress['lottery'])}
    used = [(row, [row['uid'], *(pair['Currency'] for column in ('ingredients', 'unwraps') for pair in amounts(row[column]))]) for row in rows(progress['recipes'])]
    used += [(row, [row['reward']]) for row in rows(progress['market'])]
    for row, names in used:
        if unknown := set(names) - set(pieces) - CURRENCIES - {'-'}:
            raise SystemExit(f'{row.where}: unknown pieces or currencies: {" ".join(sorted(unknown))}')
    check_dishes(progress, pieces)
    return tables
