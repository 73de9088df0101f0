"""Makes the game's tables of pieces: types, merges, prices, rewards and names."""
import re
import sys

from enums import values_of
from pieces import Flag, at_level, build_seconds, clone_price, exchange_price, level_amounts

BRANCHES = values_of('board/piece_type.h', 'PieceTypeBranch')


def weights(text):  # For example "SK1_PR:30 SK2_PR:10".
    return [{'Uid': name, 'Weight': int(weight)} for name, weight in re.findall(r'(\S+):(\d+)', text)]


def piece_types(chains):
    table = []
    for row, pieces in chains:
        branch = sum(BRANCHES[name] for name in row['branch'].split('+') if name != '-')
        analytics = {'main': 1, 'island event': 2}.get(row['family'], 0)
        table += [f'{p.id};{p.name};{branch};{int(p.flags)};{analytics}' for p in pieces]
    return table


def match_definition(chains):
    table = {}
    for row, pieces in chains:
        if row['family'] == 'special':
            continue
        for i, piece in enumerate(pieces):
            following = pieces[i + 1].id if i + 1 < len(pieces) else -1
            amount = 1 if piece.site else 3
            if row['family'] == 'main' and following != -1 and pieces[i + 1].has(Flag.Multicellular) and not piece.site:
                amount = -1  # The top piece doesn't merge. The player drags it to the plinth of its wonder.
            if piece.has(Flag.Obstacle) or piece.name.endswith('9Fade') or (row['family'] == 'production' and piece.level > 3):
                amount = -1
            if row['family'] in ('mine', 'holder') and amount == -1:
                amount = 1  # Becomes the next piece by itself when all work is done.
            if row['family'] == 'extra' and piece.name.endswith('9') and not piece.site:
                following = -1  # The finished toy. The next type is a spare copy, which fades.
            previous = pieces[i - 1].id if i > 0 else -1
            entry = {'N': following, 'P': previous, 'A': amount}
            if piece.site:
                entry['I'] = True
            table[piece.id] = entry
    return table


def first_find(gifts, piece):
    """Returns the reward in the Book of Things for finding this piece for the first time."""
    family = {'character': 'portrait' if piece.name[-1].isdigit() else 'character',
              'main': 'monument' if piece.has(Flag.Multicellular) else 'main'}.get(piece.row['family'], piece.row['family'])
    currency, amounts = level_amounts(gifts.get(family, '-'))
    if 1 < len(amounts) < piece.level and not piece.name.endswith('Fade'):
        sys.exit(f'{piece.row.where}: {piece.name} has no reward in the Book of Things. Add one to "{family}" in [book_gifts] of progress.tsv')
    return currency, at_level(amounts, 1 if len(amounts) == 1 else piece.level)


def product_of(piece):
    """Returns what the player gets for the piece once it has no more use: toys of a complete set, and retired crops."""
    row = piece.row
    if row['family'] == 'extra':
        return row['yields'].removeprefix('leftovers turn into ')
    return at_level(row['yields'].split('retired ')[1].split(), piece.place) if row['family'] == 'production' else None


def definition(piece, book_gifts, gingerbread, coins_a_crystal):
    """Returns the prices, building time and rewards of a piece."""
    entry = {'Uid': piece.name}
    if delay := build_seconds(piece):
        entry['Delay'] = delay
    if price := exchange_price(piece):
        entry['ExchangePrice'] = price
    if price := None if piece.site else clone_price(piece, gingerbread, coins_a_crystal):
        entry['ClonePrice'] = price
    gift, gifts = level_amounts(piece.row['gives'])
    if amount := at_level(gifts, piece.place):
        reward = {'Currency': gift, 'Amount': amount}
        entry |= {'SpawnResources': reward} if piece.has(Flag.Resource) else {'CreateRewards': [reward]}
    currency, amount = first_find(book_gifts, piece)
    if amount:
        entry['UnlockBonus'] = [{'Currency': currency, 'Amount': amount}]
    if product := product_of(piece):
        entry['SpawnResources'] = {'Currency': product, 'Amount': 1}
    return entry


def top_level(pieces):  # The highest level that merges.
    return max((piece.level for piece in pieces if not piece.has(Flag.Multicellular)), default=0)


def wonder_gifts(row, pieces):
    """Returns what a wonder produces at each of its levels, and the points that each level needs."""
    energy, rests = row['energy'].removeprefix('monument ').split('; rest ')
    return [{'Uid': pieces[-1].name + (f'_{i}' if i else ''), 'Delay': int(rest), 'PieceAmount': 4,
             'Price': {'Currency': 'Energy', 'Amount': int(cost)}, 'PieceWeights': weights(row['yields']),
             'UpgradePrice': (i + 1) * 3 ** (top_level(pieces) - 1) if i else 0}  # The points of 2, 3 and 4 top pieces.
            for i, (cost, rest) in enumerate(zip(energy.split(), rests.split()))]


def bed(row, pieces):
    low, high, fewest_toys, most_toys = map(int, re.search(r'harvest (\d+)-(\d+).* toys (\d+)-(\d+)', row['yields']).groups())
    return {'Uid': pieces[3].name, 'Delay': build_seconds(pieces[3]), 'Limit': int(re.search(r'limit (\d+)', row['yields'])[1]),
            'Obstacle': 'OB_' + row['abbr'],
            'StepReward': {'Currency': 'Experience', 'Amount': int(re.search(r'; (\d+) a harvest', row['gives'])[1])},
            'ReproductionId': pieces[4].name, 'ReproductionRange': {'Min': low, 'Max': high},
            'ExtraRange': {'Min': fewest_toys, 'Max': most_toys}}


def piece_definitions(chains, book_gifts, coins_a_crystal):
    mains = [(row, pieces) for row, pieces in chains if row['family'] == 'main']
    gingerbread = mains[0][1][0].chain
    return {'pieces': [definition(piece, book_gifts, gingerbread, coins_a_crystal) for row, pieces in chains
                       if row['family'] not in ('special', 'pattern') for piece in pieces if not piece.site or row['family'] == 'mine'],
            'piecesMaking': [gifts for row, pieces in mains for gifts in wonder_gifts(row, pieces)],
            'piecesReproduction': [bed(row, pieces) for row, pieces in chains if row['family'] == 'production'],
            'piecesToUpgradeMonument': [{'Uid': piece.name, 'UpgradePoints': 3 ** (piece.level - 1)}  # In pieces of level 1.
                                        for _, pieces in mains for piece in pieces if not piece.site and piece.level <= top_level(pieces)]}


def piece_names(chains):
    """Returns the English names of pieces. Building sites have none, except the rubble of mines."""
    texts = []
    for row, pieces in chains:
        names = row['names'].split(' | ')
        listed = sorted(pieces, key=lambda p: p.id)
        if len(names) < len(listed):
            listed = [p for p in listed if not p.site]
        if len(names) != len(listed):
            sys.exit(f'{row.where}: {len(names)} names for {len(listed)} pieces')
        texts += [{f'piece.name.{piece.name}': name} for piece, name in zip(listed, names)]
    return texts


def chain_names(chains, written):
    """Returns the English names of chains in the Book of Things, except those that English.json has already."""
    names = {}
    for row, _ in chains:
        if row['family'] in ('chest', 'event chest'):
            names[row['abbr']] = row['names'].split(' | ')[0].removeprefix('Wooden ') + 's'
        elif row['family'] in ('production', 'holder', 'treasure chest', 'bag', 'booster', 'extra', 'event surprise', 'island event', 'seasonal'):
            names[row['abbr']] = row['shows'][0].upper() + row['shows'][1:]
    keys = {key for text in written for key in text}
    return [{key: name} for chain, name in names.items() if (key := f'window.codex.branch.{chain}') not in keys]


def known_pieces(names, chains):
    """Returns the pieces that a new player's Book of Things has already, by the first piece of their chain."""
    table = {}
    for _, pieces in chains:
        if known := [f'{p.id}:0;' for p in pieces if p.name in names]:
            table[pieces[0].id] = ''.join(known)
    return table
