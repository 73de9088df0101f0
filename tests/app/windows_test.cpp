// Opens and closes every window of the game over the board, in all ways. New windows are tested automatically. If a
// window needs data to show anything, add it to Open().
#include <gtest/gtest.h>
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "board/piece_ids.h"
#include "core/currency.h"
#include "core/localization.h"
#include "core/queue.h"
#include "economy/exchange.h"
#include "economy/purse.h"
#include "economy/workers.h"
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/system/resources.h"
#include "events/event_windows.h"
#include "fields/travel.h"
#include "merge/basic_actions.h"
#include "online/save_choice.h"
#include "profile/profile_service.h"
#include "quests/daily_reward.h"
#include "render/board_renderer.h"
#include "support/events_of.h"
#include "support/hard_to_read.h"
#include "support/opened_game.h"
#include "support/texts.h"
#include "support/thumb.h"
#include "support/watcher.h"
#include "trade/customer.h"
#include "trade/flights.h"
#include "trade/market.h"
#include "trade/orders_save.h"
#include "tutorial/messages.h"
#include "ui/confirmation.h"
#include "ui/message.h"
#include "ui/waiting.h"
#include "windows/events/event_button.h"
#include "world/buildings/building.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/sky/air_ships.h"
#include "world/sky/clone_balloon_view.h"
#include "world/sky/clone_balloons.h"
#include "world/treasures/chances.h"
#include "world/wonders/making_life.h"

namespace {
struct EveryWindow : testing::Test {
    EveryWindow() {
        Drawing::screen = {1920, 1080};
        LoadTexts();
        // Stops the clock: the test may take minutes, in which builders and beds would go on.
        DeviceClock::Hold(kNoon);
        OpenGame(WithOrder());
        ui = UIService::Current();
        Wait(1);
        BeginEvents();
        ProfileService::Current()->SetReadOnly();  // No saves: the test takes long enough without them.
        for (const auto& file : std::filesystem::directory_iterator(Resources::Folder() / "templates" / "windows"))
            if (const auto name = file.path().stem().string(); ui->Exists(name) && !UIWindowType::IsIgnore(name))
                names.push_back(name);
    }
    ~EveryWindow() override {
        Touch::CancelAll();
        DeviceClock::Release();
    }

    // An island that was played for some time, with an open order.
    static std::shared_ptr<UserProfile> WithOrder() {
        const BoardPosition at{22, 11, 1};
        auto profile = PlayedIsland();
        auto& pieces = *profile->Field()->GetComponent<FieldDefComponent>()->Pieces;
        for (auto& kind : pieces) std::erase(kind.Positions, at);
        pieces.push_back({{}, PieceType::NPC_A, {at}});
        profile->Field()->GetComponent<OrdersSaveComponent>()->Orders.emplace().emplace_back().Deserialize(
            "RC_I,3000100,0,0,0,0,0");
        return profile;
    }
    // Starts the island of an event, a season and the workshop, and closes the windows that they open by themselves.
    void BeginEvents() {
        SetBalance("Level", 18);
        ComeToDay(17);
        for (int quiet = 0; quiet < 3; ++quiet) {
            Wait(2);
            while (ui->IsAnyOpen()) {
                ui->GetTopWindow()->CloseNow();
                quiet = 0;
            }
        }
    }
    Handle<QvUIManager> ui;
    std::vector<std::string> names;
};

TEST_F(EveryWindow, TheBackKeyAsksWhetherToQuitIfNoWindowIsOpen) {
    const auto main_screen = ui->ShowedWindows();
    Application::OnBack();
    Wait(0.6);
    EXPECT_TRUE(ui->IsShown("MessageWindow"));
    Application::OnBack();
    Wait(0.6);
    EXPECT_EQ(ui->ShowedWindows(), main_screen);
}

// For windows that are empty without data. Returns the window's name and a function that opens it with `model`.
template <class Model>
std::pair<std::string, std::function<void()>> Full(Model model) {
    return {Model::kWindow, [model] { UIService::Current()->ShowWindow(model); }};
}
void Open(const std::string& name) {
    const auto island = EventOf(EventGroup::Long), season = EventOf(EventGroup::Seasonal);
    const std::pair<std::string, std::function<void()>> all[] = {
        Full(Message{.Content = "C5", .IsShine = true, .OnAccept = Message::Nothing(), .OnCancel = Message::Nothing()}),
        Full(Confirmation{.Icon = "Boost_CR", .Price = {"Crystals", 25}}),
        Full(Waiting{.Timeout = 100, .ClosesOnFocus = true}),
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
        Full(TutorialMessageModel{.Message = "window.quit.message", .IsShowRestore = true}),
        Full(TutorialHintModel{.Message = "window.quit.message", .Hint = "TutorialMach5", .IsShowRestore = true}),
    };
    const auto full = std::ranges::find(all, name, [](auto& one) { return one.first; });
    if (full != std::end(all)) full->second();
    else UIService::Current()->ShowWindow(name);
}

TEST_F(EveryWindow, CanBeReadOnAPhone) {
    QueueService::Current()->StopAndClear();
    Drawing::screen = {2340, 1080};
    auto& main_screen = *ui->GetShowed("MainWindow")->Owner();
    auto* last_chance = main_screen.Find("rightButtonsCanvasGroups/lastChanceCanvasGroup");
    // In the game, this button appears only after the end of an event with an island, while the player may still visit
    // the island.
    last_chance->SetActive(true);
    for (const auto& language : LocalizationService::Current()->SupportedLanguages()) {
        LocalizationService::Current()->SwitchLocalization(language);
        Texts().SetLanguage(language);
        last_chance->Get<EventButton>()->Show(*EventOf(EventGroup::Long));
        for (const auto& text : HardToRead(main_screen)) ADD_FAILURE() << language << ": " << text;
        for (const auto& name : names) {
            Open(name);
            const auto window = ui->GetShowed(name);
            ASSERT_TRUE(window) << name;
            // These buttons are hidden without a store and web pages.
            if (name == "SettingsWindow")
                for (auto* button : window->Owner()->Find("panel/content/more")->AllBelow<Button>())
                    button->Owner()->SetActive(true);
            Wait(1.2);
            for (const auto& text : HardToRead(*window->Owner()))
                ADD_FAILURE() << language << ", " << name << ": " << text;
            window->CloseNow();
            ui->CancelWaiting();
        }
    }
}

// Records what the player pays in coins and crystals. If the player buys the same for coins twice in a row, this counts
// once: they may want two.
struct Payments : Object {
    Payments() {
        PurseService::Current()->OnDeal.Connect(this, [this](const Deal& deal) {
            for (const auto& [currency, amount] : deal.Prices) {
                const bool in_coins = currency == Currency::Coins;
                if (amount <= 0 || !(in_coins || currency == Currency::Crystals)) continue;
                const auto payment = fmt::format("{} {} for {}", amount, currency, deal.Product);
                if (!in_coins || all.empty() || all.back() != payment) all.push_back(payment);
            }
        });
    }
    std::vector<std::string> all;
};

struct StaysHere : ITravel {
    void To(const std::string&) override {}
    void ChangeLanguage() override {}
};

// Players who tap again within a second haven't seen yet what their first tap did. They must pay only once.
TEST_F(EveryWindow, ChargesOnlyOnceForQuickRepeatedTaps) {
    constexpr double kFrame = 0.05;
    const auto pass = [](double seconds) {
        for (int i = 0; i < std::lround(seconds / kFrame); ++i) Frame::Step(kFrame);
    };
    // When the player taps again, in seconds since the tap before.
    const std::vector<double> kTaps[] = {{0.1, 0.1}, {0.3, 0.3}, {0.5, 0.5}, {0.7}, {1}};
    QueueService::Current()->StopAndClear();
    TravelService::SetManager(New<StaysHere>());
    const auto open = [&](const std::string& name) {
        while (ui->IsAnyOpen()) ui->GetTopWindow()->CloseNow();
        ui->CancelWaiting();
        SetBalance(Currency::Coins, 90000);
        SetBalance(Currency::Crystals, 9000);
        SetBalance(Currency::Mana, 900);
        // The test may have bought everything: fills the market again.
        GameData<MarketDataManager>()->UpdateSlots(true);
        if (const auto extra = BoardPart<WorkersComponent>()->Extra; extra->IsStarted) extra->Complete();
        Open(name);
        // Within two seconds after an earlier tap, the game might ignore the next one.
        pass(2.1);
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
        // These may load another island or language.
        if (name.find("CheatSheet") != name.npos || name == "ChooseLanguageWindow") continue;
        const auto window = open(name);
        ASSERT_TRUE(window) << name;
        std::vector<std::pair<std::string, Vec2>> buttons;
        for (const auto* button : window->Owner()->AllBelow<Button>()) {
            const auto& object = *button->Owner();
            const auto* eye = Touch::CameraOf(object);
            if (!object.IsActive() || !eye) continue;
            const Vec2 at = eye->ToScreen(object.box->InWorld({0.5F, 0.5F}).Flat());
            if (const auto* hit = Touch::Hit(at); hit && hit->Owner()->GetAbove<Button>() == button)
                buttons.emplace_back(object.Parent()->name + "/" + object.name, at);
        }
        for (const auto& [button, at] : buttons)
            for (const auto& taps : kTaps) {
                const auto all = pays(name, at, taps);
                if (all.empty()) continue;
                ++paid;
                EXPECT_EQ(all.size(), pays(name, at, {}).size())
                    << name << ", " << button << ", again after " << taps.front() << " s: " << all.back();
            }
    }
    EXPECT_GT(paid, 10);
}

// The first tap brings a new button under the finger. A second tap must not press this button before the player has had
// time to see it.
TEST_F(EveryWindow, IgnoresQuickSecondTapsOnButtonsThatJustAppeared) {
    const auto pass = [](double seconds) {
        for (int i = 0; i < std::lround(seconds / 0.05); ++i) Frame::Step(0.05);
    };
    const auto tap = [](Vec2 at) {
        Thumb::Down(0, at);
        Frame::Step(0.02);
        Thumb::Up(0, at);
        return at;
    };
    const auto part = [&](const char* path) -> SceneObject& {
        if (auto* found = ui->GetTopWindow()->Owner()->Find(path)) return *found;
        throw std::runtime_error(ui->GetTopWindow()->Name() + " came, which has no " + path);
    };
    const auto press = [&](const SceneObject& button, Vec2 where = {0.5F, 0.5F}) {
        // Within two seconds after an earlier tap, the game might ignore the next one.
        pass(2.1);
        return tap(ScreenPoint(*button.box, where));
    };
    const auto close_all = [&] {
        while (ui->IsAnyOpen()) ui->GetTopWindow()->CloseNow();
        ui->CancelWaiting();
    };
    QueueService::Current()->StopAndClear();
    TravelService::SetManager(New<StaysHere>());

    // ---- first taps in windows

    const auto keep_island = [&](std::size_t which) {
        std::vector<SaveSlot> islands;
        for (const auto type : {SaveWindowSlotType::Local, SaveWindowSlotType::Cloud})
            islands.push_back({type, New<ProfileManager>(nullptr, DefaultProfileBuilder::Create())});
        ui->ShowWindow(SaveWindowModel{.Profiles = islands});
        return press(*part("#content").Children().at(which)->Find("#button"));
    };
    const auto buy_for = [&](std::string_view currency) {
        for (const auto* button : ui->GetTopWindow()->Owner()->AllBelow<Button>()) {
            const auto* text = button->Owner()->Find("face/label");
            if (text && text->IsActive() && text->Get<Label>()->Text().find(currency) != std::string::npos)
                return press(*button->Owner());
        }
        throw std::runtime_error("nothing costs " + std::string(currency));
    };
    const auto buy_goods = [&](MarketTabType tab, std::string_view currency) {
        GameData<MarketDataManager>()->UpdateSlots(true);
        ui->ShowWindow(MarketModel{tab});
        return buy_for(currency);
    };
    const auto buy_energy = [&] {
        SetBalance(Currency::EnergyStep, 2);  // Raises the price of the next pack.
        ui->ShowWindow("EnergyShopWindow");
        return buy_for(Currency::Coins);
    };
    const auto cook = [&] {
        const auto host = CustomerComponent::Of(PieceType::NPC_A);
        host->Timer->Stop();
        host->Order->SetState(OrderState::Waiting);
        SetBalance("PR_C5", 3);
        ui->ShowWindow("OrdersWindow");
        return press(part("panel/content/inset/tabOrders/#contentSelect/btnComplete"));
    };
    const auto end_event = [&](const char* button) {
        const auto event = EventOf(EventGroup::Long);
        SetBalance(event->Settings.TokenName, 1);
        event->ForceSetState(EventGameState::Complete);
        ui->ShowWindow(RushStages{event});
        return press(part(button));
    };
    // The player taps something where the offer has its close button. Just then, the offer opens by itself.
    const auto leave_offer = [&] {
        const EventAlmost offer{{"Crystals", 5}, {{"A5", 1}}};
        ui->ShowWindow(offer);
        pass(1);
        const Vec2 at = ScreenPoint(*part("#close").box);
        close_all();
        pass(2.1);
        tap(at);
        ui->ShowWindow(offer);
        return at;
    };
    const auto reject_order = [&] {
        LetWorkshopMake(PieceType::CH3_TR, 40);
        ui->ShowWindow(WorkshopOrders{EventOf(EventGroup::Workshop)});
        return press(part("#btnReset"));
    };
    const auto claim = [&] {
        LetWorkshopMake(PieceType::CH3_TR, 40);
        Workshop::Current()->BrewFor(*Workshop::Current()->PriceOfMissing());
        Workshop::Current()->Timer()->Complete();
        ui->ShowWindow(WorkshopOrders{EventOf(EventGroup::Workshop)});
        return press(part("#btnComplete"), {0.1F, 0.2F});
    };
    const auto change_language = [&] {
        LocalizationService::Current()->SwitchLocalization("en");
        ui->ShowWindow("SettingsWindow");
        return press(part("#btnLanguage"));
    };

    // ---- first taps on the board, which is moved so that the new button appears under the finger

    const auto board = BoardService::Current()->FirstBoard();
    const auto logic = board->BoardLogic();
    const BoardPosition cell{23, 12, 1};
    // Air ships with bought pieces may hang in front of the cell.
    logic->GetComponent<AirShipLogicComponent>()->IgnoresTouches = true;
    const auto put = [&](int type) {
        if (logic->GetElementTypeAt(cell) == type) return logic->GetPieceAt(cell);
        pass(4);  // Until earlier animations at this cell have ended.
        for (const auto& at : BoardPosition::GetRect(cell, 2, 2))
            if (logic->GetPieceAt(at)) {
                logic->RemovePieceAt(at);
                board->GetComponent<BoardRenderer>()->RemoveElementAt(at, true);
            }
        board->ActionExecutor()->AddAction(New<CreatePieceAtAction>(type, cell));
        pass(1);
        return logic->GetPieceAt(cell);
    };
    const auto middle = [&] { return board->BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat(); };
    const auto under = [&](const char* button, const auto& place, const auto& touch) {
        auto& camera = *board->BoardDef()->ViewCamera;
        camera.SetPosition(place());
        pass(2.1);
        touch(camera.ToScreen(place()));
        pass(1);
        const Vec2 there = ScreenPoint(*part(button).box);
        close_all();
        camera.SetPosition(camera.ToWorld(Drawing::screen * 0.5 + camera.ToScreen(place()) - there));
        pass(2.1);
        const Vec2 at = camera.ToScreen(place());
        touch(at);
        return at;
    };
    const auto ask_builder = [&] {
        SetBalance("Worker", 2);
        put(PieceType::A7Fake)->GetComponent<PieceStateComponent>()->Work();
        return under("panel/buttonsPanel/btnBuy", middle, tap);
    };
    const auto ask_wonder = [&] {
        const auto rest = put(PieceType::AM)->GetComponent<MakingLifeComponent>()->TimerCooldown;
        rest->Delay = 7200;
        rest->Start();
        return under("#ButtonBuy", middle, tap);
    };
    const auto ask_balloon = [&] {
        const auto balloons = logic->GetComponent<CloneBalloonsComponent>();
        for (const auto& old : balloons->Balloons()) old->Vanish();
        balloons->Launch(PieceType::A7, false, middle());
        pass(5);
        return under("#ButtonBuy", [balloon = balloons->Balloons().at(0)] { return balloon->At(); }, tap);
    };
    const auto take_back = [&] {
        LetWorkshopMake(PieceType::CH3_TR, 40);
        Workshop::Current()->PutPieceIn(*put(PieceType::A2));
        ui->ShowWindow(WorkshopOrders{EventOf(EventGroup::Workshop)});
        return press(*part("#ingredients").Children().front()->Find("btnYellow"));
    };
    const auto sweep = [&] {
        put(PieceType::A2);
        const auto* broom = ui->GetShowed("MainWindow")->Owner()->Find("bottomButtonsCanvasGroups/removeCanvasGroup");
        const auto pull = [from = ScreenPoint(*broom->box)](Vec2 to) {
            Thumb::Down(0, from);
            for (const double way : {0.3, 0.7, 1.0}) {
                Thumb::Move(0, from + (to - from) * way);
                Frame::Step(0.05);
            }
            Thumb::Up(0, to);
        };
        return under("panel/buttonsPanel/btnAccept", middle, pull);
    };

    const struct {
        const char* first;
        // Does the first tap and returns its place.
        std::function<Vec2()> tap;
        std::string new_button;
        // True if the second tap would buy the same for the same price: the player may want two.
        bool buys_same_again = false;
        // True if the new button is under the finger: a second tap after two seconds presses it.
        bool is_under_finger = true;
    } kFirstTaps[] = {
        // In this message, btnAccept is "Not now".
        {"keep the left island", [&] { return keep_island(0); }, "MessageWindow/btnAccept"},
        {"keep the right island", [&] { return keep_island(1); }, "MessageWindow/btnAccept"},
        {"goods for crystals", [&] { return buy_goods(MarketTabType::Coins, "Crystals"); }, "ConfirmationWindow/#buy"},
        {"goods for coins", [&] { return buy_goods(MarketTabType::Supplies, "Coins"); }, "MarketWindow/btnBuy", true},
        {"energy", buy_energy, "EnergyShopWindow/buy"},
        {"cook", cook, "OrdersWindow/btnBuy"},
        {"where an offer comes", leave_offer, "EventAlmostWindow/#close"},
        {"another order", reject_order, "WorkshopEventWindow/#btnReset"},
        {"claim", claim, "WorkshopEventWindow/#btnReset"},
        {"take back what it holds", take_back, "WorkshopEventWindow/btnGreen"},
        {"the flag", change_language, "ChooseLanguageWindow/ui/language_button"},
        {"a building site", ask_builder, "SkipTimerWindow/btnBuy"},
        {"a resting wonder", ask_wonder, "UpgradeMonumentWindow/#ButtonBuy"},
        {"a balloon", ask_balloon, "CloneWindow/#ButtonBuy"},
        {"a piece under the broom", sweep, "MessageWindow/btnAccept"},
        {"the cross of an ended event", [&] { return end_event("#close"); }, "EventAlmostWindow/shade"},
        {"its button", [&] { return end_event("panel/content/btnShow"); }, "EventAlmostWindow/btnBuy", false, false},
    };
    std::vector<std::string> pressed;
    const auto hears = New<Object>();
    Button::OnAnyClick.Connect(hears.get(), [&](Button& button) {
        const auto* window = Window::Of(*button.Owner());
        pressed.push_back((window ? window->Name() + "/" : "") + button.Owner()->name);
    });
    for (const auto& first_tap : kFirstTaps) {
        // Taps again after each of these times, in seconds. Returns the buttons that were pressed.
        const auto tap_again = [&](const std::vector<double>& gaps) {
            close_all();
            SetBalance(Currency::Coins, 90000);
            SetBalance(Currency::Crystals, 9000);
            SetBalance(Currency::Mana, 900);
            const Vec2 at = first_tap.tap();
            pressed.clear();
            for (const double gap : gaps) {
                pass(gap);
                tap(at);
            }
            return pressed;
        };
        SCOPED_TRACE(first_tap.first);
        for (const std::vector<double>& gaps : {std::vector{0.1, 0.1}, {0.5, 0.5}, {0.7}, {1.0}, {2.1}}) {
            const bool means_it =
                (gaps.front() > 2 && first_tap.is_under_finger) || (first_tap.buys_same_again && gaps.front() >= 0.5);
            const auto pressed_it = std::ranges::count(tap_again(gaps), first_tap.new_button);
            EXPECT_EQ(pressed_it, means_it ? std::ssize(gaps) : 0) << "again after " << gaps.front() << " s";
            if ((pressed_it > 0) != means_it) break;  // The game is in another state now.
        }
    }
}

TEST_F(EveryWindow, LeavesNothingBehindWhenItCloses) {
    ASSERT_GE(names.size(), 30U);
    QueueService::Current()->StopAndClear();  // So that no window opens by itself.
    const auto main_screen = ui->ShowedWindows();
    const auto by_hand = [](Window& w) {
        if (w.close) Tap(*w.close->Owner());
        if (w.shade) Tap(*w.shade->Owner(), {0.02F, 0.5F});
        Application::OnBack();
    };
    const struct {
        const char* name;
        double wait;  // Seconds before the window is closed.
        std::function<void(Window&)> close;
    } kWays[] = {
        {"a tap on its cross", 0.6, [](Window& w) { w.close ? Tap(*w.close->Owner()) : w.Close(); }},
        {"a tap beside it", 0.6, [](Window& w) { w.shade ? Tap(*w.shade->Owner(), {0.02F, 0.5F}) : w.Close(); }},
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
                // Some windows close in several steps, and some don't close when the player wants.
                for (int i = 0; i < 5 && window->IsOpen(); ++i) {
                    Application::OnBack();
                    Wait(1.2);
                }
                ui->CloseWindow(name);
                Wait(1.2);
                EXPECT_EQ(ui->ShowedWindows(), main_screen);
                EXPECT_FALSE(Touch::Hit({960, 500})) << "something still keeps fingers from the board";
                EXPECT_EQ(window->GetState(), Window::State::Hidden);
                ui->CancelWaiting();
            }
            ObjectDeleter::EndFrame();
            left = Object::Count();
        }
        EXPECT_LE(objects[1], objects[0] + 4) << name << " leaves more each time";
    }
}
}  // namespace
