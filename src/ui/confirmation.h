// Asks before anything is paid with crystals. Exactly one of its two calls comes: OnAccept at once, with the button
// from which what was bought may fly; OnCancel after the window has gone.
#pragma once
#include "core/currency_pair.h"
#include "engine/base/later.h"

class SceneObject;

struct Confirmation {
    static constexpr auto kWindow = "ConfirmationWindow";
    static constexpr bool kWaits = true;

    std::string Title = {}, Message = {};
    std::string Icon = {}, ProductName = {}, ProductAmount = {};
    CurrencyPair Price = {};
    Later<Handle<SceneObject>> OnAccept = {};
    Later<> OnCancel = {};
};
