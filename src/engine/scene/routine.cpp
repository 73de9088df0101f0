#include "engine/scene/routine.h"
#include <algorithm>
#include <limits>
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

namespace detail {
void Task::Run() {
    executing = true;
    do {
        pause = {};
        leaf.resume();
    } while (pause.kind == Pause::None && !finished && !stopped);
    executing = false;
    since = Frame::Count();
    if (finished) {
        if (auto error = std::exchange(root.h_.promise().error, {}))
            Guarded(*starter, [&] { std::rethrow_exception(error); });
        for (auto& w : std::exchange(waiters, {}))
            if (!w->stopped) w->pause = {Pause::Frame};
    }
    if (stopped) Stop();
}
void Task::Stop() {
    stopped = true;
    // If the routine is running now, Run() calls Stop() again at the routine's next wait.
    if (executing) return;
    if (root.h_) std::exchange(root.h_, {}).destroy();
    for (auto& w : std::exchange(waiters, {})) w->Stop();
}
void WaitFor(Task* task, Task* other) {
    if (other->stopped) return task->Stop();
    // Waits without a time limit. When `other` has finished, its Run() ends this pause.
    task->pause = {Pause::Scaled, std::numeric_limits<Time>::max()};
    const auto waiter = std::ranges::find(tasks, task, [](auto& t) { return t.get(); });
    if (waiter != tasks.end()) other->waiters.push_back(*waiter);
}
}  // namespace detail

Started Behaviour::StartRoutine(Routine r) {
    auto t = std::make_shared<detail::Task>(std::move(r));
    t->leaf = t->root.h_;
    t->root.h_.promise().task = t.get();
    t->owner = UseId();
    t->starter = &typeid(*this);
    detail::tasks.push_back(t);
    t->Run();
    return t;
}
void Behaviour::StopRoutines() {
    for (std::size_t i = 0; i < detail::tasks.size(); ++i)
        if (auto t = detail::tasks[i]; t->owner == UseId() || t->owner == Id()) t->Stop();
}
