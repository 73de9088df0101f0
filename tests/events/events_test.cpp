// Tests the events of the calendar: from their announcement to their end, with their effects on the game. Events must
// survive restarts of the game and wrong dates on the device.
#include <gtest/gtest.h>
#include <ranges>
#include "app/start_graph.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/record.h"
#include "core/sequence.h"
#include "economy/currency_helper.h"
#include "economy/timer_price.h"
#include "engine/base/json.h"
#include "engine/ui/label.h"
#include "events/event_calendar.h"
#include "events/event_manager.h"
#include "events/event_stages.h"
#include "events/event_windows.h"
#include "events/workshop.h"
#include "live/presents.h"
#include "pieces/match_action_builder.h"
#include "profile/base_information.h"
#include "profile/user_purchases.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "quests/quests_data_manager.h"
#include "quests/task_kinds.h"
#include "render/piece_board_element_view.h"
#include "support/events_of.h"
#include "support/opened_game.h"
#include "trade/customer.h"
#include "trade/market.h"
#include "ui/ui_manager.h"
#include "views/board_timer_view.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/life.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/skip_timer.h"
#include "world/sky/air_ships.h"
#include "world/sky/fireflies.h"
#include "world/sky/firefly_view.h"
#include "world/treasures/chest.h"

namespace {
using State = EventGameState;
const DateTime kFirstDay = DateTime::Of(2026, 5, 1, 8);

struct Planned {  // A line of the event calendar.
    EventGameType Type = {};
    int FirstDay = 0, Hour = 0, AgainAfterDays = 0;
    void Describe(Members& m) { m("Type", Type)("FirstDay", FirstDay)("Hour", Hour)("AgainAfterDays", AgainAfterDays); }
};
std::vector<Planned> Calendar() {
    return *ResourceConfigDataMapper("configs/eventsCalendar.data").LoadData<std::vector<Planned>>();
}
std::vector<State> StatesOf(const EventSettings& event) {
    using enum EventGameState;
    switch (event.Group) {
        case EventGroup::Short:
            return {Preview, InProgress};
        case EventGroup::Long:
            return {Preview, InProgress, TargetAccomplished, Complete};
        case EventGroup::Workshop:  // An empty workshop never becomes Complete.
            return {Preview, InProgress};
        default:
            if (event.HasIntro) return {Preview, InProgress, Complete};
            return {InProgress, Complete};
    }
}

class Events : public testing::Test {
protected:
    void SetUp() override {
        DeviceClock::Hold(kFirstDay);
        auto profile = PlayedIsland();
        profile->GetStorageItem(Currency::Level).Amount = 20;
        profile->BaseInformation()->CreationTimestamp = kFirstDay.Unix();
        auto& pieces = *profile->Field()->GetComponent<FieldDefComponent>()->Pieces;
        pieces.push_back({{}, PieceType::NPC_A, {{24, 12, 1}}});  // A customer, who will order a dish.
        OpenGame(profile);
        GameData<CodexDataManager>()->OnPieceBuilded(PieceType::PR_C4);
    }
    void TearDown() override {
        EndGame();
        DeviceClock::Release();
    }

    static EventGamesLogicComponent& All() { return *EventGamesLogicComponent::Current(); }
    static void Pass(double seconds) {
        DeviceClock::Step(TimeSpan::Of(seconds));
        for (int i = 0; i < 5; ++i) Frame::Step(1.0 / 60);
    }
    static void PassUntil(DateTime time) { Pass(std::max((time - DeviceClock::UtcNow()).Seconds(), 0.0) + 1); }
    static DateTime Time(int day, int hour) {
        return ToUtc(ToLocal(kFirstDay).Midnight() + TimeSpan::Of(3600.0 * (24 * day + hour)));
    }
    // Ends all running events, and waits until the next start of `type`.
    static void Wait(EventGameType type) {
        for (const auto& other : All().EventGames()) other->Finish();
        const auto calendar = Calendar();
        const auto& line = *std::ranges::find(calendar, type, &Planned::Type);
        int day = line.FirstDay;
        while (Time(day, line.Hour) < DeviceClock::UtcNow()) day += line.AgainAfterDays;
        PassUntil(Time(day, line.Hour));
        Pass(60);
    }
    // Waits for the next start of this event. Returns the event when it is in progress.
    static Handle<EventGame> Meet(EventGameType type) {
        Wait(type);
        while (All().Active(type)->State() != State::InProgress) All().Active(type)->NextState();
        return All().Active(type);
    }
    static void GoTo(const std::string& field) {
        ReloadScene(field);
        while (IsGameOpen()) Frame::Step(1.0 / 60);
        RunUntilOpen();
    }
    // Opens the game while the device's date is wrong by `days`, and again with the right date. `feathers`: number of
    // feathers, the tokens of a rush, that the player gets while the date is wrong.
    static void OpenWithAWrongDate(double days, int feathers = 0) {
        const auto right = DeviceClock::UtcNow();
        DeviceClock::Hold(right + TimeSpan::Of(86400 * days));
        SaveAndRestart();
        Pass(60);
        CurrencyHelper::Grant({{Currency::Token, feathers}});
        DeviceClock::Hold(right + TimeSpan::Of(60));
        SaveAndRestart();
        Pass(60);
    }
    static std::string Field() { return std::string(ProfileService::Current()->CurrentProfile()->Field()->Name()); }

    static BoardLogicComponent& Logic() { return *BoardService::Current()->FirstBoard()->BoardLogic(); }
    static Cells Put(int type, int count) {
        auto& board = *BoardService::Current()->FirstBoard();
        const auto cells = Logic().EmptyCellsFinder()->FindNear({23, 12, 1}, count);
        for (const auto& cell : cells) Logic().AddPieceToBoard(cell.X, cell.Y, board.CreatePieceFromType(type));
        return cells;
    }
    static void Merge(int type, int count) {
        const auto cells = Put(type, count);
        const auto merges = Logic().GetComponent<MatchActionBuilderComponent>();
        BoardService::Current()->FirstBoard()->ActionExecutor()->PerformAction(
            merges->GetMatchAction(cells, type, cells.back()));
        for (int i = 0; i < 60; ++i) Frame::Step(1.0 / 60);
    }
    static int InShips(int piece) {
        return Logic().GetComponent<AirShipLogicComponent>()->GetPayloadCountInAllAirships(piece);
    }
    static BoardPosition FreeBeside(BoardPosition at) {
        const auto beside = at.Neighbors();
        return *std::ranges::find_if(beside, [](auto cell) { return Logic().IsEmpty(cell); });
    }
    static bool HasStar(BoardPosition at, ViewType kind) {
        const auto star = ViewDefinitionComponent::Of(*Logic().GetPieceAt(at)).GetView<UIBoardView>(kind);
        return star && star->IsShow();
    }
    // Rewards of the fireflies that rest above the board.
    static std::vector<CurrencyPair> Gifts() {
        std::vector<CurrencyPair> gifts;
        for (const auto& firefly : Logic().GetComponent<FireflyLogicComponent>()->Resting())
            gifts.push_back(firefly->Reward);
        return gifts;
    }

    // State, claimed gifts, tokens and times of an event, as text. "none" if the event isn't running.
    static std::string Summary(EventGameType type) {
        const auto event = All().Active(type);
        if (!event) return "none";
        std::string claimed;
        for (const auto& step : event->Steps) claimed += step.IsNormalClaimed ? "x" : "-";
        return event->AnalyticKey() + " " + std::to_string(static_cast<int>(event->State())) + " " + claimed + " " +
               std::to_string(CurrencyHelper::Balance(event->Settings.TokenName)) + " " + event->StartTime.Sortable() +
               " " + event->EndTime.Sortable();
    }
};

TEST_F(Events, PassThroughAllStatesAndSurviveRestarts) {
    for (const auto& [type, first, hour, again] : Calendar()) {
        SCOPED_TRACE(kEnumNames<EventGameType>[static_cast<std::size_t>(type)]);
        Wait(type);
        for (const auto state : StatesOf(EventSettings::Of(type))) {
            const auto event = All().Active(type);
            ASSERT_TRUE(event) << static_cast<int>(state);
            ASSERT_EQ(event->State(), state);
            if (state == State::InProgress && !event->Settings.TokenName.empty()) {
                event->Steps[0].IsNormalClaimed = true;
                CurrencyHelper::Grant({{std::string(event->Settings.TokenName), 7}});
            }
            const auto before = Summary(type);
            SaveAndRestart();
            ASSERT_EQ(Summary(type), before);
            const auto now = All().Active(type);
            const bool agrees = state == State::Preview && now->Settings.Group == EventGroup::Short;
            const bool has_all = state == State::InProgress && now->Settings.IsIsland();
            if (state == State::Complete) now->Finish();
            else if (agrees || has_all) now->NextState();
            else PassUntil(state == State::Preview ? now->IntroTime : now->EndTime);
        }
        Pass(60);
        EXPECT_EQ(Summary(type), "none");
    }
}

TEST_F(Events, AreAnnouncedOncePerRunOfTheGame) {
    const auto is_announced = [] {
        bool announced = false;
        for (int i = 0; i < 300; ++i, Frame::Step(0.1)) {
            const auto ui = UIService::Current();
            announced = announced || ui->IsShown(EventPreview::kWindow);
            if (ui->IsAnyOpen()) ui->GetTopWindow()->CloseNow();
        }
        return announced;
    };
    Wait(EventGameType::GnomeRush);
    EXPECT_TRUE(is_announced());
    GoTo("event2");
    GoTo("main");
    EXPECT_FALSE(is_announced());
    SaveAndRestart();
    EXPECT_TRUE(is_announced());
}

// ---- effects on the game

TEST_F(Events, PayForBuildingsAndMergesAndMarkPiecesThatPay) {
    const auto feathers = [](EventGameType type, const auto& work) {
        const auto before = Gifts();
        work();
        for (int i = 0; i < 60; ++i) Frame::Step(1.0 / 60);
        SCOPED_TRACE(kEnumNames<EventGameType>[static_cast<std::size_t>(type)]);
        EXPECT_EQ(Gifts().size(), before.size() + 1);
        return Gifts().empty() ? CurrencyPair() : Gifts().back();
    };
    const auto build = [] {
        const auto site = Put(PieceType::A5Fake, 1).at(0);
        Logic().GetPieceAt(site)->GetComponent<PieceStateComponent>()->SetState(BuildingState::Complete);
    };
    Meet(EventGameType::GnomeRush);
    const auto sites = Put(PieceType::A8Fake, 3);
    const auto is_marked = [](BoardPosition at) { return HasStar(at, ViewType::WarningEvent); };
    EXPECT_TRUE(is_marked(sites[1]));
    const auto paths = FirstBoard()->PathfindLocker();
    paths->Close({sites[2]});
    FirstBoard()->Events().Raise(RegionsChanged{});
    EXPECT_FALSE(is_marked(sites[2])) << "she can't get there";
    paths->ForceRecalculatePath(*Logic().GetPieceAt(sites[2]));
    EXPECT_TRUE(is_marked(sites[2])) << "now she can";
    const auto site = Logic().GetPieceAt(sites[0])->GetComponent<PieceStateComponent>();
    site->SetState(BuildingState::InProgress);
    site->OfferToSkip();
    const auto skip = UIService::Current()->GetShowed("SkipTimerWindow");
    ASSERT_TRUE(skip);
    EXPECT_NE(skip->Owner()->Find("panel/message")->Get<Label>()->Text().find("icon_Token"), std::string::npos)
        << "what it will bring";
    skip->CloseNow();
    EXPECT_EQ(feathers(EventGameType::GnomeRush, build),
              *GameData<EventGameDataManager>()->RewardOf(EventGameType::GnomeRush, PieceType::A5));
    Meet(EventGameType::ChestRush);
    EXPECT_FALSE(is_marked(sites[1]));
    BoardPart<IslandsForSale>()->SpawnPieces(0);
    for (int i = 0; i < 180; ++i) Frame::Step(1.0 / 60);
    const auto for_sale = Logic().PositionsCache()->GetPiecePositionsByType(PieceType::CH_NPC);
    EXPECT_FALSE(for_sale.empty());
    EXPECT_TRUE(std::ranges::none_of(for_sale, is_marked)) << "nobody can open them yet";
    SaveAndRestart();
    EXPECT_TRUE(std::ranges::none_of(for_sale, is_marked)) << "nor after a start";
    const auto raccoon = Put(PieceType::Enemy1, 1).at(0), kept = FreeBeside(raccoon);
    Logic().AddPieceToBoard(kept.X, kept.Y, FirstBoard()->CreatePieceFromType(PieceType::CH1_TR));
    EXPECT_FALSE(is_marked(kept)) << "he keeps it";
    Logic().RemovePieceAt(raccoon);
    EXPECT_TRUE(is_marked(kept));
    Logic().RemovePieceAt(kept);
    EXPECT_EQ(feathers(EventGameType::ChestRush, [] { Merge(PieceType::CH2_A, 3); }), (CurrencyPair{"Token", 6}))
        << "two for each of the second level";

    Meet(EventGameType::SeasonalSpring);
    const int coins = CurrencyHelper::Balance(Currency::Coins), energy = CurrencyHelper::Balance(Currency::Energy);
    const auto tulips = [] { Merge(PieceType::SN_A1, 5); };
    EXPECT_EQ(feathers(EventGameType::SeasonalSpring, tulips), (CurrencyPair{"MistMana", 2})) << "one for each";
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), coins + 10) << "the first tulip";
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Energy), energy + 10) << "and the second";
    feathers(EventGameType::SeasonalSpring, tulips);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Energy), energy + 10) << "a level pays once";
    Logic().GetComponent<FireflyLogicComponent>()->Resting().back()->OnTap();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), coins + 12) << "no mist is left that would take the light";
}

// Chests bring feathers, the tokens of this event. The player must get them at once: some pieces of the chest may have
// to wait for free cells until the event is over.
TEST_F(Events, GiveTheTokensOfAChestAsSoonAsItIsOpened) {
    Meet(EventGameType::ChestRush);
    const auto at = Put(PieceType::CH1_A, 1).at(0);
    const auto chest = [at] {
        const auto there = Logic().GetPieceAt(at);
        return there ? there->GetComponent<ChestPieceComponent>() : nullptr;
    };
    const auto free = Logic().EmptyCellsFinder()->FindNear(at, 10000);
    for (const auto& cell : free | std::views::drop(2))
        Logic().AddPieceToBoard(cell.X, cell.Y, FirstBoard()->CreatePieceFromType(PieceType::C1));
    const auto watch = [] {
        for (int i = 0; i < 180; ++i) Frame::Step(1.0 / 60);
    };
    const auto window = UIService::Current()->ShowWindow(ChestMessage{chest()});
    window->Owner()->Find("panel/content/#OpenButton")->Get<Button>()->OnClick(0);
    watch();
    ASSERT_TRUE(chest() && chest()->Rewards->IsHighlight());
    EXPECT_EQ(Gifts(), (std::vector{CurrencyPair{"Token", 8}}));
    SaveAndRestart();
    for (const auto& cell : free) Logic().RemovePieceAt(cell);
    chest()->Rewards->GetInBubble();
    watch();
    EXPECT_FALSE(chest());
    EXPECT_EQ(Gifts().size(), 1U) << "once";
}

TEST_F(Events, AnOrderRushBeginsOnlyWhenACustomerWaitsForADish) {
    const auto guest = [] { return CustomerComponent::Of(PieceType::NPC_A)->Order; };
    const auto begun = [] { return static_cast<bool>(All().Active(EventGameType::OrderRush)); };
    Pass(3600);
    ASSERT_TRUE(guest());
    DeviceClock::Hold(Time(12, 9));
    SaveAndRestart();
    EXPECT_TRUE(begun()) << "he was as she came";

    guest()->SetState(OrderState::InProgress);
    Wait(EventGameType::OrderRush);
    EXPECT_FALSE(begun());
    guest()->SetState(OrderState::Waiting);
    EXPECT_TRUE(begun());
}

TEST_F(Events, TheWorkshopMarksThePiecesThatItNeeds) {
    Meet(EventGameType::MagicWorkshop);
    const auto prices = Workshop::Current()->Order()->CreatePrices;
    const auto wanted = std::ranges::find_if(prices, [](auto& price) { return price.Currency != Currency::Mana; });
    const auto at = Put(PieceType::Parse(wanted->Currency), 1).at(0);
    EXPECT_TRUE(HasStar(at, ViewType::WarningWorkshop));
    SaveAndRestart();
    EXPECT_TRUE(HasStar(at, ViewType::WarningWorkshop));
    EXPECT_EQ(Workshop::Current()->Order()->CreatePrices, prices) << "each card where it was";
    Pass(1);
    EXPECT_TRUE(Logic().GetPieceAt(at)->ActorView()->badge) << "the star hangs on the picture, though that came later";
    Workshop::Current()->OnTapPiece(*Logic().GetPieceAt(at));
    EXPECT_TRUE(HasStar(at, ViewType::Bubble)) << "it asks to be put in";
    // The cell is locked, as while the piece flies back from the workshop.
    const auto arrival = New<Object>();
    Logic().LockCell(at, *arrival);
    All().Active(EventGameType::MagicWorkshop)->Finish();
    Logic().UnlockCell(at, *arrival);
    EXPECT_FALSE(HasStar(at, ViewType::WarningWorkshop));
    EXPECT_FALSE(HasStar(at, ViewType::Bubble));
}

TEST_F(Events, ChangeBuildingTimesAndPricesOnlyWhileTheyRun) {
    const auto site = Logic().GetPieceAt(Put(PieceType::A8Fake, 1).at(0))->GetComponent<PieceStateComponent>();
    const int usual = site->Duration();
    const auto good_ladder = Meet(EventGameType::ShortenConstructionTime);
    EXPECT_LT(site->Duration(), usual);
    good_ladder->Finish();
    EXPECT_EQ(site->Duration(), usual);
    const auto coins = Meet(EventGameType::UseSoftInsteadOfHardInTimers);
    CurrencyHelper::Grant({{Currency::Coins, 10000}});
    site->SetState(BuildingState::InProgress);
    EXPECT_EQ(TimerPrice::Get(*site->Timer()).Currency, Currency::Coins);
    Pass(1);
    const int owned = CurrencyHelper::Balance(Currency::Coins);
    ViewDefinitionComponent::Of(*site->GetPiece()).GetView<BoardTimerView>(ViewType::BoardTimer)->OnClickOffer();
    EXPECT_TRUE(UIService::Current()->IsShown(SkipTimerOffer::kWindow)) << "behind the hammer";
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), owned);
    coins->Finish();
    EXPECT_EQ(TimerPrice::Get(*site->Timer()).Currency, Currency::Crystals);
}

// A short event that the player hasn't accepted yet must have no effect.
TEST_F(Events, DontShortenHarvestTimesWhileOnlyAnnounced) {
    Wait(EventGameType::ShortenHarvestTime);
    const auto bed = Logic().PieceAt(Put(PieceType::PR_A4, 1).at(0))->GetComponent<WorkplaceLifeComponent>();
    PassUntil(All().Active(EventGameType::ShortenHarvestTime)->EndTime - TimeSpan::Of(60));
    bed->TimerCooldown->Start();
    const auto end = bed->TimerCooldown->CompleteTime;
    Pass(61);
    EXPECT_EQ(bed->TimerCooldown->CompleteTime, end);
}

TEST_F(Events, ContinueAfterTheDeviceDateWasWrongForAMoment) {
    const auto all = [] {
        std::set<std::string> running;
        for (const auto& event : All().EventGames())
            running.insert(event->AnalyticKey() + " " + event->StartTime.Sortable() + " " + event->EndTime.Sortable());
        return running;
    };
    Meet(EventGameType::SeasonalSpring);
    Pass(7200);
    const auto running = all();
    ASSERT_EQ(running.size(), 4U) << "an island, a rush, a boost and the season";
    const auto gift = All().Active(EventGroup::Middle)->Steps[0].NormalRewards()[0];
    CurrencyHelper::Grant({{Currency::EventToken, 107}});
    const auto island = Summary(EventGameType::UnicornIsland);
    for (const double days : {-3650, -365, -31, 2, 31, 365, 3650}) {
        SCOPED_TRACE(days);
        CurrencyHelper::Grant({{Currency::Token, 27}});
        const auto rush = Summary(EventGameType::ChestRush);
        const int gifts = InShips(PieceType::Parse(gift.Currency));
        const bool is_far = days > 14;
        OpenWithAWrongDate(days, is_far ? 7 : 0);
        EXPECT_EQ(all(), running);
        EXPECT_EQ(Summary(EventGameType::UnicornIsland), island);
        if (!is_far) {
            EXPECT_EQ(Summary(EventGameType::ChestRush), rush);
        } else {
            // With the wrong date, the rush was over, and the player got the earned gift. With the right date, the rush
            // has begun anew.
            EXPECT_EQ(CurrencyHelper::Balance(Currency::Token), 0);
            EXPECT_EQ(InShips(PieceType::Parse(gift.Currency)), gifts + gift.Amount);
        }
    }
}

TEST_F(Events, ContinueAfterTheDeviceDateWasWrongTwice) {
    constexpr auto type = EventGameType::UnicornIsland;
    Meet(type);
    Pass(2 * 86400);
    CurrencyHelper::Grant({{Currency::EventToken, 107}});
    const auto before = Summary(type);
    const auto right = DeviceClock::UtcNow();
    for (const double days : {-3650, -365, 0}) {
        DeviceClock::Hold(right + TimeSpan::Of(86400 * days));
        SaveAndRestart();
        Pass(60);
    }
    EXPECT_EQ(Summary(type), before);
}

TEST_F(Events, KeepPiecesAndTokensAfterTheDeviceDateWasWrong) {
    Meet(EventGameType::MagicWorkshop);
    LetWorkshopMake(PieceType::Soft5, 40);
    Workshop::Current()->PutPieceIn(*Logic().GetPieceAt(Put(PieceType::A2, 1).at(0)));
    Pass(7200);
    OpenWithAWrongDate(-365);
    EXPECT_FALSE(Workshop::Current()->IsEmpty());

    constexpr auto type = EventGameType::UnicornIsland;
    Meet(type);
    GoTo("event1");
    Merge(PieceType::E1_A1, 3);
    Pass(7200);
    const auto before = Summary(type);
    for (const double days : {-31, 31}) {
        OpenWithAWrongDate(days);
        EXPECT_EQ(Field() + " " + Summary(type), "event1 " + before);
    }
    PassUntil(All().Active(type)->EndTime);
    All().Active(type)->Finish();
    OpenWithAWrongDate(-365);
    EXPECT_EQ(Field(), "event1") << "for a last day";
}

TEST_F(Events, AnIslandStartedOnAWrongDateEndsWhenTheNextOneIsDue) {
    constexpr auto type = EventGameType::FluffyIsland;
    DeviceClock::Step(TimeSpan::Of(3650 * 86400.0));
    const auto gift = Meet(type)->Steps[0].NormalRewards()[0];
    GoTo("event2");
    SetBalance(Currency::EventToken, All().Active(type)->Price());
    DeviceClock::Hold(kFirstDay);
    SaveAndRestart();
    GoTo("main");
    EXPECT_TRUE(All().Active(type)) << "it harms nobody yet, and the date may be the wrong one now";
    GoTo("event2");
    PassUntil(Time(6, 10));
    Pass(60);
    EXPECT_TRUE(All().Active(type)) << "she is there";
    GoTo("main");
    for (int visit = 0; visit < 2; ++visit) {
        EXPECT_FALSE(All().Active(type));
        EXPECT_TRUE(All().Active(EventGameType::UnicornIsland));
        if (visit == 0) SaveAndRestart();  // Ends the game before the earned gifts arrive.
        for (int i = 0; i < 600; ++i, Frame::Step(1.0 / 60))
            if (const auto ui = UIService::Current(); ui->IsAnyOpen()) ui->GetTopWindow()->CloseNow();
        EXPECT_EQ(InShips(PieceType::Parse(gift.Currency)), gift.Amount);
        SaveAndRestart();
    }
}

TEST_F(Events, StartEvenIfTheClockWasAheadAtTheFirstStart) {
    DeviceClock::Step(TimeSpan::Of(3650 * 86400.0));
    ComeToDay(0);
    SaveAndRestart();
    PassUntil(DeviceClock::UtcNow() + TimeSpan::Of(9 * 86400.0));
    Pass(60);
    ASSERT_TRUE(All().Active(EventGameType::UnicornIsland) && All().Active(EventGameType::ChestRush));
    Pass(86400);
    CurrencyHelper::Grant({{Currency::EventToken, 7}, {Currency::Token, 7}});
    DeviceClock::Hold(kFirstDay);
    SaveAndRestart();
    std::set<EventGroup> come;
    for (int day = 0; day < 14; ++day) {
        Pass(86400);
        for (const auto& event : All().EventGames())
            if (event->StartTime <= DateTimeExtension::GetCurrentTime()) come.insert(event->Settings.Group);
    }
    EXPECT_TRUE(come.contains(EventGroup::Long) && come.contains(EventGroup::Middle));
}

TEST_F(Events, PayEarnedGiftsEvenIfCancelledByTheServer) {
    const auto rush = Meet(EventGameType::GnomeRush);
    const auto gifts = std::pair(rush->Steps[0].NormalRewards()[0], rush->Steps[1].NormalRewards()[0]);
    const auto in_ships = [](const CurrencyPair& gift) { return InShips(PieceType::Parse(gift.Currency)); };
    Logic().GetComponent<FireflyLogicComponent>()->CreateStatic({3, 3},
                                                                {Currency::Token, rush->Steps[0].Prices[0].Amount});
    GoTo("event2");
    Logic().Remove<EventCalendar>();
    EventScheduleService::Current()->Receive({});  // Cancels the rush while the player is on another island.
    EXPECT_FALSE(All().Active(EventGameType::GnomeRush));
    EXPECT_EQ(in_ships(gifts.first), 0) << "not here";
    for (int visit = 0; visit < 2; ++visit) {
        SaveAndRestart();
        if (visit == 0) GoTo("main");
        for (int i = 0; i < 120; ++i) Frame::Step(1.0 / 60);
        EXPECT_EQ(in_ships(gifts.first), gifts.first.Amount);
        EXPECT_EQ(in_ships(gifts.second), 0);
    }
}

TEST_F(Events, CountTokensThatWereStillFlyingWhenTheGameEnded) {
    const auto rush = Meet(EventGameType::GnomeRush);
    const auto flying = CurrencyHelper::Grant({{Currency::Token, rush->Price()}});
    ASSERT_EQ(rush->Step(), 0);
    SaveAndRestart();
    EXPECT_EQ(All().Active(EventGameType::GnomeRush)->Step(), 1);
}

TEST_F(Events, PayTheEnergyOfFirefliesThatStillFlyWhenTheEventEnds) {
    const auto event = Meet(EventGameType::CatchEnergizedFireflies);
    const auto fireflies = Logic().GetComponent<FireflyLogicComponent>();
    fireflies->SendWave();
    int paid = CurrencyHelper::Balance(Currency::Energy);
    for (const auto& firefly : fireflies->Flying())
        if (firefly->Reward.Currency == Currency::Energy) paid += firefly->Reward.Amount;
    ASSERT_GT(paid, CurrencyHelper::Balance(Currency::Energy));
    event->NextState();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Energy), paid);
    SaveAndRestart();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Energy), paid) << "once";
}

// The rush isn't in the schedule any more, so it ends while the island is loading, before energy has refilled. Its
// feathers buy a stage.
TEST_F(Events, PayTheEnergyOfAStageOnTopOfTheRefillIfThePlayerReturnsWeeksLater) {
    const auto rush = Meet(EventGameType::GnomeRush);
    const auto reward = rush->Steps[0].StepRewards;
    ASSERT_EQ(reward.Currency, Currency::Energy);
    Logic().GetComponent<FireflyLogicComponent>()->CreateStatic({3, 3}, {Currency::Token, rush->Price()});
    CurrencyHelper::Spend({Currency::Energy, CurrencyHelper::Balance(Currency::Energy)});
    DeviceClock::Step(TimeSpan::Of(20 * 86400.0));
    SaveAndRestart();
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Energy),
              CurrencyHelper::Balance(Currency::EnergyLimit) + reward.Amount);
}

TEST_F(Events, PayOnlyForBuildingsFinishedInTimeWhileThePlayerWasAway) {
    enum { kAsleep, kClosed, kElsewhere };
    for (const int game : {kAsleep, kClosed, kElsewhere}) {
        SCOPED_TRACE(game);
        const auto end = Meet(EventGameType::GnomeRush)->EndTime;
        PassUntil(end - TimeSpan::Of(60));
        const int before = CurrencyHelper::Balance(Currency::Token);
        const auto sites = Put(PieceType::A5Fake, 2);
        // When each building is finished, in seconds after the end of the event. Only the first building, with -30,
        // brings feathers.
        for (const double after : {-30, 30}) {
            const auto site = Logic().GetPieceAt(sites[after > 0])->GetComponent<PieceStateComponent>();
            site->SetState(BuildingState::InProgress);
            site->Timer()->Start(end + TimeSpan::Of(after - site->Timer()->Delay));
        }
        if (game == kElsewhere) GoTo("event2");
        DeviceClock::Step(TimeSpan::Of(3600));
        if (game != kAsleep) SaveAndRestart();
        if (game == kElsewhere) GoTo("main");
        for (int i = 0; i < 120; ++i) Frame::Step(1.0 / 60);
        const auto is_done = [](auto at) { return Logic().PieceAt(at)->PieceType() == PieceType::A5; };
        EXPECT_TRUE(std::ranges::all_of(sites, is_done));
        EXPECT_EQ(CurrencyHelper::Balance(Currency::Token) - before,
                  GameData<EventGameDataManager>()->RewardOf(EventGameType::GnomeRush, PieceType::A5)->Amount);
    }
}

// GnomeRush4 begins while the player is away. The player must also get feathers for a building that was finished in
// that time, even before the rush began.
TEST_F(Events, PayForBuildingsFinishedWhileAwayEvenBeforeTheEventBegan) {
    constexpr auto type = EventGameType::GnomeRush4;
    for (const bool closed : {false, true})
        // When the building is finished, in hours after the rush has begun. The player returns after eight hours.
        for (const double done : {-9, 5}) {
            SCOPED_TRACE(testing::PrintToString(closed) + " " + std::to_string(done));
            TearDown();
            SetUp();
            const auto begins = Meet(EventGameType::MagicWorkshop)->EndTime + TimeSpan::Of(26 * 3600.0);
            const auto site = Logic().GetPieceAt(Put(PieceType::A5Fake, 1).at(0))->GetComponent<PieceStateComponent>();
            site->SetState(BuildingState::InProgress);
            site->Timer()->Start(begins + TimeSpan::Of(3600 * done - site->Timer()->Delay));
            DeviceClock::Step(begins + TimeSpan::Of(8 * 3600.0) - DeviceClock::UtcNow());
            if (closed) SaveAndRestart();
            for (int i = 0; i < 120; ++i) Frame::Step(1.0 / 60);
            ASSERT_TRUE(All().Active(type));
            EXPECT_EQ(All().Active(type)->State(), State::InProgress);
            EXPECT_EQ(Gifts().size(), 1U);
        }
}

TEST_F(Events, PayForADishCookedInTimeEvenIfServedAfterTheEnd) {
    constexpr auto type = EventGameType::OrderRush;
    const auto earned = [] {
        const auto event = All().Active(type);
        return event->Step() * event->Steps[0].Prices[0].Amount + CurrencyHelper::Balance(Currency::Token);
    };
    const auto watch = [] {
        for (int i = 0; i < 120; ++i) Frame::Step(1.0 / 60);
    };
    enum { Ready, CookedInTime, CookedLater };
    for (const int dish : {Ready, CookedInTime, CookedLater}) {
        SCOPED_TRACE(dish);
        Pass(4 * 3600);
        const auto end = Meet(type)->EndTime;
        PassUntil(end - TimeSpan::Of(60));
        const auto guest = CustomerComponent::Of(PieceType::NPC_A);
        const int worth = GameData<EventGameDataManager>()->RewardOf(type, guest->Order->Dish())->Amount;
        guest->Timer->Start(end + TimeSpan::Of((dish == CookedLater ? 30 : -30) - guest->Timer->Delay));
        guest->Order->SetState(OrderState::InProgress);
        if (dish == Ready) Pass(40);
        DeviceClock::Step(TimeSpan::Of(3600));
        for (int start = 0; start < 2; ++start) {
            SaveAndRestart();
            watch();
            EXPECT_EQ(earned(), dish == CookedLater ? 0 : worth) << "once";
        }
        CustomerComponent::Of(PieceType::NPC_A)->GetReward();
    }
}

TEST_F(Events, CloseOffersToSkipBuildingTimeWhenTheRushEnds) {
    const auto rush = Meet(EventGameType::GnomeRush);
    PassUntil(rush->EndTime - TimeSpan::Of(60));
    const auto site = Logic().GetPieceAt(Put(PieceType::A8Fake, 1).at(0))->GetComponent<PieceStateComponent>();
    site->SetState(BuildingState::InProgress);
    site->OfferToSkip();
    const auto is_offered = [] { return UIService::Current()->IsShown(SkipTimerOffer::kWindow); };
    EXPECT_TRUE(is_offered());
    PassUntil(rush->EndTime);
    for (int i = 0; i < 60; ++i) Frame::Step(1.0 / 60);
    EXPECT_FALSE(is_offered());
}

TEST_F(Events, SellSurprisesOnlyUntilAllStagesAreReached) {
    Meet(EventGameType::UnicornIsland);
    GoTo("event1");
    const auto are_sold = [] {
        return std::ranges::any_of(GameData<MarketDataManager>()->Items(), [](auto& item) {
            return item->IsHere() && item->Current() && item->Reward().Currency.starts_with("E_SP_");
        });
    };
    EXPECT_TRUE(are_sold());
    All().Active(EventGameType::UnicornIsland)->NextState();  // The player has reached all stages.
    EXPECT_FALSE(are_sold());
}

TEST_F(Events, TheWorkshopReturnsItsPiecesIfItEndedWhileThePlayerWasAway) {
    const auto return_after = [](double seconds) {
        EXPECT_TRUE(ProfileService::Current()->SaveNow());
        EndGame();
        DeviceClock::Step(TimeSpan::Of(seconds));
        ApplicationInitializer::Launch();
        RunUntilOpen();
    };
    Meet(EventGameType::MagicWorkshop);
    const int coffer = PieceType::Soft4, wanted = PieceType::A2;
    LetWorkshopMake(coffer, 40);
    Workshop::Current()->PutPieceIn(*Logic().GetPieceAt(Put(wanted, 1).at(0)));
    Pass(1);
    ASSERT_FALSE(Workshop::Current()->IsMissingPieces());
    return_after(20 * 86400.0);
    ASSERT_FALSE(All().Active(EventGameType::MagicWorkshop));
    EXPECT_EQ(InShips(wanted), 1);

    const auto left = ProfileService::Current()->CurrentProfile()->Add<EventGameWorkshopSaveComponent>();
    left->Def = std::to_string(coffer) + ",0,600,40,";
    left->State = static_cast<int>(Workshop::State::InProgress);
    left->Time = DeviceClock::UtcNow().Unix();
    for (const auto& [seconds, made] : {std::pair{300.0, 0}, {400.0, 1}, {10.0, 1}}) {
        return_after(seconds);
        EXPECT_EQ(InShips(coffer), made);
        EXPECT_EQ(InShips(wanted), 1) << "once";
        EXPECT_EQ(static_cast<bool>(Saved<EventGameWorkshopSaveComponent>()), made == 0);
    }
}

TEST_F(Events, BeginEvenIfThePreviousOneEndedWhileTheGameWasClosed) {
    Meet(EventGameType::MagicWorkshop);
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    EndGame();
    DeviceClock::Step(Time(20, 11) - DeviceClock::UtcNow());
    ApplicationInitializer::Launch();
    RunUntilOpen();
    for (int i = 0; i < 60; ++i) Frame::Step(1.0 / 60);
    const auto next = All().Active(EventGameType::GnomeRush4);
    EXPECT_TRUE(next && next->State() == State::InProgress);
}

TEST_F(Events, GiveOtherChestsInsteadOfPortraitsOnceAllIslandersAreAwake) {
    const auto gift = [] { return EventGameDataManager::ReplaceUid("CH_NPC"); };
    EXPECT_EQ(gift(), "CH_NPC");
    for (const int islander : GameData<CharactersDataManager>()->GetCharactersUnlockChain())
        GameData<CodexDataManager>()->OnPieceBuilded(islander);
    EXPECT_EQ(gift(), "CH2_TR");
    EXPECT_EQ(GameData<ChestsDataManager>()->GetChest(PieceType::CH_NPC)->Uid, "CH2_TR") << "what mines leave, too";
    Meet(EventGameType::SeasonalSpring);
    EXPECT_EQ(gift(), "SN_CH2_A");
}

// The player may collect the gifts of an event's island there when both the event and the season have ended.
TEST_F(Events, GiveNoChestsOfASeasonThatEndedWhileThePlayerWasOnAnotherIsland) {
    Meet(EventGameType::FluffyIsland);
    GoTo("event2");
    const auto island = All().Active(EventGameType::FluffyIsland);
    // The gift of the fourth stage is a keeper's chest.
    EXPECT_EQ(island->Steps[3].NormalRewards()[0].Currency, "SN_CH1_A") << "the season still runs";
    PassUntil(All().Active(EventGroup::Seasonal)->EndTime);
    SetBalance(Currency::EventTokenStep, 4);
    EventStages::TakeGifts(*island);
    const auto waiting = Saved<EventGameSaveComponent>()->EventGameReward;
    ASSERT_TRUE(waiting);
    EXPECT_TRUE(waiting->Payload.contains(PieceType::CH1_TR));
}

TEST_F(Events, TheWorkshopStaysAfterItsEndOnlyIfItHoldsPieces) {
    for (const bool holds : {false, true}) {
        const auto event = Meet(EventGameType::MagicWorkshop);
        LetWorkshopMake(PieceType::Soft5, 40);
        if (holds) Workshop::Current()->PutPieceIn(*Logic().GetPieceAt(Put(PieceType::A2, 1).at(0)));
        PassUntil(event->EndTime);
        // If the workshop holds something, the event stays until the player has closed its window.
        EXPECT_EQ(static_cast<bool>(All().Active(EventGameType::MagicWorkshop)), holds);
    }
}

TEST_F(Events, TheWorkshopSellsMissingPiecesOnlyIfTheResultIsWorthThePrice) {
    Meet(EventGameType::MagicWorkshop);
    CurrencyHelper::Spend({Currency::Mana, CurrencyHelper::Balance(Currency::Mana)});
    for (const auto& [makes, sold] : {std::pair{PieceType::Hard4, true},  // Worth 14 crystals.
                                      {PieceType::Hard3, false},          // Worth 4 crystals.
                                      {PieceType::Soft5, true},           // Worth 500 coins.
                                      {PieceType::Soft4, false},          // Worth 145 coins.
                                      {PieceType::CH2_TR, true},          // Contains six small purses.
                                      {PieceType::Boost_CR, true},        // Costs 25 crystals in the market.
                                      {PieceType::A5, false}})            // Worth 100 coins.
    {
        LetWorkshopMake(makes, 9);
        const auto price = Workshop::Current()->PriceOfMissing();
        EXPECT_EQ(static_cast<bool>(price), sold) << PieceType::Parse(makes);
        // 7 crystals for the lamplight, 5 for the missing piece. The piece is worth only 1, but costs at least as much
        // as another order.
        EXPECT_EQ(price.value_or(CurrencyPair{"Crystals", 12}), (CurrencyPair{"Crystals", 12}));
    }
}

TEST_F(Events, CleanUpTheMainIslandIfTheyEndedWhileThePlayerWasOnAnother) {
    const auto quests = [] {
        int count = 0;
        for (const auto& quest : GameData<QuestsDataManager>()->ActiveQuests())
            count += dynamic_cast<TaskSeasonalPieceEntity*>(quest->FirstTask().Get()) ? 1 : 0;
        return count;
    };
    Meet(EventGameType::SeasonalSpring);
    GameData<QuestsDataManager>()->StartQuests({"S1_SeasonalPiece_SN_A"});
    GoTo("event1");
    Logic().Remove<EventCalendar>();
    EventScheduleService::Current()->Receive({});
    GoTo("main");
    EXPECT_EQ(quests(), 0);

    // An OrderRush ends while the player is on another island. The next OrderRush must choose a customer of its own.
    Pass(3600);
    Wait(EventGameType::OrderRush);
    ASSERT_EQ(OrderRushService::Current()->Customer(), PieceType::NPC_A);
    GoTo("event1");
    PassUntil(All().Active(EventGameType::OrderRush)->EndTime);
    GoTo("main");
    All().Active(EventGameType::OrderRush)->Finish();
    CustomerComponent::Of(PieceType::NPC_A)->Order->SetState(OrderState::InProgress);
    Put(PieceType::NPC_B, 1);
    Pass(4 * 3600);
    Wait(EventGameType::OrderRush);
    EXPECT_EQ(OrderRushService::Current()->Customer(), PieceType::NPC_B);
}

TEST_F(Events, CloseTheirWindowsIfCancelledByTheServer) {
    UIService::Current()->ShowWindow(SeasonPieces{Meet(EventGameType::SeasonalSpring)});
    Pass(1);
    ASSERT_TRUE(UIService::Current()->IsShown(SeasonPieces::kWindow));
    Logic().Remove<EventCalendar>();
    EventScheduleService::Current()->Receive({});
    EXPECT_FALSE(UIService::Current()->IsShown(SeasonPieces::kWindow));
}

TEST_F(Events, PayTheSilverLightOfRestingFirefliesIfCancelledByTheServer) {
    Meet(EventGameType::GnomeRush);
    const int coins = CurrencyHelper::Balance(Currency::Coins);
    Logic().GetComponent<FireflyLogicComponent>()->CreateStatic({3, 3}, {Currency::MistMana, 2900},
                                                                ViewType::FireflySeasonalEvent);
    Logic().Remove<EventCalendar>();
    EventScheduleService::Current()->Receive({});
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), coins + 2900) << "no mist is left";
    EXPECT_TRUE(Gifts().empty());
}

// The next season may begin only half an hour after the player has closed the last one.
TEST_F(Events, ANewSeasonBeginsHalfAnHourAfterTheLastOneWasClosed) {
    Meet(EventGameType::SeasonalSpring);
    PassUntil(All().Active(EventGameType::SeasonalSpring)->EndTime);
    Pass(7200);
    All().Active(EventGameType::SeasonalSpring)->Finish();
    Logic().Remove<EventCalendar>();
    const auto summer_begins = [end = DeviceClock::UtcNow() + TimeSpan::Of(86400)] {
        EventScheduleService::Current()->Receive({{77, 0, "SeasonalSummer", DeviceClock::UtcNow(), end, {}}});
        return static_cast<bool>(All().Active(EventGameType::SeasonalSummer));
    };
    Pass(1700);
    EXPECT_FALSE(summer_begins());
    Pass(150);
    EXPECT_TRUE(summer_begins());
}

TEST_F(Events, AreLoadedEvenIfTheSaveContainsAnUnknownEvent) {
    Meet(EventGameType::GnomeRush)->ForceSetState(State::Start);  // Only old saves have this state.
    Saved<EventGameSaveComponent>()->Collect();
    Json json;
    WriteRecord(*Saved<EventGameSaveComponent>(), json);
    json["EventGames"].push_back("7;99;3;100;400;200;null;null;0;0;0;0");
    json["EndedGames"].push_back("what?");
    const auto read = New<EventGameSaveComponent>();
    ASSERT_TRUE(RemoveUnreadable(json, "EventGameSaveComponent"));
    ASSERT_TRUE(ReadRecord(json, *read));
    EXPECT_EQ(read->EventGames.size(), All().EventGames().size());
    SaveAndRestart();
    EXPECT_EQ(All().Active(EventGameType::GnomeRush)->State(), State::Preview) << "it goes on from there";
}

TEST_F(Events, AnIslandBeginsWithFullEnergyAndKeepsBoughtEnergy) {
    for (const auto& [left, has] : {std::pair{3, 75}, {300, 300}}) {
        SetBalance(Currency::EventEnergy, left);
        Meet(EventGameType::UnicornIsland);
        EXPECT_EQ(CurrencyHelper::Balance(Currency::EventEnergy), has);
    }
}

class EventsElsewhere : public Events, public testing::WithParamInterface<bool> {};
TEST_P(EventsElsewhere, AnIslandKeepsItsStateAndItsGiftsArriveHomeOnce) {
    constexpr auto type = EventGameType::UnicornIsland;
    Meet(type);
    // Returns true if the event's hint is among the windows that open by themselves.
    const auto is_explained = [] {
        const auto ui = UIService::Current();
        bool explained = false;
        for (int frame = 0; frame < 180; ++frame, Frame::Step(1.0 / 60)) {
            explained = explained || ui->IsShown(EventHint::kWindow);
            if (ui->IsAnyOpen()) ui->GetTopWindow()->CloseNow();
        }
        return explained;
    };
    GoTo("event1");
    EXPECT_TRUE(is_explained()) << "she has never been there";
    SaveAndRestart();
    EXPECT_TRUE(is_explained()) << "nor made anything";
    ASSERT_EQ(All().Active(type)->State(), State::InProgress);
    const auto brought = [] { return Logic().GetComponent<FireflyLogicComponent>()->GetPiece(); };
    EXPECT_EQ(brought(), PieceType::E1_A1);
    GameData<CodexDataManager>()->OnPieceBuilded(PieceType::E_SP_B1);
    EXPECT_EQ(brought(), PieceType::E_SP_B1) << "more of what she has found";
    Merge(PieceType::E1_A1, 3);
    const int moons = CurrencyHelper::Balance(Currency::EventToken);
    EXPECT_GT(moons, 0);
    const auto unicorns = Logic().PositionsCache()->GetCountByType(PieceType::E1_A2);
    GoTo("main");
    EXPECT_EQ(All().Active(type)->State(), State::InProgress);
    GoTo("event1");
    EXPECT_FALSE(is_explained());
    EXPECT_EQ(CurrencyHelper::Balance(Currency::EventToken), moons);
    EXPECT_EQ(Logic().PositionsCache()->GetCountByType(PieceType::E1_A2), unicorns);

    Saved<EventGameSaveComponent>()->AddReward({"SK1_PR", 2});
    PassUntil(All().Active(type)->EndTime);  // The player is still on the island.
    ASSERT_EQ(All().Active(type)->State(), State::Complete);
    All().Active(type)->Finish();
    SaveAndRestart();
    ASSERT_EQ(Field(), "event1") << "she may stay for another day";
    ASSERT_EQ(All().Active(type)->State(), State::LastChance);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::EventToken), 0);

    // The island disappears while the game is closed, or just after it has started.
    const bool is_open = GetParam();
    const auto day = TimeSpan::Of(All().Active(type)->LastChance->Delay);
    const auto dishes = [] { return FindSequence("Order")->Save().Serialize(); };
    const auto next = dishes();
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    EndGame();
    if (!is_open) DeviceClock::Step(day);
    ApplicationInitializer::Launch();
    while (!FirstBoard()) Frame::Step(1.0 / 60);
    if (is_open) DeviceClock::Step(day);
    RunUntilOpen();
    EXPECT_EQ(Field(), is_open ? "event1" : "main");
    EXPECT_EQ(dishes(), next) << "nobody deals anew";
    const auto told = [] { return UIService::Current()->GetShowed(EventPreview::kWindow); };
    for (int i = 0; i < 600 && !told(); ++i) Frame::Step(1.0 / 60);
    ASSERT_TRUE(told());
    const auto seeds = [] {
        return Logic().GetComponent<AirShipLogicComponent>()->GetPayloadCountInAllAirships(PieceType::SK1_PR);
    };
    Presents::Give({{"SK1_PR", 3}});  // Given before the player has closed the event's window.
    told()->Close();
    if (is_open) {
        while (IsGameOpen()) Frame::Step(1.0 / 60);
        RunUntilOpen();
    }
    for (int visit = 0; visit < 2; ++visit) {
        EXPECT_EQ(Field(), "main");
        EXPECT_FALSE(All().Active(type));
        for (int i = 0; i < 600; ++i) Frame::Step(1.0 / 60);
        EXPECT_EQ(seeds(), 5);
        EXPECT_FALSE(told());
        SaveAndRestart();
    }
}
INSTANTIATE_TEST_SUITE_P(IslandThatEnds, EventsElsewhere, testing::Bool());
}  // namespace
