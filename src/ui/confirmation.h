// A window that asks the player before they pay with crystals. Only one of its two callbacks is called: OnAccept at the
// click, or OnCancel after the window has closed. OnAccept gets the clicked button, from which the bought things fly.
#pragma once
#include "core/currency_pair.h"
#include "engine/base/later.h"

class SceneObject;

struct Confirmation {
    static constexpr auto kWindow = "ConfirmationWindow";
    static constexpr bool kQueued = true;

    std::string Title = {}, Message = {};
    std::string Icon = {}, ProductName = {}, ProductAmount = {};
    CurrencyPair Price = {};
    Later<Handle<SceneObject>> OnAccept = {};
    Later<> OnCancel = {};
};
