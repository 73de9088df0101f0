"""copy.py FROM TO: copies new and changed files from one folder to the other. Deletes earlier copies of files that FROM
no longer has, unless something else has written these files since."""
import shutil
import sys
from pathlib import Path

source, target = map(Path, sys.argv[1:])
known = target / 'copied.txt'
files = {path.relative_to(source).as_posix() for path in source.rglob('[!.]*') if path.is_file()}
for name in set(known.read_text(encoding='utf-8').splitlines() if known.exists() else []) - files:
    old = target / name
    if old.exists() and old.stat().st_mtime < known.stat().st_mtime:
        old.unlink()
for name in files:
    old, new = target / name, source / name
    if not old.exists() or old.stat().st_mtime < new.stat().st_mtime:
        old.parent.mkdir(parents=True, exist_ok=True)
        fresh = old.with_name(old.name + '.new')  # Doesn't overwrite the old file: the game may be reading it.
        shutil.copy2(new, fresh)
        fresh.replace(old)
known.write_text('\n'.join(sorted(files)), encoding='utf-8')
