// Sends texts to one address, one after another, oldest first. A text that can't be sent is lost without notice, and
// the others wait until the next Post().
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
    void OnSent(const HttpResponse& answer) {
        is_sending_ = false;
        if (answer.Good() && !waiting_.empty()) Send();
    }
    HttpRequest to_;
    std::deque<std::string> waiting_;
    bool is_sending_ = false;
};
