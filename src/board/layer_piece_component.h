// The board layer that a piece stands on: the Z of every cell that the board gives it.
#pragma once
#include "core/entity.h"

class LayerPieceComponent : public Component<LayerPieceComponent> {
public:
    explicit LayerPieceComponent(int index) : Index(index) {}
    int Index;
};
