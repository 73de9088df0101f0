// Services: global access to the long-lived managers, for example BoardService::Current()->FirstBoard().
// One line defines a service: class BoardService : public QvService<BoardManager> {};
// The service owns its manager. Start-up steps create the managers. A reload of the game removes some of them and
// creates them again; in between, Current() is null.
#pragma once
#include <vector>
#include "engine/base/object.h"

struct Services {
    static void RemoveAll() {  // Call at the end of the program or of a test.
        for (auto remove : slots_) remove();
    }

private:
    template <class Manager>
    friend class QvService;
    static inline std::vector<void (*)()> slots_;
};

template <class Manager>
class QvService {
public:
    static Handle<Manager> Current() { return manager_; }
    static void SetManager(std::shared_ptr<Manager> manager) {
        if (!known_) Services::slots_.push_back([] { manager_.reset(); });
        known_ = true;
        manager_ = std::move(manager);
    }

private:
    static inline std::shared_ptr<Manager> manager_;
    static inline bool known_ = false;
};
