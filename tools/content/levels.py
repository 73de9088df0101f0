"""Levels: what the next one costs and brings, and which seeds, fruit and dishes are drawn meanwhile."""
import sys
from tables import amounts, rows


def weights(text):
    return [{'Uid': pair['Currency'], 'Weight': pair['Amount']} for pair in amounts(text)]


def levels(section, recipes):
    """A level's gifts stand in its own line; the game pays them as the level before is left."""
    table, lines, grown = [], rows(section), []
    for row, following in zip(lines, lines[1:] + [None]):
        number, seeds = int(row['level']), weights(row['new_seeds'])
        fruit = [seed | {'Uid': seed['Uid'][:-1] + '5'} for seed in seeds]
        names = {one['Uid'] for one in fruit}
        grown = fruit + [one for one in grown if one['Uid'] not in names]  # the newest first: the market sells two of them
        dishes = [{'Uid': dish['uid'], 'Weight': 100} for dish in rows(recipes) if int(dish['level']) == number]
        retired = {pair['Uid'] for pair in fruit if not pair['Weight']}  # nobody asks for what isn't grown any more
        dishes += [{'Uid': dish['uid'], 'Weight': 0} for dish in rows(recipes)
                   if int(dish['level']) < number and retired & {pair['Currency'] for pair in amounts(dish['ingredients'])}]
        fixed = [{'Uid': dish, 'Weight': 1} for dish in row['fixed_orders'].split() if dish != '-']
        if fixed and number > 1:
            sys.exit(f'{row.where}: fixed_orders come once a game, and stand in level 1')
        table.append({'Index': number, 'Price': {'Currency': 'Experience', 'Amount': int(row['experience_to_next'])},
                      'Rewards': amounts(following['rewards']) if following else [], 'PieceWeights': seeds, 'ResourcesWeights': grown,
                      'OrdersWeights': dishes, 'HardOrders': fixed, 'OrdersDelay': int(row['orders_delay_s'])})
    return table
