"""Tables in parts, as [tiles], and the cells of islands in them."""


def read_sections(path):
    part, sections = None, {}
    for line in path.read_text(encoding='utf-8').splitlines():
        if line.startswith('['):
            part = line[1:line.index(']')]
            sections[part] = []
        elif part and line:
            sections[part].append(line)
    return sections


def cells(text):  # "20,12 21,12"
    return [tuple(int(v) for v in c.split(',')) for c in text.split()]


def around(c):
    return [(c[0] - 1, c[1]), (c[0] + 1, c[1]), (c[0], c[1] + 1), (c[0], c[1] - 1)]


def joined(start, allowed):
    """Cells joined to the start cells side by side, all of them allowed."""
    seen, todo = set(start), list(start)
    while todo:
        for n in around(todo.pop()):
            if n in allowed and n not in seen:
                seen.add(n)
                todo.append(n)
    return seen
