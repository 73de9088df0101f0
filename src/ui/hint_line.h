// Short lines over the board: what went wrong rises and fades within two seconds, hints stay until they are taken away.
// Nothing happens while the main screen isn't there.
#pragma once
#include "core/localization.h"

struct HintLine {
    template <class... A>
    static void AddError(std::string_view key, const A&... values) {
        AddErrorWithoutPreprocessing(Format(LocalizationService::Get(key, key), values...));
    }
    static void AddErrorWithoutPreprocessing(std::string text);
    static void AddNoFreeSpaceError();

    static void ShowTutorialHint(std::string_view key);  // in place of the one before
    static void HideTutorialHint();
    static void ShowPassingHint(std::string text);  // unless there is one already
    static void HidePassingHint();
};

// What the window that shows them does.
class IHintLine {
public:
    virtual ~IHintLine() = default;
    virtual void ShowError(std::string text) = 0;
    virtual void ShowHint(std::string text, bool passing) = 0;
    virtual void HideHint(bool passing) = 0;  // only one of that sort
};
