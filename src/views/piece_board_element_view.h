// The view of one piece: shows its state and answers the player's hand.
#pragma once
#include "pieces/piece.h"
#include "render/board_element_view.h"

class PieceBoardElementView : public BoardElementView {
public:
    void Init(Piece& piece);
    Handle<Piece> ShownPiece() const { return piece_; }

    virtual void OnDragStart(BoardPosition, Vec2 /*world*/) {}
    virtual void OnDrag(BoardPosition, Vec2 /*world*/) {}
    virtual void OnDragEnd(BoardPosition, Vec2 /*world*/) {}
    virtual void OnTap(BoardPosition, Vec2 /*world*/) {}
    virtual void ToggleLockView(bool /*enabled*/) {}
    virtual bool AvailiableLockTouchMessage() const { return true; }  // a tap out of reach is explained
    bool IsMoved() const;                                             // it isn't where its piece stands

private:
    Handle<Piece> piece_;
};
