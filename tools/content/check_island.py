"""Checks island.txt against the rules that the game relies on. Prints what breaks; "island.txt: all rules hold" when nothing does."""
import os, re, sys
from collections import Counter
from pathlib import Path
from ground import around, cells, joined, read_sections
HERE = sys.argv[1]  # the folder of island.txt and chains.tsv
TILES = {'~': 10, ':': 20, 'g': 100, 's': 101, 'c': 102, 'f': 103}
SIZE = 40
faults = []


def need(ok, *text):
    if not ok: faults.append(' '.join(str(t) for t in text))


def pieces(text):
    found = []
    for part in (text.split('; ') if text != '-' else []):
        name, where = part.split(' ', 1)
        found += [(name, c) for c in cells(where)]
    return found


# ---- read
lines = read_sections(Path(HERE) / 'island.txt')
types, flags = {}, {}
for l in open(os.path.join(HERE, 'chains.tsv'), encoding='utf-8'):
    if l.startswith('#') or l.startswith('first_id'): continue
    f = l.rstrip('\n').split('\t')
    for p, v in zip(f[7].split(), f[8].split()):
        n, i = p.split('='); types[n] = int(i); flags[n] = int(v)
MULTI, TREE, FAKE, WORK = 2, 8192, 512, 4096
foot = lambda name, c: [(c[0] + a, c[1] + b) for a in (0, 1) for b in (0, 1)] if flags[name] & MULTI else [c]

tile = {(x, SIZE - 1 - r): ch for r, row in enumerate(lines['tiles']) for x, ch in enumerate(row)}
area = {(x, SIZE - 1 - r): a for r, row in enumerate(lines['areas']) for x, a in enumerate(row.split())}
start = {c for c, a in area.items() if a == 'SS'}
ground = {c for c, t in tile.items() if t in 'gscf'}
initial = {n: cells(w) for n, w in (l.split(': ') for l in lines['start'])}
fogs = []
for l in lines['fogs']:
    code, uid, centre, level, price, what, reward, is_open, under = l.split(' | ')
    fogs.append(dict(code=code, uid=uid, centre=cells(centre)[0], level=int(level), price=int(price), needs=what, open=is_open == 'yes', under=pieces(under), cells={c for c, a in area.items() if a == code}))
by = {f['uid']: f for f in fogs}
mists = [(u, cells(c)[0], int(p), w) for u, c, p, w in (l.split(' | ') for l in lines['mists'])]
islands = [l.split(' | ') for l in lines['islands']]

# ---- ground
need(len(lines['tiles']) == SIZE and all(len(r) == SIZE for r in lines['tiles']), 'tile map is not 40 x 40')
need(set(tile.values()) <= set(TILES), 'unknown tile')
need(len(area) == SIZE * SIZE, 'area map is not 40 x 40')
for i in range(SIZE):
    for c in ((i, 0), (i, SIZE - 1), (0, i), (SIZE - 1, i)): need(tile[c] == '~', 'no water at the edge', c)
for c, a in area.items(): need((a != '..') == (c in ground), 'areas and tiles disagree at', c)
need(start, 'no start area'); need(len(start) >= 55, 'start area is small')
need(tile[(2, 19)] == ':', 'the leprechaun stands at 2,19 on scenery')

# ---- pieces of a new field
taken = {}
for n, where in initial.items():
    need(n in types and n not in ('Fog', 'Mist'), 'piece cannot start on the field', n)
    for c in where:
        for q in foot(n, c):
            need(q in start, n, 'outside the start area at', q); need(q not in taken, 'two pieces at', q); taken[q] = n
want = {'PR_C1': {(20, 13), (21, 13), (21, 14), (19, 11), (20, 11), (21, 11)}, 'PR_C2': {(22, 13), (22, 14), (18, 11), (18, 13)}, 'PR_C3': {(18, 12)}}
for n, w in want.items(): need(set(initial.get(n, [])) == w, n, 'must stand exactly on', sorted(w))
need(not {'NPC_A', 'PR_C4'} & set(initial), 'an ending of the first lessons stands there already')
need((20, 12) not in taken, '20,12 must stay free for the first lamplight')
hosts = initial.get('NPC_A1', [])
need(len(hosts) == 3, 'exactly three NPC_A1')


def merge(board, source, target, result):
    """Drops source on target; three or more joined like pieces become one on the target."""
    kind = board.pop(source, None)
    alike = joined([target], {c for c, n in board.items() if n == kind}) if board.get(target) == kind else set()
    need(kind and len(alike) + 1 == 3, 'lesson: dropping', source, 'on', target, 'joins', len(alike) + 1)
    for c in alike: board.pop(c, None)
    board[target] = result


board = dict(taken)
corner = (min(x for x, _ in hosts), min(y for _, y in hosts))
need(corner in hosts, 'no NPC_A1 on the corner', corner)
near = min((c for c in hosts if c != corner), key=lambda c: (c[0] - corner[0]) ** 2 + (c[1] - corner[1]) ** 2)
merge(board, corner, near, 'NPC_A')
for a, b, n in (((20, 13), (21, 13), 'PR_C2'), ((21, 13), (22, 13), 'PR_C3'), ((21, 11), (19, 11), 'PR_C2'), ((18, 13), (18, 11), 'PR_C3'), ((22, 13), (18, 11), 'PR_C4')): merge(board, a, b, n)
need(list(board.values()).count('PR_C4') == 1 and len(board) == 2, 'the lessons leave', board)

# ---- fogs
covered = Counter(c for f in fogs for c in f['cells'])
need(len(by) == len(fogs), 'fog names repeat'); need(len({f['centre'] for f in fogs}) == len(fogs), 'fog centres repeat')
for f in fogs:
    u = f['uid']
    need(f['cells'] and f['cells'] <= ground, u, 'has no ground'); need(f['centre'] in f['cells'], u, 'centre outside')
    need(len(joined([f['centre']], f['cells'])) == len(f['cells']), u, 'falls into pieces')
    need(re.match(r'^Fog \d+(_\d)?$', u) and ';' not in u and len(u) <= 31, u, 'badly named')
    need(f['needs'] == '-' or f['needs'] in types, u, 'waits for an unknown piece'); need(f['price'] > 0 or not f['open'], u, 'has no price')
    f['at'] = {}
    for n, c in f['under']:
        need(n in types and n not in ('Fog', 'Mist'), u, 'unknown piece', n)
        need(not re.match(r'^OB[123]_[C-M]$', n), u, n, 'cannot be built')
        for q in foot(n, c): need(q in f['cells'], u, n, 'outside at', q); need(q not in f['at'], u, 'two pieces at', q); f['at'][q] = n
tower = {'AMFake': 'Fog 402', 'BMFake': 'Fog 7_1', 'CMFake': 'Fog 11_1', 'DMFake': 'Fog 13_1', 'EMFake': 'Fog 16_1', 'FMFake': 'Fog 18_1', 'GMFake': 'Fog 21_1', 'HMFake': 'Fog 23_1', 'IMFake': 'Fog 26_1', 'JMFake': 'Fog 27_1', 'KMFake': 'Fog 29_1'}
for n in ['%sMFake' % l for l in 'ABCDEFGHIJKLM'] + ['MN_' + l for l in 'ABCDEFGHIJKLM']:
    w = [f['uid'] for f in fogs for m, _ in f['under'] if m == n]
    need(len(w) == 1, n, 'lies under', w or 'no fog'); need(n not in tower or w == [tower[n]], n, 'belongs under', tower.get(n))
exact = {'Fog 4_1': {'A1': {(29, 7), (28, 8), (29, 8), (30, 8), (29, 9)}}, 'Fog 5_1': {'Boost_CR3': {(18, 9), (19, 9), (20, 8)}, 'A4': {(19, 10), (20, 10)}}}
for u, w in exact.items():
    for n, where in w.items(): need({c for m, c in by[u]['under'] if m == n} == where, u, n, 'must lie exactly on', sorted(where))
for u in ('Fog 3_1', 'Fog 4_1', 'Fog 402', 'Fog 5_1', 'Fog 6_1', 'Fog 7_1', 'Fog 8_1', 'Fog 14_1'): need(u in by, u, 'is missing')
lesson = {'Fog 1_1': ['Worker1', 'A1'], 'Fog 4_1': ['A1', 'PR_A1', 'PR_A2', 'PR_A3'], 'Fog 402': ['AMFake'], 'Fog 5_1': ['Boost_CR3', 'A4'], 'Fog 6_1': ['MN_A'], 'Fog 7_1': ['Boost_WR', 'BMFake']}
names = [n for f in fogs[:1] for n, _ in f['under']]
need(names.count('Worker1') == 2 and names.count('A1') >= 3 and 'OB1_TT' in names and 'OB2_TT' in names, 'first fog lacks builders, crumbs or driftwood')
need(any(flags[n] & FAKE and flags[n] & WORK and not flags[n] & MULTI for n, _ in by['Fog 7_1']['under']), 'Fog 7_1 has no one-cell building site')

# opening in the order of price, with not one tree felled: every fog must touch open ground, the lessons' pieces must be within reach
prices = [f['price'] for f in fogs if f['open']]; levels = [f['level'] for f in fogs if f['open']]
need(prices == sorted(prices) and len(set(prices)) == len(prices), 'fog prices must rise'); need(levels == sorted(levels), 'fog levels must rise')
need(by['Fog 3_1']['needs'] == 'RC_I', 'Fog 3_1 must wait for the first order')
need(fogs[0]['price'] <= 3 and fogs[0]['level'] == 1 and fogs[0]['needs'] == '-', 'the first lamplight must pay for the first fog')
opened, walk, room = set(start), set(start), []
for f in fogs:
    need(any(n in opened for c in f['cells'] for n in around(c)), f['uid'], 'touches no open ground when its turn comes')
    if not f['open']: continue
    opened |= f['cells']
    walk = joined(walk, walk | {c for g in fogs[:fogs.index(f) + 1] for c in g['cells'] if not flags.get(g['at'].get(c, ''), 0) & TREE})
    for n in lesson.get(f['uid'], []):
        need(any(m == n for m, _ in f['under']), f['uid'], 'lacks', n)
        for m, c in f['under']: need(m != n or c in walk, f['uid'], n, 'at', c, 'is walled in by trees')
    room.append(len(f['cells'] - set(f['at'])) / len(f['cells']))
need(min(room) >= .15, 'a fog leaves no room')

# no dead end: islanders come from portraits anywhere, a wonder needs its plinth; in the end every fog must open
ground_open, waiting = set(start), [f for f in fogs if f['open']]
while waiting:
    stands = {n[0] + 'M' for f in fogs if f['cells'] <= ground_open for n, _ in f['under'] if re.match(r'^[A-M]MFake$', n)}
    now = [f for f in waiting if (f['needs'] == '-' or f['needs'].startswith(('NPC_', 'RC_')) or f['needs'] in stands) and any(n in ground_open for c in f['cells'] for n in around(c))]
    if not now: need(False, 'can never open:', *[f['uid'] for f in waiting]); break
    for f in now: ground_open |= f['cells']; waiting.remove(f)

# ---- islands and mists: never part of the player's own ground
need(len([i for i in islands if i[2] == 'yes']) >= 3 and [i[2] for i in islands] == sorted((i[2] for i in islands), reverse=True), 'three islands for sale, those on sale first')
anchors = set()
for code, uid, _, centre, price, key, bridge, when, under in islands:
    own = {c for c, a in area.items() if a == code}
    mid = (round(sum(x for x, _ in own) / len(own)), round(sum(y for _, y in own) / len(own)))
    need(mid in own and cells(centre)[0] in own, uid, 'has its middle in the water'); anchors.add(mid)
    need(not any(n in ground and n not in own for c in own for n in around(c)), uid, 'touches other ground')
    need(price.startswith('Cash') == (key != '-'), uid, 'price and store product disagree')
    spots = [q for n, c in pieces(under) for q in foot(n, c)]
    need(len(spots) == len(set(spots)) and set(spots) <= own and all(n in types for n, _ in pieces(under)), uid, 'pieces do not fit')
need(islands[1][6] == 'no', 'the second island appears during the first lessons: a bridge would pull the camera away')
need(len({p for _, _, p, _ in mists}) == len(mists) and min(p for _, _, p, _ in mists) > 0, 'mist prices must differ and be above 0')
first = min(mists, key=lambda m: m[2]); need(abs(first[1][0] - 2) + abs(first[1][1] - 19) <= 2, 'the cheapest mist lies far from the leprechaun'); anchors.add(first[1])
need({c for _, c, _, _ in mists} == {c for c, a in area.items() if a == 'mm'}, 'mist cells and map disagree'); need(all(w == '-' or w in types for *_, w in mists), 'unknown piece under a mist')

# ---- the player's own ground is the largest joined group without fog, tree or anchor
free = {c for c in ground if not covered[c] and not flags.get(taken.get(c, ''), 0) & TREE}
groups = []
while free: g = joined([min(free)], free); free -= g; groups.append(g)
groups = [g for g in groups if not g & anchors]
need(groups and max(groups, key=len) == start, 'the start area is not the largest free ground')
need(all(v == 1 for v in covered.values()) and not start & set(covered), 'fogs overlap')

for f in faults: print('broken:', f)
print('%d ground cells, %d in the start area, %d fogs, %d mists, %d islands' % (len(ground), len(start), len(fogs), len(mists), len(islands)))
if not faults: print('island.txt: all rules hold')
sys.exit(bool(faults))
