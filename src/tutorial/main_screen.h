// The main screen as lessons need it: what she hasn't learned yet isn't there.
#pragma once
#include <string_view>
#include <vector>
#include "engine/scene/scene.h"

enum class UiLockTutorialItem {
    Worker,
    Energy,
    EventEnergy,
    Codex,
    Shop,
    Orders,
    Remove,
    Daily,
    Offer,
    Level,
    LastChance,
    ShortEvent,
    Options,
    Inbox,
    EventBack,
    Mana,
    WorkshopEvent,
};

struct MainScreen {
    using Item = UiLockTutorialItem;
    // A locked item is hidden, whatever its window thinks of it.
    static void SetLocked(Item item, bool locked, bool animate = true);
    static void SetLocked(const std::vector<Item>& items, bool locked, bool animate = true);
    static void EnableButton(std::string_view currency, bool enabled);  // of the purse
    static void LockAll();  // what lessons explain: eleven items, and the buttons of the purse
    static void UnlockAll();
    static void Fade(float alpha);  // all of it, with the purse

    static Handle<SceneObject> Find(Item item);  // for arrows; none while it can't be seen
    static Handle<SceneObject> FindPanel(std::string_view currency);
};

// What the windows of the main screen do for it. Each answers for the parts that it has.
class IMainScreenPart {
public:
    virtual ~IMainScreenPart() = default;
    virtual SceneObject* PartOf(UiLockTutorialItem item) = 0;  // none: not here
    virtual SceneObject* PanelOf(std::string_view currency) = 0;
    virtual void SetLocked(SceneObject& part, bool locked, bool animate) = 0;
    virtual void SetEnabled(SceneObject& panel, bool enabled) = 0;
    virtual void Fade(float alpha) = 0;
};
