#include "world/buildings/parts.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "core/localization.h"
#include "engine/base/holds.h"
#include "pieces/match_action_builder.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "pieces/pieces_data_manager.h"
#include "render/piece_board_element_view.h"
#include "views/building_bubble.h"
#include "views/cell_hints.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/buildings/workers.h"

namespace {
constexpr std::size_t kPartsPerGroup = 4;
}  // namespace

void PartPiecesLogicComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    context_ = dynamic_cast<BoardLogicComponent*>(&boardLogic);
}

void PartPiecesLogicComponent::Add(PartDef group) {
    if (Holds(groups_, group.Key(), &PartDef::Key)) return;
    OpenBubble(group);
    groups_.push_back(std::move(group));
}
void PartPiecesLogicComponent::Remove(BoardPosition cell) {
    std::erase_if(groups_, [&](const PartDef& group) {
        if (!Holds(group.Main, cell)) return false;
        const auto piece = context_->GetPieceAt(group.Key());
        const auto views = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
        if (views) views->HideView(ViewType::BuildingBubble);
        return true;
    });
}
Cells PartPiecesLogicComponent::GetAllPositions() const {
    Cells all;
    for (const auto& group : groups_)
        for (const auto& cell : group.Main)
            if (!Holds(all, cell)) all.push_back(cell);
    return all;
}

void PartPiecesLogicComponent::OpenBubble(const PartDef& group) {
    const auto piece = context_->GetPieceAt(group.Key());
    const auto view = ViewDefinitionComponent::Of(*piece).AddView(ViewType::BuildingBubble);
    const Handle<BuildingBubbleView> bubble = dynamic_cast<BuildingBubbleView*>(view.Get());
    const auto* def = GetPieceDef(context_->GetComponent<MatchDefinitionComponent>()->GetLast(group.Id));
    if (!bubble || !def) return;
    bubble->SetData(LocalizationService::Get("gameboard.bubble.message.castle.build"),
                    Format(LocalizationService::Get("gameboard.bubble.button.send"), "<sprite name=Worker>"),
                    def->Delay, {this, [this, cell = group.Key()] { OnClick(cell); }}, true);
    bubble->Change(true);
    bubble->FitToScreen();
}
// Sends a builder to the parts and turns them into a building site. The site then takes over the builder, see
// PieceStateComponent::OnAddToBoard().
void PartPiecesLogicComponent::OnClick(BoardPosition cell) {
    if (Workers::Get(cell, nullptr) && !Work(cell, 0)) Workers::CancelJob(cell);
}
bool PartPiecesLogicComponent::Work(BoardPosition cell, int delay) {
    const auto link = std::ranges::find_if(groups_, [&](const PartDef& group) { return Holds(group.Main, cell); });
    if (link == groups_.end()) return false;
    const auto group = *link;
    const auto build =
        context_->GetComponent<MatchActionBuilderComponent>()->GetMatchAction(group.Main, group.Id, cell);
    if (!build) return false;
    Remove(cell);
    context_->Board()->ActionExecutor()->PerformAction(build);
    const auto made = context_->GetPieceAt(cell);
    if (const auto site = made ? made->GetComponent<PieceStateComponent>() : nullptr; site && delay > 0)
        site->Work(delay);
    return true;
}

// ---- parts

namespace {
PartPiecesLogicComponent& PartsOn(const Piece& piece) {
    return *piece.Board()->BoardLogic()->GetComponent<PartPiecesLogicComponent>();
}
// Returns the connected cells with parts of this type, beginning with `start`. The usual search for merges can't be
// used: parts are locked for merging.
Cells ConnectedParts(const BoardLogicComponent& logic, int part, BoardPosition start) {
    Cells field{start};
    for (std::size_t i = 0; i < field.size(); ++i) {
        const auto at = field[i];
        for (const auto next : {at.Left(), at.Right(), at.Up(), at.Down()}) {
            const auto* piece = logic.PieceAt(next);
            if (piece && piece->PieceType() == part && !logic.IsLockedCell(next) && !Holds(field, next))
                field.push_back(next);
        }
    }
    return field;
}
// Finds all parts connected to this cell, and makes a group of every four.
void AddGroups(Piece& piece, int part, BoardPosition at) {
    const auto& logic = *piece.Board()->BoardLogic();
    const Cells field = ConnectedParts(logic, part, at);
    if (!logic.GetComponent<MatchActionBuilderComponent>()->CheckMatch(field, part, at).merges) return;
    for (auto four = field.begin(); field.end() - four >= std::ptrdiff_t{kPartsPerGroup}; four += kPartsPerGroup)
        PartsOn(piece).Add({part, {four, four + kPartsPerGroup}});
}
}  // namespace

void PartPieceBoardObserver::OnAddToBoard(BoardPosition position, Piece& piece) { AddBubble(position, piece); }
void PartPieceBoardObserver::OnMovedFromToStart(BoardPosition from, BoardPosition, Piece& piece) {
    PartsOn(piece).Remove(from);
}
void PartPieceBoardObserver::OnMovedFromToFinish(BoardPosition, BoardPosition to, Piece& piece) {
    AddBubble(to, piece);
}
void PartPieceBoardObserver::OnRemoveFromBoard(BoardPosition position, Piece& piece) {
    PartsOn(piece).Remove(position);
}
void PartPieceBoardObserver::OnDropRefused(Piece& piece) { AddBubble(piece.CachedPosition(), piece); }
void PartPieceBoardObserver::AddBubble(BoardPosition position, Piece& piece) {
    AddGroups(piece, piece.PieceType(), position);
}

std::shared_ptr<Piece> PartPieceBuilder::Build(int type, BoardController& board) const {
    auto piece = SimplePieceBuilder::Build(type, board);
    if (const auto matchable = piece->GetComponent<MatchablePieceComponent>()) matchable->Locker()->Lock(*piece);
    ViewDefinitionComponent::Of(*piece);
    AddObserver(*piece, New<PartPieceBoardObserver>());
    return piece;
}

namespace {
// While the player drags a part, this view highlights the cells where the building can be made.
class PartPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<PartPieceView>&) {}
    void OnDragStart(BoardPosition at, Vec2 world) override {
        PieceBoardElementView::OnDragStart(at, world);
        lifted_ = true;
        const auto cell = ShownPiece()->CachedPosition();
        if (const auto places = CellHintsComponent::Of(*this)) places->OnDragStart(cell, ShownPiece()->PieceType());
        PartsOn(*ShownPiece()).Remove(cell);
    }
    void OnDragEnd(BoardPosition at, Vec2 world) override {
        Rest();
        PieceBoardElementView::OnDragEnd(at, world);
        const auto piece = ShownPiece();
        const auto observer = piece ? piece->GetComponent<PartPieceBoardObserver>() : nullptr;
        // If the part was dropped in its old cell, find the groups again that OnDragStart() has removed.
        if (observer && at.SetZ(BoardLayer::Piece) == piece->CachedPosition())
            observer->AddBubble(piece->CachedPosition(), *piece);
    }

protected:
    void ResetViewOnDestroy() override {
        Rest();
        PieceBoardElementView::ResetViewOnDestroy();
    }

private:
    void Rest() {
        if (!std::exchange(lifted_, false)) return;
        if (const auto places = CellHintsComponent::Of(*this)) places->OnDragEnd();
    }
    bool lifted_ = false;
};
const InTemplates<PartPieceView, PieceBoardElementView> part_view("PartPieceView");

// ---- the wishing orb

// Looks for groups when the player has moved the orb, but not when the orb is added to the board.
class CrystalPieceBoardObserver : public PartPieceBoardObserver {
public:
    void OnAddToBoard(BoardPosition, Piece&) override {}
    void AddBubble(BoardPosition to, Piece& orb) override {
        const auto& chains = *orb.Board()->BoardLogic()->GetComponent<MatchDefinitionComponent>();
        using Flag = PieceTypeFilter;
        for (const int large : PieceType::GetIdsByFilter(Flag::Multicellular | Flag::Workplace, Flag::Mine)) {
            const int part = chains.GetPrevious(large);
            if (part != PieceType::None && CodexService::IsPieceUnlocked(part)) AddGroups(orb, part, to);
        }
    }
};
class CrystalPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver<PartPieceBoardObserver>(*piece, New<CrystalPieceBoardObserver>());
        return piece;
    }
};
}  // namespace

void AddOrb(PieceBuilders& builders) { builders[PieceType::Boost_CR] = std::make_shared<CrystalPieceBuilder>(); }
