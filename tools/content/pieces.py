"""The pieces of chains.tsv: what each one is, its level in its chain, and what it costs."""
import math
import re
import sys
from enum import IntFlag

from enums import values_of
from tables import Row, amount, read_lines

Flag = IntFlag('Flag', values_of('board/piece_type.h', 'PieceTypeFilter'))
FAMILIES = ('special', 'pattern', 'main', 'seasonal', 'island event', 'event surprise', 'extra', 'character', 'booster', 'resource', 'order', 'production',
            'fallow field', 'obstacle', 'island obstacle', 'mine', 'holder', 'bag', 'chest', 'single chest', 'event chest', 'treasure chest')


class Piece:
    """One type, with its row of the table."""

    def __init__(self, name, number, flags, row):
        self.name, self.id, self.flags, self.row = name, number, flags, row
        self.site = bool(flags & Flag.Fake)
        self.level = 0  # its level in the chain, from 1; a building site has that of what is built there
        self.place = 0  # its place in the lists of the table, from 1, which leave out building sites
        self.chain = []  # of which it is one, without building sites

    def has(self, flags):
        return self.flags & flags == flags


def flags_of(text, names):
    """The flags of each piece: in groups, a blank between them, "Simple+Seed:3" for three pieces in a row, the last group for all
    that follow. A name that ends in Fake is a building site of the next piece: its flags, and Fake and Workplace."""
    groups = []
    for group in text.split():
        words, _, count = group.partition(':')
        flags = Flag(0)
        for word in words.split('+') if words != '-' else []:
            flags |= Flag[word]
        groups += [flags] * int(count or 1)
    found = []
    for name in names:
        if name.endswith('Fake'):
            found.append((groups[0] & ~Flag.Removable) | Flag.Fake | Flag.Workplace)
        else:
            found.append(groups[0])
            groups = groups[1:] or groups
    return found


def count_levels(pieces, name):
    level = 0
    for piece in pieces:
        level += not piece.site
        setattr(piece, name, level + piece.site)


def check_lists(row, pieces):
    """A list that is too short would leave a new piece at the top without its price, its gifts or its time."""
    if row['family'] == 'main' and not (len(pieces) > 2 and pieces[-2].site and pieces[-1].has(Flag.Multicellular)):
        sys.exit(f'{row.where}: a chain of the family main ends with its wonder and the site of that, as AMFake and AM')
    if row['family'] == 'extra' and [piece.name[-1:] for piece in pieces if not piece.site] != [*'123456789', 'e']:
        sys.exit(f'{row.where}: a set of toys (extra) has nine, numbered, and a spare last one that fades, as EXT_A9Fade')
    chain = [piece for piece in pieces if not piece.site and not piece.name.endswith('Fade')]
    bought = [piece for piece in chain if row['family'] != 'main' or not piece.has(Flag.Multicellular)]  # not wonders
    for column, wanted, found in (('price', bought, level_amounts(row['price'])[1]), ('gives', chain, level_amounts(row['gives'])[1]),
                                  ('build_s', chain, row['build_s'].split())):
        if len(found) != len(wanted) and (len(found) > 1 or row['family'] == 'main'):
            sys.exit(f'{row.where}: {column} has {len(found)} items for {len(wanted)} pieces, up to {wanted[-1].name}')


def read_chains(path):
    """Each row of the table with its pieces, in the order in which they merge."""
    lines = [line for line in read_lines(path) if line and not line.startswith('#')]
    columns = lines[0].split('\t')
    chains, taken = [], set()
    for line in lines[1:]:
        row = Row(line, columns)
        if row['family'] not in FAMILIES:
            sys.exit(f'{row.where}: no family is called {row["family"]}. There are: {", ".join(FAMILIES)}')
        ids = dict(entry.split('=') for entry in row['pieces'].split())
        for known in (*ids, *ids.values()):
            if known in taken:
                sys.exit(f'{row.where}: {known} is taken by another piece')
            taken.add(known)
        pieces = [Piece(name, int(ids[name]), flags, row) for name, flags in zip(ids, flags_of(row['flags'], ids))]
        count_levels(pieces, 'place')
        if row['family'] in ('character', 'booster'):  # the parts merge into the one that is named first
            pieces = pieces[1:] + pieces[:1]
        count_levels(pieces, 'level')
        chain = [piece for piece in pieces if not piece.site]
        for piece in pieces:
            piece.chain = chain
        check_lists(row, pieces)
        chains.append((row, pieces))
    return chains


def by_name(chains):
    return {piece.name: piece for _, pieces in chains for piece in pieces}


# ---- lists in the table: one item for each level

def level_amounts(text):
    """"Coins 3 7 17" -> what each level has: a currency and its amounts; none for "-" and words."""
    words = text.split(';')[0].split()
    if len(words) < 2 or not all(re.fullmatch(r'\d+', w) for w in words[1:]):
        return None, []
    return words[0], [int(w) for w in words[1:]]


def at_level(values, level):
    return values[level - 1] if 0 < level <= len(values) else None


def build_seconds(piece):
    return at_level([int(t) if t.isdigit() else 0 for t in piece.row['build_s'].split()], piece.place) or 0


def built_at_home(chains):
    """All that building sites of the main island become: houses, what a season brings, and toys."""
    return [piece for row, pieces in chains if row['family'] in ('main', 'seasonal', 'extra')
            for before, piece in zip(pieces, pieces[1:]) if before.site]


def exchange_price(piece):
    """What one costs: to buy, as the table has it, or to build ("Energy 0 1 2 to build") or work anew ("Coins 20 to rebuild")."""
    text = piece.row['energy'] if piece.row['price'] == '-' and piece.row['energy'].endswith(' to build') else piece.row['price']
    if rebuilt := re.fullmatch(r'(\w+ \d+) to rebuild', text):
        return amount(rebuilt[1])
    currency, prices = level_amounts(text.removesuffix(' to build'))
    price = at_level(prices, piece.place)
    return {'Currency': currency, 'Amount': price} if price else None


def clone_price(piece, gingerbread, coins_a_crystal):
    """What a copy costs. A toy costs as much as gingerbread of its level."""
    family, price = piece.row['family'], exchange_price(piece)
    if family == 'extra' and piece.place <= len(gingerbread):
        return clone_price(gingerbread[piece.place - 1], gingerbread, coins_a_crystal)
    if family in ('main', 'seasonal') and piece.place >= 5 and price:
        return {'Currency': 'Crystals', 'Amount': max(3, math.ceil(price['Amount'] / coins_a_crystal))}
    return price if family == 'character' else None
