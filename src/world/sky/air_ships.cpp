#include "world/sky/air_ships.h"
#include <algorithm>
#include <array>
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/haptic_feedback.h"
#include "engine/base/holds.h"
#include "merge/basic_actions.h"
#include "merge/scatter_actions.h"
#include "pieces/pieces_data_manager.h"
#include "profile/air_ships.h"
#include "render/board_renderer.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"
#include "views/effects.h"
#include "world/sky/air_ship_view.h"
#include "world/treasures/portraits.h"

namespace {
constexpr Rect kPicture{-1.9F, 0.4F, 1.9F, 5.6F};  // Area of a ship's picture relative to its position, in world units.

bool IsLarge(int type) { return PieceType::Is(type, PieceTypeFilter::Multicellular); }
int ExperienceOf(int type) {
    if (const auto* def = GetPieceDef(type))
        for (const auto& reward : def->CreateRewards)
            if (reward.Currency == Currency::Experience) return reward.Amount;
    return 0;
}
// Sorts pieces for unloading: those that give most experience first, large ones last.
AirShipLogicComponent::Pieces ByWorth(const AirShipLogicComponent::Pieces& payload) {
    std::vector<std::pair<int, int>> all(payload.begin(), payload.end());
    std::erase_if(all, [](auto& entry) { return entry.second <= 0; });
    std::ranges::stable_sort(all, [](auto& a, auto& b) {
        return std::pair(IsLarge(a.first), -ExperienceOf(a.first)) <
               std::pair(IsLarge(b.first), -ExperienceOf(b.first));
    });
    AirShipLogicComponent::Pieces sorted;
    for (const auto& [type, count] : all) sorted[type] = count;
    return sorted;
}
}  // namespace

void AirShipLogicComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    context_ = dynamic_cast<BoardLogicComponent*>(&boardLogic);
    if (const auto ui = UIService::Current())
        ui->OnCloseWindowEvent.Connect(this, [this](const std::string&) { ShowNewShips(); });
}

// ---- adding and saving ships

Handle<AirShipView> AirShipLogicComponent::Launch(Pieces payload, Vec2 at) {
    auto& renderer = *context_->Board()->GetComponent<BoardRenderer>();
    const auto cell = context_->Board()->BoardDef()->GetSectorPosition(at).SetZ(BoardLayer::UI);
    const auto view = renderer.CreateBoardElementAt<AirShipView>("AirShipView", cell);
    if (view) view->PlaceTo(at);
    ships_.push_back({ByWorth(payload), view});
    if (view) view->UpdatePayload(ships_.back().payload);
    return view;
}
void AirShipLogicComponent::Add(Pieces payload, std::optional<Vec2> at) {
    OnAdded(payload);
    const auto waiting = std::ranges::find_if(ships_, [](auto& ship) { return ship.view && !ship.view->IsShown(); });
    if (at || waiting == ships_.end()) Launch(std::move(payload), at ? *at : GetFreePlaceToSpawn());
    else {
        for (const auto& [type, count] : payload) waiting->payload[type] += count;
        waiting->payload = ByWorth(waiting->payload);
        waiting->view->UpdatePayload(waiting->payload);
    }
    Keep();
    ShowNewShips();
}
void AirShipLogicComponent::InitFromSave() {
    const auto save = Saved<AirShipSaveComponent>();
    if (!save) return;
    for (const auto& item : std::vector(save->Items)) {
        if (ByWorth(item.Payload).empty()) continue;
        const bool placed = item.Position != Vec2{};
        const auto view =
            Launch(item.Payload, placed ? AirShipView::WithinReach(item.Position) : GetFreePlaceToSpawn());
        if (view) view->AnimateIdle();
    }
}
void AirShipLogicComponent::ShowNewShips() {
    const auto ui = UIService::Current();
    if (ui && ui->IsAnyOpen()) return;
    for (const auto& ship : ships_)
        if (ship.view && !ship.view->IsShown()) ship.view->AnimateSpawn();
}
void AirShipLogicComponent::Keep() const {
    const auto save = Saved<AirShipSaveComponent>();
    if (!save) return;
    save->Items.clear();
    for (const auto& ship : ships_) save->Items.push_back({ship.view ? ship.view->At() : Vec2{}, ship.payload});
    MarkUnsaved();
}

// True if the cell is visible land, and a new ship at this place wouldn't cover other ships. `apart`: see FindPlace().
bool AirShipLogicComponent::IsCellAvailable(BoardPosition cell, float apart) const {
    if (!context_->IsPointValid(cell)) return false;
    const auto piece = context_->GetPieceAt(cell.SetZ(BoardLayer::Piece));
    const int type = piece ? piece->PieceType() : +PieceType::Generic;
    if (type == PieceType::Empty || type == PieceType::Fog || type == PieceType::Mist) return false;
    const Vec2 at = context_->Board()->BoardDef()->GetSectorCenterWorldPosition(cell.X, cell.Y).Flat();
    return std::ranges::none_of(ships_, [&, room = kPicture.Size() * apart](const Ship& ship) {
        const Vec2 away = ship.view ? ship.view->At() - at : room;
        return std::abs(away.x) < room.x && std::abs(away.y) < room.y;
    });
}
// Number of pieces that a ship at this position would hide.
int AirShipLogicComponent::HiddenBy(Vec2 ship) const {
    const auto& definition = *context_->Board()->BoardDef();
    int hidden = 0;
    for (const auto& [type, cells] : context_->PositionsCache()->Cache()) {
        if (Holds(std::array{+PieceType::Empty, +PieceType::LockedEmpty, +PieceType::Fog, +PieceType::Mist}, type))
            continue;
        for (const auto& cell : cells)
            hidden += kPicture.Has(definition.GetPiecePosition(cell.X, cell.Y).Flat() - ship);
    }
    return hidden;
}
// Prefers places near the middle of the screen where the ship hides few pieces.
std::optional<Vec2> AirShipLogicComponent::FindPlace(float apart) const {
    constexpr int kNear = 5;
    const auto& definition = *context_->Board()->BoardDef();
    const BoardPosition middle = context_->GetComponent<EmptyCellsFinderComponent>()->ScreenCenter();
    std::optional<std::pair<int, Vec2>> best;  // Cost and position. The lowest cost wins.
    for (int ring = 0; ring <= definition.Width && (ring <= kNear || !best); ++ring)
        for (const auto& cell :
             BoardPosition::GetRect({middle.X - ring, middle.Y - ring, 0}, 2 * ring + 1, 2 * ring + 1)) {
            if (std::max(std::abs(cell.X - middle.X), std::abs(cell.Y - middle.Y)) != ring ||
                !IsCellAvailable(cell, apart))
                continue;
            const Vec2 place = definition.GetSectorCenterWorldPosition(cell.X, cell.Y).Flat();
            const int cost = ring + 2 * HiddenBy(place);
            if (!best || cost < best->first) best = {cost, place};
        }
    return best ? std::optional(best->second) : std::nullopt;
}
// Looks for a place where the new ship covers no other ship. If there is none, allows more and more overlap.
Vec2 AirShipLogicComponent::GetFreePlaceToSpawn() const {
    for (const float apart : {1.0F, 0.5F, 0.25F, 0.1F})
        if (const auto place = FindPlace(apart)) return *place;
    const BoardPosition middle = context_->GetComponent<EmptyCellsFinderComponent>()->ScreenCenter();
    return context_->Board()->BoardDef()->GetSectorCenterWorldPosition(middle.X, middle.Y).Flat();
}

// ---- payload

int AirShipLogicComponent::GetPayloadCountInAllAirships(int pieceId) const {
    int count = 0;
    for (const auto& ship : ships_)
        if (const auto found = ship.payload.find(pieceId); found != ship.payload.end()) count += found->second;
    return count;
}
Handle<AirShipView> AirShipLogicComponent::FindWithPayload(int pieceId) const {
    Handle<AirShipView> found;
    for (const auto& ship : ships_)
        if (ship.payload.contains(pieceId)) found = ship.view;
    return found;
}
void AirShipLogicComponent::ReplacePayload(int from, int to) {
    for (auto& ship : ships_) {
        if (!ship.payload.contains(from)) continue;
        Pieces changed;
        for (const auto& [type, count] : ship.payload) changed[type == from ? to : type] += count;
        ship.payload = ByWorth(changed);
        if (ship.view) ship.view->UpdatePayload(ship.payload);
    }
    Keep();
}

AirShipLogicComponent::Dropped AirShipLogicComponent::DropPayload(const AirShipView& view) {
    const auto ship = std::ranges::find_if(ships_, [&](const Ship& s) { return s.view.Get() == &view; });
    if (ship == ships_.end()) return Dropped::Nothing;
    const auto board = context_->Board();
    const auto below = board->BoardDef()->GetSectorPosition(view.At()).SetZ(BoardLayer::Piece);
    const auto finder = context_->GetComponent<EmptyCellsFinderComponent>();
    const Pieces before = ship->payload;
    Pieces small = before, left;
    for (const auto& [type, count] : before)
        if (IsLarge(type)) {
            small.erase(type);
            left[type] = count;
        }
    if (!small.empty()) {
        const auto drop = New<EjectionPieceAction>();
        drop->From = below;
        drop->BoardElement = ship->view;
        drop->Pieces = small;
        drop->IsNextToLike = true;
        drop->OnNoRoom = [&left](const Pieces& rest) {
            for (const auto& [type, count] : rest) left[type] += count;
        };
        drop->OnSuccess = [this](const std::vector<BoardPosition>& where) {
            constexpr double kFlight = 0.5;
            Tween(this).Wait(kFlight).Call([where] { Effects::PointOut(where); });
        };
        board->ActionExecutor()->PerformAction(drop);
        drop->OnNoRoom = {};
    } else if (const auto room = finder->Find2x2Area(below)) {
        const int type = before.begin()->first;
        const auto drop = New<SpawnPieceAtAction>(type, room->front());
        drop->SpawnResource = "FallFromShipAnimation";
        board->ActionExecutor()->PerformAction(drop);
        if (--left[type] == 0) left.erase(type);
    }
    left = ByWorth(left);
    if (left == before) return Dropped::Nothing;
    ship->payload = left;
    ship->view->UpdatePayload(ship->payload);
    const bool all = ship->payload.empty();
    if (all) ships_.erase(ship);
    Keep();
    return all ? Dropped::All : Dropped::Some;
}

// ---- touch

bool AirShipLogicComponent::Check(BoardElementView& view) const {
    return std::ranges::any_of(
        ships_, [&](const Ship& ship) { return ship.view.Get() == &view && (!IgnoresTouches || ship.view->IsHeld()); });
}
void AirShipLogicComponent::OnDragStart(BoardElementView& view) { static_cast<AirShipView&>(view).OnDragStart(); }
void AirShipLogicComponent::OnDragEnd(BoardElementView& view) {
    static_cast<AirShipView&>(view).OnDragEnd();
    Keep();
}
bool AirShipLogicComponent::OnClick(BoardElementView& view) {
    auto& ship = static_cast<AirShipView&>(view);
    if (ship.IsBusy()) return true;
    ship.HideArrow();
    const Dropped dropped = DropPayload(ship);
    HapticFeedback::TapToAirship(dropped == Dropped::Nothing);
    if (dropped == Dropped::All) ship.AnimateDeath();
    if (dropped == Dropped::Nothing) {
        HintLine::AddNoFreeSpaceError();
        ship.AnimateError();
    }
    return true;
}

void AirShipRewards::Keep(const std::vector<CurrencyPair>& pieces) {
    AirShipLogicComponent::Pieces payload;
    for (const auto& [name, amount] : ReplaceSpareParts(pieces)) {
        const int type = PieceType::Parse(name);
        if (PieceType::CanBeGiven(type)) payload[type] += amount;
        else LogBook::Error("An air ship can't bring " + name + ": there is no such piece, or it can't be given");
    }
    if (payload.empty()) return;
    if (const auto ships = BoardPart<AirShipLogicComponent>()) return ships->Add(std::move(payload));
    const auto save = Saved<AirShipSaveComponent>();
    for (const auto& [type, amount] : payload) save->Keep(type, amount);
}
