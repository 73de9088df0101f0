#!/usr/bin/env python3
"""saved_names.py CONTENT: updates names_in_saves.txt, the list of all names and numbers from the tables that players'
saves contain. Stops the build if one is gone or has another number: players would lose what they have saved under
it."""
from collections import Counter

from events import event_numbers
from islands import ISLANDS, Island
from pieces import read_chains
from tables import read_lines, read_sections, rows, run

HEAD = "# Names and numbers from the tables that players' saves contain. The build adds new ones: commit them, too. See README.md.\n"
HELP = '''Players would lose what their saves have under this name. So restore the old name or number.
To change only the name that players see, change the texts. If no save contains this name, delete its line from names_in_saves.txt.
Otherwise, content/README.md explains how to remove it.'''


def goods(market):
    """Saves know goods of the market by the slot, and by their position among all goods of this slot."""
    places = Counter()
    for row in rows(market):
        places[row['slot']] += 1
        yield f'slot {row["slot"]}.{places[row["slot"]]} {row["random_type"] if row["reward"] == "-" else row["reward"]}'


def saved_names(content):
    progress, events, offers = (read_sections(content / f'{name}.tsv') for name in ('progress', 'events', 'offers'))
    yield from (f'piece {piece.name} {piece.id}' for _, pieces in read_chains(content / 'chains.tsv') for piece in pieces)
    yield from (f'event {name} {number}' for name, number in event_numbers().items())
    for section in progress['quests'], progress['recurring'], progress['daily_tasks'], events['season_quests']:
        yield from (f'quest {row["id"]}' for row in rows(section))
    yield from (f'dish {row["uid"]}' for row in rows(progress['recipes']))
    for section in progress['market'], events['market']:
        yield from goods(section)
    yield from (f'offer {row["uid"]}' for row in rows(offers['offers']))
    yield from (f'product {row["id"]} {row["store_name"]}' for row in rows(offers['products']))
    for file in ISLANDS.values():
        island = Island(content / file)
        yield from (f'fog {fog.uid}' for fog in island.fogs)
        yield from (f'mist {row["uid"]}' for row in island.mists)
        yield from (f'island {row["uid"]}' for row in island.for_sale)


def main(content):
    file, names = content / 'names_in_saves.txt', set(saved_names(content))
    known = [line for line in read_lines(file) if line and not line.startswith('#')]
    gone, new = [line for line in known if line not in names], sorted(names.difference(known))
    if gone:
        kinds = {line.split()[0] for line in gone}
        instead = [f'"{name}"' for name in new if name.split()[0] in kinds]
        return '\n'.join([*(f'{line.where}: players\' saves contain "{line}", but the tables no longer do' for line in gone),
                          *([f'New in the tables: {", ".join(instead)}'] if instead else []), HELP])
    if new:
        print(f'warning: the build has added lines to content/{file.name}. Commit them, too: {", ".join(new)}')
        file.write_text(HEAD + ''.join(f'{name}\n' for name in sorted(names)), encoding='utf-8')


if __name__ == '__main__':
    run(main)
