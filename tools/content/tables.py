"""Reads the tables in content/. They consist of sections, and the first line of a section names its columns. Lines and
rows know their position in the file, for error messages."""
import json
import sys
import traceback
from pathlib import Path


class Line(str):
    where = ''  # For example "progress.tsv:214".


class Row(dict):
    """The cells of a line, by the name of their column."""
    looked_at = None  # The row and column that were read last, for error messages.

    def __init__(self, line, columns, between='\t'):
        cells = line.split(between)
        if len(cells) != len(columns):
            sys.exit(f'{line.where}: there are {len(cells)} cells, separated by {between!r}, but {len(columns)} columns: {", ".join(columns)}')
        super().__init__(zip(columns, cells))
        self.where = line.where

    def __getitem__(self, column):
        Row.looked_at = self, column
        return super().__getitem__(column)


def read_lines(path):
    lines = []
    for number, text in enumerate(path.read_text(encoding='utf-8').splitlines(), 1):
        line = Line(text)
        line.where = f'{path.name}:{number}'
        lines.append(line)
    return lines


def read_sections(path):
    """Returns the lines of each section. A section begins with [name]. Lines above the first one only explain the
    file."""
    part, sections = None, {}
    for line in read_lines(path):
        if line.startswith('['):
            part = line[1:line.index(']')]
            sections[part] = []
        elif part and line:
            sections[part].append(line)
    return sections


def rows(section):
    columns = section[0].split('\t')
    return [Row(line, columns) for line in section[1:]]


def read_texts(path):
    try:
        return json.loads(path.read_text(encoding='utf-8'))
    except json.JSONDecodeError as error:
        sys.exit(f'{path.name}:{error.lineno}: {error.msg}')


def amount(text):
    """Reads "Coins 5", or "Coins:5" as in lists."""
    name, number = text.replace(':', ' ').split()[:2]
    return {'Currency': name, 'Amount': int(number)}


def amounts(text):
    return [amount(part) for part in text.split()] if text != '-' else []


def run(main):
    """Calls `main` with the paths from the command line, and exits with its result. If `main` fails, the error message
    names the cell that was read last."""
    try:
        sys.exit(main(Path(sys.argv[1]), *map(Path, sys.argv[2:])))
    except OSError as error:  # A missing file or a full disk, not an error in a cell.
        sys.exit(str(error))
    except Exception as error:
        if not Row.looked_at:
            raise
        row, column = Row.looked_at
        place = traceback.extract_tb(error.__traceback__)[-1]
        sys.exit(f'{row.where}: {column} "{row.get(column)}" can\'t be read: {error!r} in {Path(place.filename).name}:{place.lineno}')
