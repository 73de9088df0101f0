#include "windows/shop/shops.h"
#include <cmath>
#include "board/board_events.h"
#include "board/first_board.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "economy/store.h"
#include "trade/flights.h"
#include "trade/market.h"
#include "ui/confirmation.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "windows/shop/crystal_shop.h"

namespace {
// Sells the missing coins for crystals. Afterwards `on_bought` continues the purchase for which the coins were missing.
void OfferCoins(int missing, Later<> on_bought) {
    constexpr int kMinCoins = 5;
    constexpr double kCrystalsPerCoin = 0.23;
    const CurrencyPair coins{Currency::Coins, std::max(missing, kMinCoins)};
    const CurrencyPair price{Currency::Crystals, static_cast<int>(std::nearbyint(coins.Amount * kCrystalsPerCoin))};
    const auto text = [](const char* key) {
        return LocalizationService::Get(std::string("window.market.instant.") + key);
    };
    const auto buy = [coins, price, on_bought](Handle<SceneObject> button) {
        const auto bought = CurrencyHelper::Buy({coins}, price);
        if (!bought) return;
        bought->Fly(ScreenPoint(*button->box));
        AnalyticsService::Current()->SendPurchase("screen_instant_coins", "item1", {price}, {coins});
        on_bought();
    };
    UIService::Current()->ShowWindow(Confirmation{.Title = text("title"),
                                                  .Message = text("description"),
                                                  .Icon = "CoinsInstantIcon",
                                                  .ProductName = text("name"),
                                                  .ProductAmount = CurrencyText::Of(coins),
                                                  .Price = price,
                                                  .OnAccept = Always{buy}});
}

bool OpenMarket() {
    if (!TutorialProgressService::IsCompeted(Lesson::Market)) {
        Message{.Title = LocalizationService::Get("common.title.forbidden"),
                .Text = LocalizationService::Get("common.message.forbidden.market"),
                .OnAccept = Message::Nothing()}
            .Show();
        return true;
    }
    return bool(UIService::Current()->ShowWindow(MarketModel{MarketTabType::Coins}));
}
}  // namespace

bool Shops::Offer(const CurrencyPair& missing, Later<> on_bought) {
    const auto ui = UIService::Current();
    if (!ui) return false;
    if (const auto board = FirstBoard()) board->Events().Raise(ClosePieceUI{});
    const auto& [currency, amount] = missing;
    if (currency == Currency::Energy || currency == Currency::EventEnergy)
        return (amount == 0 || currency == Currency::EventEnergy ||
                TutorialProgressService::IsCompeted(Lesson::Energy)) &&
               ui->ShowWindow("EnergyShopWindow");
    if (currency == Currency::Crystals && !StoreService::Current()) {
        Message{.Title = LocalizationService::Get("window.shop.crystals.title"),
                .Text = LocalizationService::Get("window.shop.crystals.closed"),
                .OnAccept = Message::Nothing()}
            .Show();
        return true;
    }
    if (currency == Currency::Crystals) return bool(ui->ShowWindow(CrystalShop{.IsSingle = amount > 0}));
    if (currency != Currency::Coins) return false;
    if (!on_bought || !TutorialProgressService::IsCompeted(Lesson::Market)) return OpenMarket();
    OfferCoins(amount, std::move(on_bought));
    return true;
}
