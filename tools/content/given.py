"""Finds all pieces that the player can get on the main island: on the new island, in the market and as rewards; then
the contents of these pieces, and the pieces that they merge into."""
from pieces import Flag
from tables import rows
from trade import EVERYWHERE, HOME

GIVES = 'advertising', 'levels', 'characters', 'eventMagicWorkshopRewards'
OPENED = 'chests', 'obstacles', 'piecesMine', 'piecesMaking', 'piecesReproduction'


def words(data):
    if isinstance(data, str):
        yield data
    for part in data.values() if isinstance(data, dict) else data if isinstance(data, list) else []:
        yield from words(part)
    if isinstance(data, dict):
        yield from data


def given_at_home(tables, island, progress, events, chains):
    sold = [item['Weight'] for item in tables['market'] if item['GameType'] in (EVERYWHERE, HOME)]
    rewards = [row['rewards'] for section in ('quests', 'recurring', 'daily_tasks') for row in rows(progress[section])]
    rewards += [row['unwraps'] for row in rows(progress['recipes'])] + [row['gift'] for row in rows(events['steps'])]
    rewards += [row['brings'] for row in rows(events['events']) if row['field'] == 'main']
    pieces = {piece.name: (row, place, chain) for row, chain in chains for place, piece in enumerate(chain)}
    opened = {entry['Uid'].partition('_')[0] if table == 'piecesMaking' else entry['Uid']: entry for table in OPENED for entry in tables[table]}
    found, new = set(), [*words([island, sold, [tables[name] for name in GIVES]]), *(pair.partition(':')[0] for text in rewards for pair in text.split())]
    for row, chain in chains:  # Islanders, dishes, and what trees and beds hide: parcels and toys.
        if row['family'] in ('character', 'extra', 'order', 'holder') and not chain[0].has(Flag.Ignore):
            new.append(chain[0].name)
    while new:
        name = new.pop()
        if name in found or name not in pieces:
            continue
        found.add(name)
        _, place, chain = pieces[name]
        new += [*words(opened.get(name, {})), *(piece.name for piece in chain[place:])]
    return found
