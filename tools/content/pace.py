"""Is there always something to do? No quest may ask for what only a later level brings, and on none of the first levels may
the player run out of quests before the next. Trees don't grow back: late quests ask for something else."""
import re

LEVELS = range(1, 21)
ENDLESS = {'CompleteOrder', 'CollectIngredient', 'OpenChest', 'UseMine', 'UseWorker'}  # hunger, beds, parcels and mines
A_QUEST = 3  # of a row: levels that she may reach before it is done
AHEAD = 2  # levels: no errand asks for what the story asks for by then (ComesSoon in quests_data_manager.cpp)


def family(piece):
    """Its chain, for pieces that come with a fog or a level: A5, OB3_A and CH1_A are of A, PR_D5 of PR_D."""
    found = re.fullmatch(r'(PR_[A-Z])\d|(?:OB\d+_|HL\d_|CH\d_|MN_)?([A-M])(?:\d+|M)?(?:Fake)?', piece)
    return found and (found[1] or found[2])


class Pace:
    def __init__(self, story, errands, levels, fogs):
        self.story, self.errands, self.fogs = {row['id']: row for row in story}, errands, fogs
        self.prices = [int(row['experience_to_next']) for row in levels]
        self.first, self.mines = {}, {}  # the level that brings a chain, or a mine
        for fog in fogs.values():
            for piece in fog['Pieces']:
                (self.mines if piece.startswith('MN_') else self.first).setdefault(family(piece) or piece, fog['Level'])
        for row in levels:
            for seed in re.findall(r'(\S+):[1-9]', row['new_seeds']):
                self.first[family(seed)] = min(int(row['level']), self.first.get(family(seed), 99))

    def asks(self, row):
        """The level that brings what is asked for."""
        kind, what = row['task'], row.get('piece', 'any')
        if kind == 'UseMine':
            return min(self.mines.values()) if what == 'any' else self.mines[family(what)]
        if kind == 'ClearFog' and what != 'any':
            return self.fogs[what]['Level']
        return 1 if kind == 'UseMonument' else self.first.get(family(what), 1)  # a wonder is asked for once it stands

    def begins(self, row, unlucky=1):
        """The lowest level on which it can begin. What hangs on luck, as a portrait that is found, counts as `unlucky`."""
        level = 1
        for word, value in re.findall(r'(?:^|& )(quest|fog|level|piece|test) ([^&]+?)(?= &|$)', row['starts_when']):
            level = max(level, int(value) if word == 'level' else self.fogs[value]['Level'] if word == 'fog' else
                        self.begins(self.story[value], unlucky) if word == 'quest' else unlucky)
        return level

    def about(self, row):
        """The level on which it begins for whoever takes her time with a row of quests."""
        before = re.findall(r'(?:^|& )quest ([^&]+?)(?= &|$)', row['starts_when'])
        return max([self.begins(row), *(self.about(self.story[quest]) + A_QUEST for quest in before)])

    def wood(self, row):
        """What is still to come by then, for whoever clears away trees as soon as she can: blows, or whole trees."""
        level, wood = self.about(row), 0
        for fog in self.fogs.values():
            for piece, cells in fog['Pieces'].items():
                if fog['Level'] > level and (tree := re.match(r'OB(\d+)_', piece)):
                    wood += len(cells) * (int(tree[1]) if row['task'] == 'HitTree' else 1)
        return wood

    def soon(self, level):
        """What is asked for by quests that wait for one of the next levels."""
        for row in self.story.values():
            for value in re.findall(r'(?:^|& )level (\d+)', row['starts_when']):
                if level < int(value) <= level + AHEAD:
                    yield row['task']

    def faults(self):
        for row in [*self.story.values(), *self.errands]:
            if self.asks(row) > self.begins(row):
                yield row['id'], f'it begins at level {self.begins(row)}, but what it asks for comes at {self.asks(row)}'
            if row['task'] in ('HitTree', 'KillTree') and self.wood(row) < 2 * int(row['target']):
                yield row['id'], 'few trees are left by then, and none grows back'
            needs = row['task'] == 'ClearFog' and self.fogs.get(row['piece'], {}).get('Piece')
            if needs and f'piece {needs}' not in row['starts_when'].split(' & '):
                yield row['id'], f'the fog waits for {needs}, and the quest does not'
        for level in LEVELS:
            sure = [row for row in self.story.values() if self.begins(row, unlucky=99) <= level]
            paid = sum(int(n) for row in sure for n in re.findall(r'Experience:(\d+)', row['rewards']))
            endless = {row['task'] for row in self.errands if self.begins(row) <= level} & ENDLESS - {*self.soon(level)}
            if paid < sum(self.prices[:level]) and len(endless) < 2:  # no errand comes twice running
                yield f'level {level}', 'its quests may all be done before the next level'
