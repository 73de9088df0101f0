#include "engine/scene/frame.h"
#include "engine/system/answers.h"

namespace {
void RunRoutines(Pause::Kind kind, double dt, double real) {
    const std::size_t n = detail::tasks.size();
    for (std::size_t i = 0; i < n; ++i) {
        auto t = detail::tasks[i];
        if (t->stopped || t->finished) continue;
        if (!detail::slots.Has(t->owner)) { t->Stop(); continue; }
        auto& p = t->pause;
        bool due = false;
        if (kind == Pause::FrameEnd) due = p.kind == Pause::FrameEnd;
        else if (p.kind == Pause::Frame) due = true;
        else if (p.kind == Pause::Scaled || p.kind == Pause::Real) due = (p.left -= Micro(p.kind == Pause::Real ? real : dt)) <= 0;
        if (due) t->Run();
    }
}
}  // namespace

void Frame::Step(double dt, double real) {
    if (real < 0) real = dt;
    Answers::Deliver();
    RunRoutines(Pause::Frame, dt, real);
    Tween::Update(dt, real);
    RunRoutines(Pause::FrameEnd, dt, real);
    std::erase_if(detail::tasks, [](auto& t) { return t->stopped || t->finished; });
    Undertaker::EndFrame();
}
