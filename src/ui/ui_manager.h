// The windows as the rest of the game sees them: which are shown, and how to open and close one by its name.
// For now a window is no more than its name: opening and closing are noted, and nothing is drawn.
#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "core/service.h"
#include "engine/base/signal.h"

class QvUIManager : public Object {
public:
    Signal<> OnUIInited;                                        // the windows of the start are made
    Signal<std::string> OnShowWindowEvent, OnCloseWindowEvent;  // by name

    void Init(std::vector<std::string> windows);  // makes them ahead; is complete on a later frame
    bool IsComplete() const { return complete_; }

    void ShowWindow(std::string_view name);
    void CloseWindow(std::string_view name, Later<> on_closed = {});
    const std::vector<std::string>& ShowedWindows() const { return shown_; }
    bool IsShown(std::string_view name) const;

private:
    std::vector<std::string> shown_;
    bool complete_ = false;
};

class UIService : public QvService<QvUIManager> {};

namespace UIWindowType {
// Parts of the main screen rather than windows over it.
inline const std::vector<std::string> IgnoredWindows{"MainWindow", "ResourcePanelWindow", "MessageSetWindow",
                                                     "TutorialMessageWindow"};
}  // namespace UIWindowType
