"""units.py UNITS FILE...: writes units into the folder UNITS, each of about twenty of the files, which are compiled as one;
prints what is to be compiled: the units, and the files that stay by themselves.

They read the same headers, which takes longer than the code itself. Files of a unit see each other's names: those that
would clash, with one another or with what their headers declare, come into different units, and those that open other
names by `using` come last.

Files that build/apart lists are compiled by themselves: those that somebody is working on. The others stay where they
are meanwhile, so that only what she changes is compiled anew; a new file finds its unit once it is committed.
"""
import functools
import pathlib
import re
import subprocess
import sys

SIZE = 25
ROOT = pathlib.Path(__file__).resolve().parent.parent
LIST = ROOT / "build/apart"
APART = {ROOT / line for line in LIST.read_text(encoding="utf-8").splitlines()} if LIST.exists() else set()
INCLUDE = re.compile(r'^#include "(.+)"', re.M)
TYPE = re.compile(r"^(?:struct|class|enum class|enum|using(?! enum| namespace)) (\w+)", re.M)
OWN_TYPE = re.compile(TYPE.pattern + r"\b(?! *;)", re.M)
NAME = re.compile(r"^(?!using|namespace|return|template|struct|class|enum|else|extern|[ ])[\w:<>,&* ]*?[\w>][ &*]+"
                  r"(\w+)(?= ?[({=;\[])|^} (?!catch)(\w+)", re.M)
CONSTANTS = re.compile(r"^(?:static )?const.*", re.M)  # kOne = 1, kTwo = 2;
OPENS = re.compile(r"^using (?:enum|namespace) .*;", re.M)


def committed(path):
    """Its text, without what somebody is changing. A new file is empty."""
    if path not in APART:
        return path.read_text(encoding="utf-8")
    name = f"HEAD:{path.relative_to(ROOT).as_posix()}"
    return subprocess.run(["git", "show", name], cwd=ROOT, capture_output=True, text=True, encoding="utf-8").stdout


@functools.cache
def find(name):
    """None: made by the build."""
    return next((ROOT / folder / name for folder in ("src", "tests") if (ROOT / folder / name).exists()), None)


@functools.cache
def homes(name):
    """Which header defines what, of all that it includes: two may use one name where no file reads both."""
    header = find(name)
    if not header:
        return {}
    text = committed(header)
    all_of = {} if re.search("^namespace", text, re.M) else dict.fromkeys(OWN_TYPE.findall(text), header)
    for included in INCLUDE.findall(text):
        all_of |= homes(included)
    return all_of


@functools.cache
def types(name):
    """What it and all that it includes declare."""
    header = find(name)
    if not header:
        return frozenset()
    text = committed(header)
    return frozenset(TYPE.findall(text)).union(*map(types, INCLUDE.findall(text)))


class File:
    def __init__(self, path):
        text = committed(path)
        self.path = path
        self.own = {*OWN_TYPE.findall(text), *(a or b for a, b in NAME.findall(text))}.union(
            *(re.findall(r"(\w+) = ", line) for line in CONSTANTS.findall(text))) - {"registered", "in_templates"}
        self.homes = {}
        for name in INCLUDE.findall(text):
            self.homes |= homes(name)
        self.seen = set().union(*map(types, INCLUDE.findall(text)))
        self.opens = OPENS.findall(text)

    def fits(self, other):
        return not (self.own & other.own or self.own & other.seen or self.seen & other.own or
                    self.opens and other.opens and self.opens != other.opens or
                    any(self.homes.get(name, home) != home for name, home in other.homes.items()))


def pack(files):
    """Into as few units as can be, those of a folder together. The difficult ones choose first, and come last."""
    units = [[] for _ in range(-(-len(files) // 20))]
    for file in sorted(files, key=lambda file: not file.opens):
        fitting = [unit for unit in units if len(unit) < SIZE and all(map(file.fits, unit))]
        if not fitting:
            units.append([])
            fitting = units[-1:]
        max(fitting, key=lambda unit: sum(other.path.parent == file.path.parent for other in unit)).insert(0, file)
    return units


def write(file, text):
    if not file.exists() or file.read_text(encoding="utf-8") != text:
        file.write_text(text, encoding="utf-8")


folder, *names = sys.argv[1:]
folder = pathlib.Path(folder)
folder.mkdir(parents=True, exist_ok=True)
old = {*folder.iterdir()}
paths = [*map(pathlib.Path, names)]
for number, unit in enumerate(pack([File(path) for path in sorted(paths) if committed(path)])):
    # Many a file calls what puts its class into a table `registered` or `in_templates`: in each it is another name. No
    # line names this checkout: what one compiled serves all others.
    lines = [f"#undef registered\n#undef in_templates\n#define registered registered_{i}\n#define in_templates registered\n"
             f'#include "{file.path.relative_to(ROOT).as_posix()}"\n'
             for i, file in enumerate(unit) if file.path not in APART]
    if lines:
        write(folder / f"{number}.cpp", "".join(lines))
        old.discard(folder / f"{number}.cpp")
        print(folder / f"{number}.cpp")
for file in old:
    file.unlink()
for path in paths:
    if path in APART:
        print(path)
