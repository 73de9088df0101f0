"""Reads all piece types from chains.tsv: flags, levels and prices."""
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
    """A piece type."""

    def __init__(self, name, number, flags, row):
        self.name, self.id, self.flags, self.row = name, number, flags, row
        self.site = bool(flags & Flag.Fake)
        self.level = 0  # In the chain, from 1. For a building site: the level of its building.
        self.place = 0  # Position in the row's lists, from 1. For a building site: that of its building.
        self.chain = []  # All pieces of its chain, without building sites.

    def has(self, flags):
        return self.flags & flags == flags


def flags_of(text, names):
    """Returns the flags of each piece. `text`: groups of flags, separated by spaces. "Simple+Seed:3" is for three
    pieces, the last group for all others. Building sites (names that end in Fake) have the flags of the next piece,
    without Removable, and also Fake and Workplace."""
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
    """Stops the build if a list is too short: the top pieces would have no price, no reward or no building time."""
    if row['family'] == 'main' and not (len(pieces) > 2 and pieces[-2].site and pieces[-1].has(Flag.Multicellular)):
        sys.exit(f'{row.where}: a chain of the family main must end with the plinth of its wonder and the wonder, such as AMFake and AM')
    if row['family'] == 'extra' and [piece.name[-1:] for piece in pieces if not piece.site] != [*'123456789', 'e']:
        sys.exit(f'{row.where}: a chain of the family extra must have nine toys, numbered 1 to 9, then a copy of the last, such as EXT_A9Fade')
    chain = [piece for piece in pieces if not piece.site and not piece.name.endswith('Fade')]
    bought = [piece for piece in chain if row['family'] != 'main' or not piece.has(Flag.Multicellular)]  # Without wonders.
    for column, wanted, found in (('price', bought, level_amounts(row['price'])[1]), ('gives', chain, level_amounts(row['gives'])[1]),
                                  ('build_s', chain, row['build_s'].split())):
        if len(found) != len(wanted) and (len(found) > 1 or row['family'] == 'main'):
            sys.exit(f'{row.where}: {column} has {len(found)} items, but needs {len(wanted)}: one for each piece up to {wanted[-1].name}')


def read_chains(path):
    """Returns each row of the table with its pieces, in the order in which they merge."""
    lines = [line for line in read_lines(path) if line and not line.startswith('#')]
    columns = lines[0].split('\t')
    chains, taken = [], set()
    for line in lines[1:]:
        row = Row(line, columns)
        if row['family'] not in FAMILIES:
            sys.exit(f'{row.where}: unknown family {row["family"]}. There are: {", ".join(FAMILIES)}')
        ids = dict(entry.split('=') for entry in row['pieces'].split())
        for known in (*ids, *ids.values()):
            if known in taken:
                sys.exit(f'{row.where}: another piece already has the name or id {known}')
            taken.add(known)
        pieces = [Piece(name, int(ids[name]), flags, row) for name, flags in zip(ids, flags_of(row['flags'], ids))]
        count_levels(pieces, 'place')
        if row['family'] in ('character', 'booster'):  # The first piece in the row is the last of the chain.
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
    """Reads the currency and the amount for each level from a text such as "Coins 3 7 17". Returns (None, []) for other
    texts, such as "-"."""
    words = text.split(';')[0].split()
    if len(words) < 2 or not all(re.fullmatch(r'\d+', w) for w in words[1:]):
        return None, []
    return words[0], [int(w) for w in words[1:]]


def at_level(values, level):
    return values[level - 1] if 0 < level <= len(values) else None


def build_seconds(piece):
    return at_level([int(t) if t.isdigit() else 0 for t in piece.row['build_s'].split()], piece.place) or 0


def built_at_home(chains):
    """Returns all pieces of the main island that have a building site: houses, pieces of seasons, and toys."""
    return [piece for row, pieces in chains if row['family'] in ('main', 'seasonal', 'extra')
            for before, piece in zip(pieces, pieces[1:]) if before.site]


def exchange_price(piece):
    """Returns the price for buying the piece, building it ("Energy 0 1 2 to build") or rebuilding it ("Coins 20 to
    rebuild"). None if there is none."""
    text = piece.row['energy'] if piece.row['price'] == '-' and piece.row['energy'].endswith(' to build') else piece.row['price']
    if rebuilt := re.fullmatch(r'(\w+ \d+) to rebuild', text):
        return amount(rebuilt[1])
    currency, prices = level_amounts(text.removesuffix(' to build'))
    price = at_level(prices, piece.place)
    return {'Currency': currency, 'Amount': price} if price else None


def clone_price(piece, gingerbread, coins_a_crystal):
    """Returns the price of a copy. Toys cost as much as gingerbread of the same level."""
    family, price = piece.row['family'], exchange_price(piece)
    if family == 'extra' and piece.place <= len(gingerbread):
        return clone_price(gingerbread[piece.place - 1], gingerbread, coins_a_crystal)
    if family in ('main', 'seasonal') and piece.place >= 5 and price:
        return {'Currency': 'Crystals', 'Amount': max(3, math.ceil(price['Amount'] / coins_a_crystal))}
    return price if family == 'character' else None
