// How lessons talk to the player. Texts are keys; `OnNext` runs when she goes on, `OnShow` once it can be read.
#pragma once
#include <string>
#include "engine/base/later.h"

struct TutorialMessageModel {  // beside what it is about; the game goes on
    static constexpr auto kWindow = "TutorialMessageWindow";
    enum class Direction { Left, Center, Right };
    std::string Message;
    Later<> OnNext = {};  // none: no button, and the lesson takes it away
    Direction DirectionState = Direction::Right;
    bool IsShowRestore = false;  // offers to fetch an island that is saved elsewhere
    Later<> OnShow = {};
    bool Asleep = false;  // who speaks
};
struct TutorialHintModel {  // with a picture
    static constexpr auto kWindow = "TutorialHintWindow";
    std::string Message, Hint;  // Hint: the name of the picture's template
    Later<> OnNext = {};
    bool IsShowRestore = false;
    Later<> OnShow = {};
};
