// Air ships bring pieces that the player has earned or bought, and keep them until there is room on the island. A tap
// on a ship unloads as many pieces as there is room for; a drag moves the ship. Ships are saved with the island.
#pragma once
#include <list>
#include "core/entity.h"
#include "economy/currency_helper.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/scene.h"
#include "render/board_hand.h"

class AirShipView;
class BoardLogicComponent;

class AirShipLogicComponent : public Component<AirShipLogicComponent>, public ITouchableBoardObjectLogic {
public:
    using Pieces = OrderedMap<int, int>;  // Number of pieces of each type.

    // Adds a ship, by default near the middle of the screen. The ship appears as soon as no window is open. Until then,
    // further calls without `at` add their pieces to this ship.
    void Add(Pieces payload, std::optional<Vec2> at = {});
    Signal<const Pieces&> OnAdded;
    bool CheckPayload(int pieceId) const { return GetPayloadCountInAllAirships(pieceId) > 0; }
    int GetPayloadCountInAllAirships(int pieceId) const;
    Handle<AirShipView> FindWithPayload(int pieceId) const;  // The newest ship with this piece. Null if none.
    void ReplacePayload(int from, int to);
    std::size_t Count() const { return ships_.size(); }

    // `All`: the ship is empty and was removed, but its view still exists. Remove the view with
    // AirShipView::AnimateDeath().
    enum class Dropped { Nothing, Some, All };
    Dropped DropPayload(const AirShipView& view);

    bool IgnoresTouches = false;  // True during a lesson: touches reach the pieces behind the ships.
    bool Check(BoardElementView& view) const override;
    bool IsDraggable() const override { return true; }
    bool LeavesDragsToPieces() const override { return true; }
    void OnDragStart(BoardElementView& view) override;
    void OnDragEnd(BoardElementView& view) override;
    bool OnClick(BoardElementView& view) override;

    void OnRegisterEntity(ECSEntity& boardLogic) override;
    void InitFromSave();  // Adds the ships from the save. Call when the board has its BoardRenderer.

private:
    struct Ship {
        Pieces payload;
        Handle<AirShipView> view;
    };
    Handle<AirShipView> Launch(Pieces payload, Vec2 at);
    int HiddenBy(Vec2 ship) const;
    Vec2 GetFreePlaceToSpawn() const;
    // `apart`: 1 for no overlap with other ships, less to allow some. Empty if there is no such place.
    std::optional<Vec2> FindPlace(float apart) const;
    bool IsCellAvailable(BoardPosition cell, float apart) const;
    void ShowNewShips();
    void Keep() const;  // Writes the ships to the island's save.
    Handle<BoardLogicComponent> context_;
    std::list<Ship> ships_;  // Not a vector: ships can be added during a loop, or while another ship is unloaded.
};

// Puts earned pieces into an air ship or, if no board is loaded, into the island's save. Parts of the portrait of an
// islander who is awake are replaced by coins.
class AirShipRewards : public IPieceRewards {
public:
    void Keep(const std::vector<CurrencyPair>& pieces) override;
};
