"""The texts of each language: a file of texts/ beside English.json that also holds what English takes from the tables."""
import json
import re

PLACES = re.compile(r'\{\d[^}]*\}|<sprite[^>]*>')  # what the game fills in: without it an amount vanishes


def whole(path, english):
    """The language's texts. English stands in for what is missing or lost a place to fill, and the build names it."""
    texts = {key: text for entry in json.loads(path.read_text(encoding='utf-8')) for key, text in entry.items()}
    def fits(key, text):
        return key in texts and set(PLACES.findall(text)) == set(PLACES.findall(texts[key]))
    for what, keys in {'shows in English': [key for key, text in english.items() if not fits(key, text)],
                       'has no use any more': [key for key in texts if key not in english]}.items():
        if keys:
            print(f'{path.name}: {len(keys)} of {len(texts)} texts: {what}: {", ".join(keys)}')
    return [{key: texts[key] if fits(key, text) else text} for key, text in english.items()]
