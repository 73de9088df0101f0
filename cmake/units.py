"""units.py ROOM...: prints "FILE UNIT" for each .cpp of each room, so that about ten are compiled at once, as one.

They read the same headers, which takes longer than the code itself. Files of a unit see each other's names: those that
would clash, with one another or with what their headers declare, come into different units, and those that open other
names by `using` come last.
"""
import functools
import pathlib
import re
import sys

SIZE = 10
SOURCE = pathlib.Path(__file__).resolve().parent.parent / "src"
INCLUDE = re.compile(r'^#include "(.+)"', re.M)
TYPE = re.compile(r"^(?:struct|class|enum class|enum|using) (\w+)", re.M)
OWN_TYPE = re.compile(TYPE.pattern + r"\b(?! *;)", re.M)
NAME = re.compile(r"^(?!using|namespace|return|template|struct|class|enum|else|extern|[ ])[\w:<>,&* ]*?[\w>][ &*]+"
                  r"(\w+)(?= ?[({=;\[])|^} (\w+)", re.M)
CONSTANTS = re.compile(r"^(?:static )?const.*", re.M)  # kOne = 1, kTwo = 2;
OPENS = re.compile(r"^using (?:enum|namespace) .*;", re.M)


@functools.cache
def homes(header):
    """Which header defines what, of all that it includes: two may use one name where no file reads both."""
    if not header.exists():
        return {}
    text = header.read_text(encoding="utf-8")
    all_of = {} if re.search("^namespace", text, re.M) else dict.fromkeys(OWN_TYPE.findall(text), header)
    for name in INCLUDE.findall(text):
        all_of |= homes(SOURCE / name)
    return all_of


@functools.cache
def types(header):
    """What it and all that it includes declare."""
    if not header.exists():
        return frozenset()  # made by the build
    text = header.read_text(encoding="utf-8")
    return frozenset(TYPE.findall(text)).union(*(types(SOURCE / name) for name in INCLUDE.findall(text)))


class File:
    def __init__(self, path):
        text = path.read_text(encoding="utf-8")
        self.path = path
        self.own = {*OWN_TYPE.findall(text), *(a or b for a, b in NAME.findall(text))}.union(
            *(re.findall(r"(\w+) = ", line) for line in CONSTANTS.findall(text))) - {"registered", "in_templates"}
        self.homes = {}
        for name in INCLUDE.findall(text):
            self.homes |= homes(SOURCE / name)
        self.seen = set().union(*(types(SOURCE / name) for name in INCLUDE.findall(text)))
        self.opens = OPENS.findall(text)

    def fits(self, other):
        return not (self.own & other.own or self.own & other.seen or self.seen & other.own or
                    other.opens and self.opens != other.opens or
                    any(self.homes.get(name, home) != home for name, home in other.homes.items()))


for room in sys.argv[1:]:
    units = []
    for file in sorted(map(File, (SOURCE / room).rglob("*.cpp")), key=lambda file: (file.opens, file.path)):
        unit = next((unit for unit in units if len(unit) < SIZE and all(map(file.fits, unit))), None)
        if unit is None:
            units.append(unit := [])
        unit.append(file)
        print(file.path, units.index(unit))
