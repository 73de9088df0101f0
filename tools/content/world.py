"""Makes the tables of trees, fallow beds, parcels, mines and chests from chains.tsv."""
import re

from pieces import Flag, exchange_price


def numbers(text):  # For example "EventEnergy 1 1 2". "-" counts as 0.
    return [int(n) if n.isdigit() else 0 for n in text.split() if not n.isalpha()]


def at_level(values, level):
    return values[min(level, len(values)) - 1]


def weighted(parts):  # The weights don't change when the chain's wonder is built.
    return [{'Uid': uid, 'Weight': int(weight), 'WeightAlternative': int(weight)} for uid, weight in parts]


def experience(row):
    amount = re.match(r'Experience (\d+)', row['gives'])
    return [{'Currency': 'Experience', 'Amount': int(amount[1])}] if amount else []


def range_of(text, name):
    found = re.search(rf'{name} (\d+)-(\d+)', text)
    return {'Min': int(found[1]), 'Max': int(found[2])} if found else {'Min': 0, 'Max': 0}


def tree_drops(row, level, chain):
    """Returns what one step of felling drops: pieces of three levels, with chances of 60, 30 and 10 percent."""
    lowest = numbers(re.search(r'by step ([\d ]+)', row['yields'])[1])[level - 1]
    return weighted((name, share) for name, share in zip(chain[lowest - 1:], (60, 30, 10)))


def obstacles(chains):
    mains = {row['abbr']: [p.name for p in pieces if not p.site and not p.has(Flag.Multicellular)] for row, pieces in chains if row['family'] in ('main', 'island event')}
    table = []
    for row, pieces in chains:
        if row['family'] not in ('obstacle', 'island obstacle', 'fallow field', 'holder'):
            continue
        yields = row['yields']
        costs, times = numbers(row['energy']), numbers(row['build_s'])
        listed = re.findall(r'(\w+):(\d+)', yields)
        for piece in pieces:
            level = piece.level
            if row['family'] == 'holder' and level % 2:
                continue  # Only a part: three parts make a parcel.
            entry = {'Uid': piece.name, 'Delay': at_level(times, level),
                     'Price': {'Currency': 'EventEnergy' if row['family'] == 'island obstacle' else 'Energy', 'Amount': at_level(costs, level)},
                     'StepRewards': experience(row), 'ProductionAmount': range_of(yields, 'seeds'), 'CharactersAmount': {'Min': 0, 'Max': 0}}
            if row['family'] == 'holder':
                entry['ChestId'] = re.search(rf'level {level}: (\w+)', yields)[1]
            elif 'lowest level by step' in yields:
                entry |= {'PieceAmount': int(yields.split()[0]), 'PieceWeights': tree_drops(row, level, mains[row['branch']]),
                          'HoldersAmount': range_of(yields, 'holders'), 'ChestId': f"CH{1 if level <= 5 else 2 if level <= 8 else 3}_{row['branch']}"}
                if level >= 3:
                    entry['CharactersAmount'] = range_of(yields, 'portraits')
            elif row['family'] == 'island obstacle':
                chain, chest = re.search(r'of (\w+) from level 1, last step (\w+)', yields).groups()
                entry |= {'PieceAmount': int(yields.split()[0]), 'PieceWeights': weighted(zip(mains[chain], (60, 30, 10))), 'ChestId': chest}
            elif listed:
                entry |= {'PieceAmount': int(re.search(r'(\d+) pieces', yields)[1]), 'PieceWeights': weighted(listed)}
            table.append(entry)
    return table


SHARES = 50, 35, 15


def levels_from(chain, lowest):
    return weighted(zip(chain[lowest - 1:], SHARES))


def chests(chains):
    """Returns the contents of chests. Most have pieces of three levels of their chain, higher ones in larger chests.
    Bags have seeds."""
    mains = {row['abbr']: [p.name for p in pieces if not p.site and not p.has(Flag.Multicellular)] for row, pieces in chains if row['family'] in ('main', 'island event', 'seasonal')}
    season = {'E1': 'E1_A', 'E2': 'E2_A', 'E3': 'E3_A'}
    nothing = {'Min': 0, 'Max': 0}
    table = []
    for row, pieces in chains:
        if row['family'] not in ('chest', 'single chest', 'event chest', 'treasure chest', 'bag'):
            continue
        parts = row['yields'].split('; ')
        named = set()
        for piece in pieces:
            own = parts[min(piece.level, len(parts)) - 1]
            entry = {'Uid': piece.name, 'PieceAmount': 6, 'ProductionAmount': nothing, 'ResourcesAmount': nothing, 'CharactersAmount': nothing}
            chain = mains.get(season.get(row['branch'], row['branch']))
            if row['family'] == 'chest':
                entry |= {'PieceWeights': weighted(re.findall(r'(\w+):(\d+)', own)), 'ResourcesAmount': {'Min': 0, 'Max': 1}, 'CharactersAmount': {'Min': 0, 'Max': 1}}
            elif row['family'] == 'treasure chest':
                found = re.findall(r'((?:Mana|Soft|Hard)\d)(?::(\d+))?', own)
                entry['PieceWeights'] = weighted((uid, share or usual) for (uid, share), usual in zip(found, (40, 45, 15)))
            elif row['family'] == 'bag':
                seeds = int(re.search(r': (\d+)', own)[1])
                entry |= {'PieceAmount': 0, 'PieceWeights': [], 'ProductionAmount': {'Min': seeds, 'Max': seeds}}
            elif row['family'] == 'event chest':
                entry['PieceWeights'] = levels_from(chain, piece.level)
            elif piece.name == 'CH_NPC':
                entry |= {'PieceAmount': 0, 'PieceWeights': [], 'CharactersAmount': {'Min': 6, 'Max': 6}}
            elif piece.name == 'CH_Free':
                entry |= {'PieceAmount': 4, 'PieceWeights': weighted([('Soft1', 60), ('Boost_CR1', 40)]), 'ProductionAmount': {'Min': 2, 'Max': 2}, 'HasFind': 'never had' in own}
            else:
                entry['PieceWeights'] = levels_from(chain, 3 if 'Rich' in piece.name else 1)
            here = {weight['Uid'] for weight in entry['PieceWeights']}
            entry['PieceWeights'] += weighted((uid, 0) for uid in sorted(named - here))  # Removes the pieces of smaller chests.
            named |= here
            table.append(entry)
    return table


def check_chests(chests, pieces, coins_a_crystal):
    """Stops the build if a chest costs more than ten times the value of its pieces."""
    for chest in chests:
        piece = pieces[chest['Uid']]
        if piece.row['family'] != 'chest':
            continue
        coins = {part['Uid']: exchange_price(pieces[part['Uid']])['Amount'] for part in chest['PieceWeights']}
        shares = sum(part['Weight'] for part in chest['PieceWeights'])
        holds = chest['PieceAmount'] * sum(part['Weight'] * coins[part['Uid']] for part in chest['PieceWeights']) / shares
        costs = exchange_price(piece)['Amount'] * coins_a_crystal
        if costs > 10 * holds:
            raise SystemExit(f'{piece.row.where}: {piece.name} costs crystals worth {costs:.0f} coins, but its pieces are worth only {holds:.0f}')


def mines(chains):
    """Returns the levels of all mines: steps, drops, and the number of rounds before the next level."""
    wonders = {row['names'].split(' | ')[-1]: pieces[-1].name for row, pieces in chains if row['family'] == 'main'}
    mains = {row['abbr']: [p.name for p in pieces if not p.site and not p.has(Flag.Multicellular)] for row, pieces in chains if row['family'] == 'main'}
    table = []
    for row, pieces in chains:
        if row['family'] != 'mine':
            continue
        steps, amount, lowest, ways = re.match(r'(\d+) steps, (\d+) pieces a step from level ([\d ]+), a chest and two caskets at the end; (.*)', row['yields']).groups()
        energy, experience_ = numbers(row['energy'])[0], experience(row)
        waits = re.search(r'chained until the (.+) stands', row['use'])
        named = set()
        working = [p for p in pieces if re.fullmatch(r'MN_\w\d', p.name)]
        for i, (piece, level, way) in enumerate(zip(working, numbers(lowest), ways.split(', '))):
            times = re.search(r'(\d+) times', way)
            falls = weighted(zip(mains[row['branch']][level - 1:], (60, 30, 10)))
            here = {weight['Uid'] for weight in falls}
            entry = {'Uid': piece.name, 'Delay': 0, 'Loop': int(times[1]) if times else -1, 'Size': int(steps), 'Price': {'Currency': 'Energy', 'Amount': energy},
                     'StepPiecesRange': {'Min': int(amount), 'Max': int(amount)}, 'StepCurrencyRewards': experience_,
                     'StepPiecesRewards': falls + weighted((uid, 0) for uid in sorted(named - here)), 'LastPiecesRewards': weighted([(f"CH1_{row['branch']}", 1), ('CH_NPC', 2)])}
            named |= here
            if waits and i == 0:
                entry['LockedByMonument'] = wonders[waits[1]]
            table.append(entry)
    return table
