#include "board/camera_manipulator.h"

void CameraManipulator::Tell(Event event, Vec2 startPos, Vec2 pos) {
    const auto now = listeners_;
    for (auto listener = now.rbegin(); listener != now.rend(); ++listener)
        if (*listener && (*listener->Get().*event)(startPos, pos)) return;
}

std::vector<Handle<BoardElementView>> CameraManipulator::RegionsAt(Vec2 pos, TouchPhase phase) const {
    std::vector<Handle<BoardElementView>> views;
    for (auto region = regions_.rbegin(); region != regions_.rend(); ++region)
        if (*region && (*region)->IsTouchableAt(pos, phase) && (*region)->GetContext())
            views.push_back((*region)->GetContext());
    return views;
}
