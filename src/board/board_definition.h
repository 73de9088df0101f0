// Size, layers and geometry of the board. Converts cells to points in the world and on the screen, and back.
#pragma once
#include "board/cell_set.h"
#include "core/entity.h"

class CameraManipulator;
class SceneObject;

// Layers of the board. Only the first three can hold pieces; the others are for the z-order of effects and panels.
namespace BoardLayer {
enum Index : int { Default, Piece, PieceUP1, FX, UI, UIUP1, MAX };

// Z-order of a view in this cell. Higher layers are in front, then cells with a higher X, then those with a lower Y.
constexpr int GetDefaultLayerIndexBy(BoardPosition p, int width, int height) {
    return height * (p.X + p.Z * width) + width - p.Y - 32767;
}
}  // namespace BoardLayer

class BoardDefinitionComponent : public Component<BoardDefinitionComponent> {
public:
    int Width = 40, Height = 40, Depth = 3;  // In cells. `Depth`: number of layers that can hold pieces.
    float UnitSize = 1.8f;                   // Side length of a cell, in world units.
    float GlobalPieceScale = 1;
    // Cells with scenery, where no piece can be placed. A path to a piece can cross one of them, but not two in a row.
    CellSet Scenery;
    Handle<CameraManipulator> ViewCamera;
    Handle<SceneObject> SectorsGridView;  // The tilted plane of the cells. Set by BoardRenderer.

    // Give a view the z-order of this position to show it in front of all pieces.
    BoardPosition MaxPoit() const { return {Width, Height, Depth}; }

    Vec3 GetSectorWorldPosition(int x, int y) const;  // The corner with the lowest X and Y.
    Vec3 GetSectorCenterWorldPosition(int x, int y) const;
    Vec3 GetPiecePosition(int x, int y) const { return GetSectorCenterWorldPosition(x, y); }
    Vec2 GetScreenPosition(int x, int y) const;
    BoardPosition GetSectorPosition(Vec2 world) const;  // The result may be off the board.
};
