// A building site: the type before the one that is being built. Until there are builders it finishes at once: as soon
// as it has appeared, it becomes what it was to be.
#pragma once
#include "board/piece_board_observer.h"
#include "pieces/piece_builders.h"

class BuildingSiteComponent : public Component<BuildingSiteComponent>, public IPieceBoardObserver {
public:
    void OnAddToBoard(BoardPosition position, Piece& context) override;
};

class BuildingPieceBuilder : public SimplePieceBuilder {
public:
    std::shared_ptr<Piece> Build(int pieceType, BoardController& context) const override;
};
