#include "world/wonders/wonder.h"
#include "board/area_access_controller.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/building_of.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "pieces/drop_to_piece_component.h"
#include "pieces/match_definition.h"
#include "profile/ab_tests.h"
#include "render/board_animation.h"
#include "render/board_element_view.h"
#include "render/board_renderer.h"
#include "render/queued_camera.h"
#include "ui/hint_line.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "views/animations/piece_moves.h"
#include "views/cell_hints.h"
#include "views/hint_arrow.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/garden/obstacles.h"
#include "world/sky/air_ships.h"
#include "world/taps.h"
#include "world/wonders/making_life.h"
#include "world/wonders/upgradeable.h"

namespace {
const MatchDefinitionComponent& ChainsOf(const Piece& piece) {
    return *piece.Board()->BoardLogic()->GetComponent<MatchDefinitionComponent>();
}

// The top house is the last piece of a chain before the wonder. Plinths take only top houses.
bool IsTopHouse(const Piece& house) {
    const auto& chains = ChainsOf(house);
    return chains.GetPrevious(chains.GetLast(house.PieceType())) == house.PieceType();
}
}  // namespace

bool Wonders::Takes(const Piece& wonder, const Piece& house) {
    const bool is_plinth = PieceType::Is(wonder.PieceType(), PieceTypeFilter::Fake);
    return UpgradesOf(house).contains(wonder.PieceType()) && (!IsFull(wonder) || (!is_plinth && IsTopHouse(house)));
}
bool Wonders::IsFull(const Piece& wonder) {
    const auto levels = wonder.GetComponent<UpgradeablePieceComponent>();
    return levels && levels->IsReachedMaxLevel();
}
Handle<Piece> Wonders::FindWonderOf(const Piece& house) {
    return FindReachable(*house.Board(), ChainsOf(house).GetLast(house.PieceType()));
}
Handle<Piece> Wonders::FindGoalOf(const Piece& house) {
    const int wonder = ChainsOf(house).GetLast(house.PieceType());
    const auto plinth = FindReachable(*house.Board(), wonder - 1);
    return plinth ? plinth : FindReachable(*house.Board(), wonder);
}
int Wonders::HouseOf(const Piece& plinth) {
    return ChainsOf(plinth).GetPrevious(PieceType::BuildingOf(plinth.PieceType()));
}
Handle<Piece> Wonders::FindReachable(const BoardController& board, int type) {
    const auto cells = board.BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(type);
    return cells.empty() ? nullptr : board.BoardLogic()->GetPieceAt(cells.front());
}

namespace {
using Wonders::Takes, Wonders::IsFull, Wonders::FindReachable, Wonders::kFlight;

class FeedWonderAnimation : public BoardAnimation {
public:
    BoardPosition From, To;
    double Size = 0;  // Scale at the end of the flight.
    void Animate(BoardRenderer& context) override {
        const auto fed = context.RemoveElementAt(From, false);
        if (!fed) return CompleteAnimation(context);
        PieceMoves::SortOnTop(context, *fed);
        auto* object = fed->Owner();
        const auto end = PieceMoves::PlaceOf(context, To);
        Tween(this)
            .Insert(0,
                    WorldJumpTo(object, {end.x, end.y, object->WorldPosition().z}, 1, 1, kFlight).Ease(Ease::InOutSine))
            .Insert(0, ScaleTo(object, 1.1, kFlight / 2))
            .Insert(kFlight / 2, ScaleTo(object, Size, kFlight / 2))
            .OnEnd([this, fed, board = Handle(&context)] {
                if (fed) board->DestroyElement(*fed);
                CompleteAnimation(*board);
            });
    }
};

class FeedWonderAction : public IBoardAction {
public:
    FeedWonderAction(Handle<Piece> fed, Handle<Piece> wonder) : fed_(fed), wonder_(wonder) {}
    bool PerformAction(BoardController& board) override {
        for (const auto& piece : {fed_, wonder_})
            if (!piece || !piece->IsValidPieceAt(piece->CachedPosition())) return false;
        if (!Takes(*wonder_, *fed_)) return false;

        const auto upgrades = wonder_->GetComponent<UpgradeablePieceComponent>();
        const auto from = fed_->CachedPosition();
        board.BoardLogic()->RemovePieceAt(from);
        board.BoardLogic()->LockCell(from, *this);
        const int before = upgrades->Level();
        if (upgrades->AddPoints(UpgradesOf(*fed_).at(wonder_->PieceType()), true) != before)
            QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, wonder_->CachedPosition(),
                                     {.duration = 0.6, .isAllLock = true});
        const auto flight = New<FeedWonderAnimation>();
        flight->From = from;
        flight->To = wonder_->TopPosition();
        // If the house flies to a plinth, it lands on its own place.
        if (PieceType::Is(wonder_->PieceType(), PieceTypeFilter::Fake)) {
            flight->To = wonder_->Footprint().at(static_cast<std::size_t>(before));
            flight->Size = 0.5;
        }
        flight->OnComplete.Connect(Always{[self = Share(this), from, board = Handle(&board)] {
            if (board) board->BoardLogic()->UnlockCell(from, *self);
        }});
        board.GetComponent<BoardRenderer>()->AddAnimationToQueue(flight);
        return true;
    }

private:
    Handle<Piece> fed_, wonder_;
};
void Feed(Piece& house, const Handle<Piece>& wonder) {
    house.Board()->ActionExecutor()->AddAction(New<FeedWonderAction>(Handle(&house), wonder));
}

// ---- houses

// Sends the house to its plinth or wonder. If the plinth is still in an air ship, a window opens instead.
Tap GoToWonder() {
    return {[](Piece& house) {
        const auto& board = *house.Board();
        const int wonder = ChainsOf(house).GetLast(house.PieceType());
        if (const auto there = Wonders::FindGoalOf(house)) {
            if (!IsFull(*there)) Feed(house, there);
            else if (there->PieceType() == wonder) HintLine::AddError("message.tap.finest");
            else HintLine::AddError("message.tap.plinth");
            return false;
        }
        const auto ships = board.BoardLogic()->GetComponent<AirShipLogicComponent>();
        return ships && ships->CheckPayload(wonder - 1) &&
               UIService::Current()->ShowWindow(HelpMonument{wonder, true}) != nullptr;
    }};
}

class HouseBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        auto* drop = piece->Add<DropToPieceComponent>();
        const Handle<Piece> house = piece;
        drop->IsCanDropToPredicate = [house](Piece& there, BoardPosition, BoardPosition) {
            return Takes(there, *house);
        };
        // A full wonder takes a house only on its own cells. On the picture above these cells, the player may just want
        // to put the house down behind the wonder.
        drop->TakesDropOnPicture = [](const Piece& there) { return !IsFull(there); };
        drop->OnDropAction = [house](Piece& there, BoardPosition, BoardPosition) { Feed(*house, &there); };
        if (IsTopHouse(*piece)) {
            piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{GoToWonder()}));
            piece->Add<IgnoreCellHintComponent>();
        }
        return piece;
    }
};

// ---- plinths

Handle<Piece> FindHouseFor(const Piece& plinth) {
    const auto cells = plinth.Board()->BoardLogic()->PositionsCache()->GetUnlockedNearestByType(
        Wonders::HouseOf(plinth), plinth.CachedPosition(), 1);
    return cells.empty() ? nullptr : plinth.Board()->BoardLogic()->GetPieceAt(cells.front());
}

// Points at a house that the plinth can take.
Tap ShowHouse() {
    return {[](Piece& plinth) {
                const auto house = FindHouseFor(plinth);
                if (!house) return false;
                HintArrowView::RemoveFrom(*house);
                HintArrowView::Over(*house, {.focus = true, .loop = true});
                return true;
            },
            [](Piece& plinth) { return !IsFull(plinth) && FindHouseFor(plinth); }};
}
Tap ExplainPlinth() {
    return {[](Piece& plinth) {
                return static_cast<bool>(
                    UIService::Current()->ShowWindow(HelpMonument{PieceType::BuildingOf(plinth.PieceType())}));
            },
            [](Piece& plinth) { return !IsFull(plinth); }};
}

class PlinthTap : public PieceTap {
public:
    PlinthTap() : PieceTap({ShowHouse(), ExplainPlinth(), Taps::Building()}) {}
    bool IsHelp() const override { return !IsFull(*piece_); }
};

class PlinthBuilder : public MulticellularPieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = MulticellularPieceBuilder::Build(type, board);
        auto state = New<PieceStateComponent>();
        state->StartState = BuildingState::Default;
        auto levels = New<UpgradeablePieceComponent>(std::vector{1, 1, 1, 1, 1});
        levels->OnLevelUp.Connect(state.get(), [state = Handle(state), levels = Handle(levels)] {
            if (levels->IsReachedMaxLevel()) state->SetState(BuildingState::Warning);
        });
        state->OnChangeState.Connect(state.get(), [type, state = Handle(state)] {
            const auto trees = GameData<ObstaclesDataManager>();
            if (trees && state->State() == BuildingState::InProgress)
                trees->ReplaceWeightsByBranch(PieceType::GetDefById(type).Branch, true);
        });
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, levels);
        AddObserver(*piece, state);
        AddObserver(*piece, New<AreaRecalculateObserver>());
        piece->RegisterComponent<TouchReactionComponent>(New<PlinthTap>());
        return piece;
    }
};

// ---- wonders

Tap ShowGrowth() {
    return {[](Piece& wonder) { return static_cast<bool>(UIService::Current()->ShowWindow(UpgradeMonument{&wonder})); },
            [](Piece& wonder) {
                const auto life = wonder.GetComponent<MakingLifeComponent>();
                return life && life->TimerCooldown->IsStarted;
            }};
}

class WonderBuilder : public MulticellularPieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = MulticellularPieceBuilder::Build(type, board);
        AddObserver(*piece, New<UpgradeablePieceComponent>());
        ViewDefinitionComponent::Of(*piece).ViewIds.push_back(ViewType::UpgradeableProgress);
        const auto life = New<MakingLifeComponent>();
        life->IsUseWorker = !WorksWithoutBuilders();
        AddObserver(*piece, life);
        piece->RegisterComponent<TouchReactionComponent>(
            New<PieceTap>(std::vector{ShowGrowth(), Taps::OpenBubble(ViewType::ObstacleBubble), Taps::SpawnRewards()},
                          1, Taps::IsReadyToWork));
        return piece;
    }
};
}  // namespace

void AddWonders(PieceBuilders& builders) {
    using Flag = PieceTypeFilter;
    const auto house = std::make_shared<HouseBuilder>();
    const auto plinth = std::make_shared<PlinthBuilder>();
    const auto wonder = std::make_shared<WonderBuilder>();
    for (const int type : PieceType::GetIdsByFilter(Flag::Normal)) {
        const auto& def = PieceType::GetDefById(type);
        const bool site = def.Is(Flag::Fake);
        if (!def.Is(Flag::Multicellular)) {
            if (!site) builders[type] = house;
        } else if (site) builders[type] = plinth;
        else builders[type] = wonder;
    }
}
