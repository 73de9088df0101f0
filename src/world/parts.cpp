#include "world/parts.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "core/event_games.h"
#include "core/localization.h"
#include "pieces/field_finder.h"
#include "pieces/match_action_builder.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "views/building_bubble.h"
#include "views/view_definition.h"
#include "world/building.h"
#include "world/workers.h"

namespace {
constexpr std::size_t kParts = 4;
bool Holds(const Cells& cells, BoardPosition cell) { return std::ranges::find(cells, cell) != cells.end(); }
}  // namespace

void PartPiecesLogicComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    context_ = dynamic_cast<BoardLogicComponent*>(&boardLogic);
}

void PartPiecesLogicComponent::Add(PartDef group) {
    if (std::ranges::find(links_, group.Key(), &PartDef::Key) != links_.end()) return;
    OpenBubble(group);
    links_.push_back(std::move(group));
}
void PartPiecesLogicComponent::Remove(BoardPosition cell) {
    std::erase_if(links_, [&](const PartDef& group) {
        if (!Holds(group.Main, cell)) return false;
        const auto piece = context_->GetPieceAt(group.Key());
        const auto views = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
        if (views) views->HideView(ViewType::BuildingBubble);
        return true;
    });
}
Cells PartPiecesLogicComponent::GetAllPositions() const {
    Cells all;
    for (const auto& group : links_)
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
                    def->Delay, EventRules::Sooner(def->Delay, EventGamesService::Rules().BuildingSooner),
                    {this, [this, cell = group.Key()] { OnClick(cell); }}, true);
    bubble->Change(true);
    bubble->FitToScreen();
}
// What is built there takes the builder over.
void PartPiecesLogicComponent::OnClick(BoardPosition cell) {
    if (Workers::Get(cell, nullptr) && !Work(cell, 0)) Workers::Return(cell);
}
bool PartPiecesLogicComponent::Work(BoardPosition cell, int delay) {
    const auto link = std::ranges::find_if(links_, [&](const PartDef& group) { return Holds(group.Main, cell); });
    if (link == links_.end()) return false;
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

// ---- the orb

namespace {
class CrystalPieceBoardObserver : public Component<CrystalPieceBoardObserver>, public IPieceBoardObserver {
public:
    void OnMovedFromToStart(BoardPosition from, BoardPosition, Piece& orb) override { Parts(orb).Remove(from); }
    void OnMovedFromToFinish(BoardPosition, BoardPosition to, Piece& orb) override {
        const auto& logic = *orb.Board()->BoardLogic();
        const auto& chains = *logic.GetComponent<MatchDefinitionComponent>();
        using Flag = PieceTypeFilter;
        for (const int large :
             PieceType::GetIdsByFilter(Flag::Multicellular | Flag::Workplace, Flag::Mine | Flag::Fake)) {
            const int part = chains.GetPrevious(large);
            if (part == PieceType::None || !CodexService::IsPieceUnlocked(part)) continue;
            Cells field;
            logic.GetComponent<FieldFinderComponent>()->FindField(part, to, field);
            if (!logic.GetComponent<MatchActionBuilderComponent>()->CheckMatch(field, part, to).merges) continue;
            for (auto four = field.begin(); field.end() - four >= std::ptrdiff_t{kParts}; four += kParts)
                Parts(orb).Add({part, {four, four + kParts}});
        }
    }
    void OnRemoveFromBoard(BoardPosition position, Piece& orb) override { Parts(orb).Remove(position); }

private:
    static PartPiecesLogicComponent& Parts(const Piece& orb) {
        return *orb.Board()->BoardLogic()->GetComponent<PartPiecesLogicComponent>();
    }
};
class CrystalPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<CrystalPieceBoardObserver>());
        return piece;
    }
};
}  // namespace

void AddOrb(PieceBuilders& builders) { builders[PieceType::Boost_CR] = std::make_shared<CrystalPieceBuilder>(); }
