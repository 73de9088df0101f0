// Tests saves with content that this game doesn't know, and tables from a server that are cut, empty or full of strange
// numbers. The game may fail while it uses such tables. But once they are gone, the player must still have all pieces
// and currencies.
//     STRANGE_TABLES=all ./test app 'StrangeTables.*'      tests each table by itself; takes minutes
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>
#include <iostream>
#include "core/currency.h"
#include "core/data_mapper.h"
#include "economy/currency_helper.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/resources.h"
#include "events/event_save.h"
#include "events/event_schedule.h"
#include "profile/profile_slots.h"
#include "profile/user_purchases.h"
#include "quests/packed_id.h"
#include "quests/quest_save.h"
#include "quests/quests_data_manager.h"
#include "support/opened_game.h"
#include "trade/orders_save.h"

namespace {
struct Mistake {
    const char* name;
    std::string (*make)(std::string table);
};
void Estrange(Json& value, Random& random) {
    if (value.is_structured())
        for (auto& inner : value) Estrange(inner, random);
    else if (value.is_number() && random.Below(4) == 0) {
        constexpr int kNumbers[] = {-1, 0, 1, 1000, 2'000'000'000, -2'000'000'000};
        value = random.OneOf(kNumbers);
    }
}
const Mistake kMistakes[] = {
    {"cut", [](std::string table) { return table.substr(0, table.size() / 2); }},
    {"no list", [](std::string) { return std::string("{}"); }},
    {"empty", [](std::string) { return std::string("[]"); }},
    {"strange numbers",
     [](std::string table) {
         Random random(static_cast<int>(table.size()));
         auto json = *JsonText::Parse(table);
         Estrange(json, random);
         return JsonText::Write(json);
     }},
    {"half of it",
     [](std::string table) {
         auto json = *JsonText::Parse(table);
         for (std::size_t i = json.is_array() ? json.size() : 0; i > 1; i -= 2) json.erase(i - 1);
         return JsonText::Write(json);
     }},
};

std::string only;  // The only table that is damaged. Empty: all tables.
const Mistake* mistake = nullptr;

std::unique_ptr<IDataMapper> Sent(const std::string& path) {
    const auto table = ResourceConfigDataMapper(path).GetJsonData();
    if (!mistake || !table || (!only.empty() && path != only)) return nullptr;
    return std::make_unique<JsonStringDataMapper>(mistake->make(*table));
}

// What the player must not lose: balances, and the pieces on the island.
struct Kept {
    std::vector<int> Balances;
    std::vector<std::string> Pieces;
    // Balances may grow: with a damaged table, a task may be done at once and pay its reward.
    bool HasAllOf(const Kept& other) const {
        return Pieces == other.Pieces &&
               std::ranges::equal(Balances, other.Balances, [](int now, int then) { return now >= then; });
    }
};
Kept Stored() {
    const auto loaded = ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID));
    EXPECT_FALSE(loaded.error);
    const auto profile = loaded.manager->CurrentProfile();
    Kept kept;
    for (const auto currency : {Currency::Level, Currency::Coins, Currency::Crystals, Currency::Mana})
        kept.Balances.push_back(profile->GetStorageItem(currency).Amount);
    for (const auto& piece : *profile->Field()->GetComponent<FieldDefComponent>()->Pieces)
        for (const auto& at : piece.Positions)
            kept.Pieces.push_back(std::to_string(piece.Id) + "@" + at.ToSaveString());
    std::ranges::sort(kept.Pieces);
    return kept;
}

// Starts the game, plays for some seconds and quits. Runs in a process of its own, as the game may hang or crash.
// Returns "" on success, else how the process has ended.
std::string Play() {
    const pid_t player = fork();
    if (player == 0) {
        alarm(60);
        try {
            ApplicationInitializer::Launch();
            RunUntilOpen();
            for (int i = 0; i < 100; ++i) {
                DeviceClock::Step(TimeSpan::Of(0.05));
                Frame::Step(0.05);
            }
            Scene::Root().GetBelow<ApplicationInitializer>()->OnApplicationQuit();
        } catch (const std::exception&) { _exit(1); }
        _exit(0);
    }
    int status = 0;
    waitpid(player, &status, 0);
    return WIFSIGNALED(status) ? "signal " + std::to_string(WTERMSIG(status)) : WEXITSTATUS(status) ? "no start" : "";
}
}  // namespace

TEST(StrangeTables, NeverRemovePiecesOrCurrencies) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    const auto slot = ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID);
    const auto profile = PlayedIsland();
    for (const auto currency : {Currency::Coins, Currency::Crystals, Currency::Mana})
        profile->GetStorageItem(currency).Amount = 500;
    EXPECT_TRUE(New<ProfileManager>(slot, profile)->SaveNow());
    ASSERT_EQ(Play(), "");
    const auto before = Stored();
    const auto save = slot->Copies().front().bytes;
    HybridConfigDataMapper::Updated = &Sent;

    std::vector<std::string> tables{""};
    if (std::getenv("STRANGE_TABLES"))
        for (const auto& file : std::filesystem::directory_iterator("build/resources/configs"))
            if (const auto name = file.path().filename().string(); !name.starts_with("localization"))
                tables.push_back("configs/" + name);
    std::ranges::sort(tables);
    for (const auto& table : tables)
        for (const auto& kind : kMistakes) {
            only = table, mistake = &kind;
            ASSERT_TRUE(slot->Save(save));
            const auto with_it = Play();
            mistake = nullptr;
            const auto without = Play();
            const std::string what = (table.empty() ? "all tables" : table) + ", " + kind.name;
            if (!with_it.empty()) std::cout << what << ": " << with_it << std::endl;
            EXPECT_EQ(without, "") << what;
            EXPECT_TRUE(Stored().HasAllOf(before)) << what;
            LogBook::errors = 0;
        }
    HybridConfigDataMapper::Updated = nullptr;
    DeviceClock::Release();
}

// The server sends random schedules of events, with some impossible dates, ids and durations.
TEST(StrangeSchedules, NeverRemovePiecesOrCurrencies) {
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    const auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Level).Amount = 25;
    OpenGame(profile);
    EXPECT_TRUE(ProfileService::Current()->SaveNow());
    const auto before = Stored();
    for (int round = 0; round < 12; ++round) {
        Random random(round);
        const auto date = [&]() -> std::string {
            constexpr const char* kStrange[] = {"0001-01-01T00:00:00Z", "9999-12-31T23:59:59Z", "2126-05-01T00:00:00Z"};
            if (random.Below(4) == 0) return random.OneOf(kStrange);
            return (DeviceClock::UtcNow() + TimeSpan::Of(3600.0 * random.Between(-50, 50))).Iso();
        };
        const auto number = [&](int usual) {
            constexpr int kStrange[] = {-1, INT32_MAX, INT32_MIN};
            return random.Below(4) == 0 ? random.OneOf(kStrange) : random.Below(usual);
        };
        Json list = Json::array();
        for (int i = random.Below(12); i > 0; --i)
            list.push_back({{"id", number(9)},
                            {"type", std::to_string(random.Below(22))},
                            {"start", date()},
                            {"end", date()},
                            {"intro_duration", number(5)}});
        if (auto schedule = ParseEventSchedule(list)) EventScheduleService::Current()->Receive(*std::move(schedule));
        for (int i = 0; i < 40; ++i) Frame::Step(1);
        DeviceClock::Step(TimeSpan::Of(random.Below(200'000)));
        if (round % 4 == 3) SaveAndRestart();
        EXPECT_TRUE(ProfileService::Current()->SaveNow());
        ASSERT_TRUE(Stored().HasAllOf(before)) << "round " << round;
    }
    EndGame();
    DeviceClock::Release();
}

TEST(StrangeSaves, LoseOnlyUnknownContent) {
    const auto quest = [](std::string id) {
        Packed packed;
        int state = 1, order = 0;
        PackId(packed, id);
        packed(state)(order);
        return QuestSaveData{{ToUtf8(packed.Text())}};
    };
    const auto profile = PlayedIsland();
    profile->GetStorageItem(Currency::Coins).Amount = 77;
    EventGameSaveItem event;
    event.Type = static_cast<EventGameType>(99);
    profile->GetComponent<EventGameSaveComponent>()->EventGames = {event};
    const auto island = profile->Field();
    island->GetComponent<QuestSaveComponent>()->ActiveQuests = {quest("99_DanceInTheRain"), quest("3_KillTree")};
    island->GetComponent<OrdersSaveComponent>()->Orders = {{"RC_NONE", PieceType::NPC_B}, {"RC_I", PieceType::NPC_A}};
    OpenGame(profile);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 77);
    EXPECT_TRUE(GameData<QuestsDataManager>()->GetActiveQuestById("3_KillTree"));
    EXPECT_TRUE(GameData<OrdersDataManager>()->OrderOf(PieceType::NPC_A));
    EXPECT_FALSE(GameData<OrdersDataManager>()->OrderOf(PieceType::NPC_B));
}
