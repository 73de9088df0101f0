#include "engine/system/main_thread.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include "engine/scene/frame.h"

namespace {
std::mutex posting;
std::vector<MainThread::Call> posted;

class Worker {
public:
    ~Worker() {
        {
            const std::lock_guard lock(mutex_);
            stop_ = true;
        }
        wake_.notify_one();
        thread_.join();
    }
    void Add(std::function<MainThread::Call()> work) {
        {
            const std::lock_guard lock(mutex_);
            work_.push_back(std::move(work));
        }
        wake_.notify_one();
    }

private:
    void Loop() {
        for (std::unique_lock lock(mutex_);;) {
            wake_.wait(lock, [this] { return stop_ || !work_.empty(); });
            if (stop_) return;
            auto work = std::move(work_.front());
            work_.pop_front();
            lock.unlock();
            MainThread::Post(work());
            work = nullptr;
            lock.lock();
        }
    }
    std::mutex mutex_;
    std::condition_variable wake_;
    std::deque<std::function<MainThread::Call()>> work_;
    bool stop_ = false;
    std::thread thread_{[this] { Loop(); }};
};

const bool registered = Frame::Join(Frame::kAnswers, &MainThread::Deliver);
}  // namespace

void MainThread::Post(Call call) {
    const std::lock_guard lock(posting);
    posted.push_back(std::move(call));
}

void MainThread::Deliver() {
    std::vector<Call> now;
    {
        const std::lock_guard lock(posting);
        now.swap(posted);
    }
    for (const auto& call : now) Guarded(call.target_type(), call);
}

void Background::Start(std::function<MainThread::Call()> work) {
    static Worker worker;
    worker.Add(std::move(work));
}
