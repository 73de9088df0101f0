// The base class for views of pieces that are used on other pieces, such as the wishing orb. While the player drags
// such a piece, its possible targets are highlighted.
#pragma once
#include "render/piece_board_element_view.h"

class GuidingPieceView : public PieceBoardElementView {
public:
    void OnDragStart(BoardPosition at, Vec2 world) override;
    void OnDragEnd(BoardPosition at, Vec2 world) override;

protected:
    virtual std::vector<Handle<Piece>> FindTargets() const = 0;
    // OnLifted() is called when the player starts to drag the piece, OnRest() when the drag has ended or the piece has
    // disappeared.
    virtual void OnLifted() {}
    virtual void OnRest() {}
    const std::vector<Handle<Piece>>& Targets() const { return targets_; }
    bool IsLifted() const { return lifted_; }
    void ResetViewOnDestroy() override;

private:
    void Light(bool on) const;
    void Rest();
    std::vector<Handle<Piece>> targets_;  // Empty unless the piece is being dragged.
    bool lifted_ = false;
};
