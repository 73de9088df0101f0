// Whatever is drawn on the board, fields apart: made and placed by the renderer.
#pragma once
#include "board/board_position.h"
#include "engine/scene/scene.h"

class BoardElementView : public Behaviour {
public:
    // Draws it as if it stood in that cell.
    virtual void SyncRendererLayers(BoardPosition position);
};
