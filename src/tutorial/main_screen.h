// The main screen as lessons need it: what the player hasn't learned yet isn't there.
#pragma once
#include <string>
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
    Options,
    Inbox,
    EventBack,
    Mana,
};

struct MainScreen {
    using Item = UiLockTutorialItem;
    static void Reset();  // nothing is locked
    // A locked item is hidden, whatever its window thinks of it.
    static void SetLocked(Item item, bool locked, bool animate = true);
    static void SetLocked(const std::vector<Item>& items, bool locked, bool animate = true);
    // Of the purse: the way to its shop. A tap on one that is off says why.
    static void EnableButton(std::string_view currency, bool enabled, std::string why = {});
    static void Fade(float alpha);  // all of it, with the purse

    // For arrows; none while it can't be seen.
    static Handle<SceneObject> Find(Item item);
    static Handle<SceneObject> FindPanel(std::string_view currency);
};
