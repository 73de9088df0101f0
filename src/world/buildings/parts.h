// Parts are pieces. Four parts that lie side by side can become a large building: they don't merge when the player
// drops them there; instead, a bubble asks for a builder. A wishing orb can replace one of the four parts.
//
// The current merge table contains no parts, because plinths and wonders take pieces one by one.
#pragma once
#include "merge/drops.h"
#include "pieces/piece_builders.h"

class BoardLogicComponent;

struct PartDef {  // Four parts that can become a building.
    int Id;       // The piece type of the parts.
    Cells Main;   // The cells of the parts. The bubble is shown above the third one.
    BoardPosition Key() const { return Main.at(2); }
};

// Component of the board logic. Knows all groups of four parts.
class PartPiecesLogicComponent : public Component<PartPiecesLogicComponent> {
public:
    void Add(PartDef group);
    void Remove(BoardPosition cell);  // Removes all groups that contain this cell.
    // Turns the group that contains this cell into a building site. Returns false if there is no such group, or if its
    // parts can't merge. `delay`: seconds of work that a red-cap does.
    bool Work(BoardPosition cell, int delay);
    Cells GetAllPositions() const;

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void OpenBubble(const PartDef& group);
    void OnClick(BoardPosition cell);
    Handle<BoardLogicComponent> context_;
    std::vector<PartDef> groups_;
};

// Component of each part. Whenever the part is placed in a cell, looks for groups of four parts.
class PartPieceBoardObserver : public Component<PartPieceBoardObserver>,
                               public IPieceBoardObserver,
                               public IRefusedDropListener {
public:
    virtual void AddBubble(BoardPosition position, Piece& piece);

    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void OnMovedFromToStart(BoardPosition from, BoardPosition to, Piece& piece) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& piece) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& piece) override;
    void OnDropRefused(Piece& piece) override;
};

// Builds parts. Their view template is board/part.
class PartPieceBuilder : public SimplePieceBuilder {
public:
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override;
};

void AddOrb(PieceBuilders& builders);
