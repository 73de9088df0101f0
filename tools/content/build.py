#!/usr/bin/env python3
"""Turns the design tables of content/ into the configurations that the game reads: build.py CONTENT RESOURCES"""
import json
import math
import re
import sys
from pathlib import Path

from levels import levels
from quests import quest_tables, rows
from trade import trade_tables
from world import chests, mines, obstacles

SIZE = 40
FAKE, MULTICELLULAR, RESOURCE, OBSTACLE, MINE, GARDEN, HOLDER = 512, 2, 32, 4, 16, 1 << 14, 1 << 25
CHARACTER, CHEST = 1 << 8, 8
NORMAL, SEED, EXTRA = 1 << 17, 1 << 22, 1 << 27
BRANCH_BITS = {chr(65 + i): i for i in range(26)} | {'SN_B': 56, 'SN_A': 57, 'E6': 58, 'E5': 59, 'E4': 60, 'E3': 61, 'E2': 62, 'E1': 63}
TILES = {'~': 10, ':': 20, 'g': 100, 's': 101, 'c': 102, 'f': 103}


class Piece:
    """One type: its id, flags, level in its chain and the row of the table that it comes from."""

    def __init__(self, name, number, flags, row):
        self.name, self.id, self.flags, self.row = name, number, flags, row
        self.site = bool(flags & FAKE)
        self.level = 0  # its level in the chain, from 1; a building site has that of what is built there
        self.place = 0  # its place in the lists of the table, from 1, which leave out building sites


def read_chains(path):
    lines = [line.rstrip('\n').split('\t') for line in path.open(encoding='utf-8') if not line.startswith('#')]
    chains = []
    for cells in lines[1:]:
        row = dict(zip(lines[0], cells))
        pieces = [Piece(*(p.split('=')[0], int(p.split('=')[1])), int(flags), row)
                  for p, flags in zip(row['pieces'].split(), row['filters'].split())]
        count_levels(pieces, 'place')
        if row['family'] in ('character', 'booster'):  # the parts merge into the one that is named first
            pieces = pieces[1:] + pieces[:1]
        count_levels(pieces, 'level')
        chains.append((row, pieces))
    return chains


def count_levels(pieces, name):
    level = 0
    for piece in pieces:
        level += not piece.site
        setattr(piece, name, level + piece.site)


def read_sections(path):
    part, sections = None, {}
    for line in path.read_text(encoding='utf-8').splitlines():
        if line.startswith('['):
            part = line[1:line.index(']')]
            sections[part] = []
        elif part and line:
            sections[part].append(line)
    return sections


def pair(text):  # "Coins 5", "Coins:5"
    name, amount = re.split('[ :]', text.strip())
    return {'Currency': name, 'Amount': int(amount)}


def level_amounts(text):
    """"Coins 3 7 17" -> what each level has: a currency and its amounts; none for "-" and words."""
    words = text.split(';')[0].split()
    if len(words) < 2 or not all(re.fullmatch(r'\d+', w) for w in words[1:]):
        return None, []
    return words[0], [int(w) for w in words[1:]]


def at_level(values, level):
    return values[level - 1] if 0 < level <= len(values) else None


def weights(text):  # "SK1_PR:30 SK2_PR:10"
    return [{'Uid': name, 'Weight': int(weight)} for name, weight in re.findall(r'(\S+):(\d+)', text)]


def piece_types(chains):
    rows = []
    for row, pieces in chains:
        branch = sum(1 << BRANCH_BITS[b] for b in row['branch'].split('+') if b in BRANCH_BITS)
        analytics = {'main': 1, 'island event': 2}.get(row['family'], 0)
        rows += [f'{p.id};{p.name};{branch};{p.flags};{analytics}' for p in pieces]
    return rows


def match_definition(chains):
    table = {}
    for row, pieces in chains:
        if row['family'] == 'special':
            continue
        for i, piece in enumerate(pieces):
            following = pieces[i + 1].id if i + 1 < len(pieces) else -1
            amount = 1 if piece.site else 3
            if row['family'] == 'main' and following != -1 and pieces[i + 1].flags & MULTICELLULAR and not piece.site:
                amount = -1  # the top level is brought to its wonder, not merged
            if piece.flags & OBSTACLE or piece.name.endswith('9Fade') or (row['family'] == 'production' and piece.level > 3):
                amount = -1
            if row['family'] in ('mine', 'holder') and amount == -1:
                amount = 1  # worked through, it becomes the next by itself
            if row['family'] == 'extra' and piece.name.endswith('9') and not piece.site:
                following = -1  # the finished toy; the spare one behind it fades
            previous = pieces[i - 1].id if i > 0 else -1
            entry = {'N': following, 'P': previous, 'A': amount}
            if piece.site:
                entry['I'] = True
            table[piece.id] = entry
    return table


def exchange_price(piece):
    """What one costs: to buy, as the table has it, or to build ("Energy 0 1 2 to build") or work anew ("Coins 20 to rebuild")."""
    text = piece.row['energy'] if piece.row['price'] == '-' and piece.row['energy'].endswith(' to build') else piece.row['price']
    if rebuilt := re.fullmatch(r'(\w+ \d+) to rebuild', text):
        return pair(rebuilt[1])
    currency, amounts = level_amounts(text.removesuffix(' to build'))
    amount = at_level(amounts, piece.place)
    return {'Currency': currency, 'Amount': amount} if amount else None


def clone_price(piece, gingerbread, coins_a_crystal):
    """What a copy costs. A toy costs as much as gingerbread of its level."""
    family, price = piece.row['family'], exchange_price(piece)
    if family == 'extra' and piece.place <= len(gingerbread):
        return clone_price(gingerbread[piece.place - 1], gingerbread, coins_a_crystal)
    if family in ('main', 'seasonal') and piece.place >= 5 and price:
        return {'Currency': 'Crystals', 'Amount': max(3, math.ceil(price['Amount'] / coins_a_crystal))}
    return price if family == 'character' else None


def first_find(gifts, piece):
    """What the Book of Things pays for the piece."""
    family = {'character': 'portrait' if piece.name[-1].isdigit() else 'character',
              'main': 'monument' if piece.flags & MULTICELLULAR else 'main'}.get(piece.row['family'], piece.row['family'])
    currency, amounts = level_amounts(gifts.get(family, '-'))
    return currency, at_level(amounts, 1 if len(amounts) == 1 else piece.level)


def piece_definitions(chains, book_gifts, coins_a_crystal):
    pieces_data, making, reproduction, upgrades, spawns = [], [], [], [], []
    gingerbread = [piece for piece in next(pieces for row, pieces in chains if row['abbr'] == 'A') if not piece.site]
    for row, pieces in chains:
        if row['family'] in ('special', 'pattern'):
            continue
        gift, gifts = level_amounts(row['gives'])
        times = [int(t) if t.isdigit() else 0 for t in row['build_s'].split()]
        top = max((p.level for p in pieces if not p.flags & MULTICELLULAR), default=0)
        for piece in pieces:
            if piece.site and row['family'] != 'mine':
                continue
            entry = {'Uid': piece.name}
            if delay := at_level(times, piece.place):
                entry['Delay'] = delay
            if price := exchange_price(piece):
                entry['ExchangePrice'] = price
            if price := None if piece.site else clone_price(piece, gingerbread, coins_a_crystal):
                entry['ClonePrice'] = price
            if amount := at_level(gifts, piece.place):
                reward = {'Currency': gift, 'Amount': amount}
                if piece.flags & RESOURCE:
                    entry['SpawnResources'] = reward
                else:
                    entry['CreateRewards'] = [reward]
            currency, amount = first_find(book_gifts, piece)
            if amount:
                entry['UnlockBonus'] = [{'Currency': currency, 'Amount': amount}]
            if row['family'] == 'event surprise' and piece.level > 1:
                entry['SpawnPieces'] = [{'Currency': 'Dynamic_A1', 'Amount': piece.level}]
                spawns.append({'Uid': piece.name, 'SpawnPieces': entry['SpawnPieces']})
            product = row['yields'].removeprefix('leftovers turn into ') if row['family'] == 'extra' else None
            if row['family'] == 'production':
                product = at_level(row['yields'].split('retired ')[1].split(), piece.place)
            if product:
                entry['SpawnResources'] = {'Currency': product, 'Amount': 1}
            pieces_data.append(entry)
            if row['family'] == 'main' and piece.level <= top:
                upgrades.append({'Uid': piece.name, 'UpgradePoints': 3 ** (piece.level - 1)})  # as many as were merged
        if row['family'] == 'main':
            energy, rests = row['energy'].removeprefix('monument ').split('; rest ')
            for i, (cost, rest) in enumerate(zip(energy.split(), rests.split())):
                making.append({'Uid': pieces[-1].name + (f'_{i}' if i else ''), 'Delay': int(rest), 'PieceAmount': 4,
                               'Price': {'Currency': 'Energy', 'Amount': int(cost)}, 'PieceWeights': weights(row['yields']),
                               'UpgradePrice': (i + 1) * 3 ** (top - 1) if i else 0})  # 2, 3 and 4 of the chain's top piece
        if row['family'] == 'production':
            low, high, fewest_toys, most_toys = map(int, re.search(r'harvest (\d+)-(\d+).* toys (\d+)-(\d+)', row['yields']).groups())
            reproduction.append({
                'Uid': pieces[3].name, 'Delay': at_level(times, 4), 'Limit': int(re.search(r'limit (\d+)', row['yields'])[1]),
                'Obstacle': 'OB_' + row['abbr'], 'StepReward': {'Currency': 'Experience', 'Amount': int(re.search(r'; (\d+) a harvest', row['gives'])[1])},
                'ReproductionId': pieces[4].name, 'ReproductionRange': {'Min': low, 'Max': high},
                'ExtraRange': {'Min': fewest_toys, 'Max': most_toys}})
    return {'pieces': pieces_data, 'piecesMaking': making, 'piecesReproduction': reproduction,
            'piecesToUpgradeMonument': upgrades, 'piecesSpawn': spawns}


def piece_names(chains):
    """Building sites have a name only where the table lists one: the rubble of a mine."""
    texts = []
    for row, pieces in chains:
        names = row['names'].split(' | ')
        listed = sorted(pieces, key=lambda p: p.id)
        if len(names) < len(listed):
            listed = [p for p in listed if not p.site]
        texts += [{f'piece.name.{piece.name}': name} for piece, name in zip(listed, names)]
    return texts


def chain_names(chains, written):
    """What the Book of Things calls each chain, where the texts have no better name."""
    names = {}
    for row, _ in chains:
        if row['family'] in ('chest', 'event chest'):
            names[row['abbr']] = row['names'].split(' | ')[0].removeprefix('Wooden ') + 's'
        elif row['family'] in ('production', 'holder', 'treasure chest', 'bag', 'booster', 'extra', 'event surprise', 'island event', 'seasonal'):
            names[row['abbr']] = row['shows'][0].upper() + row['shows'][1:]
    keys = {key for text in written for key in text}
    return [{key: name} for chain, name in names.items() if (key := f'window.codex.branch.{chain}') not in keys]


def known_pieces(names, chains):
    """Those that a new player's Book of Things holds, by the first piece of their chain."""
    table = {}
    for _, pieces in chains:
        if known := [f'{p.id}:0;' for p in pieces if p.name in names]:
            table[pieces[0].id] = ''.join(known)
    return table


def wrong_merges(rows):
    """What is said when a drop merged nothing: the kinds in the order that the game knows."""
    kinds = ['UnlikeItems', 'TapOnlyItems', 'TwoItems', 'HolderItems']
    return [{'HintNum': kinds.index(row['why_nothing_merged']),
             'Conditions': [] if row['told_below_level'] == '-' else [{'Name': 'LevelLowerCondition', 'Target': row['told_below_level']}]}
            for row in rows]


def portraits(lines):
    """Which parts of the portraits of the next islanders are found: a part's number, or another piece."""
    columns = lines[0].split('\t')
    rows = [dict(zip(columns, line.split('\t'))) for line in lines[1:]]
    return [{key: weights(row[column].replace('part ', '')) for key, column in (('PieceWeights', 'pieces'), ('ChestWeights', 'casket'))}
            for row in rows]


# ---- fields

def cell(text, z=0):
    x, y = text.split(',')
    return {'X': int(x), 'Y': int(y), 'Z': z}


def hidden(text):  # "A1 25,13 26,13; Soft1 27,15"
    return {} if text == '-' else {part.split()[0]: [cell(c) for c in part.split()[1:]] for part in text.split('; ')}


def start_of(part, event=''):
    return {line.split(': ')[0].format(event): [cell(c) for c in line.split(': ')[1].split()] for line in part['start']}


def main_field(path):
    part = read_sections(path)
    areas = {}
    for r, line in enumerate(part['areas']):
        for x, code in enumerate(line.split()):
            areas.setdefault(code, []).append({'X': x, 'Y': SIZE - 1 - r, 'Z': 0})
    for cells in areas.values():
        cells.sort(key=lambda c: (c['X'], c['Y']))

    fogs = []
    for line in part['fogs']:
        code, uid, centre, level, price, needs, reward, is_open, under = line.split(' | ')
        fog = {'Uid': uid, 'Level': int(level), 'IsActive': is_open == 'yes', 'Positions': areas[code], 'Pieces': hidden(under),
               'Price': {'Currency': 'Mana', 'Amount': int(price)}, 'Center': cell(centre)}
        if needs != '-':
            fog['Piece'] = needs
        if reward != '-':
            fog['Reward'] = pair(reward)
        fogs.append(fog)
    mists = []
    for line in part['mists']:
        uid, where, price, under = line.split(' | ')
        mists.append({'Uid': uid, 'Position': cell(where), 'Price': {'Currency': 'MistMana', 'Amount': int(price)},
                      'Piece': '' if under == '-' else under})
    islands = []
    for line in part['islands']:
        code, uid, active, centre, price, product, bridge, _, under = line.split(' | ')
        islands.append({'Uid': uid, 'IsActive': active == 'yes', 'IsBridgeOn': bridge == 'yes', 'PurchaseKey': '' if product == '-' else product,
                        'Positions': areas[code], 'Pieces': hidden(under), 'Price': pair(price), 'Center': cell(centre)})
    return {'layout': layout(part, areas['SS']), 'field': start_of(part), 'fogs': {'Fogs': fogs}, 'mists': {'Mists': mists},
            'islands': {'Islands': islands}}


def layout(part, start_area):
    tiles = {(x, SIZE - 1 - r): TILES[c] for r, line in enumerate(part['tiles']) for x, c in enumerate(line)}
    x, y = next(line.split(': ')[1] for line in part['places'] if line.startswith('camera')).split(',')
    return {'Width': SIZE, 'Height': SIZE, 'Data': ','.join(str(tiles[x, y]) for x in range(SIZE) for y in range(SIZE)),
            'CameraStartPositionByX': int(x), 'CameraStartPositionByY': int(y), 'StartArea': start_area}


def event_field(path, event):
    part = read_sections(path)
    ground = [{'X': x, 'Y': SIZE - 1 - r, 'Z': 0} for r, line in enumerate(part['tiles']) for x, c in enumerate(line) if TILES[c] >= 100]
    return {'layout': layout(part, ground), 'field': start_of(part, event), 'fogs': {'Fogs': []},
            'mists': {'Mists': []}, 'islands': {'Islands': []}}


def fireflies(section):
    def span(text):
        low, _, high = text.partition('-')
        return {'Min': int(low), 'Max': int(high or low)}
    return [{'Uid': row['flock'], 'AmountProduction': span(row['common']), 'AmountEvent': span(row['event']), 'AmountAd': span(row['video']),
             'DelaySpawn': span(row['every_s']), 'SleepDelay': int(row['forgets_after_s']), 'TapDelay': int(row['tapped_s']),
             'TapDelayLimit': int(row['tapped_times'])} for row in rows(section)]


UNSEEN = {'LockedEmpty', 'Fog', 'Mist'}  # the ground below them shows instead
BOARD_VIEWS = {-1001: 'HintArrow', -1002: 'BoardTimerView', -1003: 'ObstacleBubbleView', -1004: 'BubbleView',
               -1007: 'Warning', -1008: 'LockView', -1009: 'OrderBubbleView', -1010: 'FireflyCommon', -1011: 'DefaultWorker', -1012: 'ExtraWorker', -1013: 'TutorialMergeFinger', -1015: 'RewardsBubbleView',
               -1016: 'GodRayView', -1017: 'UIBoardViewContainer', -1018: 'FogProgressView', -1019: 'MineProgressView',
               -1020: 'ObstacleProgressView', -1021: 'WorkerProgressView', -1030: 'FireflyEvent',
               -1034: 'InfinityBubbleView', -1035: 'FireflyAd', -1036: 'WorkerBubbleView', -1037: 'WarningWorker',
               -1038: 'FireflyEnergyEvent', -1039: 'BuildingBubbleView',
               -1040: 'FireflySeasonalEvent', -1041: 'MistProgressView', -1042: 'UpgradeableProgressView', -1043: 'HarvestBubbleView',
               -1014: 'PieceRemover', -1032: 'CloneBalloonView'}


def kind_of_view(flags, site):
    if site:
        return 'site'
    if flags & MULTICELLULAR and flags & NORMAL:
        return 'plinth' if flags & FAKE else 'wonder'
    if flags & MULTICELLULAR:
        return ('mine_site' if flags & FAKE else 'mine') if flags & MINE else 'large_piece'
    if flags & OBSTACLE and not flags & HOLDER:
        return 'tree'
    if flags & CHARACTER:
        return 'islander'
    if flags & CHEST:
        return 'chest'
    if flags & EXTRA or flags & SEED and not flags & HOLDER:
        return 'fading'
    return 'bed' if flags & GARDEN else 'house' if flags & NORMAL else 'piece'


def skins(name):
    """How a tree looks while it is felled: one look for each step that is left. Sprigs come in two shapes."""
    tree = re.fullmatch(r'OB(\d+)_([A-M])', name)
    if not tree:
        return {}
    steps = int(tree[1])
    looks = [f'OB_{tree[2]}_stump'] * (steps > 2) + [f'{name}_hewn'] * (steps - 1 - (steps > 2)) + [name]
    kind, looks = ('OrdinalPieceSkin', looks) if steps > 1 else ('RandomPieceSkin', [name, f'{name}_twin'])
    return {kind: {'skins': [{'Name': look} for look in looks]}}


def piece_templates(types):
    """The view of each piece type: the common template with its own pictures. A site shows what it will become."""
    elements, templates = {str(key): name for key, name in BOARD_VIEWS.items()}, {}
    for row in types:
        number, names, _, flags = row.split(';')[:4]
        name, flags = names.split(',')[0], int(flags)
        if int(number) <= 1:
            continue
        elements[number] = f'{name}Piece'
        if name in UNSEEN:
            view = {'Fog': 'FogPieceView', 'Mist': 'MistPieceView'}.get(name, 'PieceBoardElementView')
            templates[f'{name}Piece'] = {view: {}, 'children': {'View': {'children': {'body': {'SpriteRenderer': {}}}} if name == 'Mist' else {}}}
            continue
        site = name.endswith('Fake') and not flags & MULTICELLULAR
        kind = {'Boost_WR': 'helper', 'Boost_CR': 'crystal', 'Enemy1': 'enemy'}.get(name) or kind_of_view(flags, site)
        if kind == 'mine_site' and name.endswith('Fake'):
            kind = 'rubble'
        pictures = {'body': name[:-4] if site or kind == 'plinth' else name}
        if kind == 'plinth':
            pictures['plinth'] = name
        if kind == 'bed':
            pictures['resting'] = f'{name}_resting'
        parts = {part: {'SpriteRenderer': {'sprite': picture}} for part, picture in pictures.items()}
        templates[f'{name}Piece'] = {'extends': f'board/{kind}', **skins(name), 'children': {'View': {'children': parts}}}
    return elements, templates


COAST = {'BorderTop0': (-0.64, 0.4), 'BorderRight0': (0.64, 0.4), 'BorderBottom0': (0.64, -0.36), 'BorderLeft0': (-0.64, -0.36)}
COAST_GROWTH = 'tuft2', 'blossom1', 'blossom3', 'pebbles'


def coast_addons():
    """What grows along the coast of an event's island: something on every third cell."""
    return {side: [f'{growth}_{side}' for growth in COAST_GROWTH] + [''] * 8 for side in COAST}


def coast_templates(field):
    return {f'{field}_{growth}_{side}': {'children': {'picture': {'position': [*at], 'SpriteRenderer': {'sprite': growth, 'queue': 2003}}}}
            for side, at in COAST.items() for growth in COAST_GROWTH}


def field_settings(name, ground):
    """The camera stays over the land."""
    across, up = [(x + y + 1) * 1.2728 for x, y in ground], [(y - x) * 0.7391 for x, y in ground]
    return {'Name': name, 'LayoutAddons': {} if name == 'main' else coast_addons(), 'LayoutAddonsSeed': 7, 'DailyQuestEnabled': name == 'main', 'EnergyEnabled': name == 'main',
            'CameraClampX': min(across), 'CameraClampY': min(up), 'CameraClampWidth': max(across) - min(across), 'CameraClampHeight': max(up) - min(up)}


def write(file, data):
    text = json.dumps(data, ensure_ascii=False, separators=(',', ':'))
    if not file.exists() or file.read_text(encoding='utf-8') != text:
        file.write_text(text, encoding='utf-8')


def main():
    content, resources = Path(sys.argv[1]), Path(sys.argv[2])
    configs = resources / 'configs'
    configs.mkdir(parents=True, exist_ok=True)
    chains = read_chains(content / 'chains.tsv')
    progress = read_sections(content / 'progress.tsv')
    constants = dict(line.split('\t') for line in progress['constants'][1:])
    book_gifts = dict(line.split('\t') for line in progress['book_gifts'][1:])
    tables = {'pieceTypes': piece_types(chains), 'matchDefinition': match_definition(chains),
              'chests': chests(chains), 'piecesMine': mines(chains), 'obstacles': obstacles(chains),
              **piece_definitions(chains, book_gifts, float(constants['CrystalsToCoins'])),
              'codex': known_pieces(progress['known_at_start'][1].split(), chains), 'characters': portraits(progress['portraits']),
              'levels': levels(progress['levels'], progress['recipes']), 'microTutorials': wrong_merges(rows(progress['wrong_merges'])),
              'firefly': fireflies(progress['fireflies']), 'enemies': [{'Uid': row['enemy'], 'Price': pair(row['price']), 'Reward': pair(row['reward']), 'Name': row['says']}
                                                                       for row in rows(progress['enemies'])],
              'constants': [{'Key': key, 'Value': value} for key, value in constants.items()]}
    for row in rows(progress['quests']):  # after it nothing grows there any more
        for bed in tables['piecesReproduction']:
            if row['task'] == 'ConvertProduct' and bed['Uid'][:-1] == row['piece'][:-1]:
                bed['EndQuest'] = row['id']
    english = json.loads((content / 'texts/English.json').read_text(encoding='utf-8'))
    fogs = {line.split(' | ')[1]: line.split(' | ')[7] == 'yes' for line in read_sections(content / 'island.txt')['fogs']}
    names = {p.name for _, pieces in chains for p in pieces}
    tables |= trade_tables(progress, names)
    quests, talk = quest_tables(content, progress, names, fogs, english)
    tables |= {f'main_{name}': table for name, table in quests.items()}
    for language in (content / 'texts').glob('*.json'):
        texts = json.loads(language.read_text(encoding='utf-8'))
        tables[f'localization.{language.stem}'] = texts + (piece_names(chains) + chain_names(chains, texts) + talk if language.stem == 'English' else [])
    (resources / 'templates').mkdir(exist_ok=True)
    for field, parts in {'main': main_field(content / 'island.txt'), **{f'event{i}': event_field(content / 'event_island.txt', f'E{i}') for i in (1, 2, 3)}}.items():
        tables |= {f'{field}_{part}': table for part, table in parts.items()}
        ground = [divmod(i, SIZE) for i, tile in enumerate(parts['layout']['Data'].split(',')) if int(tile) >= 100]
        bundle = resources / f'bundles/res_{field}'
        bundle.mkdir(parents=True, exist_ok=True)
        write(bundle / f'{field}_fieldSettings.data.json', field_settings(field, ground))
        for name, template in ({} if field == 'main' else coast_templates(field)).items():
            write(resources / 'templates' / f'{name}.json', template)
    (resources / 'bundles/res').mkdir(exist_ok=True)  # searched first; where it lacks, no other is
    tables['elementsResources'], templates = piece_templates(tables['pieceTypes'])
    for name, table in tables.items():
        write(configs / f'{name}.data', table)
    for name, template in templates.items():
        write(resources / 'templates' / f'{name}.json', template)


if __name__ == '__main__':
    main()
