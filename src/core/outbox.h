// Sends texts to one address, the oldest first, each once the one before it has arrived. One that doesn't arrive is
// lost, nobody is told, and the rest wait until there is another.
#pragma once
#include <deque>
#include "engine/system/http.h"

class Outbox : public Object {
public:
    explicit Outbox(HttpRequest to) : to_(std::move(to)) {}
    void Post(std::string text) {
        waiting_.push_back(std::move(text));
        if (!is_sending_) Send();
    }

private:
    void Send() {
        is_sending_ = true;
        to_.body = std::move(waiting_.front());
        waiting_.pop_front();
        Http::Send(to_, {this, &Outbox::OnSent});
    }
    void OnSent(const HttpAnswer& answer) {
        is_sending_ = false;
        if (answer.Good() && !waiting_.empty()) Send();
    }
    HttpRequest to_;
    std::deque<std::string> waiting_;
    bool is_sending_ = false;
};
