// Tests what the support team can do for a player, over a real connection. A patch (online/client_support.h) must be
// applied exactly once, and completely or not at all. The server also keeps copies of saves.
#include <gtest/gtest.h>
#include "board/piece_type.h"
#include "core/addresses.h"
#include "core/currency.h"
#include "core/game_data.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/json_text.h"
#include "engine/system/native_stand_in.h"
#include "monetization/pending_iaps.h"
#include "online/client_support.h"
#include "online/guest_account.h"
#include "online/start_steps.h"
#include "profile/air_ships.h"
#include "profile/profile_slots.h"
#include "profile/start_steps.h"
#include "profile/user_purchases.h"
#include "progress/levels.h"
#include "server/server.h"
#include "support/signed_in.h"
#include "support/temp_folder.h"
#include "support/wire.h"

namespace {
struct Support : testing::Test {
    Support() {
        Addresses::UseServer(server.Address());
        PieceType::Init();
        Start();
        GameDataService::SetManager(New<GameDataManager>());
        GameDataService::Current()->Add<LevelsDataManager>();
        for (const auto& [currency, amount] : {std::pair(Currency::Coins, 7), {Currency::Level, 5}})
            Set(currency, amount);
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    }
    ~Support() override { Addresses::UseServer(""); }
    static void Start() { New<ProfileInitComponent>()->Execute(); }
    static void Set(std::string_view currency, int amount) {
        ProfileService::Current()->CurrentProfile()->GetStorageItem(currency).Amount = amount;
    }
    static std::shared_ptr<ProfileManager> Saved() {
        return ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId())).manager;
    }
    static int Balance(std::string_view currency) { return Saved()->CurrentProfile()->GetStorageItem(currency).Amount; }
    static std::optional<ClientSupportDef> Ask() {
        std::optional<std::optional<ClientSupportDef>> found;
        ClientSupport::Get("mila", Always{[&](const auto& patch) { found = patch; }});
        WaitFor([&] { return found.has_value(); });
        return found.value_or(std::nullopt);
    }
    // Applies the patch. Returns an error message, or "" on success.
    static std::string Open(const ClientSupportDef& patch) {
        std::optional<std::optional<ProfileError>> wrong;
        ClientSupport::ConsumeAndApplyDef(patch, Always{[&](const auto& error) { wrong = error; }});
        WaitFor([&] { return wrong.has_value(); });
        return wrong && *wrong ? (*wrong)->ToString() : "";
    }
    TempFolder folder;
    GameServer server{folder.path};
};

TEST_F(Support, AppliesAPatchCompletelyOrNotAtAll) {
    const auto fields = [](const char* data) { return R"({"method": "fields", "data": )" + std::string(data) + "}"; };
    const struct {
        std::string patch;
        int coins, experience;
        const char* wrong;
    } cases[] = {
        {fields(R"({"currency": [{"id": 10, "action": "+", "value": 50}]})"), 57, 0, ""},
        {fields(R"({"currency": [{"id": 10, "action": "=", "value": 0}]})"), 0, 0, ""},
        {fields(R"({"currency": [{"id": 10, "action": "+", "value": 2147483647}]})"), 2147483647, 0, ""},
        {fields(R"({"currency": [{"id": 60, "action": "+", "value": 2}]})"), 7, 280 + 400, ""},
        {fields(R"({"currency": [{"id": 60, "action": "=", "value": 3}]})"), 7, 0, ""},
        {fields(R"({"currency": [{"id": 10, "action": "+", "value": 5}, {"id": 999, "action": "+", "value": 5}]})"), 7,
         0, "Unknown currency id '999'"},
        {fields(R"({"currency": [{"id": 10, "action": "*", "value": 5}]})"), 7, 0, "Unknown action '*'"},
        {fields(R"({"currency": [{"id": 10, "action": "=", "vaule": 5}]})"), 7, 0, "No value"},
        {fields(R"({"currency": [{"id": 10, "action": "+", "value": 5}], "airship": "A1,cake"})"), 7, 0,
         "Unknown piece uid 'cake'"},
        {R"({"method": "half", "data": {}})", 7, 0, "Unknown mode"},
        {R"({"method": "full", "data": ""})", 7, 0, "BrokenFile"},
        {R"({"method": "full", "data": "{}"})", 7, 0, "Unknown"},
    };
    for (const auto& [patch, coins, experience, wrong] : cases) {
        SCOPED_TRACE(patch);
        server.Write("support/mila.json", patch);
        const auto found = Ask();
        ASSERT_TRUE(found);
        const std::string error = Open(*found);
        if (*wrong) EXPECT_TRUE(error.find(wrong) != error.npos) << error;
        else EXPECT_EQ(error, "");
        EXPECT_EQ(ProfileService::Current()->ReadOnly(), error.empty()) << "it would overwrite what has come";
        EXPECT_EQ(Balance(Currency::Coins), coins);
        EXPECT_EQ(Balance(Currency::Experience), experience);
        EXPECT_EQ(Balance(Currency::Level), 5);
        EXPECT_FALSE(Ask()) << "it comes once";
        Start();
        Set(Currency::Coins, 7);
        Set(Currency::Experience, 0);
    }
}

TEST_F(Support, SendsPiecesByAirShip) {
    server.Write("support/mila.json", R"({"method": "fields", "data": {"airship": "A1,,B1, A1"}})");
    EXPECT_EQ(Open(*Ask()), "");
    const auto& ships = Saved()->CurrentProfile()->Field()->GetComponent<AirShipSaveComponent>()->Items;
    ASSERT_EQ(ships.size(), 1U);
    EXPECT_EQ(ships[0].Payload, (OrderedMap<int, int>{{PieceType::A1, 2}, {PieceType::B1, 1}}));
}

TEST_F(Support, AppliesAPatchOnlyOnceEvenIfTheConnectionFails) {
    constexpr auto kPatch = R"({"method": "fields", "data": {"currency": [{"id": 10, "action": "+", "value": 50}]}})";
    for (const char* how : {"refuse /v3/client-support/consume", "cut /v3/client-support/consume",
                            "nonsense /v3/client-support/consume"}) {
        SCOPED_TRACE(how);
        const int before = Balance(Currency::Coins);
        server.Write("support/mila.json", kPatch);
        server.Write("misbehave", how);
        EXPECT_NE(Open(*Ask()), "");
        server.Write("misbehave", "");
        EXPECT_EQ(Balance(Currency::Coins), before);
        // As after a restart of the game. The patch must come again, whether or not the server has marked it as used.
        Start();
        const auto again = Ask();
        ASSERT_TRUE(again);
        EXPECT_EQ(Open(*again), "");
        Start();
        EXPECT_EQ(Balance(Currency::Coins), before + 50);
        EXPECT_FALSE(Ask());
    }
}

// The server marks the patch as used before the game writes the patched save.
TEST_F(Support, KeepsAPatchUntilThePatchedSaveCanBeWritten) {
    server.Write("support/mila.json",
                 R"({"method": "fields", "data": {"currency": [{"id": 10, "action": "+", "value": 50}]}})");
    const auto found = Ask();
    const auto lesson = ProfileService::Current()->HoldSaving();  // Only the patched save is written.
    const auto in_the_way = Files::DataFolder() / "Storage/user.profile.bin.new";
    std::filesystem::create_directories(in_the_way / "folder");
    EXPECT_NE(Open(*found), "");
    std::filesystem::remove_all(in_the_way);
    EXPECT_EQ(Balance(Currency::Coins), 7);
    const auto again = Ask();
    ASSERT_TRUE(again);
    EXPECT_EQ(Open(*again), "");
    EXPECT_EQ(Balance(Currency::Coins), 57);
    EXPECT_FALSE(Ask());
}

TEST_F(Support, KeepsAPatchOnTheServerUntilTheGameHasTheRequiredVersion) {
    server.Write("support/mila.json", R"({"method": "fields", "version": "9.0.0", "data": {"airship": "A1"}})");
    EXPECT_NE(Open(*Ask()), "");
    EXPECT_TRUE(Ask());
    server.Write("support/mila.json", "{}");
    EXPECT_FALSE(Ask()) << "helpers have withdrawn it";
}

TEST_F(Support, RestoresASaveButKeepsThePlayersPurchases) {
    // This slot is empty, so Load() creates a new save.
    const auto island = ProfileSlots::Load(ProfileSlots::GetDataMapper("other"));
    island.manager->CurrentProfile()->GetStorageItem(Currency::Coins).Amount = 99;
    BsonStringDataMapper data;
    const auto bson = island.manager->Save(data);
    ASSERT_TRUE(bson);
    server.Write("support/mila.json",
                 JsonText::Write({{"method", "full"}, {"data", {{"install", "x"}, {"island", *Bson::Read(*bson)}}}}));
    ::Saved<PendingIapSaveComponent>()->PendingIaps["iap1"];
    const std::string played = ProfileService::Current()->CurrentProfile()->ClientID;
    EXPECT_EQ(Open(*Ask()), "");
    EXPECT_EQ(Balance(Currency::Coins), 99);
    EXPECT_EQ(Saved()->CurrentProfile()->ClientID, played) << "the server would ask which of the two she keeps";
    EXPECT_EQ(Saved()->CurrentProfile()->GetComponent<PendingIapSaveComponent>()->PendingIaps.size(), 1U);
}

TEST_F(Support, GetsACopyOfAGuestsSave) {
    Native::Use(std::make_shared<NativeStandIn>());
    const auto guest = New<GuestSocialUtils>();
    const auto send = [&](int version) { guest->ArchiveAndSend("ab-cd", Bson::Write({{"Version", version}})); };
    const auto version = [&] {
        return LooseJson::Long(LooseJson::Member(server.ReadJson("islands/abcd.json")["island"], "Version"));
    };
    send(1);
    WaitFor([&] { return version() == 1; });
    server.Write("accounts/abcd.json", "{}");  // The server has lost the guest's account.
    WaitFor([&] {
        send(2);
        return version() == 2;
    });
    Native::Use(nullptr);
}

TEST_F(Support, GetsASnapshotOfASaveBeforeItsMigration) {
    New<SnapshotServiceInitComponent>()->Execute();
    const auto snapshots = ProfileSnapshotService::Current();
    snapshots->UploadSnapshot(Bson::Write({{"Version", 1}}), "nobody", 1, 3010);
    server.Write("accounts/mila.json", R"({"backendToken": "key"})");
    LoginService::SetManager(New<SignedIn>("mila"));
    snapshots->UploadSnapshot(Bson::Write({{"Version", 17}}), "ab-cd", 17, 3010);
    WaitFor([&] { return server.Read("snapshots/mila-3010.json").has_value(); });
    EXPECT_EQ(*JsonText::Parse(*server.Read("snapshots/mila-3010.json")),
              (Json{{"install", "abcd"}, {"island", {{"Version", 17}}}}));
    EXPECT_EQ(server.Asked("/v3/snapshot/set"), 1) << "nobody can help who isn't known";
}
}  // namespace
