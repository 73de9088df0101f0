// Lesson about pieces of past seasons, which are still worth something: an arrow points at one until the player opens
// its bubble.
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/event_games.h"
#include "engine/base/clock.h"
#include "engine/base/holds.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/tutorial.h"
#include "ui/safe_queue.h"
#include "views/hint_arrow.h"

namespace {
using Flag = PieceTypeFilter;

// Pieces of all seasons, except chests and building sites. Sorted by season, lowest pieces first.
const std::vector<int>& Treasures() {
    static const auto all = [] {
        auto types = PieceType::GetIdsByFilter(Flag::Event, Flag::Fake | Flag::Chest);
        std::erase_if(types, [](int type) { return !PieceType::Parse(type).starts_with("SN_"); });
        std::ranges::stable_sort(types, {},
                                 [](int type) { return std::pair(PieceType::GetDefById(type).Branch, type); });
        return types;
    }();
    return all;
}
bool IsOfRunningSeason(int type) {
    const auto is_of = [type](EventGameType season, int first) {
        return EventGamesService::IsInProgress(season) &&
               PieceType::GetDefById(type).Branch == PieceType::GetDefById(first).Branch;
    };
    return is_of(EventGameType::SeasonalSpring, PieceType::SN_A1) ||
           is_of(EventGameType::SeasonalSummer, PieceType::SN_B1);
}
std::vector<int> Leftovers() {
    auto types = Treasures();
    std::erase_if(types, IsOfRunningSeason);
    return types;
}

class SeasonalConvertStep : public BaseTutorialStep {
    void OnAdded() override {
        if (!TutorialStarted()) StartWhen([] { return AnyPieceOf(Leftovers())(); });
    }
    void OnPerform() override {
        Board().Events().On<PieceBubbleOpened>().Connect(this, [this](const PieceBubbleOpened& event) {
            if (event.Above && Holds(Leftovers(), event.Above->PieceType())) Finish();
        });
        Aim();
        if (target_)
            QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, target_->CachedPosition(),
                                     {.isAllLock = true});
    }
    void OnFrame() override {
        // In seconds. The next arrow appears this long after a merge, or after the player has lifted the piece.
        constexpr double kPause = 1;
        if (HasTarget() && HintArrowView::Of(*target_)) {
            lost_ = Clock::Now();
        } else if (Clock::Now() - lost_ > kPause) {
            Aim();
            if (!target_) Finish();
        }
    }
    void OnPause() override {
        if (target_) HintArrowView::RemoveFrom(*target_);
    }
    void OnResume() override { Aim(); }
    void OnComplete() override { OnPause(); }

    bool TutorialStarted() const { return StepStarted(Index)(); }
    // True if the target is still on the board, and no season has begun that brings such pieces.
    bool HasTarget() const {
        return target_ && target_->IsValidPieceAt(target_->CachedPosition()) &&
               !IsOfRunningSeason(target_->PieceType());
    }

    // Keeps the target if it is still there and visible, for example after the player has moved it.
    void Aim() {
        OnPause();
        lost_ = Clock::Now();
        const auto& finder = *Board().BoardLogic()->EmptyCellsFinder();
        if (!HasTarget() || finder.IsHidden(target_->CachedPosition())) ChooseTarget();
        if (target_ && !HintArrowView::Latest()) HintArrowView::Over(*target_, {.loop = true});
    }
    // Chooses the first type in Leftovers() that is on the board, and of this type the piece nearest to the middle of
    // the screen. Pieces hidden behind others come last.
    void ChooseTarget() {
        target_ = nullptr;
        const auto& logic = *Board().BoardLogic();
        const auto middle = logic.EmptyCellsFinder()->ScreenCenter();
        std::tuple<bool, int, float> best;
        int kind = 0;
        for (const int type : Leftovers()) {
            ++kind;
            for (const auto& cell : logic.PositionsCache()->GetPiecePositionsByType(type)) {
                const auto piece = logic.GetPieceAt(cell);
                if (!piece || logic.IsLockedCell(cell) || !Board().PathfindLocker()->HasPath(*piece)) continue;
                const std::tuple here(logic.EmptyCellsFinder()->IsHidden(cell), kind,
                                      BoardPosition::SqrMagnitude(cell, middle));
                if (!target_ || here < best) target_ = piece, best = here;
            }
        }
    }
    Handle<Piece> target_;
    double lost_ = 0;
};
const InTutorial<SeasonalConvertStep> leftovers(Lesson::Leftovers, [](auto& step) {
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(Never());
});
}  // namespace
