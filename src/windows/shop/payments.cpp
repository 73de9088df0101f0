#include "windows/shop/payments.h"
#include "board/board_controller.h"
#include "core/async_init.h"
#include "economy/workers.h"
#include "engine/scene/scene.h"

namespace {
bool IslandStands() {
    const auto start = AsyncInitService::Current();
    const auto boards = BoardService::Current();
    const auto board = boards ? boards->FirstBoard() : nullptr;
    return (!start || start->IsAllComponentsInited()) && board && board->GetComponent<WorkersComponent>();
}

class Answer : public Behaviour {
public:
    Routine Give(Later<bool> on_end, bool paid) {
        while (!IslandStands()) co_await NextFrame();
        on_end(paid);
        Where()->Destroy();
    }
};
}  // namespace

void Payments::Buy(std::string_view product, Later<bool> on_end) {
    StoreService::Current()->Buy(product, Always{[on_end = std::move(on_end), answered = false](bool paid) mutable {
                                     if (std::exchange(answered, true)) return;
                                     if (IslandStands()) return on_end(paid);
                                     auto* object = Scene::Add("[Payment]");
                                     object->stays = true;
                                     auto* answer = object->Add<Answer>();
                                     answer->StartRoutine(answer->Give(on_end, paid));
                                 }});
}
