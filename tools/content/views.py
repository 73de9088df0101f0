"""Makes the view templates of all pieces."""
import re

from pieces import Flag

UNSEEN = {'LockedEmpty', 'Fog', 'Mist'}  # Pieces without a picture of their own.
BOARD_VIEWS = {-1001: 'HintArrow', -1002: 'BoardTimerView', -1003: 'ObstacleBubbleView', -1004: 'BubbleView',
               -1007: 'Warning', -1008: 'LockView', -1009: 'OrderBubbleView', -1010: 'FireflyCommon', -1011: 'DefaultWorker', -1012: 'ExtraWorker', -1013: 'TutorialMergeFinger', -1015: 'RewardsBubbleView',
               -1016: 'GodRayView', -1017: 'UIBoardViewContainer', -1018: 'FogProgressView', -1019: 'MineProgressView',
               -1020: 'ObstacleProgressView', -1021: 'WorkerProgressView', -1030: 'FireflyEvent',
               -1031: 'WarningEvent', -1045: 'WarningWorkshop',
               -1034: 'InfinityBubbleView', -1035: 'FireflyAd', -1036: 'WorkerBubbleView', -1037: 'WarningWorker',
               -1038: 'FireflyEnergyEvent', -1039: 'BuildingBubbleView',
               -1040: 'FireflySeasonalEvent', -1041: 'MistProgressView', -1042: 'UpgradeableProgressView', -1043: 'HarvestBubbleView',
               -1014: 'PieceRemover', -1032: 'CloneBalloonView'}


def kind_of_view(piece, site):
    flags = piece.flags
    if site:
        return 'site'
    if piece.has(Flag.Multicellular | Flag.Normal):
        return 'plinth' if piece.site else 'wonder'
    if flags & Flag.Multicellular:
        return ('mine_site' if piece.site else 'mine') if flags & Flag.Mine else 'large_piece'
    if flags & Flag.Obstacle:
        return 'tree'
    if flags & Flag.Character:
        return 'islander'
    if flags & Flag.Chest:
        return 'chest'
    if flags & Flag.Extra or flags & Flag.Seed and not flags & Flag.Holder:
        return 'fading'
    return 'bed' if flags & Flag.Garden else 'house' if flags & Flag.Normal else 'piece'


def skins(name):
    """The pictures of a tree while it is felled, one for each number of steps left. Trees with a single step have two
    pictures, one of which is chosen at random."""
    tree = re.fullmatch(r'OB(\d+)_([A-M])', name)
    if not tree:
        return {}
    steps = int(tree[1])
    looks = [f'OB_{tree[2]}_stump'] * (steps > 2) + [f'{name}_hewn'] * (steps - 1 - (steps > 2)) + [name]
    kind, looks = ('OrdinalPieceSkin', looks) if steps > 1 else ('RandomPieceSkin', [name, f'{name}_twin'])
    return {kind: {'skins': [{'Name': look} for look in looks]}}


def template(piece):
    """Extends the common template of the piece's kind with its own pictures. Building sites have the picture of the
    finished building."""
    name = piece.name
    if name in UNSEEN:
        view = {'Fog': 'FogPieceView', 'Mist': 'MistPieceView'}.get(name, 'PieceBoardElementView')
        return {view: {}, 'children': {'View': {'children': {'body': {'SpriteRenderer': {}}}} if name == 'Mist' else {}}}
    site = name.endswith('Fake') and not piece.has(Flag.Multicellular)
    kind = {'Boost_WR': 'helper', 'Boost_CR': 'crystal', 'Enemy1': 'enemy'}.get(name) or kind_of_view(piece, site)
    if kind == 'mine_site' and name.endswith('Fake'):
        kind = 'rubble'
    pictures = {'body': name[:-4] if site or kind == 'plinth' else name}
    if kind == 'plinth':
        pictures['plinth'] = name
    if kind == 'bed':
        pictures['resting'] = f'{name}_resting'
    parts = {part: {'SpriteRenderer': {'sprite': picture}} for part, picture in pictures.items()}
    return {'extends': f'board/{kind}', **skins(name), 'children': {'View': {'children': parts}}}


def piece_views(chains):
    """Returns the names of all views, by piece id or by the negative id of other views; and the templates of the
    pieces."""
    views, templates = {str(key): name for key, name in BOARD_VIEWS.items()}, {}
    for _, pieces in chains:
        for piece in pieces:
            if piece.id > 1:
                views[str(piece.id)] = f'{piece.name}Piece'
                templates[f'{piece.name}Piece'] = template(piece)
    return views, templates
