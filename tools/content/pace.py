"""Checks that the player always has something to do. A quest must not ask for anything that only a later level brings.
On the first levels, the quests must last until the next level. Quests about trees need enough trees, since trees don't
grow back."""
import re

LEVELS = range(1, 21)
ENDLESS = {'CompleteOrder', 'CollectIngredient', 'OpenChest', 'UseMine', 'UseWorker'}  # Tasks that are always possible.
LEVELS_PER_QUEST = 3  # Levels that a slow player gains during one quest.
# Errands don't ask for tasks that the story needs at one of the next levels: ComesSoon() in quests_data_manager.cpp.
AHEAD = 2


def family(piece):
    """Returns the chain of a piece: A for A5, OB3_A and CH1_A, PR_D for PR_D5. None for other pieces."""
    found = re.fullmatch(r'(PR_[A-Z])\d|(?:OB\d+_|HL\d_|CH\d_|MN_)?([A-M])(?:\d+|M)?(?:Fake)?', piece)
    return found and (found[1] or found[2])


class Pace:
    def __init__(self, story, errands, levels, fogs):
        self.story, self.errands, self.fogs = {row['id']: row for row in story}, errands, fogs
        self.prices = [int(row['experience_to_next']) for row in levels]
        self.first, self.mines = {}, {}  # The level that brings each chain, and each mine.
        for fog in fogs.values():
            for piece in fog['Pieces']:
                (self.mines if piece.startswith('MN_') else self.first).setdefault(family(piece) or piece, fog['Level'])
        for row in levels:
            for seed in re.findall(r'(\S+):[1-9]', row['new_seeds']):
                self.first[family(seed)] = min(int(row['level']), self.first.get(family(seed), 99))

    def asks(self, row):
        """Returns the level that brings what the quest asks for."""
        kind, what = row['task'], row.get('piece', 'any')
        if kind == 'UseMine':
            return min(self.mines.values()) if what == 'any' else self.mines[family(what)]
        if kind == 'ClearFog' and what != 'any':
            return self.fogs[what]['Level']
        # Quests about a wonder begin only after the wonder is built.
        return 1 if kind == 'UseMonument' else self.first.get(family(what), 1)

    def begins(self, row, luck_level=1):
        """Returns the lowest level at which the quest can begin. `luck_level`: the level to assume for conditions that
        depend on luck, such as finding a portrait."""
        level = 1
        for word, value in re.findall(r'(?:^|& )(quest|fog|level|piece|test) ([^&]+?)(?= &|$)', row['starts_when']):
            level = max(level, int(value) if word == 'level' else self.fogs[value]['Level'] if word == 'fog' else
                        self.begins(self.story[value], luck_level) if word == 'quest' else luck_level)
        return level

    def about(self, row):
        """Returns the level at which a slow player begins the quest."""
        before = re.findall(r'(?:^|& )quest ([^&]+?)(?= &|$)', row['starts_when'])
        return max([self.begins(row), *(self.about(self.story[quest]) + LEVELS_PER_QUEST for quest in before)])

    def trees_left(self, row):
        """Returns how many trees will still appear after the quest has begun: all others may be felled by then. For
        HitTree, counts the steps of felling."""
        level, trees_left = self.about(row), 0
        for fog in self.fogs.values():
            for piece, cells in fog['Pieces'].items():
                if fog['Level'] > level and (tree := re.match(r'OB(\d+)_', piece)):
                    trees_left += len(cells) * (int(tree[1]) if row['task'] == 'HitTree' else 1)
        return trees_left

    def soon(self, level):
        """Yields the tasks of quests that wait for one of the next levels."""
        for row in self.story.values():
            for value in re.findall(r'(?:^|& )level (\d+)', row['starts_when']):
                if level < int(value) <= level + AHEAD:
                    yield row['task']

    def faults(self):
        for row in [*self.story.values(), *self.errands]:
            if self.asks(row) > self.begins(row):
                yield row['id'], f'the quest can begin at level {self.begins(row)}, but needs something that only comes at level {self.asks(row)}'
            if row['task'] in ('HitTree', 'KillTree') and self.trees_left(row) < 2 * int(row['target']):
                yield row['id'], 'too few trees may be left when the quest begins, since trees do not grow back'
            needs = row['task'] == 'ClearFog' and self.fogs.get(row['piece'], {}).get('Piece')
            if needs and f'piece {needs}' not in row['starts_when'].split(' & '):
                yield row['id'], f'the fog waits for {needs}, so the quest needs the condition "piece {needs}"'
        for level in LEVELS:
            sure = [row for row in self.story.values() if self.begins(row, luck_level=99) <= level]
            paid = sum(int(n) for row in sure for n in re.findall(r'Experience:(\d+)', row['rewards']))
            endless = {row['task'] for row in self.errands if self.begins(row) <= level} & ENDLESS - {*self.soon(level)}
            if paid < sum(self.prices[:level]) and len(endless) < 2:  # The same errand never comes twice in a row.
                yield f'level {level}', 'the player may finish all quests before the next level'
