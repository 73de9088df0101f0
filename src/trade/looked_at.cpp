#include "trade/looked_at.h"
#include "board/first_board.h"
#include "engine/base/clock.h"
#include "engine/ui/touch.h"
#include "render/board_renderer.h"
#include "trade/flights.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "ui/window_conditions.h"

namespace {
constexpr double kLookSeconds = 3;

bool IsAnythingInTheAir() {
    const auto renderer = BoardPart<BoardRenderer>();
    if (renderer && !(renderer->GetPerformingAnimations().empty() && renderer->GetAnimationsQueue().empty()))
        return true;
    const auto flights = FlightsService::Current();
    const auto* seen = dynamic_cast<const Flights*>(flights.Get());
    return seen && seen->IsAnythingInTheAir();
}
// True if a lesson has hidden the main screen.
bool IsScreenHidden() {
    const auto ui = UIService::Current();
    const auto screen = ui ? ui->GetShowed("MainWindow") : nullptr;
    return screen && !screen->Owner()->box->interactive;
}
}  // namespace

LookedAtConditionProcessor::LookedAtConditionProcessor(const Ask& is_question_open, Ask is_merging)
    : RestingHandsConditionProcessor([is_question_open] { return is_question_open() || IsAnythingInTheAir(); },
                                     std::move(is_merging)) {}
void LookedAtConditionProcessor::OnRegisterEntity(ECSEntity& queue) {
    RestingHandsConditionProcessor::OnRegisterEntity(queue);
    Touch::OnUp.Connect(this, [this] { touched_ = true; });
}
void LookedAtConditionProcessor::Execute() {
    const auto ui = UIService::Current();
    // The animations with which the island opens don't count. `watches_` becomes true when they have ended.
    if (!ui || !ui->IsShown("MainWindow")) {
        watches_ = false;
        last_animation_.reset();
    } else if (!IsAnythingInTheAir()) {
        watches_ = true;
    } else if (watches_) {
        last_animation_ = Clock::Now();
        touched_ = false;
    }
    if (IsScreenHidden()) waiting_.clear();
    RestingHandsConditionProcessor::Execute();
}
bool LookedAtConditionProcessor::IsMet(const RestingHandsQueueCondition& condition) const {
    if (IsScreenHidden() || !RestingHandsConditionProcessor::IsMet(condition)) return false;
    return !last_animation_ || (!IsAnythingInTheAir() && (touched_ || Clock::Now() - *last_animation_ >= kLookSeconds));
}

void LookedAt::Queue(std::string id, Later<> action, double after_windows, double from_now) {
    const auto queue = QueueService::Current();
    if (!queue) return;
    auto calm =
        DefaultSafeQueueBuilder::Build(std::move(id), SafeQueuePriority::DEFAULT, std::move(action), WaitForRest::No);
    calm->AddCondition(ElapsedTimeQueueConditionComponent(from_now)).AddCondition(LookedAtQueueCondition());
    if (after_windows > 0) calm->AddCondition(CalmQueueConditionComponent(after_windows));
    queue->AddAction(calm, true);
}
