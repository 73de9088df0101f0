#include "core/async_init.h"
#include <algorithm>
#include "core/performance.h"
#include "engine/base/clock.h"

void AsyncInitComponentBase::Complete() {
    if (completed_) return;
    completed_ = true;
    on_complete_.Once();
}

void AsyncInitManager::Store(std::shared_ptr<AsyncInitComponentBase> step) {
    const auto& type = typeid(*step);
    const auto same = std::ranges::find_if(steps_, [&](auto& s) { return typeid(*s) == type; });
    if (same != steps_.end()) {
        if (!(*same)->completed_) return;
        steps_.erase(same);
    }
    steps_.push_back(std::move(step));
}

AsyncInitComponentBase* AsyncInitManager::Find(std::type_index type) const {
    for (auto& step : steps_)
        if (typeid(*step) == type) return step.get();
    return nullptr;
}

bool AsyncInitManager::IsReady(const AsyncInitComponentBase& step) const {
    return !step.started_ && std::ranges::all_of(step.dependencies_, [&](auto type) {
        const auto* needed = Find(type);
        return needed && needed->completed_;
    });
}

void AsyncInitManager::Run(Later<> on_complete) {
    on_complete_ = std::move(on_complete);
    Schedule();
}

void AsyncInitManager::Schedule() {
    if (IsAllComponentsInited()) {
        PerformanceAnalyzer::Report("Open", Clock::RealNow(), "Start");
        return on_complete_.Once();
    }
    std::vector<std::shared_ptr<AsyncInitComponentBase>> batch;
    for (auto& step : steps_)
        if (IsReady(*step)) batch.push_back(step);
    // Mark all steps before any of them starts: a step that completes at once calls Schedule() again, which would start
    // the others twice.
    for (auto& step : batch) {
        step->started_ = true;
        step->on_complete_ = {this, &AsyncInitManager::Schedule};
    }
    for (auto& step : batch) {
        if (PerformanceAnalyzer::kIsBuiltIn) {
            const auto now = [] { return std::chrono::steady_clock::now(); };
            step->on_complete_ = {this, [this, now, since = now(), name = ClassName(typeid(*step))] {
                                      const std::chrono::duration<double> seconds = now() - since;
                                      PerformanceAnalyzer::Report(name, seconds.count(), "Start",
                                                                  PerformanceAnalyzer::Send::WithTheNext);
                                      Schedule();
                                  }};
        }
        Guarded(*step, [&] { step->Execute(); });
    }
}

bool AsyncInitManager::IsAllComponentsInited() const {
    return std::ranges::all_of(steps_, [](auto& step) { return step->completed_; });
}
float AsyncInitManager::GetTotalProgress() const {
    float progress = 0, all = 0;
    for (auto& step : steps_) {
        progress += step->Progress() * step->Weight();
        all += step->Weight();
    }
    return steps_.empty() ? 1 : progress / all;
}
