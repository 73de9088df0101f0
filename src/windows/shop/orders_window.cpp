// Window with three tabs: the open orders, all recipes, and the player's ingredients. Also the orders button on the
// main screen.
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/exchange.h"
#include "engine/scene/moves.h"
#include "progress/levels.h"
#include "quests/retired_crops.h"
#include "trade/flights.h"
#include "trade/order_mark.h"
#include "ui/hint_arrows.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"
#include "ui/warning_mark.h"
#include "windows/shop/order_sheet.h"

namespace {
std::string OrdersText(const char* key) { return LocalizationService::Get(std::string("window.orders.") + key); }

// Base class of list items with a picture. The selected item lights up and grows.
template <class T>
class Choice : public ListItem<T> {
protected:
    explicit Choice(float scale) : scale_(scale) {}
    template <class Self>
    static void Parts(Fields<Self>& f) {
        f.Bind("button", &Choice::button_).Bind("button/checkmark", &Choice::light_);
        f.Bind("button/back", &Choice::back_).Bind("button/anchor/icon", &Choice::icon_);
        f.Bind("button/label", &Choice::label_);
    }
    void OnCreated() override {
        button_->OnClick.Connect(this, [this] { this->Select(); });
    }
    void OnSelect(bool on) override {
        light_->SetActive(on);
        Tween::Kill(button_->Owner());
        Tween(this).Tagged(button_->Owner()).Append(ScaleTo(button_->Owner(), on ? scale_ : 1, 0.1));
    }
    void Rest() {
        Tween::Kill(button_->Owner());
        button_->Owner()->SetScale({1, 1, 1});
        light_->SetActive(false);
    }
    const float scale_;
    Handle<Button> button_;
    Handle<SceneObject> light_;
    Handle<Image> back_, icon_;
    Handle<Label> label_;
};

class OrderSlip : public Choice<Handle<Order>> {
public:
    OrderSlip() : Choice(1.2F) {}
    static void Describe(Fields<OrderSlip>& f) {
        Parts(f);
        f.Bind("button/mark", &OrderSlip::mark_).Bind("button/clock", &OrderSlip::clock_);
    }
    void OnFill() override {
        Rest();
        const auto order = Item();
        icon_->SetSprite(order->Def.Uid);
        label_->SetText(CurrencyText::Icons(order->Def.Rewards, " "));
        changes_ = order->OnChanged.Connect(this, &OrderSlip::Refresh);
        Refresh();
    }
    void OnReturned() override { changes_.Stop(); }

private:
    void Refresh() {
        if (!Item()) return;
        back_->SetSprite(OrderRushService::IsChosenCustomer(Item()->Customer) ? "sheetOrdersEvent" : "sheetOrders");
        OrderMark::Show(Item()->State(), *mark_, *clock_);
    }
    Handle<Image> mark_;
    Handle<SceneObject> clock_;
    Connection changes_;
};
const InTemplates<OrderSlip, AnyListItem> slip("OrderSlip");

class RecipeItem : public Choice<const OrderDef*> {
public:
    RecipeItem() : Choice(1.1F) {}
    static void Describe(Fields<RecipeItem>& f) { Parts(f); }
    void OnFill() override {
        Rest();
        back_->Owner()->SetActive(true);
        const auto& recipe = *Item();
        const auto levels = GameData<LevelsDataManager>();
        const bool locked = levels && levels->Level() < recipe.Level;
        icon_->SetSprite(recipe.Uid);
        for (const auto& image : {icon_, back_}) image->SetMaterial(locked ? Material::Named("UiSepia") : nullptr);
        auto& place = *icon_->Owner()->Parent()->box;
        place.SetSize(locked ? Vec2{104, 96} : Vec2{124, 116});
        place.SetAt({0, locked ? 22.F : 14.F});
        label_->Owner()->SetActive(locked);
        label_->SetText(Format(LocalizationService::Get("common.message.level"), recipe.Level));
        button_->Owner()->box->interactive = !locked;
    }
    void OnSelect(bool on) override {
        Choice::OnSelect(on);
        back_->Owner()->SetActive(!on);
    }
};
const InTemplates<RecipeItem, AnyListItem> recipe_item("RecipeItem");

class FruitPicture : public ListItem<CurrencyPair> {
public:
    static void Describe(Fields<FruitPicture>& f) { f.Bind("icon", &FruitPicture::icon_); }
    void OnFill() override { icon_->SetSprite(Item().Currency); }

private:
    Handle<Image> icon_;
};
const InTemplates<FruitPicture, AnyListItem> fruit("FruitPicture");

// A bubble with the ingredients of the selected recipe. It follows the recipe while the player scrolls, until the
// recipe is out of sight.
class RecipeNeeds : public Behaviour {
public:
    static void Describe(Fields<RecipeNeeds>& f) {
        f.Bind("requiredLabel", &RecipeNeeds::title_)
            .Bind("container", &RecipeNeeds::fruit_)
            .Bind("tail", &RecipeNeeds::tail_);
    }
    void Show(Handle<RecipeItem> recipe) {
        recipe_ = recipe;
        Tween::Kill(this);
        Owner()->SetActive(bool(recipe));
        if (!recipe) return;
        title_->SetText(OrdersText("required"));
        fruit_->Fill<FruitPicture>(recipe->Item()->Prices);
        Owner()->box->SetAlpha(0);
        Tween(this).Append(FadeTo(Owner()->box, 1, 0.07));
        LateUpdate();
    }
    void LateUpdate() override {
        if (!recipe_) return;
        const auto& item = *recipe_->Owner()->box;
        const auto& page = *Owner()->box->Parent();
        const float low = page.InWorld({0, 0}).y, high = page.InWorld({0, 1}).y;
        const float height = Owner()->box->InWorld({0, 1}).y - Owner()->box->InWorld({0, 0}).y;
        const bool below = item.InWorld({0, 0.26F}).y - height > low;
        const Vec3 at = item.InWorld({0.5F, below ? 0.26F : 0.95F});
        Owner()->SetWorldPosition({at.x, at.y + (below ? -height / 2 : height / 2), at.z});
        tail_->SetAnchors({0.5F, below ? 1.F : 0.F}, {0.5F, below ? 1.F : 0.F});
        tail_->SetAt({0, below ? 8.F : -8.F});
        tail_->Owner()->SetTurn({0, 0, below ? 180.F : 0.F});
        const float middle = item.InWorld({0.5F, 0.5F}).y;
        if (middle < low || middle > high) Show(nullptr);
    }

private:
    Handle<RecipeItem> recipe_;
    Handle<Label> title_;
    Handle<List> fruit_;
    Handle<Box> tail_;
};
const InTemplates<RecipeNeeds> needs("RecipeNeeds");

// An ingredient of the player, and its number. Fruit of retired crops is shown in sepia and can be sold.
class IngredientCard : public ListItem<CurrencyPair> {
public:
    static void Describe(Fields<IngredientCard>& f) {
        f.Bind("anchor/icon", &IngredientCard::icon_).Bind("label", &IngredientCard::label_);
        f.Bind("btnExchange", &IngredientCard::sell_);
    }
    void OnCreated() override { sell_->OnClick.Connect(this, &IngredientCard::Sell); }
    void OnFill() override {
        const bool retired = IsCropRetired(PieceType::Parse(Item().Currency));
        icon_->SetSprite(Item().Currency);
        icon_->SetMaterial(retired ? Material::Named("UiSepia") : nullptr);
        label_->SetText(std::to_string(Item().Amount));
        sell_->Owner()->SetActive(retired && UIService::Current()->Exists(Conversion::kWindow));
    }

private:
    void Sell();
    Handle<Image> icon_;
    Handle<Label> label_;
    Handle<Button> sell_;
};
const InTemplates<IngredientCard, AnyListItem> ingredient_card("IngredientCard");

class OrdersWindow : public Showing<OrdersModel, Popup> {
public:
    static void Describe(Fields<OrdersWindow>& f) {
        f.Bind("panel/content/tabs", &OrdersWindow::tabs_);
        f.Bind("#contentOrders", &OrdersWindow::orders_).Bind("#contentSelect", &OrdersWindow::sheet_);
        f.Bind("#messageOrders", &OrdersWindow::no_orders_).Bind("#messageIngredients", &OrdersWindow::no_ingredients_);
        f.Bind("#rod", &OrdersWindow::rod_);
        f.Bind("panel/content/inset/tabRecipes/list/content", &OrdersWindow::recipes_);
        f.Bind("panel/content/inset/tabRecipes/prices", &OrdersWindow::needs_);
        f.Bind("panel/content/inset/tabIngredients/list/content", &OrdersWindow::ingredients_);
    }
    void OnCreated() override {
        tabs_->OnOpen.Connect(this, &OrdersWindow::Fill);
        orders_->OnSelect.Connect(this, [this](int index) { sheet_->Show(orders_->At<OrderSlip>(index)->Item()); });
        recipes_->OnSelect.Connect(this, [this](int index) { needs_->Show(recipes_->At<RecipeItem>(index)); });
    }
    void OnShow() override {
        SetTitle(OrdersText("title"));
        constexpr const char* kTabs[]{"toggle.orders", "toggle.recipes", "toggle.ingredients"};
        for (int i = 0; i < std::ssize(kTabs); ++i)
            tabs_->At(i)->Owner()->Find("label")->Get<Label>()->SetText(OrdersText(kTabs[i]));
        tabs_->Open(0);
        Choose(std::exchange(Model().Select, nullptr));
    }
    void OnOpened() override {
        sheet_->PointAtButton();
        if (const auto orders = GameData<OrdersDataManager>())
            changes_ = orders->OnOrdersChanged.Connect(this, &OrdersWindow::ShowNewOrders);
    }
    void OnClose() override { changes_.Stop(); }
    void OnClosed() override { sheet_->HandOut(); }
    void Fill(int tab);

private:
    void ShowNewOrders();
    void Choose(Handle<Order> order);  // Selects the order. No effect if it isn't in the list.
    void FillOrders();
    void FillRecipes();
    void FillIngredients();

    Handle<Tabs> tabs_;
    Handle<List> orders_, recipes_, ingredients_;
    Handle<OrderSheet> sheet_;
    Handle<RecipeNeeds> needs_;
    Handle<Label> no_orders_, no_ingredients_;
    Handle<SceneObject> rod_;
    Connection changes_;
};
const InTemplates<OrdersWindow, Popup> registered("OrdersWindow");

void OrdersWindow::Fill(int tab) {
    sheet_->StopFlying();
    needs_->Show(nullptr);
    Hints().ClearArrows();
    if (tab == 0) FillOrders();
    else if (tab == 1) FillRecipes();
    else FillIngredients();
}

void OrdersWindow::FillOrders() {
    std::vector<Handle<Order>> all;
    if (const auto orders = GameData<OrdersDataManager>())
        for (const auto& order : orders->Orders())
            if (CustomerComponent::Of(order->Customer)) all.emplace_back(order);
    std::ranges::stable_partition(all, [](auto& order) { return OrderRushService::IsChosenCustomer(order->Customer); });
    no_orders_->Owner()->SetActive(all.empty());
    no_orders_->SetText(OrdersText("message.orders.empty"));
    rod_->SetActive(!all.empty());
    orders_->Fill<OrderSlip>(all);
    if (all.empty()) sheet_->Show(nullptr);
    else orders_->Select(0);
}
void OrdersWindow::Choose(Handle<Order> order) {
    for (int i = 0; order && i < orders_->Size(); ++i)
        if (orders_->At<OrderSlip>(i)->Item() == order) return orders_->Select(i);
}
// Shows orders that have come while the window is open. The selected order stays selected.
void OrdersWindow::ShowNewOrders() {
    const int all = static_cast<int>(GameData<OrdersDataManager>()->Orders().size());
    if (tabs_->Opened() != 0 || all <= orders_->Size()) return;
    const auto chosen = orders_->At<OrderSlip>(orders_->Selected());
    const auto order = chosen ? chosen->Item() : nullptr;
    FillOrders();
    Choose(order);
}
void OrdersWindow::FillRecipes() {
    std::vector<const OrderDef*> all;
    if (const auto orders = GameData<OrdersDataManager>())
        for (const auto& recipe : orders->Recipes())
            if (recipe.Level > 0) all.push_back(&recipe);
    recipes_->Fill<RecipeItem>(all);
    recipes_->Scroll()->SetPosition({0, 1});
}
void OrdersWindow::FillIngredients() {
    std::vector<CurrencyPair> larder;
    for (const int fruit : PieceType::GetIdsByFilter(PieceTypeFilter::Ingredient))
        if (const auto& name = PieceType::Parse(fruit); const int have = CurrencyHelper::Balance(name))
            larder.push_back({name, have});
    no_ingredients_->Owner()->SetActive(larder.empty());
    no_ingredients_->SetText(OrdersText("message.ingredients.empty"));
    ingredients_->Fill<IngredientCard>(larder);
    ingredients_->Scroll()->SetPosition({0, 1});
}

void IngredientCard::Sell() {
    constexpr int kCoins = 2, kIngredients = 2;
    const auto [name, amount] = Item();
    UIService::Current()->ShowWindow(Conversion{
        .Price = {name, amount},
        .Product = {Currency::Coins, kCoins * amount},
        .From = ScreenPoint(*sell_->Owner()->box),
        .OnConverted = {this, [window = Handle(Owner()->GetAbove<OrdersWindow>())] { window->Fill(kIngredients); }}});
}

// The orders button on the main screen. Its marks: a tick if a dish is ready, "!" if the player has the ingredients for
// a dish, a clock if dishes are only cooking. Orders after the first ready one aren't checked, so "!" may be missing
// beside the tick.
class OrdersButton : public Behaviour {
public:
    static void Describe(Fields<OrdersButton>& f) {
        f.Bind("face/label", &OrdersButton::label_).Bind("face/marks/markComplete", &OrdersButton::complete_);
        f.Bind("face/marks/exclamationMark", &OrdersButton::enough_).Bind("face/marks/clock", &OrdersButton::clock_);
    }
    void OnEnabled() override {
        label_->SetText(LocalizationService::Get("window.main.orders"));
        if (const auto orders = GameData<OrdersDataManager>())
            changes_ = orders->OnOrdersChanged.Connect(this, &OrdersButton::Refresh);
        Refresh();
    }
    void OnDisabled() override { changes_.Stop(); }

private:
    void Refresh() {
        bool complete = false, enough = false, cooks = false;
        if (const auto orders = GameData<OrdersDataManager>())
            for (const auto& order : orders->Orders()) {
                complete |= order->State() == OrderState::Complete;
                if (complete) break;
                enough |= order->State() == OrderState::Enough;
                cooks |= order->State() == OrderState::InProgress;
            }
        complete_->SetActive(complete);
        enough_->Show(enough);
        clock_->SetActive(cooks && !complete && !enough);
    }
    Handle<Label> label_;
    Handle<SceneObject> complete_, clock_;
    Handle<WarningMark> enough_;
    Connection changes_;
};
const InTemplates<OrdersButton> orders_button("OrdersButton");
}  // namespace
