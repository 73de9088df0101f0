#!/usr/bin/env python3
"""piece_ids.py CONTENT HEADER [SOURCES...]: writes a header with the ids of all piece types.

Nearly all code includes the header, so each change compiles the whole game again. Therefore an old header is kept if all
ids that the sources use are right. Names in comments and strings don't count: the game looks up "PB1" while it runs.
"""
import re
import sys
from pathlib import Path

from pieces import read_chains

HEAD = """// The ids of all piece types. The build writes this file from content/chains.tsv. A3Fake is the building site of A3.
// An id is group * 1000000 + family * 10000 + chain * 100 + position in the chain.
#pragma once

namespace PieceType {
enum Id : int {
"""

lines = []
for row, pieces in read_chains(Path(sys.argv[1]) / 'chains.tsv'):
    ids = ' '.join(f'{piece.name} = {piece.id},' for piece in sorted(pieces, key=lambda piece: piece.id))
    lines.append(f"    {ids}  // {row['shows']}\n")
text = HEAD + ''.join(lines) + '};\n}  // namespace PieceType\n'


# Comments and strings are matched together, since each may contain what looks like the other. The character '"' begins
# no string.
COMMENT_OR_TEXT = re.compile(r'//[^\n]*|/\*.*?\*/|R"(\w*)\(.*?\)\1"|"(?:\\.|[^"\\\n])*"|\'\\?"\'', re.DOTALL)


def names_in(code):
    return re.findall(r'\w+', COMMENT_OR_TEXT.sub(' ', code))


def ids_in(text):
    return dict(re.findall(r'(\w+) = (-?\d+),', text))


def serves(old):
    changed = {name for name, _ in ids_in(old).items() ^ ids_in(text).items()}
    return old.startswith(HEAD) and (not changed or not any(
        changed.intersection(names_in(path.read_text(encoding='utf-8')))
        for folder in sys.argv[3:] for path in Path(folder).rglob('[!.]*.*') if path.suffix in ('.h', '.cpp')))


header = Path(sys.argv[2])
if not header.exists() or not serves(header.read_text(encoding='utf-8')):
    header.parent.mkdir(parents=True, exist_ok=True)
    header.write_text(text, encoding='utf-8')
