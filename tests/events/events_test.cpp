// Every event of the calendar, from its announcement to its end. In each of its states the program ends all of a
// sudden, and finds it as it was.
#include <gtest/gtest.h>
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "events/event_manager.h"
#include "profile/base_information.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "support/opened_game.h"

namespace {
using State = EventGameState;
using Road = std::vector<State>;

const DateTime kFirstDay = DateTime::Of(2026, 5, 1, 8);

class Events : public testing::Test {
protected:
    void SetUp() override {
        DeviceClock::Hold(kFirstDay);
        auto profile = PlayedIsland();
        profile->GetStorageItem(Currency::Level).Amount = 20;
        profile->BaseInformation()->CreationTimestamp = kFirstDay.Unix();
        auto& pieces = *profile->Field()->GetComponent<FieldDefComponent>()->Pieces;
        pieces.push_back({{}, PieceType::NPC_A, {{24, 12, 1}}});  // a guest, who will be hungry
        OpenGame(profile);
        GameData<CodexDataManager>()->OnPieceBuilded(PieceType::PR_C4);
    }
    void TearDown() override {
        Services::RemoveAll();
        Scene::Clear();
        Undertaker::EndFrame();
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
    static void EndSuddenly() {
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
        Services::RemoveAll();
        Scene::Clear();
        Undertaker::EndFrame();
        ApplicationInitializer::Launch();
        RunUntilOpen();
    }
    // All that is known of an event.
    static std::string Picture(EventGameType type) {
        const auto event = All().Active(type);
        if (!event) return "none";
        std::string claimed;
        for (const auto& step : event->Steps) claimed += step.IsNormalClaimed ? "x" : "-";
        return event->AnalyticKey() + " " + std::to_string(static_cast<int>(event->State())) + " " + claimed + " " +
               std::to_string(CurrencyHelper::Balance(event->Settings.TokenName)) + " " + event->StartTime.Sortable() +
               " " + event->EndTime.Sortable();
    }
};

struct Occurrence {
    EventGameType Type;
    int Day, Hour, Again;
    Road States;
};

TEST_F(Events, RunFromTheirAnnouncementToTheirEnd) {
    const Road boost{State::Preview, State::InProgress};
    const Road rush{State::Preview, State::InProgress, State::Complete};
    const Road island{State::Preview, State::InProgress, State::TargetAccomplished, State::Complete};
    const Road season{State::InProgress, State::Complete};
    const std::vector<Occurrence> calendar{{EventGameType::IncreaseRefillRate, 2, 6, 28, boost},
                                           {EventGameType::GnomeRush, 3, 8, 28, rush},
                                           {EventGameType::CatchEnergizedFireflies, 5, 6, 28, boost},
                                           {EventGameType::UnicornIsland, 6, 10, 28, island},
                                           {EventGameType::ChestRush, 8, 8, 28, rush},
                                           {EventGameType::ShortenHarvestTime, 9, 6, 28, boost},
                                           {EventGameType::SeasonalSpring, 10, 6, 56, season},
                                           {EventGameType::OrderRush, 12, 8, 28, {State::InProgress, State::Complete}},
                                           {EventGameType::ShortenConstructionTime, 14, 6, 28, boost},
                                           {EventGameType::FluffyIsland, 15, 10, 28, island},
                                           {EventGameType::MagicWorkshop, 16, 8, 28, rush},
                                           {EventGameType::GnomeRush4, 20, 8, 28, rush},
                                           {EventGameType::UseSoftInsteadOfHardInTimers, 21, 6, 28, boost},
                                           {EventGameType::PhoenixIsland, 24, 10, 28, island},
                                           {EventGameType::ChestRush4, 25, 8, 28, rush},
                                           {EventGameType::SeasonalSummer, 38, 6, 56, season}};
    for (const auto& [type, first, hour, again, states] : calendar) {
        for (const auto& other : All().EventGames()) other->Finish();
        int day = first;
        while (Time(day, hour) < DeviceClock::UtcNow()) day += again;
        PassUntil(Time(day, hour));
        Pass(60);
        SCOPED_TRACE(kEnumNames<EventGameType>[static_cast<std::size_t>(type)]);
        for (const auto state : states) {
            const auto event = All().Active(type);
            ASSERT_TRUE(event) << static_cast<int>(state);
            ASSERT_EQ(event->State(), state);
            if (state == State::InProgress && !event->Settings.TokenName.empty()) {
                event->Steps[0].IsNormalClaimed = true;
                CurrencyHelper::Grant({{std::string(event->Settings.TokenName), 7}});
            }
            const auto before = Picture(type);
            EndSuddenly();
            ASSERT_EQ(Picture(type), before);
            const auto now = All().Active(type);
            const bool agrees = state == State::Preview && now->Settings.Group == EventGroup::Short;
            const bool has_all = state == State::InProgress && now->Settings.IsIsland();
            if (state == State::Complete) now->Finish();
            else if (agrees || has_all) now->NextState();
            else PassUntil(state == State::Preview ? now->IntroTime : now->EndTime);
        }
        Pass(60);
        EXPECT_EQ(Picture(type), "none");
    }
}
}  // namespace
