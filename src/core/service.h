// Services: global access to the long-lived managers, for example BoardService::Current()->FirstBoard().
// One line defines a service: class BoardService : public QvService<BoardManager> {};
// The service owns its manager. Start-up steps create the managers. Once the game has loaded, Current() is null only
// - if the game lacks what the service is for: a store, video ads, a server, sign-in, lessons, or a running order rush,
// - during a reload, if CleanupForReloadInitComponent (app/reload_steps.cpp) removes the service, such as BoardService,
// - in OnDisabled() and in destructors at the end of the game, because all services are removed first.
// Tests have only the services that they create. Calling a null one throws an error that names the manager's class.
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
