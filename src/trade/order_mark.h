// Shows the state of an order: a mark if the player can start to cook or take the dish, a clock while the dish cooks.
#pragma once
#include "engine/ui/graphic.h"
#include "trade/orders.h"

struct OrderMark {
    static void Show(OrderState state, Image& mark, SceneObject& clock) {
        const bool done = state == OrderState::Complete;
        mark.Owner()->SetActive(done || state == OrderState::Enough);
        mark.SetSprite(done ? "icon_Complete" : "icon_Warning");
        clock.SetActive(state == OrderState::InProgress);
    }
};
