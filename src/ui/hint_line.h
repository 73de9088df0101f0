// Short lines of text over the board. Errors rise and fade out after 2 to 5 seconds; hints stay until they are hidden.
// Without the main screen, nothing is shown.
#pragma once
#include "core/localization.h"

struct HintLine {
    template <class... A>
    static void AddError(std::string_view key, const A&... values) {
        AddErrorWithoutPreprocessing(Format(LocalizationService::Get(key, key), values...));
    }
    static void AddErrorWithoutPreprocessing(std::string text);
    static void AddNoFreeSpaceError();

    static void ShowTutorialHint(std::string_view key);  // Replaces any other hint.
    static void HideTutorialHint();
    static void ShowPassingHint(std::string text);  // For hints during a drag. Ignored while another hint is visible.
    static void HidePassingHint();
};

// Implemented by the window that shows the lines.
class IHintLine {
public:
    virtual ~IHintLine() = default;
    virtual void ShowError(std::string text) = 0;
    // `passing`: true for hints that are shown during a drag (ShowPassingHint()), false for those of the tutorial.
    virtual void ShowHint(std::string text, bool passing) = 0;
    // Does nothing if the visible hint was shown with another `passing`, so that the end of a drag doesn't hide a hint
    // of the tutorial.
    virtual void HideHint(bool passing) = 0;
};
