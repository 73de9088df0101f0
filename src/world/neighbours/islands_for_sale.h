// Small islands beside the one that is played. Each lies under fog until it is offered: then a balloon hangs over it,
// its pieces can be seen but not had, and a tap on it asks whether to buy it. Bought, all of it is the player's.
#pragma once
#include "engine/scene/scene.h"
#include "fields/field_controller.h"
#include "fields/islands_data_manager.h"
#include "render/board_element_view.h"
#include "render/custom_touchables.h"

class Label;

struct IslandOffer {
    static constexpr auto kWindow = "IslandMessageWindow";
    std::string Title, Message, Price;  // no price: it can't be bought yet
    std::vector<CurrencyPair> Pieces;   // that are found there
    std::vector<int> Chests;            // each of them
    Later<> OnAccept, OnClose;
};

// The balloon over an island, and the ground below it, as they are touched.
class IslandBalloonView : public BoardElementView, public ICustomTouchableBoardObject {
public:
    static void Describe(Fields<IslandBalloonView>& f);
    void Hang(const std::vector<BoardPosition>& cells, const std::string& price, bool appears);
    void FlyAway();
    Signal<> OnTapped;
    bool OnClick() override {
        OnTapped();
        return true;
    }

protected:
    void ResetViewOnDestroy() override;

private:
    void Bob();
    Handle<SceneObject> body_;
    Handle<Label> price_;
};

class IslandsForSale : public Component<IslandsForSale>, public ISetUpPart {  // of the board
public:
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;

    // Lifts the fog from the island of that place in the table, and offers it. Nothing, when it was done before.
    void SpawnPieces(std::size_t island);
    IslandState GetState(std::size_t island) const;
    void Buy(std::size_t island);
    void Open(std::size_t island);             // one that is offered, and paid for
    bool IsForSale(BoardPosition cell) const;  // she sees what lies there, but can't have it

private:
    struct Island {
        IslandDef def;
        Handle<SceneObject> fog{}, bridge{};
        Handle<IslandBalloonView> balloon{};
        bool is_asked = false;  // its window is open, or its purchase under way
    };
    const Island* OfferedAt(BoardPosition cell) const;
    void Show(Island& island, bool appears);
    void LiftFog(std::size_t index);
    void ShowBridge(Island& island, bool broken);
    void Lock(const Island& island);
    void Reach(const Island& island) const;     // finds out anew what the player can have there
    void HideUnderFog(BoardPosition at) const;  // a piece that comes before that is gone
    void SpringUp(const Island& island) const;  // its pieces, once the fog is gone
    void Ask(std::size_t index);

    Handle<BoardController> board_;
    std::vector<Island> islands_;  // all of the table
};
