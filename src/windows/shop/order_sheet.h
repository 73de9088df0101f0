// The order that the player looks at: what it takes, what it gives, and the one button that it needs now.
#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "trade/customer.h"
#include "ui/list.h"

struct IngredientNeed {
    std::string Ingredient, Text;
    float Alpha = 1;
};

class OrderSheet : public Behaviour {
public:
    static void Describe(Fields<OrderSheet>& f);
    void OnCreated() override;

    void Show(Handle<Order> order);  // none: nothing is seen
    void StopFlying();               // ingredients on their way to the dish
    void HandOut();                  // what was claimed; once the window has gone
    void PointAtButton();            // in the lesson of the first order

private:
    void OnButton();
    void OnSkip();
    void OnState(OrderState from, OrderState to);
    void Refresh();
    void ShowTime();
    void ShowIngredients();
    void JumpIngredients();

    Handle<SceneObject> shine_, rush_, ready_, timer_, tutor_;
    Handle<Image> result_, hero_;
    Handle<List> ingredients_;
    Handle<Label> title_, rewards_, time_;
    Handle<Button> cook_, skip_;
    Handle<Order> order_;
    Handle<CustomerComponent> customer_;
    Connection states_, ticks_;
    std::vector<Handle<SceneObject>> flying_;
    bool claimed_ = false;
};
