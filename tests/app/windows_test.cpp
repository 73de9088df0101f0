// Every window that the game has, opened and closed in all ways, over the board. Who adds one has it tried here.
#include <gtest/gtest.h>
#include "board/piece_ids.h"
#include "core/currency.h"
#include "core/localization.h"
#include "core/queue.h"
#include "economy/exchange.h"
#include "economy/purse.h"
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/system/resources.h"
#include "events/event_windows.h"
#include "profile/profile_service.h"
#include "quests/daily_reward.h"
#include "support/events_of.h"
#include "support/hard_to_read.h"
#include "support/opened_game.h"
#include "support/texts.h"
#include "support/thumb.h"
#include "tutorial/messages.h"
#include "ui/confirmation.h"
#include "ui/message.h"
#include "ui/waiting.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/sky/clone_balloons.h"
#include "world/treasures/chances.h"

namespace {
struct EveryWindow : testing::Test {
    EveryWindow() {
        Drawing::screen = {1920, 1080};
        LoadTexts();
        OpenGame();
        ui = UIService::Current();
        Wait(1);
        BeginEvents();
        ProfileService::Current()->SetReadOnly();  // no file is written in all that time
        for (const auto& file : std::filesystem::directory_iterator(Resources::Folder() / "templates" / "windows"))
            if (const auto name = file.path().stem().string(); ui->Exists(name) && !UIWindowType::IsIgnore(name))
                names.push_back(name);
    }
    ~EveryWindow() override { Touch::CancelAll(); }

    // An island, a season and the workshop. What they tell by themselves is read first.
    void BeginEvents() {
        Own("Level", 18);
        ComeToDay(17);
        for (int quiet = 0; quiet < 3; ++quiet) {
            Wait(2);
            while (ui->IsAnyOpen()) {
                ui->GetTopWindow()->CloseNow();
                quiet = 0;
            }
        }
    }
    static void Wait(double seconds) {
        for (int i = 0; i < std::lround(seconds * 60); ++i) Frame::Step(1 / 60.0);
    }
    static void Tap(const SceneObject& o, Vec2 part = {0.5F, 0.5F}) {
        const auto* eye = Touch::Eye(o);
        if (!eye) return;
        const Vec2 at = eye->ToScreen(o.box->InWorld(part).Flat());
        Thumb::Down(0, at);
        Thumb::Up(0, at);
    }
    Handle<QvUIManager> ui;
    std::vector<std::string> names;
};

TEST_F(EveryWindow, TheBackKeyAsksWhetherToLeaveOnceNoneIsOpen) {
    const auto main_screen = ui->ShowedWindows();
    Application::OnBack();
    Wait(0.6);
    EXPECT_TRUE(ui->IsShown("MessageWindow"));
    Application::OnBack();
    Wait(0.6);
    EXPECT_EQ(ui->ShowedWindows(), main_screen);
}

// Opened by its name alone, a window may have nothing to show.
template <class Model>
std::pair<std::string, std::function<void()>> Full(Model model) {
    return {Model::kWindow, [model] { UIService::Current()->ShowWindow(model); }};
}
void Open(const std::string& name) {
    const auto island = EventOf(EventGroup::Long), season = EventOf(EventGroup::Seasonal);
    const std::pair<std::string, std::function<void()>> all[] = {
        Full(Message{.Content = "C5", .IsShine = true, .OnAccept = Message::Nothing(), .OnCancel = Message::Nothing()}),
        Full(Confirmation{.Icon = "Boost_CR", .Price = {"Crystals", 25}}),
        Full(Waiting{.Timeout = 100, .IsOverOnFocus = true}),
        Full(ChancesOf(PieceType::CH1_B)),
        Full(Exchange{.Products = {{"PR_A5", 3}, {"Coins", 9}}, .Price = CurrencyPair{"Crystals", 4}}),
        Full(Conversion{.Price = {"PR_A5", 3}, .Product = {"Coins", 30}}),
        Full(CloneOffer{.Piece = PieceType::A5}),
        Full(IslandOffer{"An island", "Nobody lives there.", "", {{"A5", 1}}, {PieceType::CH1_B}, {}, {}}),
        Full(DailyRewards{{{"", "Coins", {{"Coins", 50}}}}}),
        Full(CharacterUnlocked{{.Piece = PieceType::NPC_B}}),
        Full(ItemUnlocked{{.Piece = PieceType::A5}}),
        Full(RushStages{island}),
        Full(IslandStages{island}),
        Full(ShortEvent{season}),
        Full(SeasonPieces{season}),
        Full(WorkshopOrders{EventOf(EventGroup::Workshop)}),
        Full(EventPreview{"UnicornIsland"}),
        Full(EventHint{"A rush", "Hurry.", "GnomeRush"}),
        Full(EventAlmost{{"Crystals", 5}, {{"A5", 1}}}),
        Full(InstantReward{"Well done!", "", {"Coins", 5}}),
        Full(AirShipReward{{{"A5"}}}),
        Full(TutorialMessageModel{.Message = "window.quit.message"}),
        Full(TutorialHintModel{.Message = "window.quit.message", .Hint = "TutorialMach5"}),
    };
    const auto full = std::ranges::find(all, name, [](auto& one) { return one.first; });
    if (full != std::end(all)) full->second();
    else UIService::Current()->ShowWindow(name);
}

TEST_F(EveryWindow, CanBeReadOnAPhone) {
    QueueService::Current()->StopAndClear();
    Drawing::screen = {2340, 1080};
    for (const auto& language : LocalizationService::Current()->SupportedLanguages()) {
        LocalizationService::Current()->SwitchLocalization(language);
        Texts().SetLanguage(language);
        for (const auto& name : names) {
            Open(name);
            const auto window = ui->GetShowed(name);
            ASSERT_TRUE(window) << name;
            Wait(1.2);
            for (const auto& text : HardToRead(*window->Where()))
                ADD_FAILURE() << language << ", " << name << ": " << text;
            window->CloseNow();
            ui->ForgetWaiting();
        }
    }
}

// What she pays with coins and crystals. The same goods for as many coins as before count once: those she means.
struct Payments : Object {
    Payments() {
        PurseService::Current()->OnDeal.Connect(this, [this](const Deal& deal) {
            for (const auto& [currency, amount] : deal.Prices)
                if (amount > 0 && (currency == Currency::Coins || currency == Currency::Crystals))
                    all.push_back(
                        fmt::format("{} {}{}", amount, currency, currency == Currency::Coins ? deal.Product : ""));
        });
    }
    std::vector<std::string> all;
};

// Whoever taps again before she can have seen what her tap did pays no more than for that one.
TEST_F(EveryWindow, TakesNoMoreFromAnImpatientThumb) {
    constexpr double kFrame = 0.05;
    const auto pass = [](double seconds) {
        for (int i = 0; i < std::lround(seconds / kFrame); ++i) Frame::Step(kFrame);
    };
    const std::vector<double> kTaps[] = {
        {0.1, 0.1}, {0.3, 0.3}, {0.5, 0.5}, {0.7}, {1}};  // seconds after the one before
    QueueService::Current()->StopAndClear();
    const auto open = [&](const std::string& name) {
        while (ui->IsAnyOpen()) ui->GetTopWindow()->CloseNow();
        ui->ForgetWaiting();
        Own(Currency::Coins, 90000);
        Own(Currency::Crystals, 9000);
        Own(Currency::Mana, 900);
        Open(name);
        pass(2.1);  // nobody has touched anything for a while
        return ui->GetShowed(name);
    };
    const auto pays = [&](const std::string& name, Vec2 at, const std::vector<double>& more) {
        open(name);
        const auto payments = New<Payments>();
        const auto tap = [&] {
            Thumb::Down(0, at);
            Thumb::Up(0, at);
        };
        tap();
        for (const double gap : more) {
            pass(gap);
            tap();
        }
        pass(1.2);
        return payments->all;
    };
    int paid = 0;
    for (const auto& name : names) {
        if (name.find("CheatSheet") != name.npos || name == "ChooseLanguageWindow") continue;  // these load others
        const auto window = open(name);
        if (!window) continue;                // it has nothing to show by now
        std::map<std::string, Vec2> buttons;  // one of each kind
        for (const auto* button : window->Where()->AllBelow<Button>()) {
            const auto& object = *button->Where();
            const auto* eye = Touch::Eye(object);
            if (!object.IsActive() || !eye) continue;
            const Vec2 at = eye->ToScreen(object.box->InWorld({0.5F, 0.5F}).Flat());
            if (const auto* hit = Touch::Hit(at); hit && hit->Where()->GetAbove<Button>() == button)
                buttons.emplace(object.Parent()->name + "/" + object.name, at);
        }
        for (const auto& [button, at] : buttons)
            for (const auto& taps : kTaps) {
                auto all = pays(name, at, taps);
                all.erase(std::unique(all.begin(), all.end()), all.end());
                if (all.empty()) continue;
                ++paid;
                EXPECT_EQ(all.size(), pays(name, at, {}).size())
                    << name << ", " << button << ", again after " << taps.front() << " s: " << all.back();
            }
    }
    EXPECT_GT(paid, 10);
}

TEST_F(EveryWindow, LeavesNothingBehind) {
    ASSERT_GE(names.size(), 30U);
    QueueService::Current()->StopAndClear();  // none comes by itself
    const auto main_screen = ui->ShowedWindows();
    const auto by_hand = [](Window& w) {
        if (w.close) Tap(*w.close->Where());
        if (w.shade) Tap(*w.shade->Where(), {0.02F, 0.5F});
        Application::OnBack();
    };
    const struct {
        const char* name;
        double wait;  // before it
        std::function<void(Window&)> close;
    } kWays[] = {
        {"a tap on its cross", 0.6, [](Window& w) { w.close ? Tap(*w.close->Where()) : w.Close(); }},
        {"a tap beside it", 0.6,
         [](Window& w) {
             w.shade ? Tap(*w.shade->Where(), {0.02F, 0.5F}) : w.Close();
         }},
        {"the back key", 0.6, [](Window&) { Application::OnBack(); }},
        {"its name", 0.6, [](Window& w) { UIService::Current()->CloseWindow(w.Name()); }},
        {"its name, as it comes", 0.2, [](Window& w) { UIService::Current()->CloseWindow(w.Name()); }},
        {"force", 0.6, [](Window& w) { w.CloseNow(); }},
        {"force, at once", 0, [](Window& w) { w.CloseNow(); }},
        {"force, as it comes", 0.2, [](Window& w) { w.CloseNow(); }},
        {"hand, as it comes and again as it goes", 0.2,
         [&](Window& w) {
             const auto state = w.GetState();
             by_hand(w);
             if (w.show_seconds > 0.2F) { EXPECT_EQ(w.GetState(), state) << "not yet"; }
             Wait(w.show_seconds);
             w.Close();
             Wait(0.2);
             by_hand(w);
         }},
        {"force, as it goes", 0.6,
         [](Window& w) {
             w.Close();
             Wait(0.2);
             w.CloseNow();
         }},
    };
    for (const auto& name : names) {
        int objects[2];
        for (int& left : objects) {
            for (const auto& way : kWays) {
                SCOPED_TRACE(name + " closed by " + way.name);
                Open(name);
                const auto window = ui->GetShowed(name);
                ASSERT_TRUE(window);
                Wait(way.wait);
                way.close(*window);
                Wait(1.2);
                // Some have steps of their own, or wait for more than the player's wish.
                for (int i = 0; i < 5 && window->IsOpen(); ++i) {
                    Application::OnBack();
                    Wait(1.2);
                }
                ui->CloseWindow(name);
                Wait(1.2);
                EXPECT_EQ(ui->ShowedWindows(), main_screen);
                EXPECT_FALSE(Touch::Hit({960, 500})) << "something still keeps fingers from the board";
                EXPECT_EQ(window->GetState(), Window::State::Hidden);
                ui->ForgetWaiting();
            }
            Undertaker::EndFrame();
            left = Object::Count();
        }
        EXPECT_LE(objects[1], objects[0] + 4) << name << " leaves more each time";
    }
}
}  // namespace
