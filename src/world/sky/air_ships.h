// Air ships bring the pieces for which there was no ground when they were earned or bought. One hangs over the island
// until a tap unloads it, as far as there is room; it can be dragged around. They stand in the island's save.
#pragma once
#include "core/entity.h"
#include "economy/currency_helper.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/scene.h"
#include "render/board_hand.h"

class AirShipView;
class BoardLogicComponent;

class AirShipLogicComponent : public Component<AirShipLogicComponent>, public ITouchableBoardObjectLogic {
public:
    using Pieces = OrderedMap<int, int>;  // how many of each type

    // Where the player looks, unless told. It appears once no window hides the island, and until then takes in what
    // else is earned.
    void Add(Pieces payload, std::optional<Vec2> at = {});
    Signal<const Pieces&> OnAdded;
    bool CheckPayload(int pieceId) const { return GetPayloadCountInAllAirships(pieceId) > 0; }
    int GetPayloadCountInAllAirships(int pieceId) const;
    Handle<AirShipView> FindWithPayload(int pieceId) const;  // the latest
    void ReplacePayload(int from, int to);
    std::size_t Count() const { return ships_.size(); }

    enum class Dropped { Nothing, Some, All };  // after All the ship is gone
    Dropped DropPayload(const AirShipView& view);

    bool IsOutOfReach = false;  // fingers pass through them: a lesson needs the ground below
    bool Check(BoardElementView& view) const override;
    bool IsDraggable() const override { return true; }
    bool LeavesDragsToPieces() const override { return true; }
    void OnDragStart(BoardElementView& view) override;
    void OnDragEnd(BoardElementView& view) override;
    bool OnClick(BoardElementView& view) override;

    void OnRegisterEntity(ECSEntity& boardLogic) override;
    void InitFromSave();  // once the board can draw them

private:
    struct Ship {
        Pieces payload;
        Handle<AirShipView> view;
    };
    Handle<AirShipView> Launch(Pieces payload, Vec2 at);
    int HiddenBy(Vec2 ship) const;
    Vec2 GetFreePlaceToSpawn() const;
    std::optional<Vec2> FindPlace(float apart) const;  // so far from other ships, in parts of their picture
    bool IsCellAvailable(BoardPosition cell, float apart) const;
    void ShowNewShips();
    void Keep() const;  // in the save
    Handle<BoardLogicComponent> context_;
    std::vector<Ship> ships_;
};

// Earned pieces go into a ship.
class AirShipRewards : public IPieceRewards {
public:
    void Keep(const std::vector<CurrencyPair>& pieces) override;
};
