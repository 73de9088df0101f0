"""Makes the table of levels: the price and rewards of the next level, and the seeds, fruit and dishes of each level."""
import sys
from tables import amounts, rows


def weights(text):
    return [{'Uid': pair['Currency'], 'Weight': pair['Amount']} for pair in amounts(text)]


def levels(section, recipes):
    """In progress.tsv, a level's row has the rewards for reaching it. The game expects them in the row before."""
    table, lines, grown = [], rows(section), []
    for row, following in zip(lines, lines[1:] + [None]):
        number, seeds = int(row['level']), weights(row['new_seeds'])
        fruit = [seed | {'Uid': seed['Uid'][:-1] + '5'} for seed in seeds]
        names = {one['Uid'] for one in fruit}
        grown = fruit + [one for one in grown if one['Uid'] not in names]  # The newest first: the market sells the first two.
        dishes = [{'Uid': dish['uid'], 'Weight': 100} for dish in rows(recipes) if int(dish['level']) == number]
        retired = {pair['Uid'] for pair in fruit if not pair['Weight']}  # Islanders no longer order their dishes.
        dishes += [{'Uid': dish['uid'], 'Weight': 0} for dish in rows(recipes)
                   if int(dish['level']) < number and retired & {pair['Currency'] for pair in amounts(dish['ingredients'])}]
        fixed = [{'Uid': dish, 'Weight': 1} for dish in row['fixed_orders'].split() if dish != '-']
        if fixed and number > 1:
            sys.exit(f'{row.where}: only level 1 can have fixed_orders')
        table.append({'Index': number, 'Price': {'Currency': 'Experience', 'Amount': int(row['experience_to_next'])},
                      'Rewards': amounts(following['rewards']) if following else [], 'PieceWeights': seeds, 'ResourcesWeights': grown,
                      'OrdersWeights': dishes, 'HardOrders': fixed, 'OrdersDelay': int(row['orders_delay_s'])})
    return table
