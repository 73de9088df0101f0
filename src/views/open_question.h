// Whether the player reads a question over a piece, as "Build it?" or what a step of work costs. Nothing should come
// between that and her answer.
#pragma once
#include "board/piece.h"

class OpenQuestion : public Component<OpenQuestion> {  // of the board
public:
    void OnRegisterEntity(ECSEntity& board) override;
    bool IsThere() const;

private:
    Handle<Piece> about_;  // the last piece that was touched, or began to ask
};
