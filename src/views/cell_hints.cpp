#include "views/cell_hints.h"
#include <algorithm>
#include <optional>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "engine/base/holds.h"
#include "pieces/field_finder.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "render/board_materials.h"
#include "render/board_renderer.h"

namespace {
constexpr int kOther = 10, kFree = 100, kOrb = 1000, kPart = 10'000;
constexpr int kThreeParts = 3 * kPart, kMoreThanThree = kThreeParts + kOrb;

struct Place {
    int weight = 0;
    std::vector<BoardPosition> cells;
};

// The cells that the large building would cover if its first cell were `corner`. Null if something is in the way, such
// as fog or a locked cell.
std::optional<Place> PlaceAt(const BoardLogicComponent& logic, BoardPosition corner,
                             const std::vector<std::vector<int>>& shape, int part, BoardPosition dragged) {
    Place place;
    const auto& drops = logic.GetComponent<FieldFinderComponent>()->Drops;
    for (int x = 0; x < std::ssize(shape); ++x)
        for (int y = 0; y < std::ssize(shape[static_cast<std::size_t>(x)]); ++y) {
            const auto cell = corner.Shifted(x, y);
            if (!logic.IsPointValid(cell) || logic.IsLockedCell(cell, drops)) return std::nullopt;
            place.cells.push_back(cell);
            const auto* piece = logic.PieceAt(cell);
            if (!piece) {
                place.weight += kFree;
                continue;
            }
            const int type = piece->PieceType();
            if (piece->GetComponent<IgnoreCellHintComponent>() || type == PieceType::Fog ||
                PieceType::Is(type, PieceTypeFilter::Multicellular))
                return std::nullopt;
            if (!piece->GetComponent<DraggablePieceComponent>()) continue;
            if (type == part) place.weight += cell == dragged ? kPart - kOther : kPart;
            else place.weight += type == PieceType::Boost_CR ? kOrb : kOther;
        }
    return place;
}
}  // namespace

void CellHintsComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    context_ = dynamic_cast<BoardLogicComponent*>(&boardLogic);
}

Handle<CellHintsComponent> CellHintsComponent::Of(const BoardElementView& view) {
    const auto board = view.GetBoardRenderer() ? view.GetBoardRenderer()->Board() : nullptr;
    return board ? board->BoardLogic()->GetComponent<CellHintsComponent>() : nullptr;
}

void CellHintsComponent::Light(BoardPosition from, int part, bool only_full) {
    const auto& chains = *context_->GetComponent<MatchDefinitionComponent>();
    const auto shape = chains.GetPattern(chains.GetNext(part, false));
    std::vector<Place> places;
    for (const auto& at : context_->PositionsCache()->GetPiecePositionsByType(part)) {
        if (at == from) continue;
        for (int x = 0; x < std::ssize(shape); ++x)
            for (int y = 0; y < std::ssize(shape[static_cast<std::size_t>(x)]); ++y)
                if (auto place = PlaceAt(*context_, at.Shifted(-x, -y), shape, part, from);
                    place && (!only_full || place->weight >= kThreeParts))
                    places.push_back(*std::move(place));
    }
    std::ranges::stable_sort(places, std::ranges::greater(), &Place::weight);
    auto& renderer = *context_->Board()->GetComponent<BoardRenderer>();
    std::vector<BoardPosition> taken;
    for (const auto& place : places) {
        if (std::ranges::any_of(taken, [&](auto cell) { return Holds(place.cells, cell); })) continue;
        taken.insert(taken.end(), place.cells.begin(), place.cells.end());
        // Don't highlight a place that has all its parts even without the dragged piece.
        if (place.weight >= kMoreThanThree && !Holds(place.cells, from)) continue;
        for (const auto& cell : place.cells) {
            if (Holds(cells_, cell)) continue;
            cells_.push_back(cell);
            const auto light = renderer.CreateBoardElementAt<BoardElementView>("Cell", cell.SetZ(BoardLayer::Default));
            if (!light) continue;
            light->SetCustomMaterial(BoardElementMaterialType::PiecesLowHighlightMaterial, true);
            lights_.push_back(light);
        }
    }
}
void CellHintsComponent::OnDragStart(BoardPosition from, int part) {
    OnDragEnd();
    Light(from, part, false);
}
bool CellHintsComponent::OnDragStartBoost(BoardPosition from) {
    OnDragEnd();
    using Flag = PieceTypeFilter;
    for (const int large : PieceType::GetIdsByFilter(Flag::Multicellular | Flag::Workplace, Flag::Mine)) {
        const int part = context_->GetComponent<MatchDefinitionComponent>()->GetPrevious(large, false);
        if (part != PieceType::None && CodexService::IsPieceUnlocked(part)) Light(from, part, true);
    }
    return !cells_.empty();
}
void CellHintsComponent::OnDragEnd() {
    cells_.clear();
    for (const auto& light : std::exchange(lights_, {}))
        if (light) light->GetBoardRenderer()->DestroyElement(*light);
}
