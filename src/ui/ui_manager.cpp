#include "ui/ui_manager.h"
#include <algorithm>
#include "engine/scene/tween.h"

void QvUIManager::Init(std::vector<std::string>) {
    Tween(this).Call([this] {
        complete_ = true;
        OnUIInited();
    });
}
bool QvUIManager::IsShown(std::string_view name) const { return std::ranges::find(shown_, name) != shown_.end(); }
void QvUIManager::ShowWindow(std::string_view name) {
    if (IsShown(name)) return;
    shown_.emplace_back(name);
    OnShowWindowEvent(std::string(name));
}
void QvUIManager::CloseWindow(std::string_view name, Later<> on_closed) {
    if (std::erase(shown_, name) > 0) OnCloseWindowEvent(std::string(name));
    on_closed();
}
