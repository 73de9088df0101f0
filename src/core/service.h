// Services: how everybody reaches the long-lived managers, as in BoardService::Current()->FirstBoard().
// A service is named by a line of its own: class BoardService : public QvService<BoardManager> {};
// Its slot owns the manager. Start-up steps fill it; a reload of the game empties some and fills them again, and until
// then Current() is none.
#pragma once
#include <vector>
#include "engine/base/object.h"

struct Services {
    static void RemoveAll() {  // the end of the program, or of a test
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
