// The game, opened without a graphics chip: its device counts what would be drawn.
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
    static bool Frame(double seconds = 1.0 / 60) {  // whether anything was drawn
        ::Frame::Step(seconds);
        return Drawing::Frame(1920, 1080, Clock::Now(), false);
    }
};
