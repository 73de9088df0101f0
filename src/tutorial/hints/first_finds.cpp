#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "engine/scene/tween.h"
#include "fields/covered_cells.h"
#include "pieces/match_definition.h"
#include "render/board_hand.h"
#include "render/piece_board_element_view.h"
#include "tutorial/hints/hints.h"
#include "ui/safe_queue.h"
#include "views/hint_arrow.h"
#include "world/upgradeable.h"

namespace {
using enum PieceTypeFilter;

// What can be used at once: the last of a chain of fruit, dishes or chests, and every bed.
class FirstFinds : public Component<FirstFinds> {
public:
    void OnRegisterEntity(ECSEntity& entity) override {
        board_ = &dynamic_cast<BoardController&>(entity);
        board_->Events().On<TryUnlockItem>().Connect(this,
                                                     [this](const TryUnlockItem& item) { Found(item.PieceType); });
    }

private:
    static constexpr double kRests = 1, kLocked = 10;  // seconds

    void Found(int type) {
        if (type == PieceType::Worker1 || type == PieceType::PR_C4) return;  // lessons tell of them
        const auto& def = PieceType::GetDefById(type);
        const bool used = (def.Filter & (Resource | OrderPiece | Chest)) != Default;
        const auto chains = board_->BoardLogic()->GetComponent<MatchDefinitionComponent>();
        if (!(used && chains->GetLast(type) == type) && !(def.Is(Garden) && !def.Is(Obstacle))) return;
        auto cells = board_->BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(type);
        for (const auto& closed : ClosedCells()) std::erase(cells, closed.SetZ(BoardLayer::Piece));
        if (!cells.empty()) Point(board_->BoardLogic()->GetPieceAt(cells.front()), kRests);
    }

    void Point(Handle<Piece> piece, double delay) {
        const std::string id = "FirstTimeHIntArrow:" + std::to_string(piece->PieceType());
        Tween::Kill(id);
        Tween(this).Tagged(id).Wait(delay).Call([this, id, piece] {
            DefaultSafeQueueBuilder::BuildAndRun(id, SafeQueuePriority::FIRST_TIME_HINT, true,
                                                 {this, [this, piece] { ShowArrow(piece); }});
        });
    }
    void ShowArrow(Handle<Piece> piece) {
        if (!piece || !piece->IsValidPieceAt(piece->CachedPosition())) return;
        if (board_->BoardLogic()->IsLockedCell(piece->CachedPosition())) Point(piece, kLocked);
        else HintArrowView::Over(*piece, {.delay = kRests});
    }
    Handle<BoardController> board_;
};

// The finest houses of a chain belong on its plinth: it lights up while one is in the player's hand.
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
        const auto upgrades = UpgradesOf(house);
        if (!IsFinest(upgrades)) return;
        for (const auto& [type, points] : upgrades)
            for (const auto& at : board_->BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(type)) {
                const auto goal = board_->BoardLogic()->GetPieceAt(at);
                const auto grows = goal->GetComponent<UpgradeablePieceComponent>();
                if (!grows || grows->IsReachedMaxLevel() || !goal->ActorView()) continue;
                goal->ActorView()->ToggleHighlight(true);
                lit_.push_back(goal);
            }
    }
    void OnLetGo(Piece& house) override {
        Darken();
        Point(house);
    }

private:
    static bool IsFinest(const OrderedMap<int, int>& upgrades) {
        return std::ranges::any_of(upgrades, [](auto& wonder) { return PieceType::Is(wonder.first, Fake); });
    }
    void Darken() {
        for (const auto& goal : std::exchange(lit_, {}))
            if (goal && goal->ActorView()) goal->ActorView()->ToggleHighlight(false);
    }
    void Point(Piece& piece) {
        if (!IsFinest(UpgradesOf(piece))) return;
        DefaultSafeQueueBuilder::BuildAndRun(
            "HintForUpgradeBuilding:" + std::to_string(piece.Id()), SafeQueuePriority::DEFAULT, true,
            {&piece, [house = Handle(&piece)] {
                 if (house->IsValidPieceAt(house->CachedPosition()))
                     HintArrowView::Over(*house, {.offset = {}, .loop = true, .delay = 0.5});
             }});
    }
    Handle<BoardController> board_;
    std::vector<Handle<Piece>> lit_;
};
}  // namespace

std::shared_ptr<IECSComponent> NewFirstFinds() { return New<FirstFinds>(); }
std::shared_ptr<IECSComponent> NewFinestHouses() { return New<FinestHouses>(); }
