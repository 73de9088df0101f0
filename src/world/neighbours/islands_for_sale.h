// Small islands for sale beside the played island. Until an island is offered, it is under fog. Then a balloon with the
// price appears, and the player sees the island's pieces but can't use them. A tap on the island shows the offer.
#pragma once
#include "engine/scene/scene.h"
#include "fields/field_controller.h"
#include "fields/islands_data_manager.h"
#include "render/board_element_view.h"
#include "render/custom_touchables.h"

class Label;

struct IslandOffer {
    static constexpr auto kWindow = "IslandMessageWindow";
    std::string Title, Message, Price;  // `Price` is empty if the island can't be bought yet.
    std::vector<CurrencyPair> Pieces;   // Pieces on the island.
    std::vector<int> Chests;            // Type of each chest on the island.
    Later<> OnAccept, OnClose;
};

// The balloon over an island for sale. A tap on the balloon or on the island's ground raises OnTapped.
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

// Component of the board.
class IslandsForSale : public Component<IslandsForSale>, public ISetUpPart {
public:
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;

    // Clears the fog from an island and offers the island for sale. Does nothing if the island was offered before.
    // `island`: index in the table.
    void SpawnPieces(std::size_t island);
    IslandState GetState(std::size_t island) const;
    void Buy(std::size_t island);
    void Open(std::size_t island);  // Lets the player use the island. Call when it is paid for.
    // True if the cell is on an island that is offered but not bought yet.
    bool IsForSale(BoardPosition cell) const;

private:
    struct Island {
        IslandDef def;
        Handle<SceneObject> fog{}, bridge{};
        Handle<IslandBalloonView> balloon{};
        bool is_window_open = false;
    };
    const Island* OfferedAt(BoardPosition cell) const;
    void Show(Island& island, bool appears);
    void LiftFog(std::size_t index);
    void ShowBridge(Island& island, bool broken);
    void Lock(const Island& island);
    void Reach(const Island& island) const;     // Recalculates what the player can reach on the island.
    void HideUnderFog(BoardPosition at) const;  // Hides a piece that is added before the fog is gone.
    void SpringUp(const Island& island) const;  // Shows the island's pieces after the fog is gone.
    void Ask(std::size_t index);

    Handle<BoardController> board_;
    std::vector<Island> islands_;  // All islands of the table, in the same order.
};
