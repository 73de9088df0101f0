#include "economy/workers.h"
#include <algorithm>
#include "core/async_init.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "economy/currency_save.h"
#include "engine/system/plain_text.h"
#include "ui/hint_line.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

namespace {
// In seconds. If a builder is free sooner, the player isn't shown which job ends first.
constexpr double kShortWait = 2;

// When a job ends, for sorting. Jobs without a timer come last: their piece hasn't called Init() yet.
constexpr auto EndOf = [](const auto& job) { return job.Timer ? job.Timer->CompleteTime : DateTime::Max(); };

// At a calm moment, shows the window that offers an extra builder, unless the player has a new one by then.
// If `may_still_work` is true and all builders are busy, the window says goodbye to the old extra builder instead, who
// leaves after the current job.
void OfferNext(WorkersComponent& workers, bool may_still_work) {
    const auto offer = [&workers, may_still_work] {
        const bool is_at_work = may_still_work && CurrencyHelper::Balance(Currency::Worker) == 0;
        if (!workers.Extra->IsStarted)
            workers.OpenWindow(is_at_work ? ExtraWorkerState::Leaving : ExtraWorkerState::Purchase);
    };
    DefaultSafeQueueBuilder::BuildAndRun(ExtraWorkerOffer::kWindow, SafeQueuePriority::DEFAULT, true,
                                         {&workers, offer});
}
}  // namespace

void WorkersComponent::OnRegisterEntity(ECSEntity&) {
    Extra = AddToCollection(New<TimerComponent>());
    Extra->OnComplete.Connect(this, &WorkersComponent::StopExtra);
    Load();
}

// WorkerUnlockDelay has "x,y,z;" for each job on the main island, and "x,y,z,island;" for jobs on other islands.
void WorkersComponent::Load() {
    const auto save = Saved<CurrencySaveComponent>();
    if (!save) return;
    field_ = ProfileService::Current()->CurrentProfile()->Field()->Name();
    leaving_ = save->IgnoreReturnWorkerAmount;
    CurrencySaveComponent::InitTimer(std::string(save->ExtraWorker), *Extra);
    jobs_.clear();
    for (const auto text : Split(save->WorkerUnlockDelay, ';', Empty::Drop)) {
        const auto parts = Split(text, ',');
        jobs_.push_back({BoardPosition::Parse(text), std::string(parts.size() > 3 ? parts[3] : "main"), {}});
    }
}
void WorkersComponent::Save() const {
    const auto save = Saved<CurrencySaveComponent>();
    if (!save) return;
    save->WorkerUnlockDelay.clear();
    for (const auto& job : jobs_)
        save->WorkerUnlockDelay += job.Cell.ToSaveString() + (job.Field == "main" ? "" : "," + job.Field) + ";";
    save->IgnoreReturnWorkerAmount = leaving_;
    save->ExtraWorker = CurrencySaveComponent::TimerText(*Extra);
    MarkUnsaved();
}

std::vector<WorkersComponent::Job>::iterator WorkersComponent::Find(BoardPosition cell) {
    return std::ranges::find_if(jobs_, [&](const Job& job) { return job.Cell == cell && job.Field == field_; });
}
bool WorkersComponent::Check(BoardPosition job) const {
    return const_cast<WorkersComponent*>(this)->Find(job) != jobs_.end();
}

bool WorkersComponent::Get(BoardPosition cell, Handle<TimerComponent> timer) {
    if (Check(cell)) return false;
    if (CurrencyHelper::IsCanPurchase({Currency::Worker, 1})) {
        Last = cell;
        jobs_.push_back({cell, field_, timer});
        CurrencyHelper::Purchase(Currency::Workplace, 1, {Currency::Worker, 1});
        Save();
        return true;
    }
    std::ranges::stable_sort(jobs_, {}, EndOf);
    HintLine::AddError("message.error.workerBusy");
    if (jobs_.empty()) OnNoneYet();
    if (GetFirstTime() <= kShortWait) return false;
    std::vector<Handle<TimerComponent>> timers;
    for (const auto& job : jobs_)
        if (job.Timer) timers.push_back(job.Timer);
    OnAllBusy(jobs_.front().Cell, timers);
    return false;
}
double WorkersComponent::GetFirstTime() const {
    const auto first = std::ranges::min_element(jobs_, {}, EndOf);
    return first == jobs_.end() || !first->Timer ? 0 : first->Timer->SecondsLeft();
}

void WorkersComponent::AddFree() {
    if (CurrencyHelper::Balance(Currency::Worker) < CurrencyHelper::Balance(Currency::WorkerLimit))
        CurrencyHelper::Grant({{Currency::Worker, 1}});
}
bool WorkersComponent::Return(BoardPosition cell) {
    const auto job = Find(cell);
    if (job == jobs_.end()) return false;
    jobs_.erase(job);
    if (leaving_ == 0) AddFree();
    else if (--leaving_ == 0) OfferNext(*this, false);
    Save();
    OnReturned();
    return true;
}
bool WorkersComponent::Init(BoardPosition cell, Handle<TimerComponent> timer) {
    const auto job = Find(cell);
    if (job == jobs_.end()) return false;
    job->Timer = timer;
    std::rotate(job, job + 1, jobs_.end());
    return true;
}
bool WorkersComponent::Replace(BoardPosition from, BoardPosition to, Handle<TimerComponent> timer) {
    const auto job = Find(from);
    if (job == jobs_.end() || job->Timer != timer) return false;
    job->Cell = to;
    std::rotate(job, job + 1, jobs_.end());
    Save();
    return true;
}
void WorkersComponent::ReturnLosses() {
    const auto lost = std::erase_if(jobs_, [](const Job& job) { return !job.Timer; });
    for (std::size_t i = 0; i < lost; ++i) AddFree();
    leaving_ = std::min(leaving_, static_cast<int>(jobs_.size()));
    Save();
}

void WorkersComponent::InitExtra() {
    const auto constants = GameData<ConstantsDataManager>();
    AddExtra(constants ? constants->ExtraWorkerDelay : 0);
    if (CurrencyHelper::Balance(Currency::WorkerBuyCount) <= 1) CurrencyHelper::Grant({{Currency::WorkerBuyCount, 1}});
}
void WorkersComponent::AddExtra(int seconds) {
    Extra->Delay = seconds;
    Extra->Init();
    unshown_extra_ = CurrencyHelper::Grant({{Currency::WorkerLimit, 1}, {Currency::Worker, 1}});
    Save();
}
void WorkersComponent::FlyExtra(Vec2 from) {
    if (const auto extra = std::exchange(unshown_extra_, nullptr))
        extra->Fly(from, {this, &WorkersComponent::StartExtra});
}
void WorkersComponent::StartExtra() {
    unshown_extra_.reset();
    // `Extra` is null if the icon arrives while the board is being destroyed. The next board starts the timer.
    if (!Extra) return;
    Extra->Start();
    Save();
}
void WorkersComponent::StopExtra() {
    if (CurrencyHelper::Balance(Currency::Worker) > 0) CurrencyHelper::Spend({Currency::Worker, 1});
    else ++leaving_;
    CurrencyHelper::Spend({Currency::WorkerLimit, 1});
    Save();
    OfferNext(*this, true);
}
void WorkersComponent::OpenWindow(ExtraWorkerState state) const {
    if (const auto queue = QueueService::Current()) queue->RemoveAction(ExtraWorkerOffer::kWindow);
    const auto show = [state] {
        if (const auto ui = UIService::Current()) ui->ShowWindow(ExtraWorkerOffer{state});
    };
    const auto start = AsyncInitService::Current();
    if (!start || start->IsAllComponentsInited()) show();
    else
        DefaultSafeQueueBuilder::BuildAndRun(ExtraWorkerOffer::kWindow, SafeQueuePriority::DEFAULT, true, Always{show});
}
