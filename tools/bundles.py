"""bundles.py RESOURCES: moves pictures from the game's own book into the bundles that qv/assetbundles.data names, by how
their names begin. What was moved before is left alone. src/engine/draw/picture_book.h tells how a book is written."""
import json
import pathlib
import sys

resources = pathlib.Path(sys.argv[1])


def write(folder, sheets, pictures, texels):
    """A book of these pictures, with the sheets that they show."""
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
        (folder / (name + '.new')).replace(folder / name)


own = resources / 'pictures'
upper, lower = (own / 'pictures.tsv').read_text(encoding='utf-8').split('\n\n', 1)
sheets = [row.split('\t') for row in upper.split('\n')]
pictures = [row.split('\t') for row in lower.splitlines()]
texels = (own / 'pictures.lz4').read_bytes()
moved = set()
for bundle in json.loads((resources / 'qv/assetbundles.data').read_text(encoding='utf-8')):
    of_bundle = [picture for picture in pictures if picture[0].startswith(tuple(bundle['Pictures']))]
    if of_bundle:
        write(resources / 'bundles' / bundle['Uid'] / 'pictures', sheets, of_bundle, texels)
        moved.update(picture[0] for picture in of_bundle)
if moved:
    write(own, sheets, [picture for picture in pictures if picture[0] not in moved], texels)
