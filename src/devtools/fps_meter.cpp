#include "devtools/fps_meter.h"
#include <cmath>
#include "core/localization.h"
#include "core/performance.h"
#include "engine/base/clock.h"
#include "engine/system/native.h"
#include "engine/system/preferences.h"

namespace {
const InTemplates<FpsMeter> registered("FpsMeter");
constexpr auto kMode = "FPS_METER_MODE";
enum Mode { Off, Basic, Full, Memory, kModes };
int Shown() { return Preferences::Int(kMode, Basic); }
}  // namespace

void FpsMeter::ShowMore() { Preferences::Set(kMode, Shown() + 1 < kModes ? Shown() + 1 : Off); }

void FpsMeter::OnEnabled() { frames_ = 0, since_ = last_ = Clock::RealNow(); }
void FpsMeter::OnDisabled() { PerformanceAnalyzer::frames.reset(); }
void FpsMeter::Update() {
    constexpr double kEvery = 0.5;  // In seconds, between two updates of the text.
    const double now = Clock::RealNow(), frame = now - std::exchange(last_, now);
    shortest_ = frames_ == 0 ? frame : std::min(shortest_, frame);
    longest_ = frames_ == 0 ? frame : std::max(longest_, frame);
    ++frames_;
    if (now - since_ < kEvery) return;
    const auto rate = [](double seconds) { return std::lround(1 / std::max(seconds, 0.001)); };
    const auto average = rate((now - since_) / frames_);
    PerformanceAnalyzer::frames = {double(average), double(rate(longest_)), double(rate(shortest_))};
    const int mode = Shown();
    fps_->SetActive(mode >= Basic);
    memory_->SetActive(mode == Memory);
    fps_->GetBelow<Label>()->SetText(mode == Basic
                                         ? Format("{0} fps", average)
                                         : Format("{0} fps, {1} to {2}", average, rate(longest_), rate(shortest_)));
    if (mode == Memory) memory_->GetBelow<Label>()->SetText(Format("{0} MB", Native::Side().Facts().used_mb));
    frames_ = 0, since_ = now;
}
