#!/usr/bin/env python3
"""Players' saves know pieces, quests, fogs and more by the names and numbers of the tables. names_in_saves.txt has them all: saved_names.py CONTENT
Adds what is new. What is gone, or has another number, ends the build: whoever has it in a save would lose it."""
from collections import Counter

from events import event_numbers
from islands import ISLANDS, Island
from pieces import read_chains
from tables import read_lines, read_sections, rows, run

HEAD = "# What players' saves hold of the tables, by name or number. The build adds what is new: commit that, too. README.md tells more.\n"
HELP = '''Whoever has it would lose it. So give it back its old name and number: what players read stands in the texts, and may change.
If nobody ever played with it, take its line out of names_in_saves.txt. If it has to go all the same, content/README.md says how.'''


def goods(market):
    """A save knows what a slot offers by its place among all that the slot may offer."""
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
        return '\n'.join([*(f'{line.where}: players\' saves hold "{line}", which is gone from the tables' for line in gone),
                          *([f'New there: {", ".join(instead)}'] if instead else []), HELP])
    if new:
        print(f'warning: {file.name} has new lines, please commit them, too: {", ".join(new)}')
        file.write_text(HEAD + ''.join(f'{name}\n' for name in sorted(names)), encoding='utf-8')


if __name__ == '__main__':
    run(main)
