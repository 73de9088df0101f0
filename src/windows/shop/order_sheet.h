// Details of the selected order: its ingredients, its rewards, and a button for the next step, which is to cook, to
// skip the cooking time, or to take the dish.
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

    void Show(Handle<Order> order);  // Null: hides the sheet.
    void StopFlying();               // Removes ingredients that still fly to the dish.
    void HandOut();                  // Call when the window has closed: hands out the claimed dish.
    void PointAtButton();            // Shows an arrow during the lesson of the first order.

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
