#include "world/life.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/energy.h"
#include "views/board_timer_view.h"
#include "views/view_definition.h"

void LifeComponent::OnRegisterEntity(ECSEntity& piece) { piece_ = dynamic_cast<Piece*>(&piece); }

void WorkplaceLifeComponent::OnRegisterEntity(ECSEntity& piece) {
    LifeComponent::OnRegisterEntity(piece);
    Add<LockerComponent>();
    Rewards = piece.Add<RewardsStoreComponent>(this);
    TimerWork = piece.Add<TimerComponent>();
    TimerWork->OnStart.Connect(this, &WorkplaceLifeComponent::OnTimerStart);
    TimerWork->OnComplete.Connect(this, &WorkplaceLifeComponent::OnTimerComplete);
}

std::string WorkplaceLifeComponent::Price() const {
    return Format(LocalizationService::Get("gameboard.bubble.button.send"), "<sprite name=Worker>");
}

bool WorkplaceLifeComponent::Work(bool isExtra) {
    const CurrencyPair full = Energy();
    const auto energy = GetPiece()->Board()->GetComponent<EnergyComponent>();
    const bool endless = energy && energy->Infinity && energy->Infinity->IsExecuteable();
    const CurrencyPair price{full.Currency, endless ? 0 : full.Amount};
    if (IsDead() || Locker()->IsLocked() || !CurrencyHelper::IsCanPurchase(price, true)) return false;
    const bool sent = IsUseWorker && !isExtra;
    if (sent && !Workers::Get(Cell(), TimerWork)) return false;
    if (!CurrencyHelper::Purchase(Currency::Damage, 1, price)) {
        if (sent) Workers::CancelJob(Cell());
        return false;
    }
    Success();
    CompleteSteps(1);
    TimerWork->Start();
    GetPiece()->Board()->Events().Raise(WorkStepDone{GetPiece()});
    AnalyticsService::Current()->SendPurchase("board_main", PieceType::Parse(GetPiece()->PieceType()), {full}, {});
    return true;
}

void WorkplaceLifeComponent::OnTimerStart() {
    Rewards->IsTargetReplace = IsReplacedByRewards();
    Locker()->Lock(*this, false);
    if (TimerWork->IsExecuteable() && !IsHideTimer()) ChangeTimerView(true);
}
void WorkplaceLifeComponent::OnTimerComplete() {
    if (IsUseWorker) Workers::Return(Cell());
    PlaySound(SoundId::WorkerFinish);
    if (!IsHideTimer()) ChangeTimerView(false);
    Rewards->ShowBubble();
}
void WorkplaceLifeComponent::OnRewardsDropped(bool all) {
    if (all && !IsDead()) Locker()->Unlock(*this);
}

void WorkplaceLifeComponent::Cancel() {
    if (!TimerWork->IsStarted) return;
    TimerWork->Stop();
    if (IsUseWorker) Workers::CancelJob(Cell());
    Locker()->Unlock(*this);
    Heal(1);
    RevertDelay();
    ChangeTimerView(false);
}

// Shows or hides the timer's panel. While the timer runs, a priority below 0 keeps the panel visible, together with any
// other panel of the piece.
void WorkplaceLifeComponent::ChangeTimerView(bool isShow) {
    const auto views = GetPiece()->GetComponent<ViewDefinitionComponent>();
    auto* view = views ? dynamic_cast<BoardTimerView*>(views->AddView(ViewType::BoardTimer).Get()) : nullptr;
    if (!view) return;
    if (isShow) view->SetTimer(TimerWork, AnalyticsLocation());
    view->SetPriority(isShow ? -1 : view->DefaultPriority());
    view->Change(isShow);
}

void WorkplaceLifeComponent::OnAddToBoard(BoardPosition position, Piece&) {
    Rewards->InitInSave(position);
    const auto field = PlayedFieldDef();
    Restore(field ? field->Lives.Take(position) : std::nullopt);
}
void WorkplaceLifeComponent::OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece&) {
    if (TimerWork->IsStarted) Workers::Replace(from, to, TimerWork);
}

void WorkplaceLifeComponent::Restore(const std::optional<LifeSaveItem>& saved) {
    if (!saved) {
        Workers::Return(Cell());
        return;
    }
    const bool bound = IsUseWorker && Workers::Init(Cell(), TimerWork);
    if (!IsUseWorker) Workers::Return(Cell());
    SetCurrent(saved->Step);
    const bool under_way = bound || saved->IsStartTimer || Rewards->IsComplete();
    // If neither steps nor rewards are left, repeat the last step. Otherwise, the piece would stay on the board
    // forever.
    if (HP != -1 && (saved->Step > HP || (IsDead() && !under_way))) Heal(1);
    RevertDelay();
    if (saved->IsStartTimer) return TimerWork->Start(saved->StartTimeTimer);
    OnTimerStart();
    if (!Rewards->IsComplete()) Locker()->Unlock(*this);
}
std::optional<LifeSaveItem> WorkplaceLifeComponent::Save() const {
    if (Current() == 0) return std::nullopt;
    return LifeSaveItem{{}, Cell(), Current(), TimerWork->IsStarted, TimerWork->StartTimeLong(), false, 0};
}
void WorkplaceLifeComponent::SaveTo(FieldDefComponent& save) const {
    if (const auto item = Save()) save.Lives.Add(*item);
}

std::string PriceText(const CurrencyPair& price) {
    const std::string text = CurrencyText::Of(price);
    return CurrencyHelper::IsCanPurchase(price) ? text : "<color=#FE4704>" + text + "</color>";
}
