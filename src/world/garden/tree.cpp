#include "world/garden/tree.h"
#include "board/area_access_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/game_time.h"
#include "core/local_notifications.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "profile/ab_tests.h"
#include "views/view_definition.h"
#include "world/garden/obstacles.h"
#include "world/taps.h"

namespace {
const ObstacleDef& StepOf(int piece, int step) {
    static const ObstacleDef none;
    const auto table = GameData<ObstaclesDataManager>();
    const ObstacleDef* def = table ? table->GetStep(piece, step) : nullptr;
    return def ? *def : none;
}
}  // namespace

void ObstacleLifeComponent::OnRegisterEntity(ECSEntity& piece) {
    WorkplaceLifeComponent::OnRegisterEntity(piece);
    IsUseWorker = wants_worker_ && !WorksWithoutBuilders();
    const auto chains = GameData<MatchDefinitionComponent>();
    HP = chains ? chains->GetIndexInChain(GetPiece()->PieceType()) : 1;
}
void ObstacleLifeComponent::OnAddToBoard(BoardPosition position, Piece& piece) {
    WorkplaceLifeComponent::OnAddToBoard(position, piece);
    if (IsUseWorker) LocalNotificationsService::Register(TimerWork, NotifyType::RemoveObstacleComplete);
    ShowProgress();
}
void ObstacleLifeComponent::OnTimerStart() {
    WorkplaceLifeComponent::OnTimerStart();
    ShowProgress();
}
void ObstacleLifeComponent::ShowProgress() {
    const auto views = GetPiece()->GetComponent<ViewDefinitionComponent>();
    if (!views) return;
    const bool idle = !TimerWork->IsStarted && !Rewards->IsComplete() && !IsDead();
    if (!idle || (Current() == 0 && !IsPermanentBar())) return views->HideView(ViewType::ObstacleProgress);
    if (const auto bar = views->AddView(ViewType::ObstacleProgress)) bar->Change(true);
}

// Refuses to work on types that are missing in the table: the player would pay and get nothing.
bool ObstacleLifeComponent::Work(bool isExtra) {
    const auto table = GameData<ObstaclesDataManager>();
    if (table && !table->GetStep(GetPiece()->PieceType(), Current())) {
        LogBook::Error("No rewards are defined for the tree " + PieceType::Parse(GetPiece()->PieceType()));
        return false;
    }
    return WorkplaceLifeComponent::Work(isExtra);
}

void ObstacleLifeComponent::Cancel() {
    WorkplaceLifeComponent::Cancel();
    ShowProgress();
}

int ObstacleLifeComponent::GetDelay(int step) const {
    if (step + 1 == HP) return StepOf(GetPiece()->PieceType(), step).Delay;
    return IsUseWorker ? kWorkerDelay : kNoWorkerDelay;
}
void ObstacleLifeComponent::SetDelay(int step) {
    TimerWork->Delay = GetDelay(step);
    TimerWork->IsCanceled = IsUseWorker && TimerWork->Delay > kWorkerDelay;
}
void ObstacleLifeComponent::Success() { SetDelay(Current()); }
void ObstacleLifeComponent::RevertDelay() { SetDelay(Current() - 1); }

CurrencyPair ObstacleLifeComponent::Energy() const { return StepOf(GetPiece()->PieceType(), Current()).Price; }
int ObstacleLifeComponent::CalculateResultPrice() const {
    int sum = 0;
    for (int step = Current(); step < HP; ++step) sum += StepOf(GetPiece()->PieceType(), step).Price.Amount;
    return sum;
}
static bool IsFallowBed(const Piece& piece) { return PieceType::Is(piece.PieceType(), PieceTypeFilter::Garden); }
std::string ObstacleLifeComponent::Message() const {
    std::string text = LocalizationService::Get(IsFallowBed(*GetPiece()) ? "gameboard.bubble.message.deadfield"
                                                                         : "gameboard.bubble.message.obstacle");
    constexpr std::string_view kTime = "\n{0}";
    const int delay = GetDelay(Current());
    constexpr int kMinShownSeconds = 10;  // Shorter times aren't shown.
    if (const auto at = text.find(kTime); at != std::string::npos && delay < kMinShownSeconds)
        text.erase(at, kTime.size());
    return Format(text, DateTimeExtension::GetDelayText(delay, {.icon = true}));
}
std::string ObstacleLifeComponent::Price() const {
    const char* key =
        IsFallowBed(*GetPiece()) ? "gameboard.bubble.button.deadfield" : "gameboard.bubble.button.obstacle";
    return Format(LocalizationService::Get(key), PriceText(Energy()));
}

IRewardsSource::Pieces ObstacleLifeComponent::GetRewards() {
    const auto table = GameData<ObstaclesDataManager>();
    if (!table) return {};
    const int type = GetPiece()->PieceType(), done = Current() - 1;
    return IsDead() ? table->GetPiecesByLastStep(type, done) : table->GetPiecesByStep(type, done);
}
void ObstacleLifeComponent::OnRewardsDropped(bool all) {
    if (all) {
        CurrencyHelper::Grant(StepOf(GetPiece()->PieceType(), Current() - 1).StepRewards)->Rise(StartPosition());
        if (IsDead())
            if (const auto board = FirstBoard()) board->Events().Raise(ObstacleKilled{GetPiece()});
    }
    WorkplaceLifeComponent::OnRewardsDropped(all);
    ShowProgress();
}

namespace {
void AddTaps(Piece& piece) {
    piece.RegisterComponent<TouchReactionComponent>(New<PieceTap>(
        std::vector{Taps::OpenBubble(ViewType::ObstacleBubble), Taps::SpawnRewards()}, 0, Taps::IsReadyToWork));
}
class TreeBuilder : public GenericPieceBuilder {
public:
    explicit TreeBuilder(bool isUseWorker) : worker_(isUseWorker) {}
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = GenericPieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<ObstacleLifeComponent>(worker_));
        AddTaps(*piece);
        AddObserver(*piece, New<AreaRecalculateObserver>());
        return piece;
    }

private:
    bool worker_;
};
class FallowBedBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<DeadObstacleLifeComponent>());
        AddTaps(*piece);
        return piece;
    }
    void AddMatchableComponent(Piece&) const override {}
};
}  // namespace

// On event islands, trees need no builder.
void AddTrees(PieceBuilders& builders) {
    using Flag = PieceTypeFilter;
    const auto tree = std::make_shared<TreeBuilder>(true), own = std::make_shared<TreeBuilder>(false);
    for (const int type : PieceType::GetIdsByFilter(Flag::Obstacle | Flag::Tree))
        if (builders.contains(type)) builders[type] = PieceType::Is(type, Flag::Event) ? own : tree;
    for (const int type : PieceType::GetIdsByFilter(Flag::Obstacle | Flag::Garden))
        builders[type] = std::make_shared<FallowBedBuilder>();
}
