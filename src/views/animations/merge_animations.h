// A merge: the pieces of the field fly together, and one board step later what they became appears. It is complete as
// soon as that has grown.
#pragma once
#include <vector>
#include "board/board_actions.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "render/board_animation.h"

// On a piece that becomes another as soon as it stands: it is passed over, as if that one were merged.
class PassingPieceComponent : public Component<PassingPieceComponent> {};

class MatchPieceToAnimation : public BoardAnimation {
public:
    BoardPosition To;
    std::vector<BoardPosition> Positions;  // of the pieces that were merged; their views still stand there, if any
    std::vector<std::shared_ptr<Piece>> NextPieces;
    void Animate(BoardRenderer& context) override;

private:
    void PlaySoundByMergeType(const BoardRenderer& context) const;
};

class MatchSpawnPiecesAtAnimation : public BoardAnimation {
public:
    std::vector<std::shared_ptr<Piece>> Pieces;  // each in its cell already
    void Animate(BoardRenderer& context) override;

private:
    bool SpawnByEffect(BoardRenderer& context, PieceBoardElementView& view, const Piece& piece);
    void OneMore(BoardRenderer& context);
    int left_ = 1;  // effects, and the growth of all others
};

// Starts an animation in the board step that runs it.
class AnimationStartAction : public IBoardAction {
public:
    explicit AnimationStartAction(std::shared_ptr<BoardAnimation> animation) : Animation(std::move(animation)) {}
    std::shared_ptr<BoardAnimation> Animation;
    bool PerformAction(BoardController& board) override;
};
