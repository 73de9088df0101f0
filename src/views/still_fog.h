// Fog: clouds of many sizes along its rim, with their shadows on the ground and trees and stones peeking out, and a
// wide pale sheet inside. Over ground that nobody can open yet it just lies there.
#pragma once
#include "board/cell_set.h"

class BoardDefinitionComponent;
class BoardRenderer;
class SceneObject;
class SpriteRenderer;

// What lies over one cell, with its size and its place, told from that of its parent; what it needs besides hangs below
// it. `covered`: all cells under fog. The same cell always gets the same look.
void DressPuff(SpriteRenderer& puff, BoardPosition cell, const CellSet& covered,
               const BoardDefinitionComponent& definition, Vec2 parent = {});
void BarePuff(SpriteRenderer& puff);  // only the cloud itself is left

SceneObject* ShowStillFog(BoardRenderer& renderer, const std::vector<BoardPosition>& cells, const CellSet& covered);
void DrawFogBack();  // the whole rim, from over the open ground to where it lies
