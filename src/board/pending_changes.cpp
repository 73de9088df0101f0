#include "board/pending_changes.h"
#include "board/board_actions.h"
#include "board/first_board.h"
#include "core/game_data.h"
#include "core/half_done.h"

namespace {
std::vector<Handle<IHalfDone>> HalfDoneParts() {
    std::vector<Handle<IHalfDone>> all;
    const auto add = [&](const ECSEntity* entity) {
        if (!entity) return;
        for (const auto& part : entity->GetComponentsBy<IHalfDone>())
            if (part->IsHalfDone()) all.push_back(part);
    };
    add(GameDataService::Current().Get());
    add(FirstBoard().Get());
    return all;
}
}  // namespace

bool PendingChanges::AreDone() {
    const auto board = FirstBoard();
    return HalfDoneParts().empty() && !(board && board->ActionExecutor()->AnythingWaits());
}
void PendingChanges::Finish() {
    for (const auto& part : HalfDoneParts())
        if (part) Guarded(*part, [&] { part->Finish(); });
    constexpr int kSteps = 10;  // Several steps, because an action may queue further actions.
    const auto board = FirstBoard();
    for (int step = 0; board && step < kSteps && board->ActionExecutor()->AnythingWaits(); ++step)
        board->ActionExecutor()->PerformStep();
}
