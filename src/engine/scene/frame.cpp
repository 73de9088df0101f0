#include "engine/scene/frame.h"
#include <algorithm>
#include <array>
#include <vector>
#include "engine/scene/scene.h"

namespace {
auto& Parts() {
    static std::array<std::vector<Frame::Part>, Frame::kPhases> all;
    return all;
}
std::uint64_t frames = 0;
std::vector<Later<>> end_callbacks;

void Run(Frame::Phase phase) {
    for (const auto part : Parts()[phase]) Guarded(part);
}

void RunRoutines(Pause::Kind kind) {
    const std::size_t n = detail::tasks.size();
    for (std::size_t i = 0; i < n; ++i) {
        auto t = detail::tasks[i];
        if (t->stopped || t->finished) continue;
        if (!detail::slots.Has(t->owner)) {
            t->Stop();
            continue;
        }
        auto& p = t->pause;
        bool due = false;
        if (kind == Pause::FrameEnd) due = p.kind == Pause::FrameEnd;
        else if (t->since == frames) continue;  // If the wait began in this frame, don't count this frame.
        else if (p.kind == Pause::Frame) due = true;
        else if (p.kind == Pause::Scaled || p.kind == Pause::Real)
            due = (p.left -= Micro(p.kind == Pause::Real ? Clock::RealDelta() : Clock::Delta())) <= 0;
        if (due) t->Run();
    }
}
}  // namespace

bool Frame::Join(Phase phase, Part part) {
    Parts()[phase].push_back(part);
    return true;
}
void Frame::AtEnd(Later<> call) { end_callbacks.push_back(std::move(call)); }
std::uint64_t Frame::Count() { return frames; }

void Frame::Step(double real_seconds) {
    if (stretch && !stretch(real_seconds)) return;
    ++frames;
    Clock::real_delta_ = Micro(real_seconds);
    Clock::delta_ = Micro(real_seconds * Clock::scale);
    Clock::real_ += Clock::real_delta_;
    Clock::now_ += Clock::delta_;
    Run(kAnswers);
    Run(kInput);
    Scene::Update();
    RunRoutines(Pause::Frame);
    Tween::Update(Clock::Delta(), Clock::RealDelta());
    Scene::LateUpdate();
    Run(kLayout);
    RunRoutines(Pause::FrameEnd);
    for (const auto& call : std::exchange(end_callbacks, {})) call();
    Run(kLayout);
    Run(kDraw);
    std::erase_if(detail::tasks, [](auto& t) { return t->stopped || t->finished; });
    ObjectDeleter::EndFrame();
}
