// What a dish looks like on its way: a mark where the player can do something, a clock while it cooks.
#pragma once
#include "engine/ui/graphic.h"
#include "trade/orders.h"

struct OrderMark {
    static void Show(OrderState state, Image& mark, SceneObject& clock) {
        const bool done = state == OrderState::Complete;
        mark.Where()->SetActive(done || state == OrderState::Enough);
        mark.SetSprite(done ? "icon_Complete" : "icon_Warning");
        clock.SetActive(state == OrderState::InProgress);
    }
};
