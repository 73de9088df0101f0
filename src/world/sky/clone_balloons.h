// Balloons that sell copies of pieces. After a merge, a balloon may rise with a copy of the new piece. The player can
// buy the copy until the balloon has drifted off the island, at half the price if they never had such a piece before.
// Balloons are saved with the island.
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

struct CloneOffer {  // Data for the window that sells a balloon's piece.
    static constexpr auto kWindow = "CloneWindow";
    int Piece = -1;
    bool IsSale = false;
    // Called after the window has closed: `OnBought` if the player has bought the copy, otherwise `OnLeft`.
    Later<> OnBought = {}, OnLeft = {};
    CurrencyPair Price() const;
};

class CloneBalloonsComponent : public Component<CloneBalloonsComponent>, public ITouchableBoardObjectLogic {
public:
    // `made`: the new piece. The balloon appears beside it.
    void Launch(int piece, bool isSale, Vec2 at, const Piece* made = nullptr);
    void RemoveChain(int piece);  // Removes the balloons of a chain whose pieces the player no longer needs.
    std::vector<Handle<CloneBalloonView>> Balloons() const;

    bool Check(BoardElementView& view) const override;
    bool IsDraggable() const override { return true; }
    bool LeavesDragsToPieces() const override { return true; }  // A drag may be meant for a piece behind the balloon.
    void OnDragStart(BoardElementView& view) override;
    void OnDragEnd(BoardElementView& view) override;
    bool OnClick(BoardElementView& view) override;

    // Shows the saved balloons at once: add this component after the island was loaded.
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    Handle<CloneBalloonView> Make(int piece, bool isSale, Vec2 at);
    void OnMade(const PieceMade& made);
    void OnWindows();
    // Puts a bought copy onto the board or, if there is no room, into an air ship. `balloon` may be null.
    void Drop(int piece, Vec2 from, const Handle<CloneBalloonView>& balloon);
    Handle<BoardLogicComponent> context_;
    std::vector<Handle<CloneBalloonView>> balloons_;
};

struct CloneBalloonSaveComponent : SavedPart<CloneBalloonSaveComponent> {
    std::vector<CloneBalloonSaveItem> Items;
    void Describe(Members& m) override {
        if (m.Reading()) m("Items", Items);  // The name in older saves.
        m("CloneBalloons", Items);
    }
    void Collect() override;
};
