// Tells quests about pieces that the player gets, and sends a piece seen for the first time to the codex.
// Nothing flies yet.
#pragma once
#include <string_view>
#include "core/entity.h"

class Piece;

class PieceFlyerComponent : public Component<PieceFlyerComponent> {
public:
    virtual void UpdateQuestsAboutPieces(Piece&) {}
    virtual void FlyToCodex(Piece&, int /*x*/, int /*y*/, std::string_view /*target*/) {}
};
