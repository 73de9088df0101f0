#include "board/whole_save.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "core/game_data.h"
#include "core/half_done.h"

namespace {
Handle<BoardController> Board() {
    const auto boards = BoardService::Current();
    return boards ? boards->FirstBoard() : nullptr;
}
std::vector<Handle<IHalfDone>> All() {
    std::vector<Handle<IHalfDone>> all;
    const auto add = [&](const ECSEntity* entity) {
        if (!entity) return;
        for (const auto& part : entity->GetComponentsBy<IHalfDone>())
            if (part->IsHalfDone()) all.push_back(part);
    };
    add(GameDataService::Current().Get());
    add(Board().Get());
    return all;
}
}  // namespace

bool WholeSave::IsNow() {
    const auto board = Board();
    return All().empty() && !(board && board->ActionExecutor()->AnythingWaits());
}
void WholeSave::Finish() {
    for (const auto& part : All())
        if (part) Guarded([&] { part->Finish(); });
    constexpr int kSteps = 10;  // an action may queue the next
    const auto board = Board();
    for (int step = 0; board && step < kSteps && board->ActionExecutor()->AnythingWaits(); ++step)
        board->ActionExecutor()->PerformStep();
}
