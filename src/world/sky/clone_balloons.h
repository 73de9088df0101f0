// After a merge a balloon may rise with a copy of what was made, which the player can buy until it has drifted away:
// for half its price when she had never had one. Balloons stand in the island's save.
#pragma once
#include "core/currency_pair.h"
#include "core/entity.h"
#include "fields/save_items.h"
#include "profile/saved_part.h"
#include "render/board_hand.h"

class BoardLogicComponent;
class CloneBalloonView;
class Piece;
struct PieceMade;

struct CloneOffer {  // of the window that sells the copy
    static constexpr auto kWindow = "CloneWindow";
    int Piece = -1;
    bool IsSale = false;
    Later<> OnBought = {}, OnLeft = {};  // one of them comes, once the window has gone
    CurrencyPair Price() const;
};

class CloneBalloonsComponent : public Component<CloneBalloonsComponent>, public ITouchableBoardObjectLogic {
public:
    void Launch(int piece, bool isSale, Vec2 at, const Piece* made = nullptr);  // it rises beside that
    void RemoveChain(int piece);                                                // the player needs no more of them
    std::vector<Handle<CloneBalloonView>> Balloons() const;

    bool Check(BoardElementView& view) const override;
    bool IsDraggable() const override { return true; }
    bool LeavesDragsToPieces() const override { return true; }  // it drifts over those that she merges
    void OnDragStart(BoardElementView& view) override;
    void OnDragEnd(BoardElementView& view) override;
    bool OnClick(BoardElementView& view) override;

    void OnRegisterEntity(ECSEntity& boardLogic) override;  // once the island stands: from now on balloons rise

private:
    Handle<CloneBalloonView> Make(int piece, bool isSale, Vec2 at);
    void OnMade(const PieceMade& made);
    void OnWindows();
    void Drop(int piece, Vec2 from, const Handle<CloneBalloonView>& balloon);  // which may be gone
    Handle<BoardLogicComponent> context_;
    std::vector<Handle<CloneBalloonView>> balloons_;
};

struct CloneBalloonSaveComponent : SavedPart<CloneBalloonSaveComponent> {
    std::vector<CloneBalloonSaveItem> Items;
    void Describe(Members& m) override {
        if (m.Reading()) m("Items", Items);  // their first name
        m("CloneBalloons", Items);
    }
    void Collect() override;
};
