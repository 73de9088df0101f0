// Base class for pictures that explain a piece: EventHintWindow calls ShowAbout() with EventHint::Piece. Add the
// derived class to the top object of the picture's template.
#pragma once
#include "engine/scene/scene.h"

class HintPicture : public Behaviour {
public:
    virtual void ShowAbout(int piece) = 0;
};
