// Windows for economy/exchange.h. ExchangeWindow sells the missing ingredients of an order. If they can't be bought,
// and during the lesson of the first order, it shows where to find them instead. ConvertWindow sells fruit of retired
// crops.
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/exchange.h"
#include "tutorial/hints/task_hints.h"
#include "ui/button_look.h"
#include "ui/hint_arrows.h"
#include "ui/list.h"
#include "ui/ui_manager.h"

namespace {
class GoodsCard : public ListItem<CurrencyPair> {
public:
    static void Describe(Fields<GoodsCard>& f) { f.Bind("icon", &GoodsCard::icon_).Bind("label", &GoodsCard::label_); }
    void OnFill() override { Show(Item()); }
    void Show(const CurrencyPair& goods) {
        icon_->SetSprite(CurrencyText::Icon(goods.Currency));
        label_->SetText(std::to_string(goods.Amount));
    }

private:
    Handle<Image> icon_;
    Handle<Label> label_;
};
const InTemplates<GoodsCard, AnyListItem> goods("GoodsCard");

class ExchangeWindow : public Showing<Exchange, Popup> {
public:
    static void Describe(Fields<ExchangeWindow>& f) {
        f.Bind("#message", &ExchangeWindow::message_);
        f.Bind("panel/content/inset/missing", &ExchangeWindow::missing_);
        f.Bind("#buy", &ExchangeWindow::buy_).Bind("#find", &ExchangeWindow::find_);
        f.Handler("OnClickBuy", &ExchangeWindow::OnClickBuy).Handler("OnClickFind", &ExchangeWindow::OnClickFind);
    }
    void OnShow() override {
        bought_ = found_ = false;
        const bool lesson = IsLesson();
        const auto& price = Model().Price;
        SetTitle(LocalizationService::Get("window.exchange.ingredients.title"));
        message_->SetText(LocalizationService::Get(lesson             ? "window.exchange.ingredients.tutor"
                                                   : !price           ? "window.exchange.ingredients.soldOut"
                                                   : AreSomeOnBoard() ? "window.exchange.ingredients.lieAbout"
                                                                      : "window.exchange.ingredients.message"));
        missing_->Fill<GoodsCard>(Model().Products);
        buy_->Owner()->SetActive(!lesson && price);
        find_->Owner()->SetActive(lesson || !price);
        if (price)
            SetText(*buy_, Format(LocalizationService::Get("common.button.buyAll", "{0}"), CurrencyText::Of(*price)));
        SetText(*find_, LocalizationService::Get("common.button.find"));
    }
    void OnOpened() override {
        if (IsLesson()) Hints().ShowArrow(*find_->Owner(), 5, {0, 60});
    }
    void OnClickBuy() {
        if (bought_ || !Model().Price || !CurrencyHelper::IsCanPurchase(*Model().Price, true)) return;
        bought_ = true;
        Close();
    }
    void OnClickFind() {
        if (Model().OnFind) {
            found_ = true;
            return Close();
        }
        if (std::ranges::none_of(Model().Products, [](const CurrencyPair& missing) {
                return TaskHints::ShowIngredient(PieceType::Parse(missing.Currency));
            }))
            return;
        UIService::Current()->CloseWindow("OrdersWindow");
        Close();
    }
    void OnClosed() override {
        const auto was = std::exchange(Model(), {});
        if (std::exchange(bought_, false)) was.OnBuy();
        if (std::exchange(found_, false)) was.OnFind();
    }

private:
    static bool IsLesson() { return !TutorialProgressService::IsCompeted(Lesson::FirstOrder); }
    // True if some of the missing ingredients lie on the board. The window then asks the player to collect them.
    bool AreSomeOnBoard() {
        const auto board = FirstBoard();
        return board && std::ranges::any_of(Model().Products, [&](const CurrencyPair& missing) {
                   const int type = PieceType::Parse(missing.Currency);
                   return !board->BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(type).empty();
               });
    }
    Handle<Label> message_;
    Handle<List> missing_;
    Handle<Button> buy_, find_;
    bool bought_ = false, found_ = false;
};
const InTemplates<ExchangeWindow, Popup> exchange("ExchangeWindow");

class ConvertWindow : public Showing<Conversion, Popup> {
public:
    static void Describe(Fields<ConvertWindow>& f) {
        f.Bind("#message", &ConvertWindow::message_).Bind("#convert", &ConvertWindow::convert_);
        f.Bind("#price", &ConvertWindow::price_).Bind("#product", &ConvertWindow::product_);
        f.Handler("OnClickConvert", &ConvertWindow::OnClickConvert);
    }
    void OnShow() override {
        converted_ = nullptr;
        clicked_ = false;
        SetTitle(LocalizationService::Get("window.convert.ingredients.title"));
        message_->SetText(LocalizationService::Get("window.convert.ingredients.message"));
        SetText(*convert_, LocalizationService::Get("window.orders.button.convert"));
        price_->Show(Model().Price);
        product_->Show(Model().Product);
    }
    void OnClickConvert() {
        if (std::exchange(clicked_, true)) return;
        converted_ = CurrencyHelper::Buy({Model().Product}, Model().Price);
        Close();
    }
    void OnClosed() override {
        const auto was = std::exchange(Model(), {});
        if (!std::exchange(clicked_, false)) return was.OnCancel();
        if (const auto converted = std::exchange(converted_, nullptr)) converted->Fly(was.From);
        was.OnConverted();
    }

private:
    Handle<Label> message_;
    Handle<Button> convert_;
    Handle<GoodsCard> price_, product_;
    std::shared_ptr<EarnedRewards> converted_;
    bool clicked_ = false;
};
const InTemplates<ConvertWindow, Popup> convert("ConvertWindow");
}  // namespace
