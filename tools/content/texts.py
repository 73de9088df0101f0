"""The texts of each language: a file of texts/ beside English.json that also holds what English takes from the tables."""
import json
import re

PLACES = re.compile(r'\{\d[^}]*\}|<sprite[^>]*>')  # what the game fills in: without it an amount vanishes


def read(path):
    return {key: text for entry in json.loads(path.read_text(encoding='utf-8')) for key, text in entry.items()}


def whole(path, english):
    """The language's texts, English where it lacks one, which is told. Whatever would show a wrong text ends the build."""
    texts = read(path)
    wrong = [f'{path.name}: {key} is no text of the game' for key in texts.keys() - english.keys()]
    wrong += [f'{path.name}: {key} must hold {" ".join(PLACES.findall(text)) or "no places to fill"}, as in English'
              for key, text in english.items() if key in texts and set(PLACES.findall(text)) != set(PLACES.findall(texts[key]))]
    if wrong:
        raise SystemExit('\n'.join(sorted(wrong)))
    if missing := [key for key in english if key not in texts]:
        print(f'{path.name} lacks {len(missing)} of {len(english)} texts, which show in English: {", ".join(missing)}')
    return [{key: texts.get(key, text)} for key, text in english.items()]
