#!/usr/bin/env python3
"""The ids of all piece types as names for the code: piece_ids.py CONTENT HEADER"""
import sys
from pathlib import Path

from pieces import read_chains

HEAD = """// Made from content/chains.tsv: the ids of all piece types. A name with Fake is the building site of the next one.
// An id is group * 1000000 + family * 10000 + chain * 100 + place in the chain.
#pragma once

namespace PieceType {
enum Id : int {
"""

lines = []
for row, pieces in read_chains(Path(sys.argv[1]) / 'chains.tsv'):
    ids = ' '.join(f'{piece.name} = {piece.id},' for piece in sorted(pieces, key=lambda piece: piece.id))
    lines.append(f"    {ids}  // {row['shows']}\n")
text = HEAD + ''.join(lines) + '};\n}  // namespace PieceType\n'

header = Path(sys.argv[2])
if not header.exists() or header.read_text(encoding='utf-8') != text:  # else all code would be built anew
    header.parent.mkdir(parents=True, exist_ok=True)
    header.write_text(text, encoding='utf-8')
