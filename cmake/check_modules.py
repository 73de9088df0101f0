"""check_modules.py STAMP MODULE...: fails if a module of src/ includes one that comes later in the list. Otherwise
updates the file STAMP."""
import pathlib
import re
import sys

stamp, *modules = sys.argv[1:]
source = pathlib.Path(__file__).resolve().parent.parent / "src"


def module_of(path):
    return next((i for i, module in enumerate(modules) if path.startswith(module + "/")), None)


wrong = 0
for path in sorted(source.rglob("[!.]*.*")):
    name = path.relative_to(source).as_posix()
    here = module_of(name)
    if here is None:
        print(f"{path}:1: error: isn't in a module listed in cmake/Modules.cmake")
        wrong += 1
        continue
    for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        include = re.match(r'\s*#\s*include\s*"([^"]+)"', line)
        there = module_of(include[1]) if include else None
        if there is not None and there > here:
            print(f"{path}:{number}: error: the module {modules[here]} can't include {include[1]}, since {modules[there]} comes later")
            wrong += 1
if wrong:
    sys.exit("A module can include only modules that come before it in cmake/Modules.cmake. If it needs something from a later\n"
             "module, declare a small interface in the earlier one, and implement it in the later one or in app.")
pathlib.Path(stamp).touch()
