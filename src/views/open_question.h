// Tells whether a question is open over a piece, such as "Build it?" or the price of a step of work. Check this before
// you interrupt the player.
#pragma once
#include "board/piece.h"

class UIBoardView;

class OpenQuestion : public Component<OpenQuestion> {  // A component of the board.
public:
    void OnRegisterEntity(ECSEntity& board) override;
    bool IsThere() const;
    // Closes the question. Returns false if none is open, or if the question stays until the player answers, as a fog's
    // question does.
    bool Close();

private:
    Handle<UIBoardView> Shown() const;
    // The piece whose question may be open. Each ClosePieceUI event closes the questions of all other pieces.
    Handle<Piece> about_;
};
