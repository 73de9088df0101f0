// Messages of the tutorial to the player. Texts are localization keys. `OnNext` is called when the player has closed
// the message with its button, `OnShow` when the window has opened.
#pragma once
#include <string>
#include "engine/base/later.h"

struct TutorialMessageModel {  // A speech bubble; the player can go on playing.
    static constexpr auto kWindow = "TutorialMessageWindow";
    enum class Direction { Left, Center, Right };
    std::string Message;
    Later<> OnNext = {};  // Empty: the message has no button, and stays until HideMessage().
    Direction DirectionState = Direction::Right;
    bool IsShowRestore = false;  // Shows a sign-in button, for players who want their earlier save back.
    Later<> OnShow = {};
    bool Asleep = false;  // Shows the princess asleep.
};
struct TutorialHintModel {  // A message with a picture.
    static constexpr auto kWindow = "TutorialHintWindow";
    std::string Message, Hint;  // `Hint`: name of the picture's template.
    Later<> OnNext = {};
    bool IsShowRestore = false;
    Later<> OnShow = {};
};
