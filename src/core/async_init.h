// Runs the start-up steps of the game. Each step names the steps that it depends on, and starts as soon as all of them
// are complete. A step completes inside its Execute() or in a later frame.
//
//     start->Add<ProfileInitComponent>().After<PieceTypeInitComponent, SecuredTimeServiceInitComponent>();
//     start->Run({this, &Application::OnStarted});
//
// Steps that are ready at the same time start in the order in which they were added. If a step completes inside
// Execute(), the steps that waited for it start before any others. Other code relies on this depth-first order.
//
// When the game is reloaded, some steps are added again and replace the completed steps of the same class. Then Run()
// is called again.
//
// If a step fails, the error is logged. The failed step and all steps that depend on it never complete; all other steps
// continue.
#pragma once
#include <typeindex>
#include <vector>
#include "core/service.h"
#include "engine/base/signal.h"

class AsyncInitComponentBase : public Object {
public:
    virtual void Execute() = 0;  // Must call Complete(), at once or later.
    virtual float Progress() const { return completed_ ? 1.f : 0.f; }
    virtual float Weight() const { return 1; }  // Share in the total progress: higher for long steps.
    bool IsCompleted() const { return completed_; }

    template <class... Steps>
    AsyncInitComponentBase& After() {
        (dependencies_.emplace_back(typeid(Steps)), ...);
        return *this;
    }

protected:
    void Complete();

private:
    friend class AsyncInitManager;
    std::vector<std::type_index> dependencies_;  // The exact classes of the steps that must complete first.
    bool started_ = false, completed_ = false;
    Later<> on_complete_;
};

class AsyncInitManager : public Object {
public:
    // Adds a step. If there already is a step of the same class: replaces it if it is complete, otherwise drops the new
    // step.
    template <class Step, class... A>
    Step& Add(A&&... a) {
        auto step = New<Step>(std::forward<A>(a)...);
        Step& added = *step;
        Store(std::move(step));
        return added;
    }
    void Run(Later<> on_complete = {});  // `on_complete` is called once, when all steps are complete.

    template <class Step>
    Handle<Step> GetComponent() const {
        return static_cast<Step*>(Find(typeid(Step)));
    }
    template <class Step>
    bool IsCompleted() const {
        const auto* step = Find(typeid(Step));
        return step && step->IsCompleted();
    }
    bool IsAllComponentsInited() const;
    float GetTotalProgress() const;  // From 0 to 1.

private:
    void Store(std::shared_ptr<AsyncInitComponentBase> step);
    AsyncInitComponentBase* Find(std::type_index type) const;
    bool IsReady(const AsyncInitComponentBase& step) const;
    void Schedule();
    std::vector<std::shared_ptr<AsyncInitComponentBase>> steps_;
    Later<> on_complete_;
};

class AsyncInitService : public QvService<AsyncInitManager> {};

// Runs several tasks at the same time. Calls back once, when all of them have ended.
template <class T>
class AsyncTaskSeries : public Object {
public:
    // Each task calls this at its end, with true if it succeeded, and with its item.
    using Report = Later<bool, T>;
    using Task = std::function<void(Report)>;
    // Called when all tasks have ended: with true if all succeeded, the items of those that succeeded, and the items of
    // those that failed.
    using Done = Later<bool, std::vector<T>, std::vector<T>>;

    void AddTask(Task task) { tasks_.push_back(std::move(task)); }
    std::size_t TasksCount() const { return tasks_.size(); }
    void Execute(Done done) {  // Further calls are ignored. Without tasks, `done` is never called.
        if (started_) return;
        started_ = true;
        done_ = std::move(done);
        remaining_ = tasks_.size();
        for (auto& task : tasks_) task({this, &AsyncTaskSeries::OnTask});
    }

private:
    void OnTask(bool ok, T item) {
        (ok ? successful_ : failed_).push_back(std::move(item));
        if (--remaining_ == 0) done_.Once(failed_.empty(), successful_, failed_);
    }
    std::vector<Task> tasks_;
    std::vector<T> successful_, failed_;
    std::size_t remaining_ = 0;
    bool started_ = false;
    Done done_;
};
