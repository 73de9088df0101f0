#include "world/wonders/making_life.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "core/local_notifications.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/timer_price.h"
#include "pieces/pieces_data_manager.h"
#include "world/garden/obstacles.h"
#include "world/skip_timer.h"
#include "world/wonders/upgradeable.h"

namespace {
// Replaces chests that the player no longer needs, as trees do.
IRewardsSource::Pieces WithUsefulChests(const IRewardsSource::Pieces& pieces, int wonder) {
    const auto trees = GameData<ObstaclesDataManager>();
    IRewardsSource::Pieces useful;
    for (const auto& [type, count] : pieces) useful[trees ? trees->GetUsefulChest(type, wonder) : type] += count;
    return useful;
}
}  // namespace

void MakingLifeComponent::OnRegisterEntity(ECSEntity& entity) {
    WorkplaceLifeComponent::OnRegisterEntity(entity);
    TimerWork->Delay = IsUseWorker ? kWorkerDelay : kNoWorkerDelay;
    TimerCooldown = Add<TimerComponent>();
    TimerCooldown->Tag = TimerPrice::kNeverForCoins;
    TimerCooldown->OnComplete.Connect(this, [] { PlaySound(SoundId::CastleMagic); });
    if (const auto levels = GetPiece()->GetComponent<UpgradeablePieceComponent>())
        // At a higher level, the pause between two steps is shorter. If a pause has already begun, it is shortened,
        // too.
        levels->OnLevelUp.Connect(this, [this] {
            if (const auto* def = Def(); def && TimerCooldown->IsStarted) TimerCooldown->ForceUpdateDelay(def->Delay);
        });
}

const PieceMakingDef* MakingLifeComponent::Def() const {
    const auto* def = GetPieceDef(GetPiece()->PieceType());
    if (!def || def->MakingDef.empty()) return nullptr;
    const auto level = GetPiece()->GetComponent<UpgradeablePieceComponent>();
    const auto last = def->MakingDef.size() - 1;
    return &def->MakingDef[std::min(last, static_cast<std::size_t>(level ? level->Level() : 0))];
}
CurrencyPair MakingLifeComponent::Energy() const {
    const auto* def = Def();
    return def ? def->Price : WorkplaceLifeComponent::Energy();
}
std::string MakingLifeComponent::Message() const { return LocalizationService::Get("gameboard.bubble.message.castle"); }
std::string MakingLifeComponent::Price() const {
    if (TimerCooldown->IsStarted)
        return Format(LocalizationService::Get("gameboard.bubble.button.wait"),
                      DateTimeExtension::GetTimeLeftText(TimerCooldown->CompleteTime));
    return Format(LocalizationService::Get("gameboard.bubble.button.castle"), PriceText(Energy()));
}

bool MakingLifeComponent::Work(bool isExtra) {
    if (TimerCooldown->IsStarted) {
        SkipTimerOffer{TimerCooldown, LocalizationService::Get("window.timerComplete.message.castle"),
                       AnalyticsLocation(), PieceType::Parse(GetPiece()->PieceType())}
            .Show();
        return false;
    }
    if (!WorkplaceLifeComponent::Work(isExtra)) return false;
    GetPiece()->Board()->Events().Raise(MonumentUsed{GetPiece()});
    return true;
}

IRewardsSource::Pieces MakingLifeComponent::GetRewards() {
    Pieces drawn;
    const auto* def = Def();
    const auto pieces = GameData<PiecesDataManager>();
    if (const auto sequence = def && pieces ? pieces->GetSequence(def->Uid) : nullptr)
        sequence->GetNextDict(def->PieceAmount, drawn);
    return WithUsefulChests(drawn, GetPiece()->PieceType());
}
IRewardsSource::Pieces MakingLifeComponent::PossibleRewards(const PieceMakingDef& level) {
    Pieces weights;
    for (const auto& weight : level.PieceWeights) weights[weight.Piece()] += weight.WeightCurrent();
    return WithUsefulChests(weights, level.Id());
}
void MakingLifeComponent::OnRewardsDropped(bool all) {
    if (const auto* def = Def(); all && def) {
        CurrencyHelper::Grant(def->StepRewards)->Rise(StartPosition());
        TimerCooldown->Delay = def->Delay;
        TimerCooldown->Start();
    }
    WorkplaceLifeComponent::OnRewardsDropped(all);
}

void MakingLifeComponent::Restore(const std::optional<LifeSaveItem>& saved) {
    if (const auto* def = Def()) TimerCooldown->Delay = def->Delay;
    LocalNotificationsService::Register(TimerCooldown, NotifyType::MonumentRefreshComplete);
    WorkplaceLifeComponent::Restore(saved);
    if (saved && saved->IsStartCooldown) TimerCooldown->Start(saved->StartTimeCooldown);
}
std::optional<LifeSaveItem> MakingLifeComponent::Save() const {
    return LifeSaveItem{{},
                        Cell(),
                        Current(),
                        TimerWork->IsStarted,
                        TimerWork->StartTimeLong(),
                        TimerCooldown->IsStarted,
                        TimerCooldown->StartTimeLong()};
}
