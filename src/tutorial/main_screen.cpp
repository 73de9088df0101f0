#include "tutorial/main_screen.h"
#include "core/currency.h"
#include "ui/ui_manager.h"

namespace {
using enum UiLockTutorialItem;
const std::vector<UiLockTutorialItem> kTaught{Worker, Energy, EventEnergy, Codex, Shop, Orders,
                                              Remove, Daily,  EventBack,   Level, Mana};
const std::vector<std::string_view> kButtons{Currency::Crystals, Currency::Energy, Currency::Coins, Currency::Worker};

std::vector<Handle<IMainScreenPart>> Parts() {
    std::vector<Handle<IMainScreenPart>> parts;
    const auto ui = UIService::Current();
    for (const char* window : {"MainWindow", "ResourcePanelWindow"})
        if (const auto shown = ui ? ui->GetShowed(window) : nullptr)
            if (auto* part = dynamic_cast<IMainScreenPart*>(shown.Get())) parts.push_back(part);
    return parts;
}
}  // namespace

void MainScreen::SetLocked(Item item, bool locked, bool animate) {
    for (const auto& window : Parts())
        if (auto* part = window->PartOf(item)) window->SetLocked(*part, locked, animate);
}
void MainScreen::SetLocked(const std::vector<Item>& items, bool locked, bool animate) {
    for (const auto item : items) SetLocked(item, locked, animate);
}
void MainScreen::EnableButton(std::string_view currency, bool enabled) {
    for (const auto& window : Parts())
        if (auto* panel = window->PanelOf(currency)) window->SetEnabled(*panel, enabled);
}
void MainScreen::LockAll() {
    for (const auto currency : kButtons) EnableButton(currency, false);
    SetLocked(kTaught, true, false);
}
void MainScreen::UnlockAll() {
    for (const auto currency : kButtons) EnableButton(currency, true);
    SetLocked(kTaught, false, false);
}
void MainScreen::Fade(float alpha) {
    for (const auto& window : Parts()) window->Fade(alpha);
}
Handle<SceneObject> MainScreen::Find(Item item) {
    for (const auto& window : Parts())
        if (auto* part = window->PartOf(item); part && part->IsActive()) return part;
    return nullptr;
}
Handle<SceneObject> MainScreen::FindPanel(std::string_view currency) {
    for (const auto& window : Parts())
        if (auto* panel = window->PanelOf(currency); panel && panel->IsActive()) return panel;
    return nullptr;
}
