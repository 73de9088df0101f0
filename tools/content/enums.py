"""Reads the numbers of enumerators from the game's headers, because tables contain these numbers."""
import re
import sys
from pathlib import Path

CODE = Path(__file__).parents[2] / 'src'


def values_of(header, enum):
    """Returns the number of each name. Also list the header in CMakeLists.txt: otherwise, the build doesn't notice new
    values."""
    code = re.sub(r'//.*', '', (CODE / header).read_text(encoding='utf-8'))
    found = re.search(rf'\benum (?:class )?{enum}\b[^;{{]*{{(.*?)}}', code, re.DOTALL)
    if not found:
        sys.exit(f'{CODE / header} has no enum {enum}, but the build needs its numbers for the tables')
    values, number = {}, 0
    for entry in filter(None, map(str.strip, found[1].split(','))):
        name, _, given = entry.partition(' = ')
        if given:  # For example "3", "1u << 3" or "A << 3".
            first, _, places = given.partition(' << ')
            number = (values[first] if first in values else int(first.rstrip('u'))) << int(places or 0)
        values[name] = number
        number += 1
    return values
