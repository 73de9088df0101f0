#include "tutorial/step_kinds.h"
#include <algorithm>
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "engine/base/clock.h"
#include "engine/ui/controls.h"
#include "pieces/field_finder.h"
#include "render/board_renderer.h"
#include "tutorial/conditions.h"
#include "tutorial/tutorial.h"
#include "ui/hint_arrows.h"
#include "ui/window.h"

void DelayTutorialStep::Restart() { since_ = Clock::Now(); }
void DelayTutorialStep::OnFrame() {
    if (Clock::Now() - since_ < Delay) return;
    Restart();
    OnTick();
}

Cells FingerTutorialStep::On(std::initializer_list<std::pair<int, int>> cells) {
    Cells on;
    for (const auto& [x, y] : cells) on.push_back({x, y, BoardLayer::Piece});
    return on;
}
void FingerTutorialStep::StartFinger(BoardPosition from, BoardPosition to) {
    StopFinger();
    if (const auto renderer = Board().GetComponent<BoardRenderer>())
        finger_ = TutorialMergeFinger::Show(*renderer, from.SetZ(BoardLayer::Piece), to.SetZ(BoardLayer::Piece));
    if (finger_ && IsPaused()) finger_->SetShown(false);
}
void FingerTutorialStep::StopFinger() {
    if (const auto finger = std::exchange(finger_, nullptr))
        Board().GetComponent<BoardRenderer>()->DestroyElement(*finger);
}
std::optional<BoardPosition> FingerTutorialStep::FindPositionAndStartFinger(int piece, const Cells& from,
                                                                            const Cells& to) {
    const auto source = std::ranges::find_if(from, [&](auto& cell) { return PieceIn(piece, {cell})(); });
    if (source == from.end() || to.empty()) {
        Tutorial().UnlockAll();
        StopFinger();
        return {};
    }
    Tutorial().LockAllBut(to);
    Tutorial().UnlockCells({*source});
    StartFinger(*source, to.front());
    return *source;
}
void FingerTutorialStep::Select(const Cells& cells) {
    Tutorial().Selection(selected_, false);
    selected_ = cells;
    if (!IsPaused()) Tutorial().Selection(selected_, true);
}
void FingerTutorialStep::AcceptAnyDrag(const Cells& cells) {
    Board().BoardLogic()->GetComponent<FieldFinderComponent>()->ExtraNeighbours = cells;
}
void FingerTutorialStep::OnPause() {
    if (finger_) finger_->SetShown(false);
}
void FingerTutorialStep::OnResume() {
    Tutorial().Selection(selected_, true);
    if (finger_) finger_->SetShown(true);
}
void FingerTutorialStep::OnComplete() {
    StopFinger();
    AcceptAnyDrag({});
    Select({});
}

// Scrolls the list that contains `part`, if any, until `part` is visible.
static void KeepInSight(const SceneObject& part) {
    const auto* list = part.GetAbove<ScrollView>();
    if (!list || !list->content || !list->Owner()->box->IsLaidOut()) return;
    const auto corner = [&](Vec2 share) { return list->Owner()->World().LocalPoint(part.box->InWorld(share).Flat()); };
    const auto low = corner({0, 0}), high = corner({1, 1});
    if (!low || !high) return;
    const Rect view = list->Owner()->box->Inside();
    Vec2 at = list->content->At();
    for (const int axis : {0, 1}) {
        if (!(axis == 0 ? list->horizontal : list->vertical)) continue;
        at[axis] += std::max(0.0F, view.Low()[axis] - (*low)[axis]) - std::max(0.0F, (*high)[axis] - view.High()[axis]);
    }
    list->content->SetAt(at);
}

void UIArrowTutorialStep::OnFrame() {
    const auto anchor = Anchor();
    if (anchor) KeepInSight(*anchor);
    if (anchor == pointed_) return;
    HideArrow();
    pointed_ = anchor;
    if (anchor)
        if (auto* window = Window::Of(*anchor)) window->Hints().ShowArrow(*anchor, -1, {}, 1.5F);
}
void UIArrowTutorialStep::HideArrow() {
    if (const auto anchor = std::exchange(pointed_, nullptr))
        if (auto* window = Window::Of(*anchor)) window->Hints().HideArrow(*anchor);
}
