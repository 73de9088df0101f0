// Lets tutorial steps hide or disable parts of the main screen that the player hasn't learned about yet. Also finds
// these parts, so that arrows can point at them.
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
    static void Reset();  // Unlocks and enables all parts of the main screen.
    // `locked`: hides the item until it is unlocked, even if its window tries to show it.
    static void SetLocked(Item item, bool locked, bool animate = true);
    static void SetLocked(const std::vector<Item>& items, bool locked, bool animate = true);
    // Enables or disables the button in a currency's panel that opens the shop. `why`: the message when the player taps
    // the disabled button.
    static void EnableButton(std::string_view currency, bool enabled, std::string why = {});
    static void Fade(float alpha);  // Fades the whole main screen, with the currency panels.

    // These two return a part of the main screen, so that an arrow can point at it. Null if the part isn't visible.
    static Handle<SceneObject> Find(Item item);
    static Handle<SceneObject> FindPanel(std::string_view currency);
};
