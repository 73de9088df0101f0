"""The game's enumerations, as its headers have them: tables hold their numbers."""
import re
import sys
from pathlib import Path

CODE = Path(__file__).parents[2] / 'src'


def values_of(header, enum):
    """The number of each name. CMakeLists.txt lists the header, too: else a new value comes into no table."""
    code = re.sub(r'//.*', '', (CODE / header).read_text(encoding='utf-8'))
    found = re.search(rf'\benum (?:class )?{enum}\b[^;{{]*{{(.*?)}}', code, re.DOTALL)
    if not found:
        sys.exit(f'{CODE / header} has no enum {enum}, whose numbers the tables hold')
    values, number = {}, 0
    for entry in filter(None, map(str.strip, found[1].split(','))):
        name, _, given = entry.partition(' = ')
        if given:  # "3", "1u << 3", "A << 3"
            first, _, places = given.partition(' << ')
            number = (values[first] if first in values else int(first.rstrip('u'))) << int(places or 0)
        values[name] = number
        number += 1
    return values
