"""check_rooms.py STAMP ROOM...: refuses every include of src/ that goes up: the rooms come lowest first."""
import pathlib
import re
import sys

stamp, *rooms = sys.argv[1:]
source = pathlib.Path(__file__).resolve().parent.parent / "src"


def room_of(path):
    return next((i for i, room in enumerate(rooms) if path.startswith(room + "/")), None)


wrong = 0
for path in sorted(source.rglob("*.*")):
    name = path.relative_to(source).as_posix()
    here = room_of(name)
    if here is None:
        print(f"{path}:1: error: stands in no room of cmake/Rooms.cmake")
        wrong += 1
        continue
    for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        include = re.match(r'\s*#\s*include\s*"([^"]+)"', line)
        there = room_of(include[1]) if include else None
        if there is not None and there > here:
            print(f"{path}:{number}: error: {rooms[here]} stands below {rooms[there]} and can't include {include[1]}")
            wrong += 1
if wrong:
    sys.exit("Includes go down only, in the order of cmake/Rooms.cmake. A lower room that must ask an upper one owns a\n"
             "small interface, which the upper one or app fills in.")
pathlib.Path(stamp).touch()
