// The look of fog: flat sheets inside, and clouds of different sizes along the border, with shadows on the ground, and
// with trees and stones between the clouds. ShowStillFog() is for ground that the player can't open yet.
#pragma once
#include "board/cell_set.h"

class BoardDefinitionComponent;
class BoardRenderer;
class SceneObject;
class SpriteRenderer;

// Gives `puff` the look of the fog over one cell: sprite, size and position. Shadows and other extras become children
// of the puff. `covered`: all cells under fog. `parent`: the position of the puff's parent. The same cell always gets
// the same look.
void SetPuffLook(SpriteRenderer& puff, BoardPosition cell, const CellSet& covered,
                 const BoardDefinitionComponent& definition, Vec2 parent = {});
void RemovePuffExtras(SpriteRenderer& puff);  // Removes the puff's shadow and other extras.

SceneObject* ShowStillFog(BoardRenderer& renderer, const std::vector<BoardPosition>& cells, const CellSet& covered);
// Animation for the start of the game: the clouds at the border begin over the open ground, and draw back to their
// places.
void MoveFogBack();
