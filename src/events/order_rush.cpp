// Rule of the event OrderRush, "The Long Table" for players. One customer has a glowing plate. Serving this customer
// brings feathers, the tokens of the event. Then another customer's plate glows.
#include "board/board_events.h"
#include "engine/system/random.h"
#include "events/event_rule.h"
#include "profile/saved_part.h"
#include "trade/customer.h"

namespace {
// The customer with the glowing plate; -1 if none. In the save only while the event runs.
struct EventGameOrderRushSaveComponent : SavedPart<EventGameOrderRushSaveComponent> {
    int Customer = -1;
    void Describe(Members& m) override { m("Customer", Customer); }
};
const InRecords<EventGameOrderRushSaveComponent> registered("EventGameOrderRushSaveComponent");

Handle<UserProfile> Profile() { return ProfileService::Current()->CurrentProfile(); }

void RefreshPlates() {
    for (const auto& customer : CustomerComponent::All())
        if (const auto order = customer->Order) order->OnChanged(order->State(), order->State());
}

class OrderRush : public IOrderRush {
public:
    explicit OrderRush(EventRule& event) : event_(&event) {}
    int Customer() const override {
        const auto save = Saved<EventGameOrderRushSaveComponent>();
        return save ? save->Customer : -1;
    }
    void SelectCustomer() override {
        if (Customer() == -1) SelectNext();
    }
    void OnDishGiven(int dish, int customer, const std::vector<BoardPosition>& where) override {
        if (customer != Customer()) return;
        constexpr double kDishLands = 0.5;
        if (const auto* reward = event_->RewardOf(dish)) {
            const auto guest = CustomerComponent::Of(customer)->ContextPiece()->CachedPosition();
            event_->LeaveFirefly(*reward, where.empty() ? guest : where.front(), ViewType::FireflyEvent, kDishLands);
        }
        SelectNext();
    }

private:
    void SelectNext() {
        std::vector<int> hungry;
        for (const auto& customer : CustomerComponent::All())
            if (const auto order = customer->Order;
                order && (order->State() == OrderState::Waiting || order->State() == OrderState::Enough))
                hungry.push_back(order->Customer);
        Saved<EventGameOrderRushSaveComponent>()->Customer = hungry.empty() ? -1 : Random::Shared().OneOf(hungry);
        MarkUnsaved();
        RefreshPlates();
    }
    Handle<EventRule> event_;
};

class OrderRushRule : public EventRule {
    void Begin() override {
        if (!Saved<EventGameOrderRushSaveComponent>()) Profile()->Add<EventGameOrderRushSaveComponent>();
        OrderRushService::SetManager(New<OrderRush>(*this));
        OrderRushService::Current()->SelectCustomer();
    }
    void End() override {
        const auto rush = OrderRushService::Current();
        const auto guest = CustomerComponent::Of(rush->Customer());
        const auto order = guest ? guest->Order : nullptr;
        // If the chosen customer's dish was ready in time, it counts, though the player hands it out later.
        if (order && order->State() == OrderState::Complete && Game().State() == EventGameState::Complete)
            rush->OnDishGiven(order->Dish(), order->Customer, {});
        OrderRushService::SetManager(nullptr);
        ClearSave(Game().EventType);
        RefreshPlates();
    }
    void ClearSave(EventGameType) override { Profile()->Remove<EventGameOrderRushSaveComponent>(); }
};
const InEvents<OrderRushRule> orders{EventGameType::OrderRush};
}  // namespace
