// Size, layers and geometry of the board: from cells to points of the world and of the screen, and back.
#pragma once
#include "board/cell_set.h"
#include "core/entity.h"

class CameraManipulator;
class SceneObject;

// Layers of the board. Pieces stand on the first three; the others only order what is drawn.
namespace BoardLayer {
enum Index : int { Default, Piece, PieceUP1, FX, UI, UIUP1, MAX };

// The place of a view in the drawing order: later ones are drawn in front, further right, down and up in the layers.
constexpr int GetDefaultLayerIndexBy(BoardPosition p, int width, int height) {
    return height * (p.X + p.Z * width) + width - p.Y - 32767;
}
}  // namespace BoardLayer

class BoardDefinitionComponent : public Component<BoardDefinitionComponent> {
public:
    int Width = 40, Height = 40, Depth = 3;  // in cells, and layers that hold pieces
    float UnitSize = 1.8f;                   // of a cell in the world
    float GlobalPieceScale = 1;
    CellSet Scenery;  // cells that hold no piece; a path steps over one of them
    Handle<CameraManipulator> ViewCamera;
    Handle<SceneObject> SectorsGridView;  // the tilted grid that the cells lie on

    BoardPosition MaxPoit() const { return {Width, Height, Depth}; }  // sorts in front of every piece

    Vec3 GetSectorWorldPosition(int x, int y) const;  // lower left corner
    Vec3 GetSectorCenterWorldPosition(int x, int y) const;
    Vec3 GetPiecePosition(int x, int y) const { return GetSectorCenterWorldPosition(x, y); }
    Vec2 GetScreenPosition(int x, int y) const;
    BoardPosition GetSectorPosition(Vec2 world) const;  // may lie off the board
};
