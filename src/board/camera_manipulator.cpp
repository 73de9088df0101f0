#include "board/camera_manipulator.h"

void CameraManipulator::Tell(Event event, Vec2 startPos, Vec2 pos) {
    const auto now = listeners_;
    for (auto listener = now.rbegin(); listener != now.rend(); ++listener)
        if (*listener && (*listener->Get().*event)(startPos, pos)) return;
}
