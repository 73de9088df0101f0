#!/usr/bin/env python3
"""Checks island.txt against the rules that the game relies on, and names what breaks one: check_island.py CONTENT"""
import re
from collections import Counter

from fields import TILES
from islands import SIZE, Island, around, cell, joined, placed
from pieces import Flag, by_name, read_chains
from rules import need, report
from tables import run

CHAINS = 'ABCDEFGHIJKLM'
FERGAL = 2, 19  # he stands on scenery there
FIRST_LIGHT = 20, 12  # where the first lamplight lands

# The first lessons drag these pieces between these cells.
TAUGHT = {'PR_C1': {(20, 13), (21, 13), (21, 14), (19, 11), (20, 11), (21, 11)}, 'PR_C2': {(22, 13), (22, 14), (18, 11), (18, 13)}, 'PR_C3': {(18, 12)}}
DRAGS = (((20, 13), (21, 13), 'PR_C2'), ((21, 13), (22, 13), 'PR_C3'), ((21, 11), (19, 11), 'PR_C2'), ((18, 13), (18, 11), 'PR_C3'),
         ((22, 13), (18, 11), 'PR_C4'))

# What later lessons and quests look for, and below which fog.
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
        self.taken = {}  # what stands on a new island, by its cells
        self.under = {fog.uid: {} for fog in island.fogs}  # the same below each fog

    def has(self, name, flags):
        return name in self.pieces and self.pieces[name].has(flags)

    def covers(self, name, at):
        """All cells of a piece that is named by its lowest one."""
        x, y = at
        return [(x + a, y + b) for a in (0, 1) for b in (0, 1)] if self.has(name, Flag.Multicellular) else [at]

    def ground(self):
        island = self.island
        need(len(island.sections['tiles']) == SIZE and all(len(line) == SIZE for line in island.sections['tiles']), 'tile map is not 40 x 40')
        need(set(island.tiles.values()) <= set(TILES), 'unknown tile')
        need(len(island.areas) == SIZE * SIZE, 'area map is not 40 x 40')
        for i in range(SIZE):
            for c in (i, 0), (i, SIZE - 1), (0, i), (SIZE - 1, i):
                need(island.tiles[c] == '~', 'no water at the edge', c)
        for c, area in island.areas.items():
            need((area != '..') == (c in island.ground), 'areas and tiles disagree at', c)
        need(len(island.start) >= 55, 'start area is small')
        need(island.tiles[FERGAL] == ':', 'the leprechaun stands at 2,19 on scenery')

    def first_pieces(self):
        first = self.island.first
        for name, where in first.items():
            need(name in self.pieces and name not in ('Fog', 'Mist'), 'piece cannot start on the field', name)
            for c in (c for at in where for c in self.covers(name, at)):
                need(c in self.island.start, name, 'outside the start area at', c)
                need(c not in self.taken, 'two pieces at', c)
                self.taken[c] = name
        for name, where in TAUGHT.items():
            need(set(first.get(name, [])) == where, name, 'must stand exactly on', sorted(where))
        need(not {'NPC_A', 'PR_C4'} & set(first), 'an ending of the first lessons stands there already')
        need(FIRST_LIGHT not in self.taken, '20,12 must stay free for the first lamplight')
        need(len(first.get('NPC_A1', [])) == 3, 'exactly three NPC_A1')

    def first_lessons(self):
        """Every drag that they ask for merges three, and nothing is left over."""
        board = dict(self.taken)

        def merge(source, target, result):
            name = board.pop(source, None)
            alike = joined([target], {c for c, other in board.items() if other == name}) if board.get(target) == name else set()
            need(name and len(alike) + 1 == 3, 'lesson: dropping', source, 'on', target, 'joins', len(alike) + 1)
            for c in alike:
                board.pop(c, None)
            board[target] = result

        portraits = self.island.first.get('NPC_A1', [])
        corner = min(x for x, _ in portraits), min(y for _, y in portraits)
        need(corner in portraits, 'no NPC_A1 on the corner', corner)
        merge(corner, min((c for c in portraits if c != corner), key=lambda c: (c[0] - corner[0]) ** 2 + (c[1] - corner[1]) ** 2), 'NPC_A')
        for drag in DRAGS:
            merge(*drag)
        need(list(board.values()).count('PR_C4') == 1 and len(board) == 2, 'the lessons leave', board)

    def fog_by_fog(self):
        need(len(self.fogs) == len(self.island.fogs), 'fog names repeat')
        need(len({fog.centre for fog in self.island.fogs}) == len(self.island.fogs), 'fog centres repeat')
        for uid, fog in self.fogs.items():
            need(fog.cells and fog.cells <= self.island.ground, uid, 'has no ground')
            need(fog.centre in fog.cells, uid, 'centre outside')
            need(len(joined([fog.centre], fog.cells)) == len(fog.cells), uid, 'falls into pieces')
            need(re.fullmatch(r'Fog \d+(_\d)?', uid) and len(uid) <= 31, uid, 'badly named')
            need(fog.needs == '-' or fog.needs in self.pieces, uid, 'waits for an unknown piece')
            need(fog.price > 0 or not fog.open, uid, 'has no price')
            for name, where in fog.under.items():
                need(name in self.pieces and name not in ('Fog', 'Mist'), uid, 'unknown piece', name)
                need(not re.match(r'^OB[123]_[C-M]$', name), uid, name, 'cannot be built')
                for c in (c for at in where for c in self.covers(name, at)):
                    need(c in fog.cells, uid, name, 'outside at', c)
                    need(c not in self.under[uid], uid, 'two pieces at', c)
                    self.under[uid][c] = name

    def kept_cells(self):
        """Beside an enemy nothing can be used until he is paid: there is room for chests there, and for nothing that is needed."""
        for uid, fog in self.fogs.items():
            under = self.under[uid]
            for at in (c for c, name in under.items() if self.has(name, Flag.Enemy)):
                for c in around(at):
                    need(c in fog.cells and (c not in under or self.has(under[c], Flag.Chest)), uid, under[at], 'shuts in', under.get(c, 'ground'), 'at', c)

    def what_lessons_need(self):
        for name in [f'{chain}MFake' for chain in CHAINS] + [f'MN_{chain}' for chain in CHAINS]:
            where = [fog.uid for fog in self.island.fogs for _ in fog.under.get(name, [])]
            need(len(where) == 1, name, 'lies under', where or 'no fog')
            need(name not in PLINTHS or where == [PLINTHS[name]], name, 'belongs under', PLINTHS.get(name))
        for uid in NAMED_FOGS:
            need(uid in self.fogs, uid, 'is missing')
        for uid, pieces in EXACTLY.items():
            for name, where in pieces.items():
                need(set(self.fogs[uid].under.get(name, [])) == where, uid, name, 'must lie exactly on', sorted(where))
        first = self.island.fogs[0].under
        need(len(first.get('Worker1', [])) == 2 and len(first.get('A1', [])) >= 3 and {'OB1_TT', 'OB2_TT'} <= set(first),
             'first fog lacks builders, crumbs or driftwood')
        need(any(self.has(name, Flag.Fake | Flag.Workplace) and not self.has(name, Flag.Multicellular) for name in self.fogs['Fog 7_1'].under),
             'Fog 7_1 has no one-cell building site')

    def order_of_fogs(self):
        """Opened by price, with not one tree felled: each touches open ground, and what lessons need is within reach."""
        playable = [fog for fog in self.island.fogs if fog.open]
        prices, levels = [fog.price for fog in playable], [fog.level for fog in playable]
        need(prices == sorted(prices) and len(set(prices)) == len(prices), 'fog prices must rise')
        need(levels == sorted(levels), 'fog levels must rise')
        need(self.fogs['Fog 3_1'].needs == 'RC_I', 'Fog 3_1 must wait for the first order')
        first = self.island.fogs[0]
        need(first.price <= 3 and first.level == 1 and first.needs == '-', 'the first lamplight must pay for the first fog')
        opened, within_reach = set(self.island.start), set(self.island.start)
        free = set()  # of trees, below all fogs so far
        for fog in self.island.fogs:
            under = self.under[fog.uid]
            free |= {c for c in fog.cells if not self.has(under.get(c), Flag.Tree)}
            need(any(c in opened for own in fog.cells for c in around(own)), fog.uid, 'touches no open ground when its turn comes')
            if not fog.open:
                continue
            opened |= fog.cells
            within_reach = joined(within_reach, within_reach | free)
            for name in WITHIN_REACH.get(fog.uid, []):
                need(name in fog.under, fog.uid, 'lacks', name)
                for c in fog.under.get(name, []):
                    need(c in within_reach, fog.uid, name, 'at', c, 'is walled in by trees')
            need(len(fog.cells - set(under)) >= .15 * len(fog.cells), fog.uid, 'leaves no room')

    def dead_ends(self):
        """Islanders come from portraits anywhere, a wonder needs its plinth; in the end every fog must open."""
        opened, waiting = set(self.island.start), [fog for fog in self.island.fogs if fog.open]
        while waiting:
            wonders = {name.removesuffix('Fake') for fog in self.island.fogs if fog.cells <= opened for name in fog.under if name.endswith('MFake')}
            now = [fog for fog in waiting if (fog.needs == '-' or fog.needs.startswith(('NPC_', 'RC_')) or fog.needs in wonders) and
                   any(c in opened for own in fog.cells for c in around(own))]
            if not now:
                return need(False, 'can never open:', *[fog.uid for fog in waiting])
            for fog in now:
                opened |= fog.cells
                waiting.remove(fog)

    def separate_ground(self):
        """Islands for sale and mists: never part of the player's own ground, which is the largest without fog and trees."""
        island = self.island
        active = [row['active'] for row in island.for_sale]
        need(active.count('yes') >= 3 and active == sorted(active, reverse=True), 'three islands for sale, those on sale first')
        elsewhere = {self.island_for_sale(row) for row in island.for_sale} | {self.mists()}
        need(island.for_sale[1]['bridge'] == 'no', 'the second island appears during the first lessons: a bridge would pull the camera away')

        covered = Counter(c for fog in island.fogs for c in fog.cells)
        need(all(times == 1 for times in covered.values()) and not island.start & set(covered), 'fogs overlap')
        free = {c for c in island.ground if not covered[c] and not self.has(self.taken.get(c), Flag.Tree)}
        grounds = []
        while free:
            grounds.append(joined([min(free)], free))
            free -= grounds[-1]
        own = [ground for ground in grounds if not ground & elsewhere]
        need(own and max(own, key=len) == island.start, 'the start area is not the largest free ground')

    def island_for_sale(self, row):
        """Answers its middle."""
        uid, ground = row['uid'], self.island.area(row['code'])
        middle = tuple(round(sum(part) / len(ground)) for part in zip(*ground))
        need(middle in ground and cell(row['centre']) in ground, uid, 'has its middle in the water')
        need(not any(c in self.island.ground and c not in ground for own in ground for c in around(own)), uid, 'touches other ground')
        need(row['price'].startswith('Cash') == (row['product'] != '-'), uid, 'price and store product disagree')
        under = placed(row['under'])
        spots = [c for name, where in under.items() for at in where for c in self.covers(name, at)]
        need(len(spots) == len(set(spots)) and set(spots) <= ground and set(under) <= set(self.pieces), uid, 'pieces do not fit')
        return middle

    def mists(self):
        """Answers where the cheapest one is."""
        mists = {cell(row['cell']): row for row in self.island.mists}
        prices = [int(row['price']) for row in self.island.mists]
        need(len(set(prices)) == len(prices) and min(prices) > 0, 'mist prices must differ and be above 0')
        need(set(mists) == self.island.area('mm'), 'mist cells and map disagree')
        need(all(row['under'] == '-' or row['under'] in self.pieces for row in mists.values()), 'unknown piece under a mist')
        x, y = cheapest = min(mists, key=lambda c: int(mists[c]['price']))
        need(abs(x - FERGAL[0]) + abs(y - FERGAL[1]) <= 2, 'the cheapest mist lies far from the leprechaun')
        return cheapest


def main(content):
    island = Island(content / 'island.txt')
    check = Check(island, by_name(read_chains(content / 'chains.tsv')))
    for rules in (check.ground, check.first_pieces, check.first_lessons, check.fog_by_fog, check.kept_cells, check.what_lessons_need, check.order_of_fogs,
                  check.dead_ends, check.separate_ground):
        rules()
    return report(f'island.txt: {len(island.ground)} ground cells, {len(island.start)} in the start area, {len(island.fogs)} fogs,',
                  f'{len(island.mists)} mists, {len(island.for_sale)} islands for sale')


if __name__ == '__main__':
    run(main)
