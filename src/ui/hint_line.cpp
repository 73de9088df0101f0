#include "ui/hint_line.h"
#include "core/analytics.h"
#include "ui/ui_manager.h"

static Handle<IHintLine> Line() {
    const auto ui = UIService::Current();
    return ui ? ui->GetShowed<IHintLine>() : nullptr;
}

void HintLine::AddErrorWithoutPreprocessing(std::string text) {
    if (const auto line = Line()) line->ShowError(std::move(text));
}

// Pictures in the text are larger than the letters. A text without pictures gets a large space instead, so that all
// hints have the same height.
void HintLine::ShowTutorialHint(std::string_view key) {
    const auto line = Line();
    if (!line) return;
    std::string text;
    bool tags = false;
    for (const char c : LocalizationService::Get(key)) {
        tags |= c == '<';
        text += c == '<' ? "<size=80><" : c == '>' ? "></size>" : std::string(1, c);
    }
    if (!tags) text += "<size=80> </size>";
    line->ShowHint("<color=#B21AEE>" + text + "</color>", false);
}
void HintLine::HideTutorialHint() {
    if (const auto line = Line()) line->HideHint(false);
}
void HintLine::ShowPassingHint(std::string text) {
    if (const auto line = Line()) line->ShowHint(std::move(text), true);
}
void HintLine::HidePassingHint() {
    if (const auto line = Line()) line->HideHint(true);
}

void HintLine::AddNoFreeSpaceError() {
    AddError("message.error.freeSpace");
    AnalyticsService::Current()->SendNoSpace();
}
