"""Quests, errands, the tasks of a day and all that is said about them: from progress.tsv and talks.txt to the tables of an
island. Stops the build at a name that doesn't exist and at a quest that nobody could finish."""
import json
import re

WORDS = {'quest': 'QuestCompleted', 'fog': 'FogCleared', 'not fog': 'FogNotCleared', 'piece': 'PieceUnlocked', 'not piece': 'PieceNotUnlocked',
         'level': 'PlayerLevel', 'open': 'MaxActiveStoryQuestsCount', 'tutorial step': 'TutorialStep', 'test': 'AbTestGroup'}
ICONS = {'ClearFog': 'icon_Fog', 'UseWorker': 'icon_Worker', 'KillField': 'OB_PR_C', 'PurchaseInMarket': 'icon_Market', 'CollectFirefly': 'icon_Firefly'}
DRAWN = {'Match', 'SuperMatch', 'HitTree', 'KillTree', 'UseMine', 'OpenChest', 'CollectIngredient', 'CompleteOrder', 'CompleteDailyTask'}
GROUPS = {'None': 0, 'Permanent': 10, 'Easy': 20, 'Normal': 30, 'Hard': 40}
PLACES = 'LeftInner', 'RightInner', 'LeftOuter', 'RightOuter'
MOODS = {'Normal', 'Happy', 'Sad', 'Thinking', 'Shocked'}
FIVE = 5  # at once


class Talk:
    def __init__(self, task):
        self.task, self.mood, self.offer, self.thanks = task, 'Normal', [], []


def rows(section):
    names = section[0].split('\t')
    return [dict(zip(names, line.split('\t'))) for line in section[1:]]


def read_talks(path):
    talks, talk = {}, None
    for line in path.read_text(encoding='utf-8').splitlines():
        if not line or line.startswith('#'):
            continue
        if line[0] == '[':
            name, task = line[1:].split('] ')
            talk = talks[name] = Talk(task)
        elif line[0] == '~':
            talk.mood = line[2:]
        else:
            who, mood, words = re.fullmatch(r'[+=] (\w+) (\w+): (.+)', line).groups()
            (talk.offer if line[0] == '+' else talk.thanks).append((who, mood, words))
    return talks


def spoken(words):  # *this* is set off
    return re.sub(r'\*(.+?)\*', r'<font="TextBold"><color=#C9401F>\1</color></font>', words)


class Book:
    """Everything that quests may name, and the tables as they grow."""

    def __init__(self, pieces, fogs, islanders, talks):
        self.pieces, self.fogs, self.islanders, self.talks = pieces, fogs, islanders, talks
        self.quests, self.tasks, self.starters, self.conversations, self.texts, self.wrong = [], [], [], [], [], []

    def expect(self, ok, where, what):
        if not ok:
            self.wrong.append(f'{where}: {what}')

    def islander(self, name, where):
        found = [uid for uid, full in self.islanders.items() if full in name or name in full]
        self.expect(len(found) == 1, where, f'nobody is called {name}')
        return found[0] if found else ''

    # ---- what is asked for

    def piece(self, task, name, where):
        """An example of the family stands for it: a tree for all trees of its branch, a quarry for its mine."""
        if name == 'any':
            return None
        if task in ('HitTree', 'KillTree'):
            name = f'OB1_{name}'
        known = self.fogs if task == 'ClearFog' else self.pieces
        self.expect(name in known, where, f'there is no {name}')
        if task == 'ClearFog' and name in known:
            self.expect(known[name], where, f'{name} never opens')
        return name

    def add_task(self, uid, row, **more):
        kind, what = row['task'], self.piece(row['task'], row.get('piece', 'any'), uid)
        self.expect(uid in self.talks, uid, 'talks.txt has no name for this task')
        self.texts.append({f'quest.{uid}': self.talks[uid].task if uid in self.talks else uid})
        icon = ICONS.get(kind) or (f'task_{kind}' if kind in DRAWN else None)
        texts = {'Title': f'quest.{uid}', 'Message': f'quest.{uid}'}
        if icon and (what is None or kind == 'ClearFog'):
            texts['Ico'] = icon
        task = {'$type': f'Task{kind}Entity, GameAssembly', 'Id': uid}
        if what:
            task['PieceUid'] = what
        if row['target'].isdigit():
            self.expect(int(row['target']) > 0, uid, 'there is nothing to do')
            task['TargetValue'] = int(row['target'])
        if kind == 'SuperMatch':
            task['Value1'] = FIVE
        self.tasks.append(task | more | {'ComponentsCache': {'QuestDescriptionComponent': texts} | more.get('ComponentsCache', {})})

    def rewards(self, text, where):
        found = [{'Currency': name, 'Amount': int(amount)} for name, amount in (part.rsplit(':', 1) for part in text.split())]
        self.expect(found, where, 'it pays nothing')
        return {'QuestRewardComponent': {'Value': found}}

    def add_quest(self, kind, uid, row):
        self.add_task(uid, row)
        self.quests.append({'$type': f'{kind}QuestEntity, GameAssembly', 'Id': uid, 'TaskDefs': [{'TaskId': uid}],
                            'ComponentsCache': self.rewards(row['rewards'], uid)})

    # ---- when

    def condition(self, text, where):
        word, value = next(((w, text[len(w) + 1:]) for w in sorted(WORDS, key=len, reverse=True) if text.startswith(w + ' ')), (None, text))
        self.expect(word, where, f'no condition is written as {text}')
        known = {'quest': self.names, 'fog': self.fogs, 'piece': self.pieces}.get((word or '').removeprefix('not '))
        self.expect(known is None or value in known, where, f'there is no {value}')
        record = {'$type': f'QuestStartCondition{WORDS.get(word)}Component, GameAssembly', 'Id': WORDS.get(word)}
        if word == 'test':
            test, group = value.split(' group ')
            return record | {'Value': test, 'Value2': group}
        return record | {'Value': value}

    def add_starter(self, uid, mode, row, **more):
        self.starters.append({'$type': 'QuestStarterEntity, GameAssembly', 'Id': uid, 'Mode': mode, 'QuestToStartIds': [row['id']],
                              'Conditions': [self.condition(text, row['id']) for text in row['starts_when'].split(' & ')]} | more)

    # ---- what is said

    def add_conversation(self, uid, lines):
        where, stage, bubbles = f'talk {uid}', {}, []
        for n, (who, mood, words) in enumerate(lines, 1):
            who, key = self.islander(who, where), f'conversation.{uid}.{n}'
            self.expect(mood in MOODS or who == 'SleepingBeauty' and mood in ('Sleep1', 'Sleep2'), where, f'{who} has no mood {mood}')
            if who not in stage.values():
                self.expect(len(stage) < len(PLACES), where, 'there is room for four')
                stage[PLACES[len(stage) % len(PLACES)]] = who
            self.texts.append({key: spoken(words)})
            bubbles.append({'CharacterId': who, 'Emotion': mood, 'Message': key})
        self.conversations.append({'Id': uid, 'Bubbles': bubbles, 'ConversationCharacters': stage})

    def check_story(self, story):
        """Can every quest begin? What may be left out because it was done already must not hold up the others."""
        needs = {row['id']: re.findall(r'(?:^|& )quest (\S+)', row['starts_when']) for row in story}
        skips = {row['id']: set(re.findall(r'not (?:fog|piece) [^&]+?(?= &|$)', row['starts_when'])) for row in story}
        begins = set()
        while more := {uid for uid in needs if uid not in begins and begins.issuperset(needs[uid])}:
            begins |= more
        for uid, before in needs.items():
            self.expect(uid in begins, uid, f'it never begins: it waits for {" ".join(set(before) - begins)}')
            for other in before:
                self.expect(skips.get(other, set()) <= skips[uid], uid, f'it may wait for {other} for ever, which is left out at times')


def quest_tables(content, progress, pieces, fogs, texts):
    """`fogs` tells of each whether it ever opens. Answers the tables and their English texts."""
    islanders = {key.split('.')[2]: text for entry in texts for key, text in entry.items() if key.startswith('conversation.character.')}
    book = Book(pieces, fogs, islanders, read_talks(content / 'talks.txt'))
    story = rows(progress['quests'])
    book.names = {row['id'] for row in story}
    for row in story:
        uid, talk = row['id'], book.talks.get(row['id'], Talk(''))
        book.add_quest('Story', uid, row)
        silent = {'AllowSilentComplete': True} if row['task'] == 'ConvertProduct' else {}  # there may be none left
        book.add_starter(row['n'], 'Once', row, **silent)
        book.add_conversation(row['n'], [(row['speaker'], talk.mood, row['says']), *talk.offer])
        if talk.thanks:
            book.add_conversation(uid, talk.thanks)
    for uid, talk in book.talks.items():
        if uid.startswith('extra'):  # of no quest
            book.add_conversation(uid, talk.offer)
    book.check_story(story)
    for row in rows(progress['recurring']):
        book.add_quest('Recurring', row['id'], row)
        book.add_starter('start_' + row['id'], 'Recurring', row)
    daily = rows(progress['daily_tasks'])
    for row in daily:
        book.add_task(row['id'], row, Group=GROUPS[row['group']], ComponentsCache=book.rewards(row['rewards'], row['id']))
    book.quests.append({'$type': 'DailyQuestEntity, GameAssembly', 'Id': 'Daily', 'TaskDefs': [{'TaskId': row['id']} for row in daily]})
    for uid in {uid for uid in book.talks if not uid.startswith('extra')} - {task['Id'] for task in book.tasks}:
        book.expect(False, uid, 'talks.txt tells of a quest that is none')
    if book.wrong:
        raise SystemExit('\n'.join(book.wrong))
    return {'questStarters': book.starters, 'quests': book.quests, 'questTasks': book.tasks, 'conversations': book.conversations}, book.texts
