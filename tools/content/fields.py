"""Makes the game's tables of an island from its file in content/."""
from islands import SIZE, Island, cell, placed
from tables import amount

TILES = {'~': 10, ':': 20, 'g': 100, 's': 101, 'c': 102, 'f': 103}
COAST = {'BorderTop0': (-0.64, 0.4), 'BorderRight0': (0.64, 0.4), 'BorderBottom0': (0.64, -0.36), 'BorderLeft0': (-0.64, -0.36)}
COAST_GROWTH = 'tuft2', 'blossom1', 'blossom3', 'pebbles'


def point(c):
    return {'X': c[0], 'Y': c[1], 'Z': 0}


def points(where):
    return [point(c) for c in where]


def pieces(found):
    return {name: points(where) for name, where in found.items()}


def fog(own):
    needs = {'Piece': own.needs} if own.needs != '-' else {}
    reward = {'Reward': amount(own.reward)} if own.reward != '-' else {}
    return {'Uid': own.uid, 'Level': own.level, 'IsActive': own.open, 'Positions': points(sorted(own.cells)), 'Pieces': pieces(own.under),
            'Price': {'Currency': 'Mana', 'Amount': own.price}, 'Center': point(own.centre)} | needs | reward


def mist(row):
    return {'Uid': row['uid'], 'Position': point(cell(row['cell'])), 'Price': {'Currency': 'MistMana', 'Amount': int(row['price'])},
            'Piece': row['under'].strip('-')}


def for_sale(row, island):
    return {'Uid': row['uid'], 'IsActive': row['active'] == 'yes', 'IsBridgeOn': row['bridge'] == 'yes', 'PurchaseKey': row['product'].strip('-'),
            'Positions': points(sorted(island.area(row['code']))), 'Pieces': pieces(placed(row['under'])), 'Price': amount(row['price']),
            'Center': point(cell(row['centre']))}


def layout(island):
    x, y = island.camera
    return {'Width': SIZE, 'Height': SIZE, 'Data': ','.join(str(TILES[island.tiles[x, y]]) for x in range(SIZE) for y in range(SIZE)),
            'CameraStartPositionByX': x, 'CameraStartPositionByY': y, 'StartArea': points(sorted(island.start))}


def field(path):
    """Returns the tables of an island, by name."""
    island = Island(path)
    return {'layout': layout(island), 'field': pieces(island.first), 'fogs': {'Fogs': [fog(own) for own in island.fogs]},
            'mists': {'Mists': [mist(row) for row in island.mists]}, 'islands': {'Islands': [for_sale(row, island) for row in island.for_sale]}}


def coast_addons():
    """Plants and pebbles along the coast of an event's island. The empty names leave two thirds of the coast free."""
    return {side: [f'{growth}_{side}' for growth in COAST_GROWTH] + [''] * 8 for side in COAST}


def coast_templates(name):
    return {} if name == 'main' else {f'{name}_{growth}_{side}': {'children': {'picture': {'position': [*at], 'SpriteRenderer': {'sprite': growth, 'queue': 2003}}}}
            for side, at in COAST.items() for growth in COAST_GROWTH}


def field_settings(name, layout):
    """The island's settings. The camera can't leave the land."""
    ground = [divmod(i, SIZE) for i, tile in enumerate(layout['Data'].split(',')) if int(tile) >= 100]
    across, up = [(x + y + 1) * 1.2728 for x, y in ground], [(y - x) * 0.7391 for x, y in ground]
    return {'Name': name, 'LayoutAddons': {} if name == 'main' else coast_addons(), 'LayoutAddonsSeed': 7, 'DailyQuestEnabled': name == 'main',
            'EnergyEnabled': name == 'main', 'CameraClampX': min(across), 'CameraClampY': min(up), 'CameraClampWidth': max(across) - min(across),
            'CameraClampHeight': max(up) - min(up)}
