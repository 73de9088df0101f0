"""Makes the texts of all languages. English texts come from English.json and from the tables; each other language has a
file of its own."""
import re

from tables import read_texts

PLACES = re.compile(r'\{\d[^}]*\}|<sprite[^>]*>')  # Placeholders that the game replaces. Translations must keep them.


def all_languages(folder, english):
    """Returns the texts of each language. If a translation is missing, or lacks a placeholder, uses the English text
    and prints a warning."""
    written = {path.stem: {key: text for entry in read_texts(path) for key, text in entry.items()}
               for path in sorted(folder.glob('[!.]*.json')) if path.stem != 'English'}
    texts = {key: text for entry in english for key, text in entry.items()}
    lacking, useless = {}, {}  # Keys of texts, by the languages concerned.

    def find(language, key, text):
        own = written[language].get(key)
        return own if own is not None and set(PLACES.findall(text)) == set(PLACES.findall(own)) else None

    for key, text in texts.items():
        lacking.setdefault(tuple(language for language in written if find(language, key, text) is None), []).append(key)
    for key in {key: None for own in written.values() for key in own if key not in texts}:
        useless.setdefault(tuple(language for language, own in written.items() if key in own), []).append(key)
    for groups, what in (lacking, 'missing translations or placeholders'), (useless, 'unused texts'):
        for languages, keys in groups.items():
            if languages:
                where = 'all languages except English' if len(languages) == len(written) else ', '.join(languages)
                print(f'warning: {what} in {where}: {", ".join(keys)}')
    return {'English': english} | {language: [{key: find(language, key, text) or text} for key, text in texts.items()] for language in written}
