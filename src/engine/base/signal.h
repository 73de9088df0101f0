// Signal: a list of callbacks, called in the order in which they were added (or in reverse). A connection ends with the
// owner of its callback. Callbacks may connect, disconnect and raise the same signal.
#pragma once
#include "engine/base/later.h"

// Keeps one connection, usually as a member. Ends that connection when destroyed or when another one is assigned.
class Connection {
public:
    Connection() = default;
    explicit Connection(std::shared_ptr<bool> on) : on_(std::move(on)) {}
    Connection(Connection&& o) noexcept = default;
    Connection& operator=(Connection&& o) noexcept {
        Stop();
        on_ = std::move(o.on_);
        return *this;
    }
    ~Connection() { Stop(); }
    void Stop() {
        if (on_) *on_ = false;
        on_.reset();
    }
    explicit operator bool() const { return on_ && *on_; }

private:
    std::shared_ptr<bool> on_;
};

// The result of Connect(). It needn't be kept: the connection ends with the owner of the callback. To end the
// connection earlier, store the result as a Connection.
class Connected {
public:
    explicit Connected(std::shared_ptr<bool> on) : on_(std::move(on)) {}
    operator Connection() && { return Connection(std::move(on_)); }

private:
    std::shared_ptr<bool> on_;
};

enum class CallOrder { FirstAdded, LastAdded };

template <class... A>
class Signal {
public:
    explicit Signal(CallOrder order = CallOrder::FirstAdded) : order_(order) {}
    Signal(const Signal&) = delete;

    template <class O, class F>
    Connected Connect(O* owner, F f) {
        return Connect(Later<A...>(owner, std::move(f)));
    }
    Connected Connect(Later<A...> c) {
        auto& body = c.body();
        MakeRoom();
        calls_.push_back(body);
        return Connected(std::shared_ptr<bool>(body, &body->on));
    }
    void Disconnect(const Object* owner) {
        for (auto& c : calls_)
            if (c->life == owner->Id()) c->on = false;
        gone_ = true;
        Sweep();
    }
    void Clear() {
        for (auto& c : calls_) c->on = false;
        gone_ = true;
        Sweep();
    }
    bool Empty() const {
        for (auto& c : calls_)
            if (c->Live()) return false;
        return true;
    }
    std::size_t Size() const { return calls_.size(); }  // May count connections that have ended.

    void operator()(A... a) {
        struct Depth {
            Signal& s;
            explicit Depth(Signal& s) : s(s) { ++s.depth_; }
            ~Depth() {
                --s.depth_;
                s.Sweep();
            }
        } depth(*this);
        const std::size_t n = calls_.size();
        for (std::size_t i = 0; i < n; ++i) {
            // `c` stays valid: nothing is removed from `calls_` while the signal is raised.
            auto* c = calls_[order_ == CallOrder::FirstAdded ? i : n - 1 - i].get();
            if (c->Live()) Guarded(*c, [&] { c->Run(a...); });
            else gone_ = true;
        }
    }

private:
    // Removes ended connections before the list grows: otherwise a signal that is never raised would collect them.
    void MakeRoom() {
        if (depth_ > 0 || calls_.size() < calls_.capacity()) return;
        std::erase_if(calls_, [](auto& c) { return !c->Live(); });
        if (calls_.size() * 2 > calls_.capacity()) calls_.reserve(calls_.capacity() * 2);
    }
    void Sweep() {
        if (depth_ > 0 || !gone_) return;
        gone_ = false;
        std::erase_if(calls_, [](auto& c) { return !c->Live(); });
    }
    std::vector<std::shared_ptr<detail::Call<A...>>> calls_;
    CallOrder order_;
    int depth_ = 0;
    bool gone_ = false;
};
