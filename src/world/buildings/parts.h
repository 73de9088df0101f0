// Where the merge table lets four like pieces become a large one, they aren't merged by a drop: together they ask for a
// builder. A wishing orb stands in for one of them, and looks for such a group wherever it is put. The table of today
// has none of the kind: wonders are fed instead.
#pragma once
#include "merge/drops.h"
#include "pieces/piece_builders.h"

class BoardLogicComponent;

struct PartDef {  // a group
    int Id;       // the type of its pieces
    Cells Main;   // four; the third one shows the question
    BoardPosition Key() const { return Main.at(2); }
};

class PartPiecesLogicComponent : public Component<PartPiecesLogicComponent> {  // of the board logic
public:
    void Add(PartDef group);
    void Remove(BoardPosition cell);           // and with it all groups that it belongs to
    bool Work(BoardPosition cell, int delay);  // builds its group; so many seconds are done already
    Cells GetAllPositions() const;

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void OpenBubble(const PartDef& group);
    void OnClick(BoardPosition cell);
    Handle<BoardLogicComponent> context_;
    std::vector<PartDef> links_;
};

// On every part: links it to those beside it, wherever it is put.
class PartPieceBoardObserver : public Component<PartPieceBoardObserver>, public IPieceBoardObserver, public IComesHome {
public:
    virtual void AddBubble(BoardPosition position, Piece& piece);

    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void OnMovedFromToStart(BoardPosition from, BoardPosition to, Piece& piece) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& piece) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& piece) override;
    void OnCameHome(Piece& piece) override;
};

// Of the pieces that such a table makes parts; their template is board/part.
class PartPieceBuilder : public SimplePieceBuilder {
public:
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override;
};

void AddOrb(PieceBuilders& builders);
