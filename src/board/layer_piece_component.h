// The board layer of a piece: the Z of all its cells.
#pragma once
#include "core/entity.h"

class LayerPieceComponent : public Component<LayerPieceComponent> {
public:
    explicit LayerPieceComponent(int index) : Index(index) {}
    int Index;
};
