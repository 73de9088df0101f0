// Lets the game run without a graphics chip: draw calls are only counted. Create this before OpenGame(). The destructor
// ends the game.
#pragma once
#include "core/service.h"
#include "engine/draw/sprites.h"
#include "engine/system/resources.h"
#include "engine/text/text_book.h"
#include "support/opened_game.h"

class GameWithoutChip {
public:
    GameWithoutChip() {
        Sprites::Load(Resources::Folder() / "pictures");
        Drawing::Open(std::make_unique<CountingDevice>());
        Texts().Load();
    }
    ~GameWithoutChip() {
        EndGame();
        Sprites::Clear();
        Drawing::device.reset();
    }
    // Runs a frame. Returns true if anything was drawn: frames that look like the last one aren't.
    static bool Frame(double seconds = 1.0 / 60) {
        ::Frame::Step(seconds);
        return Drawing::Frame(1920, 1080, Clock::Now(), false);
    }
};
