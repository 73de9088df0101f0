// The picture of an EventHint, where it depends on the piece that the hint is about.
#pragma once
#include "engine/scene/scene.h"

class HintPicture : public Behaviour {
public:
    virtual void ShowAbout(int piece) = 0;
};
