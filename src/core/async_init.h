// Starting the game is a graph of steps. The scheduler starts each step as soon as all that it depends on are complete;
// a step completes inside its Execute or on a later frame.
//
//     start->Add<ProfileInitComponent>().After<PieceTypeInitComponent, SecuredTimeServiceInitComponent>();
//     start->Run({this, &Application::OnStarted});
//
// Steps that are ready together start in the order added, and one that completes at once lets those that wait for it
// start before the next of its own batch: the order is depth-first, and others rely on it.
// A reload of the game adds some steps anew, each in place of the completed one of its class, and runs again.
// A step that fails is logged and never completes, nor does what depends on it. The others go on.
#pragma once
#include <typeindex>
#include <vector>
#include "core/service.h"
#include "engine/base/signal.h"

class AsyncInitComponentBase : public Object {
public:
    virtual void Execute() = 0;  // must lead to one Complete(), now or later
    virtual float Progress() const { return completed_ ? 1.f : 0.f; }
    virtual float Weight() const { return 1; }  // in the progress of all: higher for what takes long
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
    std::vector<std::type_index> dependencies_;  // exactly these classes
    bool started_ = false, completed_ = false;
    Later<> on_complete_;
};

class AsyncInitManager : public Object {
public:
    // One step a class. While that of the class is not complete, it stays, and the new one is dropped.
    template <class Step, class... A>
    Step& Add(A&&... a) {
        auto step = New<Step>(std::forward<A>(a)...);
        Step& added = *step;
        Store(std::move(step));
        return added;
    }
    void Run(Later<> on_complete = {});  // called once, when all steps are complete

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
    float GetTotalProgress() const;  // 0 to 1

private:
    void Store(std::shared_ptr<AsyncInitComponentBase> step);
    AsyncInitComponentBase* Find(std::type_index type) const;
    bool IsReady(const AsyncInitComponentBase& step) const;
    void Schedule();
    std::vector<std::shared_ptr<AsyncInitComponentBase>> steps_;
    Later<> on_complete_;
};

class AsyncInitService : public QvService<AsyncInitManager> {};

// Tasks that run side by side and report once, when the last of them is over.
template <class T>
class AsyncTaskSeries : public Object {
public:
    using Report = Later<bool, T>;  // whether it worked, and the task's item
    using Task = std::function<void(Report)>;
    using Done = Later<bool, std::vector<T>, std::vector<T>>;  // whether all did; who succeeded; who failed

    void AddTask(Task task) { tasks_.push_back(std::move(task)); }
    std::size_t TasksCount() const { return tasks_.size(); }
    void Execute(Done done) {  // once; without tasks it never reports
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
