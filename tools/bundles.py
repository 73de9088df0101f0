"""bundles.py BOOK RESOURCES: splits the art tool's picture book. qv/assetbundles.data lists for each asset bundle how
the names of its pictures begin; all other pictures go into the game's own book. Unchanged files aren't written again.
src/engine/draw/picture_book.h describes the format."""
import filecmp
import json
import pathlib
import sys

painted, resources = map(pathlib.Path, sys.argv[1:])


def write(folder, sheets, pictures, texels):
    """Writes a book with these pictures and only the sheets that they use."""
    used = sorted({picture[1] for picture in pictures}, key=int)
    number = {sheet: str(i) for i, sheet in enumerate(used)}
    folder.mkdir(parents=True, exist_ok=True)
    rows, at = [], 0
    with open(folder / 'pictures.lz4.new', 'wb') as packed:
        for sheet in used:
            width, height, begin, size = sheets[int(sheet)]
            packed.write(texels[int(begin):int(begin) + int(size)])
            rows.append([width, height, str(at), size])
            at += int(size)
    rows += [[]] + [[name, number[sheet], *rest] for name, sheet, *rest in pictures]
    (folder / 'pictures.tsv.new').write_text(''.join('\t'.join(row) + '\n' for row in rows), encoding='utf-8')
    for name in ('pictures.lz4', 'pictures.tsv'):
        old, new = folder / name, folder / (name + '.new')
        if old.exists() and filecmp.cmp(old, new, shallow=False):
            new.unlink()
        else:
            new.replace(old)


upper, lower = (painted / 'pictures.tsv').read_text(encoding='utf-8').split('\n\n', 1)
sheets = [row.split('\t') for row in upper.split('\n')]
pictures = [row.split('\t') for row in lower.splitlines()]
texels = (painted / 'pictures.lz4').read_bytes()
moved = set()
for bundle in json.loads((resources / 'qv/assetbundles.data').read_text(encoding='utf-8')):
    of_bundle = [picture for picture in pictures if picture[0].startswith(tuple(bundle['Pictures']))]
    if of_bundle:
        write(resources / 'bundles' / bundle['Uid'] / 'pictures', sheets, of_bundle, texels)
        moved.update(picture[0] for picture in of_bundle)
write(resources / 'pictures', sheets, [picture for picture in pictures if picture[0] not in moved], texels)
