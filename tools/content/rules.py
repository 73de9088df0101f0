"""What the checks of content/ find wrong."""
faults = []


def need(holds, *text):
    if not holds:
        faults.append(' '.join(map(str, text)))


def report(*summary):
    """Prints all of it, and answers whether there was any."""
    for fault in faults:
        print('broken:', fault)
    print(*summary)
    return bool(faults)
