#include "pieces/matchable_piece.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/piece_type.h"
#include "pieces/drop_to_piece_component.h"
#include "pieces/field_finder.h"
#include "pieces/match_action_builder.h"
#include "pieces/match_definition.h"

namespace {
bool IsMatchable(const Piece* piece) {
    const auto match = piece ? piece->GetComponent<MatchablePieceComponent>() : nullptr;
    return match && match->IsMatchable();
}
}  // namespace

void MatchablePieceComponent::OnRegisterEntity(ECSEntity& entity) {
    auto* locker = Add<LockerComponent>();
    const auto* piece = dynamic_cast<Piece*>(&entity);
    if (!piece || piece->PieceType() == PieceType::Boost_CR) return;
    const auto chains = piece->Board()->BoardLogic()->GetComponent<MatchDefinitionComponent>();
    if (!chains || chains->GetNext(piece->PieceType(), false) == -1) locker->Lock(*this);
}

void DraggablePieceComponent::OnRegisterEntity(ECSEntity& entity) {
    context_ = dynamic_cast<Piece*>(&entity);
    Add<LockerComponent>();
}

bool DraggablePieceComponent::IsUsedAt(BoardPosition to) const {
    const auto there = context_->Board()->BoardLogic()->GetPieceAt(to.SetZ(BoardLayer::Piece));
    const auto drop = context_->GetComponent<DropToPieceComponent>();
    return there && drop && drop->IsCanDropTo(*there, to, context_->CachedPosition());
}

bool DraggablePieceComponent::IsValidDrag(BoardPosition to) const {
    to = to.SetZ(BoardLayer::Piece);
    const Piece& piece = *context_;
    const auto& logic = *piece.Board()->BoardLogic();
    const auto from = piece.CachedPosition();
    if (from == to) return true;
    const auto& fields = *logic.GetComponent<FieldFinderComponent>();
    for (const auto& cell : piece.FootprintAt(to)) {
        if (!logic.IsPointValid(cell)) return false;
        const auto there = logic.GetPieceAt(cell);
        if (there == &piece) continue;
        if (logic.IsLockedCell(cell) && !fields.IsLandingAt(cell)) return false;
        if (!there) continue;
        const auto drop = piece.GetComponent<DropToPieceComponent>();
        if (drop && drop->IsCanDropTo(*there, to, from)) continue;
        const auto drag = there->GetComponent<DraggablePieceComponent>();
        if (!drag || !drag->IsDraggable(cell) || there->Multicellular()) return false;
    }
    return true;
}

std::vector<BoardPosition> DraggablePieceComponent::MergesAt(BoardPosition to, bool joins_neighbours) const {
    const auto from = context_->CachedPosition();
    const auto& logic = *context_->Board()->BoardLogic();
    const auto there = to == from ? nullptr : logic.GetPieceAt(to);
    if (!IsMatchable(context_.Get()) || !IsValidDrag(to)) return {};
    if (there || !joins_neighbours) {
        if (!IsMatchable(there.Get())) return {};
        if (context_->PieceType() != PieceType::Boost_CR && context_->PieceType() != there->PieceType()) return {};
    }
    std::vector<BoardPosition> field;
    const auto rule = logic.GetComponent<MatchActionBuilderComponent>();
    const int type = rule->FindDropField(from, to, field);
    const bool merges = type != PieceType::None && rule->CheckMatch(field, type, to).merges;
    return merges ? field : std::vector<BoardPosition>();
}
