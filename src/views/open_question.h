// Whether the player reads a question over a piece, as "Build it?" or what a step of work costs. Nothing should come
// between that and her answer.
#pragma once
#include "board/piece.h"

class UIBoardView;

class OpenQuestion : public Component<OpenQuestion> {  // of the board
public:
    void OnRegisterEntity(ECSEntity& board) override;
    bool IsThere() const;
    bool Close();  // false: there is none, or it stays until she answers, as that of a fog

private:
    Handle<UIBoardView> Shown() const;
    Handle<Piece> about_;  // the last piece that was touched, or began to ask
};
