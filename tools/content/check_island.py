#!/usr/bin/env python3
"""check_island.py CONTENT: checks the rules for island.txt that the game relies on, and prints what breaks them."""
import re
from collections import Counter

from fields import TILES
from islands import SIZE, Island, around, cell, joined, placed
from pieces import Flag, by_name, read_chains
from rules import need, report
from tables import run

CHAINS = 'ABCDEFGHIJKLM'
FERGAL = 2, 19  # The cell of the leprechaun. He stands on scenery.
FIRST_LIGHT = 20, 12  # The cell where the first lamplight lands.

# For the first lessons: the pieces that must be on these cells, and the drags (from, to, resulting piece).
TAUGHT = {'PR_C1': {(20, 13), (21, 13), (21, 14), (19, 11), (20, 11), (21, 11)}, 'PR_C2': {(22, 13), (22, 14), (18, 11), (18, 13)}, 'PR_C3': {(18, 12)}}
DRAGS = (((20, 13), (21, 13), 'PR_C2'), ((21, 13), (22, 13), 'PR_C3'), ((21, 11), (19, 11), 'PR_C2'), ((18, 13), (18, 11), 'PR_C3'),
         ((22, 13), (18, 11), 'PR_C4'))

# For later lessons and quests: pieces under certain fogs. EXACTLY: on these cells. WITHIN_REACH: reachable without
# felling trees.
PLINTHS = {'AMFake': 'Fog 402', 'BMFake': 'Fog 7_1', 'CMFake': 'Fog 11_1', 'DMFake': 'Fog 13_1', 'EMFake': 'Fog 16_1', 'FMFake': 'Fog 18_1',
           'GMFake': 'Fog 21_1', 'HMFake': 'Fog 23_1', 'IMFake': 'Fog 26_1', 'JMFake': 'Fog 27_1', 'KMFake': 'Fog 29_1'}
EXACTLY = {'Fog 4_1': {'A1': {(29, 7), (28, 8), (29, 8), (30, 8), (29, 9)}},
           'Fog 5_1': {'Boost_CR3': {(18, 9), (19, 9), (20, 8)}, 'A4': {(19, 10), (20, 10)}}}
WITHIN_REACH = {'Fog 1_1': ['Worker1', 'A1'], 'Fog 4_1': ['A1', 'PR_A1', 'PR_A2', 'PR_A3'], 'Fog 402': ['AMFake'], 'Fog 5_1': ['Boost_CR3', 'A4'],
                'Fog 6_1': ['MN_A'], 'Fog 7_1': ['Boost_WR', 'BMFake']}
NAMED_FOGS = 'Fog 3_1', 'Fog 4_1', 'Fog 402', 'Fog 5_1', 'Fog 6_1', 'Fog 7_1', 'Fog 8_1', 'Fog 14_1'


class Check:
    def __init__(self, island, pieces):
        self.island, self.pieces = island, pieces
        self.fogs = {fog.uid: fog for fog in island.fogs}
        self.taken = {}  # Pieces of a new island, by cell.
        self.under = {fog.uid: {} for fog in island.fogs}  # Pieces under each fog, by cell.

    def has(self, name, flags):
        return name in self.pieces and self.pieces[name].has(flags)

    def covers(self, name, at):
        """Returns all cells of a piece. `at`: its lowest cell."""
        x, y = at
        return [(x + a, y + b) for a in (0, 1) for b in (0, 1)] if self.has(name, Flag.Multicellular) else [at]

    def ground(self):
        island = self.island
        need(len(island.sections['tiles']) == SIZE and all(len(line) == SIZE for line in island.sections['tiles']), '[tiles] must have 40 lines of 40 tiles')
        unknown = set(island.tiles.values()) - set(TILES)
        need(not unknown, '[tiles] has unknown tiles:', *unknown)
        need(len(island.areas) == SIZE * SIZE, '[areas] must have 40 lines of 40 codes')
        for i in range(SIZE):
            for c in (i, 0), (i, SIZE - 1), (0, i), (SIZE - 1, i):
                need(island.tiles[c] == '~', '[tiles] must have water (~) along all edges, but not at', c)
        for c, area in island.areas.items():
            need((area != '..') == (c in island.ground), 'only one of [tiles] and [areas] has ground at', c)
        need(len(island.start) >= 55, 'the start area needs at least 55 cells, but has', len(island.start))
        need(island.tiles[FERGAL] == ':', '[tiles] must have scenery (:) at 2,19, because the leprechaun stands there')

    def first_pieces(self):
        first = self.island.first
        for name, where in first.items():
            need(name in self.pieces and name not in ('Fog', 'Mist'), '[start] has a piece that is unknown or not allowed there:', name)
            for c in (c for at in where for c in self.covers(name, at)):
                need(c in self.island.start, '[start] has', name, 'outside the start area, at', c)
                need(c not in self.taken, '[start] has two pieces at', c)
                self.taken[c] = name
        for name, where in TAUGHT.items():
            need(set(first.get(name, [])) == where, '[start] must have', name, 'exactly on these cells, for the first lessons:', *sorted(where))
        need(not {'NPC_A', 'PR_C4'} & set(first), '[start] must not have NPC_A or PR_C4: the player makes them in the first lessons')
        need(FIRST_LIGHT not in self.taken, '[start] must leave 20,12 free: the first lamplight lands there')
        need(len(first.get('NPC_A1', [])) == 3, '[start] must have exactly three NPC_A1')

    def first_lessons(self):
        """Plays the drags of the first lessons. Each must merge exactly three pieces, and only the results of the
        lessons may be left."""
        board = dict(self.taken)

        def merge(source, target, result):
            name = board.pop(source, None)
            alike = joined([target], {c for c, other in board.items() if other == name}) if board.get(target) == name else set()
            need(name and len(alike) + 1 == 3, 'first lessons: dragging the piece from', source, 'to', target, 'must merge 3 pieces, not', len(alike) + 1)
            for c in alike:
                board.pop(c, None)
            board[target] = result

        portraits = self.island.first.get('NPC_A1', [])
        corner = min(x for x, _ in portraits), min(y for _, y in portraits)
        need(corner in portraits, '[start] must have one NPC_A1 at the lowest x and y of all three:', corner)
        merge(corner, min((c for c in portraits if c != corner), key=lambda c: (c[0] - corner[0]) ** 2 + (c[1] - corner[1]) ** 2), 'NPC_A')
        for drag in DRAGS:
            merge(*drag)
        need(list(board.values()).count('PR_C4') == 1 and len(board) == 2, 'first lessons: only one PR_C4 and one NPC_A may be left, not', board)

    def fog_by_fog(self):
        need(len(self.fogs) == len(self.island.fogs), 'two fogs have the same name')
        need(len({fog.centre for fog in self.island.fogs}) == len(self.island.fogs), 'two fogs have the same centre')
        for uid, fog in self.fogs.items():
            need(fog.cells and fog.cells <= self.island.ground, uid, 'has no cells in [areas], or some without ground')
            need(fog.centre in fog.cells, uid, 'has its centre outside its own cells')
            need(len(joined([fog.centre], fog.cells)) == len(fog.cells), uid, 'has cells that are not connected')
            need(re.fullmatch(r'Fog \d+(_\d)?', uid) and len(uid) <= 31, uid, 'must have a name such as "Fog 12" or "Fog 12_1", of at most 31 letters')
            need(fog.needs == '-' or fog.needs in self.pieces, uid, 'waits for an unknown piece:', fog.needs)
            need(fog.price > 0 or not fog.open, uid, 'has no price in lamplight')
            for name, where in fog.under.items():
                need(name in self.pieces and name not in ('Fog', 'Mist'), uid, 'has a piece that is unknown or not allowed there:', name)
                need(not re.match(r'^OB[123]_[C-M]$', name), uid, 'has', name + ', but trees of the chains C to M begin with OB4')
                for c in (c for at in where for c in self.covers(name, at)):
                    need(c in fog.cells, uid, 'has', name, 'outside its own cells, at', c)
                    need(c not in self.under[uid], uid, 'has two pieces at', c)
                    self.under[uid][c] = name

    def kept_cells(self):
        """An enemy locks the cells beside it until the player pays. Therefore these cells must belong to the same fog,
        and may only have chests."""
        for uid, fog in self.fogs.items():
            under = self.under[uid]
            for at in (c for c, name in under.items() if self.has(name, Flag.Enemy)):
                for c in around(at):
                    need(c in fog.cells and (c not in under or self.has(under[c], Flag.Chest)), uid, 'has',
                         f'{under[at]}, which locks the four cells beside it. These must be in the same fog, and have a chest or no piece. Wrong: {c}')

    def what_lessons_need(self):
        for name in [f'{chain}MFake' for chain in CHAINS] + [f'MN_{chain}' for chain in CHAINS]:
            where = [fog.uid for fog in self.island.fogs for _ in fog.under.get(name, [])]
            need(len(where) == 1, name, 'must be under exactly one fog, not under', ', '.join(where) or 'none')
            need(name not in PLINTHS or where == [PLINTHS[name]], name, 'must be under', PLINTHS.get(name))
        for uid in NAMED_FOGS:
            need(uid in self.fogs, uid, 'is missing, but lessons or quests need it')
        for uid, pieces in EXACTLY.items():
            for name, where in pieces.items():
                need(set(self.fogs[uid].under.get(name, [])) == where, uid, 'must have', name, 'exactly on these cells, for a lesson:', *sorted(where))
        first = self.island.fogs[0].under
        need(len(first.get('Worker1', [])) == 2 and len(first.get('A1', [])) >= 3 and {'OB1_TT', 'OB2_TT'} <= set(first),
             'the first fog must have two Worker1, at least three A1, OB1_TT and OB2_TT')
        need(any(self.has(name, Flag.Fake | Flag.Workplace) and not self.has(name, Flag.Multicellular) for name in self.fogs['Fog 7_1'].under),
             'Fog 7_1 must have a building site of one cell, for the lesson about red-caps')

    def order_of_fogs(self):
        """Clears the fogs in the order of their prices, without felling trees. Each fog must touch open ground, and the
        player must be able to reach the pieces for the lessons."""
        playable = [fog for fog in self.island.fogs if fog.open]
        prices, levels = [fog.price for fog in playable], [fog.level for fog in playable]
        need(prices == sorted(prices) and len(set(prices)) == len(prices), 'each fog must cost more than the one above it')
        need(levels == sorted(levels), 'no fog may have a lower level than the one above it')
        need(self.fogs['Fog 3_1'].needs == 'RC_I', 'Fog 3_1 must wait for RC_I, the first dish')
        first = self.island.fogs[0]
        need(first.price <= 3 and first.level == 1 and first.needs == '-',
             'the first fog must have the level 1, cost at most 3 lamplight, and wait for no piece')
        opened, within_reach = set(self.island.start), set(self.island.start)
        free = set()  # Cells without trees, under all fogs so far.
        for fog in self.island.fogs:
            under = self.under[fog.uid]
            free |= {c for c in fog.cells if not self.has(under.get(c), Flag.Tree)}
            need(any(c in opened for own in fog.cells for c in around(own)), fog.uid, 'touches no open ground, even if all fogs above it are cleared')
            if not fog.open:
                continue
            opened |= fog.cells
            within_reach = joined(within_reach, within_reach | free)
            for name in WITHIN_REACH.get(fog.uid, []):
                need(name in fog.under, fog.uid, 'must have', name, 'for lessons or quests')
                for c in fog.under.get(name, []):
                    need(c in within_reach, fog.uid, f'has {name} at {c}, where the player cannot reach it without felling trees')
            need(len(fog.cells - set(under)) >= .15 * len(fog.cells), fog.uid, 'must leave 15% of its cells free')

    def dead_ends(self):
        """Every fog must open in the end. The player can always get islanders and dishes, but a wonder only after the
        fog over its plinth is cleared."""
        opened, waiting = set(self.island.start), [fog for fog in self.island.fogs if fog.open]
        while waiting:
            wonders = {name.removesuffix('Fake') for fog in self.island.fogs if fog.cells <= opened for name in fog.under if name.endswith('MFake')}
            now = [fog for fog in waiting if (fog.needs == '-' or fog.needs.startswith(('NPC_', 'RC_')) or fog.needs in wonders) and
                   any(c in opened for own in fog.cells for c in around(own))]
            if not now:
                return need(False, 'the player can never clear these fogs:', ', '.join(fog.uid for fog in waiting))
            for fog in now:
                opened |= fog.cells
                waiting.remove(fog)

    def separate_ground(self):
        """Finds the player's own ground as the game does: the largest connected ground without fog and trees that isn't
        an island for sale and has no mist. This must be the start area."""
        island = self.island
        active = [row['active'] for row in island.for_sale]
        need(active.count('yes') >= 3 and active == sorted(active, reverse=True), '[islands] must have at least three active islands, listed before the others')
        elsewhere = {self.island_for_sale(row) for row in island.for_sale} | {self.mists()}
        need(island.for_sale[1]['bridge'] == 'no',
             'the second island in [islands] must have no bridge: it appears during the first lessons, and the camera would move there')

        covered = Counter(c for fog in island.fogs for c in fog.cells)
        need(all(times == 1 for times in covered.values()) and not island.start & set(covered), 'a cell belongs to two fogs, or to a fog and the start area')
        free = {c for c in island.ground if not covered[c] and not self.has(self.taken.get(c), Flag.Tree)}
        grounds = []
        while free:
            grounds.append(joined([min(free)], free))
            free -= grounds[-1]
        own = [ground for ground in grounds if not ground & elsewhere]
        need(own and max(own, key=len) == island.start, 'the start area must be the largest connected ground without fog and trees')

    def island_for_sale(self, row):
        """Returns the cell in the middle of the island."""
        uid, ground = row['uid'], self.island.area(row['code'])
        middle = tuple(round(sum(part) / len(ground)) for part in zip(*ground))
        need(middle in ground and cell(row['centre']) in ground, uid, f'must have ground at its centre ({row["centre"]}) and in its middle {middle}')
        need(not any(c in self.island.ground and c not in ground for own in ground for c in around(own)), uid, 'must have water on all sides')
        need(row['price'].startswith('Cash') == (row['product'] != '-'), uid, 'must have a store product if its price is in Cash, and otherwise none')
        under = placed(row['under'])
        spots = [c for name, where in under.items() for at in where for c in self.covers(name, at)]
        need(len(spots) == len(set(spots)) and set(spots) <= ground and set(under) <= set(self.pieces), uid,
             'has unknown pieces, or pieces that overlap or are outside the island')
        return middle

    def mists(self):
        """Returns the cell of the cheapest mist."""
        mists = {cell(row['cell']): row for row in self.island.mists}
        prices = [int(row['price']) for row in self.island.mists]
        need(len(set(prices)) == len(prices) and min(prices) > 0, '[mists] must have different prices above 0')
        need(set(mists) == self.island.area('mm'), '[mists] must have exactly the cells that are "mm" in [areas]')
        need(all(row['under'] == '-' or row['under'] in self.pieces for row in mists.values()), '[mists] has an unknown piece')
        x, y = cheapest = min(mists, key=lambda c: int(mists[c]['price']))
        need(abs(x - FERGAL[0]) + abs(y - FERGAL[1]) <= 2, 'the cheapest mist must be at most two cells away from the leprechaun, at 2,19')
        return cheapest


def main(content):
    island = Island(content / 'island.txt')
    check = Check(island, by_name(read_chains(content / 'chains.tsv')))
    for rules in (check.ground, check.first_pieces, check.first_lessons, check.fog_by_fog, check.kept_cells, check.what_lessons_need, check.order_of_fogs,
                  check.dead_ends, check.separate_ground):
        rules()
    return report(f'island.txt: {len(island.ground)} ground cells, {len(island.start)} in the start area, {len(island.fogs)} fogs,',
                  f'{len(island.mists)} mists, {len(island.for_sale)} islands for sale', prefix='island.txt: ')


if __name__ == '__main__':
    run(main)
