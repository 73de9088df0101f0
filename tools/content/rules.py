"""Collects the errors that the checks of content/ find."""
faults = []


def need(holds, *text):
    if not holds:
        faults.append(' '.join(map(str, text)))


def report(*summary, prefix=''):
    """Prints all errors, each after `prefix`, then the summary. Returns True if there are errors."""
    for fault in faults:
        print(f'error: {prefix}{fault}')
    print(*summary)
    return bool(faults)
