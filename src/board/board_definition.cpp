#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "engine/scene/scene.h"

Vec3 BoardDefinitionComponent::GetSectorWorldPosition(int x, int y) const {
    return (SectorsGridView->World() * Vec3(UnitSize * x, UnitSize * y)).Flat();
}

Vec3 BoardDefinitionComponent::GetSectorCenterWorldPosition(int x, int y) const {
    return (SectorsGridView->World() * Vec3(UnitSize * x + UnitSize * 0.5f, UnitSize * y + UnitSize * 0.5f)).Flat();
}

Vec2 BoardDefinitionComponent::GetScreenPosition(int x, int y) const {
    return ViewCamera->ToScreen(GetPiecePosition(x, y));
}

// The grid is tilted about the x axis. So the grid's z at this point (`depth`) depends on how far the point is above
// the grid's origin.
BoardPosition BoardDefinitionComponent::GetSectorPosition(Vec2 world) const {
    const float up = world.y - SectorsGridView->WorldPosition().y;
    const float depth = up * std::tan(SectorsGridView->Turn().x * 0.017453292f);
    const Vec3 local = SectorsGridView->World().Back({world.x, world.y, depth});
    return {static_cast<int>(local.x / UnitSize), static_cast<int>(local.y / UnitSize), 0};
}
