"""Reads the islands from their files in content/, which are drawn as maps."""
from tables import Row, read_sections

ISLANDS = {'main': 'island.txt', 'event1': 'event1.txt', 'event2': 'event2.txt', 'event3': 'event3.txt'}
SIZE = 40  # Width and height of every island, in cells.
GROUND = set('gscf')  # Tiles that can have pieces.
FOG = 'code', 'uid', 'centre', 'level', 'lamplight', 'needs', 'reward', 'open', 'under'
MIST = 'uid', 'cell', 'price', 'under'
FOR_SALE = 'code', 'uid', 'active', 'centre', 'price', 'product', 'bridge', 'under'


def cell(text):  # For example "20,12".
    x, y = text.split(',')
    return int(x), int(y)


def cells(text):
    return [cell(one) for one in text.split()]


def placed(text):
    """Returns the cells of each piece in a text such as "A1 25,13 26,13; Soft1 27,15"."""
    return {} if text == '-' else {part.split()[0]: cells(part.split(' ', 1)[1]) for part in text.split('; ')}


def parts(section, columns):
    return [Row(line, columns, ' | ') for line in section]


class Fog:
    def __init__(self, row, ground):
        self.uid, self.code, self.needs, self.reward = row['uid'], row['code'], row['needs'], row['reward']
        self.level, self.price = int(row['level']), int(row['lamplight'])
        self.centre, self.open, self.under = cell(row['centre']), row['open'] == 'yes', placed(row['under'])
        self.cells = ground


class Island:
    def __init__(self, path):
        self.sections = read_sections(path)
        self.tiles = {(x, SIZE - 1 - r): tile for r, line in enumerate(self.sections['tiles']) for x, tile in enumerate(line)}
        self.areas = {(x, SIZE - 1 - r): code for r, line in enumerate(self.sections['areas']) for x, code in enumerate(line.split())}
        self.ground = {c for c, tile in self.tiles.items() if tile in GROUND}
        self.start = self.area('SS')
        self.first = {name: cells(where) for name, where in (line.split(': ') for line in self.sections['start'])}
        self.fogs = [Fog(row, self.area(row['code'])) for row in parts(self.sections['fogs'], FOG)]
        self.mists = parts(self.sections.get('mists', []), MIST)
        self.for_sale = parts(self.sections.get('islands', []), FOR_SALE)
        self.camera = next(cell(line.split(': ')[1]) for line in self.sections['places'] if line.startswith('camera'))

    def area(self, code):
        return {c for c, own in self.areas.items() if own == code}


def around(c):
    x, y = c
    return (x - 1, y), (x + 1, y), (x, y + 1), (x, y - 1)


def joined(start, allowed):
    """Returns the start cells, and all cells of `allowed` that are connected with them side by side."""
    seen, todo = set(start), list(start)
    while todo:
        for c in around(todo.pop()):
            if c in allowed and c not in seen:
                seen.add(c)
                todo.append(c)
    return seen
