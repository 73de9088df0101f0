"""The texts of each language: a file of texts/ beside English.json that also holds what English takes from the tables."""
import re

from tables import read_texts

PLACES = re.compile(r'\{\d[^}]*\}|<sprite[^>]*>')  # what the game fills in: without it an amount vanishes


def all_languages(folder, english):
    """By the names of their files. English stands in for what one lacks or where it lost a place to fill, and the build tells."""
    written = {path.stem: {key: text for entry in read_texts(path) for key, text in entry.items()}
               for path in sorted(folder.glob('*.json')) if path.stem != 'English'}
    texts = {key: text for entry in english for key, text in entry.items()}
    lacking, useless = {}, {}  # keys, by the languages

    def find(language, key, text):
        own = written[language].get(key)
        return own if own is not None and set(PLACES.findall(text)) == set(PLACES.findall(own)) else None

    for key, text in texts.items():
        lacking.setdefault(tuple(language for language in written if find(language, key, text) is None), []).append(key)
    for key in {key: None for own in written.values() for key in own if key not in texts}:
        useless.setdefault(tuple(language for language, own in written.items() if key in own), []).append(key)
    for groups, what in (lacking, 'shows in English, not in'), (useless, 'has no use any more in'):
        for languages, keys in groups.items():
            if languages:
                print(f'warning: {", ".join(keys)}: {what}', 'any other language' if len(languages) == len(written) else ', '.join(languages))
    return {'English': english} | {language: [{key: find(language, key, text) or text} for key, text in texts.items()] for language in written}
