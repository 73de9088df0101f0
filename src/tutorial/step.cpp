#include "tutorial/step.h"
#include <algorithm>
#include <map>
#include <ranges>
#include "core/analytics.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/scene/tween.h"
#include "tutorial/progress.h"
#include "tutorial/tutorial.h"

void BaseTutorialStep::StartWhen(TutorialCondition condition, TutorialAction then) {
    conditions_.push_back(std::make_shared<Condition>(Condition{Kind::Start, std::move(condition), std::move(then)}));
}
void BaseTutorialStep::CompleteWhen(TutorialCondition condition, TutorialAction then) {
    conditions_.push_back(
        std::make_shared<Condition>(Condition{Kind::Complete, std::move(condition), std::move(then)}));
}
void BaseTutorialStep::EndWhen(TutorialCondition condition) {
    conditions_.push_back(std::make_shared<Condition>(Condition{Kind::End, std::move(condition), {}}));
}
void BaseTutorialStep::GiveUpWhen(TutorialCondition condition, std::string why) {
    dead_ends_.push_back({std::move(condition), std::move(why)});
}

double BaseTutorialStep::Seconds() const { return performs_ ? Clock::RealNow() - started_at_ : 0; }
TutorialLogicComponent& BaseTutorialStep::Tutorial() const { return *runner_; }
BoardController& BaseTutorialStep::Board() const { return *runner_->Board(); }

// Runs the actions of the conditions that have become true. Returns true if no condition of this kind is left. Each
// condition is removed before its action runs, in case the action leads to another check.
bool BaseTutorialStep::Check(Kind kind) {
    auto mine = conditions_;
    std::erase_if(mine, [&](auto& c) { return c->kind != kind; });
    const bool any = kind == Kind::Start ? IsAnyStartCondition : IsAnyCompleteCondition;
    const bool met = any && std::ranges::any_of(mine, [](auto& c) { return c->holds(); });
    for (const auto& condition : mine | std::views::reverse) {
        if (!met && !condition->holds()) continue;
        if (std::erase(conditions_, condition) > 0 && condition->then) condition->then();
    }
    return std::ranges::none_of(conditions_, [&](auto& c) { return c->kind == kind; });
}

bool BaseTutorialStep::IsOver() {
    return finished_ || std::ranges::any_of(conditions_, [](auto& c) { return c->kind == Kind::End && c->holds(); }) ||
           (performs_ && Check(Kind::Complete));
}

void BaseTutorialStep::Perform() {
    if (std::exchange(performs_, true)) return;
    started_at_ = Clock::RealNow();
    if (const auto progress = TutorialDataManager::Current(); progress && !progress->IsStarted(Index)) {
        progress->SetStarted(Index);
        if (!Name.empty()) AnalyticsService::Current()->SendTutorialStartStepEvent(Name);
    }
    OnPerform();
}

void BaseTutorialStep::Complete() {
    if (std::exchange(completed_, true)) return;
    if (const auto progress = TutorialDataManager::Current()) progress->SetCompleted(Index);
    if (!Name.empty())
        AnalyticsService::Current()->SendTutorialEndStepEvent(Name, static_cast<int>(std::lrint(Seconds())));
    Guarded(*this, [this] { OnComplete(); });
    Tween::Kill(this);
    ReleaseSaving();
}

void BaseTutorialStep::Pause(bool on) {
    if (!performs_ || std::exchange(paused_, on) == on) return;
    on ? OnPause() : OnResume();
}

void BaseTutorialStep::Finish() {
    finished_ = true;
    if (runner_) runner_->UpdateHard();
}

void BaseTutorialStep::LookForDeadEnds() {
    // In seconds. Shorter dead ends are ignored: while pieces are moving, a condition may be true for a moment.
    constexpr double kPatience = 3;
    if (finished_) return;
    for (auto& end : dead_ends_) {
        if (!end.holds()) {
            end.since = -1;
        } else if (end.since < 0) {
            end.since = Clock::Now();
        } else if (Clock::Now() - end.since > kPatience) {
            LogBook::Info("Lesson " + std::to_string(Index) + " was ended, as the player can't finish it: " + end.why);
            return Finish();
        }
    }
}

void BaseTutorialStep::HoldSaving() {
    const auto profile = ProfileService::Current();
    if (!profile || saving_) return;
    if (profile->AnythingToSave()) profile->UploadCurrentProfile(BackendUploadMode::NoUpload);
    saving_ = profile->HoldSaving();
}
void BaseTutorialStep::ReleaseSaving() {
    if (std::exchange(saving_, nullptr)) MarkUnsaved();
}

static std::map<int, TutorialScript::Make>& Steps() {
    static std::map<int, TutorialScript::Make> steps;
    return steps;
}
void TutorialScript::Add(int id, Make make) {
    if (!Steps().emplace(id, std::move(make)).second)
        throw std::logic_error("two lesson steps have the number " + std::to_string(id));
}
std::shared_ptr<BaseTutorialStep> TutorialScript::Build(int id) {
    const auto step = Steps().find(id);
    return step == Steps().end() ? nullptr : step->second();
}
std::vector<int> TutorialScript::Ids() {
    std::vector<int> ids;
    for (const auto& [id, make] : Steps()) ids.push_back(id);
    return ids;
}
