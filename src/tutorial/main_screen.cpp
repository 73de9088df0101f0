#include "tutorial/main_screen.h"
#include <algorithm>
#include "engine/scene/moves.h"
#include "engine/ui/box.h"
#include "ui/lockable_button.h"
#include "ui/ui_manager.h"

namespace {
constexpr const char *kMain = "MainWindow", *kPurse = "ResourcePanelWindow";
constexpr struct {
    UiLockTutorialItem item;
    const char *window, *path;
} kPaths[] = {
    {UiLockTutorialItem::Worker, kPurse, "#ResourcePanelContainerDownWorker"},
    {UiLockTutorialItem::Energy, kPurse, "#ResourcePanelContainerDownEnergy"},
    {UiLockTutorialItem::EventEnergy, kPurse, "#ResourcePanelContainerDownEventEnergy"},
    {UiLockTutorialItem::Mana, kPurse, "#ResourcePanelContainerDownMana"},
    {UiLockTutorialItem::EventBack, kPurse, "#ResourcePanelContainerDownBack"},
    {UiLockTutorialItem::Codex, kMain, "rightButtonsCanvasGroups/codexBaseButton"},
    {UiLockTutorialItem::Daily, kMain, "rightButtonsCanvasGroups/dailyObjectiveBaseButton"},
    {UiLockTutorialItem::LastChance, kMain, "rightButtonsCanvasGroups/lastChanceCanvasGroup"},
    {UiLockTutorialItem::Offer, kMain, "rightButtonsCanvasGroups/offerSlots"},
    {UiLockTutorialItem::Shop, kMain, "bottomButtonsCanvasGroups/shopBaseButton"},
    {UiLockTutorialItem::Orders, kMain, "bottomButtonsCanvasGroups/orderBaseButton"},
    {UiLockTutorialItem::Remove, kMain, "bottomButtonsCanvasGroups/removeCanvasGroup"},
    {UiLockTutorialItem::Level, kMain, "levelCanvasGroup"},
    {UiLockTutorialItem::Options, kMain, "leftButtonsCanvasGroups/optionsBaseButton"},
    {UiLockTutorialItem::Inbox, kMain, "inboxGroup"},
};

Handle<Window> Shown(std::string_view window) {
    const auto ui = UIService::Current();
    return ui ? ui->GetShowed(window) : nullptr;
}
SceneObject* Part(std::string_view window, std::string_view path) {
    const auto shown = Shown(window);
    return shown ? shown->Owner()->Find(path) : nullptr;
}
SceneObject* PartOf(UiLockTutorialItem item) {
    const auto* path = std::ranges::find(kPaths, item, [](auto& p) { return p.item; });
    return path == std::end(kPaths) ? nullptr : Part(path->window, path->path);
}
SceneObject* PanelOf(std::string_view currency) {
    return Part(kPurse, "#ResourcePanelContainerDown" + std::string(currency));
}

// Component of a window. Keeps the locked parts of the window hidden until they are unlocked or the window closes. If
// other code shows a locked part, the part appears when it is unlocked.
class LessonLocks : public Behaviour {
public:
    void OnAttached() override { Window::Of(*Owner())->OnAfterClosed.Connect(this, &LessonLocks::Clear); }
    void Lock(SceneObject& part) {
        if (Find(part) == parts_.end()) parts_.push_back({&part, part.IsOn()});
        part.SetActive(false);
    }
    bool Unlock(SceneObject& part) {  // True if the part is visible now.
        const auto locked = Find(part);
        if (locked == parts_.end()) return false;
        const bool wanted = locked->wanted;
        parts_.erase(locked);
        part.SetActive(wanted);
        return wanted;
    }
    void Clear() {
        for (const auto& locked : std::exchange(parts_, {}))
            if (locked.part) locked.part->SetActive(locked.wanted);
    }
    void LateUpdate() override {
        for (auto& locked : parts_)
            if (locked.part && locked.part->IsOn()) {
                locked.wanted = true;
                locked.part->SetActive(false);
            }
    }

private:
    struct Locked {
        Handle<SceneObject> part;
        bool wanted;
    };
    std::vector<Locked>::iterator Find(const SceneObject& part) {
        return std::ranges::find_if(parts_, [&](auto& locked) { return locked.part.Get() == &part; });
    }
    std::vector<Locked> parts_;
};
}  // namespace

void MainScreen::Reset() {
    for (const char* name : {kMain, kPurse})
        if (const auto window = Shown(name)) {
            window->Owner()->GetOrAdd<LessonLocks>()->Clear();
            Tween::Kill(window->Owner()->box);
            window->Owner()->box->SetAlpha(1);
            window->Owner()->box->interactive = true;
        }
    for (const char* currency : {"Crystals", "Energy", "Coins", "Worker"}) EnableButton(currency, true);
}

void MainScreen::SetLocked(Item item, bool locked, bool animate) {
    auto* part = PartOf(item);
    auto* window = part ? Window::Of(*part) : nullptr;
    if (!window) return;
    auto& locks = *window->Owner()->GetOrAdd<LessonLocks>();
    if (locked) return locks.Lock(*part);
    if (!locks.Unlock(*part) || !animate) return;
    Tween::Kill(part);
    part->SetScale({0, 0, 1});
    Tween(part).Append(ScaleTo(part, 1, 0.4).Ease(Ease::OutBack)).OnEnd([part = Handle(part)] {
        if (part) part->SetScale({1, 1, 1});
    });
}
void MainScreen::SetLocked(const std::vector<Item>& items, bool locked, bool animate) {
    for (const auto item : items) SetLocked(item, locked, animate);
}
void MainScreen::EnableButton(std::string_view currency, bool enabled, std::string why) {
    const auto* panel = PanelOf(currency);
    if (auto* button = panel ? panel->GetBelow<LockableButton>(true) : nullptr)
        button->SetLocked(!enabled, std::move(why));
}
void MainScreen::Fade(float alpha) {
    for (const char* name : {kMain, kPurse})
        if (const auto window = Shown(name)) {
            auto* all = window->Owner()->box;
            all->interactive = alpha > 0.01F;
            Tween::Kill(all);
            Tween(all).Append(FadeTo(all, alpha, 0.5));
        }
}

Handle<SceneObject> MainScreen::Find(Item item) {
    auto* part = PartOf(item);
    return part && part->IsActive() ? part : nullptr;
}
Handle<SceneObject> MainScreen::FindPanel(std::string_view currency) {
    auto* panel = PanelOf(currency);
    return panel && panel->IsActive() ? panel : nullptr;
}
