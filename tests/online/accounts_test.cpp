// Tests sign-ins, after which the player may have to choose between several saves. Each run of the game is a process
// with a data folder and a real connection to a test server.
//
// The tests kill the game before it writes its first file, then before the second one, and so on. The next run must
// still have every save that the player didn't give up, and must end as if nothing had happened.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include "bridge/facades.h"
#include "bridge/message_pump.h"
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "core/currency.h"
#include "economy/purse.h"
#include "engine/base/json.h"
#include "engine/scene/frame.h"
#include "engine/system/bson.h"
#include "engine/system/codecs.h"
#include "engine/system/native_stand_in.h"
#include "engine/system/preferences.h"
#include "fields/travel.h"
#include "monetization/buyers.h"
#include "monetization/iap_collection.h"
#include "monetization/pending_iaps.h"
#include "online/account_saves.h"
#include "online/start_steps.h"
#include "profile/base_information.h"
#include "profile/profile_slots.h"
#include "profile/start_steps.h"
#include "profile/user_purchases.h"
#include "server/server.h"
#include "support/plain_windows.h"
#include "support/signed_in.h"
#include "support/wire.h"

// The number of files that this process may still replace before it is killed. -1: it isn't killed.
static int files_until_kill = -1;
static bool is_disk_full = false;  // True: no file can be replaced.

extern "C" int rename(const char* from, const char* to) noexcept {
    if (is_disk_full) {
        errno = ENOSPC;
        return -1;
    }
    if (files_until_kill >= 0 && files_until_kill-- == 0) kill(getpid(), SIGKILL);
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

namespace {
namespace fs = std::filesystem;
using enum SaveWindowSlotType;

constexpr auto kUnreported = "iap2", kSmallIsland = "island08", kAnother = "island04";

int& Coins(const ProfileManager& of) { return of.CurrentProfile()->GetStorageItem(Currency::Coins).Amount; }

// What the player does in one run of the game.
struct Wish {
    std::string player = "mila";  // Empty: a guest, who doesn't sign in.
    SaveWindowSlotType keeps = Guest;
    int earns = 0;  // Coins, at the end of the run.
    // Pays for iap1, which stays pending, for iap2, which the store hasn't reported yet, and for a small island.
    bool pays = false;
    bool signed_out_meanwhile = false;
    // After the sign-in, the device signs the player out. They sign in again, but their choice can't be saved.
    bool fails_to_return = false;
    bool in_lesson = false;  // During a lesson, the game doesn't save.
    int files_until_kill = -1;
    // At the end, the game is saved and uploaded.
    bool leaves = false;
};

struct GameRun {
    explicit GameRun(const Wish& wish) : wish(wish) {
        Native::Use(std::make_shared<NativeStandIn>());
        KVOSDK::TolmMessageHandler::Create();
        SignInAs(wish.player);
        struct Travel : ITravel {
            void To(const std::string&) override { New<ProfileInitComponent>()->Execute(); }
            void ChangeLanguage() override {}
        };
        TravelService::SetManager(New<Travel>());
        PurseService::SetManager(New<Purse>());
        New<SocialServiceInitComponent>()->Execute();
        New<SnapshotServiceInitComponent>()->Execute();
        New<ProfileInitComponent>()->Execute();
        New<SyncServiceInitComponent>()->Execute();
    }
    template <class Met>
    void Until(Met met) {
        for (int i = 0; i < 10'000 && !met(); ++i) {
            Choose();
            Frame::Step(0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(met());
    }
    void Choose() {
        const auto ui = UIService::Current();
        const auto* choice = ui->GetShowedModel<SaveWindowModel>();
        if (!choice) return;
        const auto model = *choice;
        ui->GetShowed("SaveWindow")->CloseNow();
        if (wish.signed_out_meanwhile) QuorController::LogOut();
        is_disk_full = wish.fails_to_return;
        // If an earlier run was killed, the chosen save may already be the account's save on this device.
        for (const auto type : {wish.keeps, Local})
            for (const auto& slot : model.Profiles)
                if (slot.SlotType == type) return model.OnAccept(slot);
        ADD_FAILURE() << "it isn't offered";
    }
    void Play() {
        const auto sync = ProfileSyncService::Current();
        if (const auto login = LoginController::Current()) {
            const auto lesson = wish.in_lesson ? ProfileService::Current()->HoldSaving() : nullptr;
            if (!login->IsLoggedIn()) login->LogIn("");
            Until([&] {
                if (sync->GetSyncStatus() == ProfileSyncState::DataAvailable && !login->IsInProgress())
                    AccountSavesService::Current()->ShowSyncDialog();
                const bool known = sync->GetSyncStatus() == ProfileSyncState::NoData ||
                                   sync->GetSyncStatus() == ProfileSyncState::Same;
                return !login->IsInProgress() &&
                       (!login->IsLoggedIn() || known || sync->GetSyncStatus() == ProfileSyncState::Error);
            });
            if (wish.fails_to_return) {
                QuorController::LogOut();
                login->LogIn("");
                Until([&] { return !login->IsInProgress(); });
                EXPECT_FALSE(login->IsLoggedIn());
                is_disk_full = false;
                LogBook::errors = 0;  // The full disk has logged errors.
            }
        }
        if (wish.earns == 0 && !wish.leaves) return;
        Coins(dynamic_cast<ProfileManager&>(*ProfileService::Current())) += wish.earns;
        if (wish.pays) {
            Saved<PendingIapSaveComponent>()->PendingIaps["iap1"] = {"store", {}, Codecs::NewGuid()};
            Buyers::Remember(kUnreported);
            ProfileService::Current()->CurrentProfile()->BaseInformation()->AddPurchase(kSmallIsland);
        }
        std::optional<std::string> saved;
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::ForceUpload,
                                                        Always{[&](const std::string& error) { saved = error; }});
        Until([&] { return saved.has_value(); });
        EXPECT_EQ(saved, "");
    }
    Wish wish;
    PlainWindows windows{"SaveWindow", "MessageWindow", "WaitWindow"};
};

TEST(ARunOfTheGame, IsStartedByOtherTestsOfThisFile) {
    const char* told = std::getenv("CANDLEWREN_RUN");
    if (!told) GTEST_SKIP() << "the other tests of this file start it";
    const Json run = *JsonText::Parse(told);
    Files::SetDataFolder(run.at("device").get<std::string>());
    Preferences::Reload();
    Addresses::UseServer(run.at("server").get<std::string>());
    files_until_kill = run.at("files");
    GameRun game({run.at("player"), run.at("keeps").get<SaveWindowSlotType>(), run.at("earns"), run.at("pays"),
                  run.at("signs out"), run.at("fails to return"), run.at("lesson"), -1, run.at("leaves")});
    game.Play();
    files_until_kill = -1;
    Preferences::Flush();
}

struct Accounts : testing::Test {
    // Returns false if the game was killed.
    bool Play(const std::string& device, const Wish& wish) {
        const Json run = {{"device", (folder.path / device).string()},
                          {"server", server.Address()},
                          {"player", wish.player},
                          {"keeps", static_cast<int>(wish.keeps)},
                          {"earns", wish.earns},
                          {"pays", wish.pays},
                          {"signs out", wish.signed_out_meanwhile},
                          {"fails to return", wish.fails_to_return},
                          {"lesson", wish.in_lesson},
                          {"files", wish.files_until_kill},
                          {"leaves", wish.leaves}};
        setenv("CANDLEWREN_RUN", JsonText::Write(run).c_str(), 1);
        setenv("TEST_FOLDER", folder.path.c_str(), 1);
        std::string program = "/proc/self/exe", filter = "--gtest_filter=ARunOfTheGame.*", brief = "--gtest_brief=1";
        char* arguments[] = {program.data(), filter.data(), brief.data(), nullptr};
        pid_t game = 0;
        if (posix_spawn(&game, program.c_str(), nullptr, nullptr, arguments, environ) != 0)
            throw std::runtime_error("no game");
        int status = 0;
        waitpid(game, &status, 0);
        unsetenv("CANDLEWREN_RUN");
        unsetenv("TEST_FOLDER");
        const bool killed = WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
        EXPECT_TRUE(killed || (WIFEXITED(status) && WEXITSTATUS(status) == 0)) << device;
        return !killed;
    }
    int Coins(const std::string& device, std::string_view slot) {  // Balance in the save. -1 if there is no save.
        Files::SetDataFolder(folder.path / device);
        const auto island = ProfileSlots::Load(ProfileSlots::GetDataMapper(slot));
        EXPECT_TRUE(!island.dataExists || !island.error) << slot;
        return island.dataExists ? ::Coins(*island.manager) : -1;
    }
    std::size_t Owed(const std::string& device, std::string_view slot) {
        Files::SetDataFolder(folder.path / device);
        const auto island = ProfileSlots::Load(ProfileSlots::GetDataMapper(slot)).manager->CurrentProfile();
        return island->GetComponent<PendingIapSaveComponent>()->PendingIaps.size();
    }
    // True if the player of the next run is the buyer of iap2, which the store hasn't reported yet. After an
    // interrupted sign-in, the next run is played as a guest.
    bool IsBuyerNext(const std::string& device) {
        const std::string active = Active(device);
        if (Preferences::Bool("LOGIN_IN_PROGRESS_KEY")) ProfileSlots::SetActiveSlotId(ProfileSlots::DEFAULT_SLOT_ID);
        const bool is_buyer = !Buyers::KeepForBuyer(kUnreported);
        ProfileSlots::SetActiveSlotId(active);
        return is_buyer;
    }
    int CoinsAtServer(const std::string& player = "mila") {
        const auto copy = server.Read("islands/" + player + ".json");
        if (!copy) return -1;
        const auto island = ReadProfile(Bson::Write(JsonText::Parse(*copy)->at("island")));
        return island ? (*island)->GetStorageItem(Currency::Coins).Amount : -2;
    }
    std::string Active(const std::string& device) {
        Files::SetDataFolder(folder.path / device);
        Preferences::Reload();
        return ProfileSlots::ActiveSlotId();
    }
    void Put(const fs::path& from, const fs::path& to) {
        fs::remove_all(to);
        fs::create_directories(from);
        fs::copy(from, to, fs::copy_options::recursive);
    }
    TempFolder folder;
    GameServer server{folder.path / "server"};
};

struct Meeting {
    const char* what;
    bool elsewhere;    // Another device has played with this account.
    bool here_before;  // This device has played with this account before.
    SaveWindowSlotType keeps;
    int coins;  // Balance in the end.
    bool in_lesson = false;
    friend void PrintTo(const Meeting& meeting, std::ostream* out) { *out << meeting.what; }
};
struct AccountsThatMeet : Accounts, testing::WithParamInterface<Meeting> {};
INSTANTIATE_TEST_SUITE_P(
    , AccountsThatMeet,
    testing::Values(Meeting{"the account has no save: it gets the guest's save, and a gift", false, false, Guest, 107},
                    Meeting{"the account has no save, and the player is in a lesson", false, false, Guest, 107, true},
                    Meeting{"the account has no save; after a crash, the player keeps the one already moved to it",
                            false, false, Local, 107, true},
                    Meeting{"the server has another save, and the player keeps that one", true, false, Cloud, 120},
                    Meeting{"the server has another save, and the player keeps the guest's", true, false, Guest, 7},
                    Meeting{"server and device have the account's save, and the player keeps it", false, true, Local,
                            130},
                    Meeting{"the server has a newer save of the account than the device, and the player keeps it", true,
                            true, Cloud, 150}));

TEST_P(AccountsThatMeet, KeepTheSaveThatThePlayerChoseEvenIfTheGameIsKilled) {
    const auto& [what, elsewhere, here_before, keeps, coins, in_lesson] = GetParam();
    if (here_before) Play("here", {.earns = 30});
    if (elsewhere) Play("there", {.keeps = Cloud, .earns = 20, .pays = true});
    Play("here", {.player = "", .earns = 7, .pays = true});  // As a guest.
    Put(folder.path / "here", folder.path / "here-before");
    Put(server.Folder(), folder.path / "server-before");
    for (int files = 0, killed = 1; killed && !HasFailure(); ++files) {
        Put(folder.path / "here-before", folder.path / "here");
        Put(folder.path / "server-before", server.Folder());
        killed = !Play("here", {.keeps = keeps, .in_lesson = in_lesson, .files_until_kill = files});
        ASSERT_TRUE(killed || files > 0);
        EXPECT_TRUE(IsBuyerNext("here")) << files;
        if (killed) Play("here", {.keeps = keeps, .in_lesson = in_lesson, .leaves = true});
        EXPECT_TRUE(IsBuyerNext("here")) << files;
        // The expected purchases: one for each pending payment, and the small island if the player keeps a save without
        // it.
        EXPECT_EQ(Owed("here", "mila"), elsewhere || here_before ? 2U : 1U) << files;
        EXPECT_EQ(Active("here"), "mila") << files;
        EXPECT_EQ(Coins("here", "mila"), coins) << files;
        EXPECT_EQ(CoinsAtServer(), coins) << files;
    }
}

TEST_F(Accounts, StayUnchangedIfASignInFails) {
    Play("there", {.earns = 20});
    Play("here", {.player = "", .earns = 7});
    for (const char* how : {"refuse /v3", "refuse /v3/user-progress", "nonsense /v3/user-progress",
                            "cut /v3/user-progress", "refuse", "signed out"}) {
        SCOPED_TRACE(how);
        server.Write("misbehave", how);
        Play("here", {.signed_out_meanwhile = how == std::string_view("signed out")});
        EXPECT_EQ(Active("here"), ProfileSlots::DEFAULT_SLOT_ID);
        EXPECT_EQ(Coins("here", ProfileSlots::DEFAULT_SLOT_ID), 7);
        EXPECT_EQ(Coins("here", "mila"), -1);
        EXPECT_EQ(CoinsAtServer(), 120);
    }
}

// If the sign-in didn't end, purchases would wait until the next start of the game.
TEST_F(Accounts, EndAFailedSignInEvenIfTheirSaveIsAlreadyPlayed) {
    Play("here", {.earns = 7});
    Play("here", {.fails_to_return = true});
    EXPECT_EQ(Active("here"), "mila");
    EXPECT_EQ(Coins("here", "mila"), 107);
    EXPECT_EQ(CoinsAtServer(), 107);
}

// Many schools block Facebook. The player can still sign in at the game's server.
TEST_F(Accounts, SignInWorksEvenIfFacebookIsBlocked) {
    Play("there", {.earns = 20});
    for (const std::string how : {"refuse", "nonsense", "cut"}) {
        SCOPED_TRACE(how);
        server.Write("misbehave", how + " /facebook");
        Play(how, {.keeps = Cloud});
        EXPECT_EQ(Coins(how, "mila"), 120);
    }
}

TEST_F(Accounts, LetGuestsPlayIfTheAccountServiceFails) {
    const auto device = std::make_shared<NativeStandIn>();
    const auto fail = [](const NativeValues&) -> NativeValue { throw NativeError("it has died"); };
    for (const char* what : {"isCurrentAuthenticated", "currentQuorDisplayName"})
        device->On(KVOSDK::kvoQuor::kClass, what, fail);
    device->On("com.ostrivane.vospreygoog.QuorHelper", "CanSignIn", fail);
    Native::Use(device);
    SignInAs("mila");
    Addresses::UseServer(server.Address());
    const auto start = New<SocialServiceInitComponent>();
    start->Execute();
    for (int frames = 0; frames < 1000; ++frames) Frame::Step(0.1);
    EXPECT_TRUE(start->IsCompleted());
    EXPECT_EQ(LoginController::Current()->DisplayName(), "") << "the settings show it";
    Addresses::UseServer("");
    SignInAs("");
}

// First the save on the device is damaged, then the one on the server.
TEST_F(Accounts, UseTheReadableSaveIfTheOtherOneIsDamaged) {
    const auto kept = [&](const std::string& bytes) {
        return std::ranges::any_of(fs::directory_iterator(folder.path / "here/Storage"), [&](const auto& file) {
            return file.path().string().find(".broken-") != std::string::npos && Files::Read(file.path()) == bytes;
        });
    };
    Play("here", {.earns = 20});
    Play("here", {.player = "", .earns = 7});
    for (const char* file : {"user.profile.mila.bin", "user.profile.mila_backup.bin"})
        ASSERT_TRUE(Files::Write(folder.path / "here/Storage" / file, "damaged"));
    Play("here", {.keeps = Cloud});
    EXPECT_EQ(Coins("here", "mila"), 120);
    EXPECT_TRUE(kept("damaged"));

    Play("here", {.player = "", .earns = 7});
    const auto damaged = [&](const char* version) {
        server.Write("islands/mila.json", R"({"install": "other", "island": {"SystemVersion": )" +
                                              std::string(version) + R"(, "ComponentsCache": 5}})");
    };
    damaged("999999");
    const auto newer = server.Read("islands/mila.json");
    Play("here", {.keeps = Local});
    EXPECT_EQ(Active("here"), ProfileSlots::DEFAULT_SLOT_ID) << "that of a newer game isn't damaged";
    EXPECT_EQ(server.Read("islands/mila.json"), newer);
    damaged("3030");
    Play("here", {.keeps = Local});
    EXPECT_EQ(Active("here"), "mila");
    EXPECT_EQ(CoinsAtServer(), 120);
    EXPECT_TRUE(kept(Bson::Write(*JsonText::Parse(R"({"SystemVersion": 3030, "ComponentsCache": 5})"))));
}

TEST_F(Accounts, BackUpSavesOfOlderVersionsOnTheServer) {
    Play("there", {.earns = 20});
    Json copy = *JsonText::Parse(*server.Read("islands/mila.json"));
    copy["island"]["SystemVersion"] = 3029;
    server.Write("islands/mila.json", JsonText::Write(copy));
    Play("here", {.keeps = Cloud, .leaves = true});
    const auto snapshot = JsonText::Parse(server.Read("snapshots/mila-3029.json").value_or("{}"));
    EXPECT_EQ(LooseJson::Member(*snapshot, "island"), copy["island"]);
}

TEST_F(Accounts, UploadSavesAgainAfterTheAccessTokenExpired) {
    Play("here", {.earns = 20});
    server.Write("accounts/mila.json", "{}");
    Play("here", {.earns = 5});
    EXPECT_EQ(CoinsAtServer(), 125);
}

TEST_F(Accounts, KeepTheirPendingPurchasesEvenIfAnotherPlayerSignsIn) {
    Play("here", {.player = "", .earns = 7, .pays = true});
    Play("here", {.keeps = Guest});
    EXPECT_EQ(Owed("here", ProfileSlots::DEFAULT_SLOT_ID), 0U) << "it went along";
    EXPECT_EQ(Owed("here", "mila"), 1U);
    Play("here", {.player = "otto", .earns = 1});
    EXPECT_EQ(Owed("here", "otto"), 0U);
    Play("there", {.keeps = Cloud, .earns = 20});
    Play("here", {.keeps = Cloud});
    EXPECT_EQ(Coins("here", "mila"), 127);
    EXPECT_EQ(Owed("here", "mila"), 1U);

    // The other device has handed out the purchase, so this device must not hand it out again.
    Files::SetDataFolder(folder.path / "there");
    const auto island = ProfileSlots::Load(ProfileSlots::GetDataMapper("mila")).manager;
    auto& paid = *island->CurrentProfile()->GetComponent<PendingIapSaveComponent>();
    paid.ProvidedUids.push_back(paid.PendingIaps.begin()->second.Uid);
    paid.PendingIaps.clear();
    island->UploadCurrentProfile(BackendUploadMode::NoUpload);
    Play("there", {.keeps = Local, .earns = 20});
    Play("here", {.keeps = Cloud});
    EXPECT_EQ(Coins("here", "mila"), 147);
    EXPECT_EQ(Owed("here", "mila"), 0U);
}

struct AccountsThatOwe : Accounts, testing::WithParamInterface<std::tuple<SaveWindowSlotType, bool>> {};
INSTANTIATE_TEST_SUITE_P(, AccountsThatOwe, testing::Combine(testing::Values(Local, Cloud), testing::Bool()));
TEST_P(AccountsThatOwe, MovePurchasesToTheChosenSaveEvenIfTheGameIsKilled) {
    const auto [keeps, in_lesson] = GetParam();
    Play("here", {.earns = 7});
    Play("there", {.keeps = Cloud, .earns = 20, .pays = true});
    Files::SetDataFolder(folder.path / "here");
    const auto island = ProfileSlots::Load(ProfileSlots::GetDataMapper("mila")).manager;
    auto& paid = *island->CurrentProfile()->GetComponent<PendingIapSaveComponent>();
    paid.AddPending("iap1", {"store", {}, Codecs::NewGuid()});
    paid.UnsentIaps = {{IapCollection::GetStoreId("iap1"), {}, "had here"}};
    paid.ProvidedUids = {"had here"};
    island->CurrentProfile()->BaseInformation()->AddPurchase(kAnother);
    EXPECT_TRUE(island->SaveNow());
    Put(folder.path / "here", folder.path / "here-before");
    Put(server.Folder(), folder.path / "server-before");
    for (int files = 0, killed = 1; killed && !HasFailure(); ++files) {
        Put(folder.path / "here-before", folder.path / "here");
        Put(folder.path / "server-before", server.Folder());
        killed = !Play("here", {.keeps = keeps, .in_lesson = in_lesson, .files_until_kill = files});
        ASSERT_TRUE(killed || files > 0);
        if (killed) Play("here", {.keeps = keeps, .leaves = true});
        EXPECT_EQ(Coins("here", "mila"), keeps == Cloud ? 127 : 107) << files;
        EXPECT_EQ(CoinsAtServer(), keeps == Cloud ? 127 : 107) << files;
        EXPECT_EQ(Owed("here", "mila"), keeps == Cloud ? 4U : 3U)
            << files << ": one for each payment, and the small island of the other one";
    }
}

TEST_F(Accounts, IgnoreServerResponsesForThePreviousPlayer) {
    for (const char* account : {"accounts/mila.json", "accounts/otto.json"})
        server.Write(account, R"({"backendToken": "key"})");
    Play("there", {.earns = 20});
    server.Write("misbehave", "slow 0.2 /v3/user-progress");
    Addresses::UseServer(server.Address());
    const auto who = New<SignedIn>("mila");
    LoginService::SetManager(who);
    const auto sync = New<ProfileSyncManager>();
    sync->OnLogin();
    who->id = "otto";  // Another player signs in before the server has responded.
    sync->OnLogin();
    for (int i = 0; i < 600; ++i) {
        Frame::Step(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(sync->GetSyncStatus(), ProfileSyncState::NoData);
    EXPECT_EQ(sync->Pending().RawData, "");
    Addresses::UseServer("");
}

// The game must remember that the server has another save. Otherwise the player could get something that comes only
// once, and then give up the save that has it.
TEST_F(Accounts, RememberAnotherSaveOnTheServerEvenIfItStopsResponding) {
    server.Write("accounts/mila.json", R"({"backendToken": "key"})");
    Play("there", {.earns = 20});
    Files::SetDataFolder(folder.path / "here");
    Preferences::Reload();
    Addresses::UseServer(server.Address());
    const auto who = New<SignedIn>("mila");
    LoginService::SetManager(who);
    const auto hears = [&](const char* misbehaviour) {
        server.Write("misbehave", misbehaviour);
        Preferences::Reload();  // As after a restart of the game.
        const auto sync = New<ProfileSyncManager>();
        bool is_known = false;
        sync->CheckAnew(Always{[&] { is_known = true; }});
        WaitFor([&] { return is_known; });
        return ProfileSyncManager::HasOtherSave();
    };
    EXPECT_FALSE(hears("refuse"));
    EXPECT_TRUE(hears(""));
    for (const char* how : {"refuse", "nonsense", "cut"}) EXPECT_TRUE(hears(how)) << how;
    who->id = "otto";
    EXPECT_FALSE(ProfileSyncManager::HasOtherSave());
    who->id = "mila";
    DeviceClock::Hold(DeviceClock::UtcNow() + TimeSpan::Of(8 * 86'400));
    EXPECT_FALSE(ProfileSyncManager::HasOtherSave()) << "it is silent for good";
    DeviceClock::Release();
    fs::remove(server.Folder() / "islands/mila.json");
    EXPECT_FALSE(hears(""));
    EXPECT_FALSE(hears("refuse"));
    Addresses::UseServer("");
}
}  // namespace
