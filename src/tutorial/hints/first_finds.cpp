#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "pieces/match_definition.h"
#include "render/board_hand.h"
#include "render/piece_board_element_view.h"
#include "tutorial/hints/hesitation.h"
#include "tutorial/hints/hints.h"
#include "world/wonders/upgradeable.h"

namespace {
using enum PieceTypeFilter;

// Points at pieces that the player gets for the first time and can use at once: beds, and the last pieces of the chains
// of fruit, dishes, chests and currencies.
class FirstFinds : public Component<FirstFinds> {
public:
    void OnRegisterEntity(ECSEntity& entity) override {
        board_ = &dynamic_cast<BoardController&>(entity);
        board_->Events().On<TryUnlockItem>().Connect(this,
                                                     [this](const TryUnlockItem& item) { Found(item.PieceType); });
    }

private:
    void Found(int type) {
        // Do nothing for the builders and the first bed, because lessons explain them.
        if (type == PieceType::Worker1 || type == PieceType::PR_C4) return;
        const auto& def = PieceType::GetDefById(type);
        const bool used = (def.Filter & (Resource | OrderPiece | Chest)) != Default;
        const auto chains = board_->BoardLogic()->GetComponent<MatchDefinitionComponent>();
        if (!(used && chains->GetLast(type) == type) && !(def.Is(Garden) && !def.Is(Obstacle))) return;
        const auto cells = board_->BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(type);
        if (!cells.empty())
            board_->GetComponent<HesitationArrows>()->Point(*board_->BoardLogic()->GetPieceAt(cells.front()), {});
    }
    Handle<BoardController> board_;
};

// Points at the finest houses: the top pieces of a chain, which belong on the chain's plinth or in its wonder. While
// the player drags such a piece, the plinth or wonder is highlighted.
class FinestHouses : public Component<FinestHouses>, public IDragHelper {
public:
    void OnRegisterEntity(ECSEntity& entity) override {
        board_ = &dynamic_cast<BoardController&>(entity);
        board_->Events().On<PieceViewAdded>().Connect(this, [this](const PieceViewAdded& seen) {
            if (!PieceType::Is(seen.PieceType, Normal) || PieceType::Is(seen.PieceType, Multicellular)) return;
            if (const auto piece = board_->BoardLogic()->GetPieceAt(seen.Position)) Point(*piece);
        });
    }
    void OnLift(Piece& house) override {
        Darken();
        if (!IsFinest(house)) return;
        lit_ = GoalsOf(house);
        for (const auto& goal : lit_) goal->ActorView()->ToggleHighlight(true);
    }
    void OnLetGo(Piece& house) override {
        Darken();
        Point(house);
    }

private:
    static bool IsFinest(const Piece& house) {
        const auto upgrades = UpgradesOf(house);
        return std::ranges::any_of(upgrades, [](auto& wonder) { return PieceType::Is(wonder.first, Fake); });
    }
    // The plinths and wonders that can take this piece now.
    static std::vector<Handle<Piece>> GoalsOf(const Piece& house) {
        std::vector<Handle<Piece>> goals;
        const auto& logic = *house.Board()->BoardLogic();
        for (const auto& [type, points] : UpgradesOf(house))
            for (const auto& at : logic.PositionsCache()->GetUnlockedPiecePositionsByType(type)) {
                const auto goal = logic.GetPieceAt(at);
                const auto grows = goal->GetComponent<UpgradeablePieceComponent>();
                if (grows && !grows->IsReachedMaxLevel() && goal->ActorView()) goals.push_back(goal);
            }
        return goals;
    }
    void Darken() {
        for (const auto& goal : std::exchange(lit_, {}))
            if (goal && goal->ActorView()) goal->ActorView()->ToggleHighlight(false);
    }
    void Point(Piece& piece) {
        if (IsFinest(piece))
            board_->GetComponent<HesitationArrows>()->Point(piece, {.loop = true},
                                                            [](Piece& house) { return !GoalsOf(house).empty(); });
    }
    Handle<BoardController> board_;
    std::vector<Handle<Piece>> lit_;
};
}  // namespace

std::shared_ptr<IECSComponent> NewFirstFinds() { return New<FirstFinds>(); }
std::shared_ptr<IECSComponent> NewFinestHouses() { return New<FinestHouses>(); }
