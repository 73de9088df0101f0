// Tests what the game receives from its server and sends to it, over a real connection: configurations, content
// packages, logs and measurements. A server that is silent or sends invalid data must do no harm.
#include <gtest/gtest.h>
#include "core/addresses.h"
#include "core/performance.h"
#include "engine/base/json.h"
#include "engine/scene/frame.h"
#include "engine/system/json_text.h"
#include "engine/system/preferences.h"
#include "live/prefs_files.h"
#include "live/remote_log.h"
#include "live/server_configs.h"
#include "live/silent_updates.h"
#include "server/server.h"
#include "support/storage.h"
#include "support/wire.h"

namespace {
constexpr std::string_view kEvents = "/v3/game-event/get", kVersions = "/v3/forced-update/get",
                           kPackages = "/v3/client-update/get";

struct LiveTest : Storage {
    void SetUp() override {
        Addresses::UseServer(server.Address());
        DeviceClock::Hold(DateTime::Of(2026, 5, 1));
        Restart();
    }
    void TearDown() override {
        DeviceClock::Release();
        Addresses::UseServer("");
    }
    static void Restart() {
        ServerSideConfigService::SetManager(New<ServerSideConfigsManager>());
        SilentUpdateService::SetManager(New<SilentUpdateManager>());
    }
    // Requests the three configurations, and waits until `left` of them have arrived or failed. Returns a letter for
    // each that arrived: e for events, p for packages, v for versions.
    static std::string Update(int left = 3) {
        const auto configs = ServerSideConfigService::Current();
        auto listener = New<Object>();
        std::string heard;
        for (const auto& [name, loader] : {std::pair<char, ServerSideConfigLoaderBase*>{'e', configs->GameEvents.get()},
                                           {'v', configs->ForcedUpdate.get()},
                                           {'p', configs->SilentUpdate.get()}}) {
            loader->OnDataReceived.Connect(listener.get(), [&heard, &left, name] { heard += name, --left; });
            loader->OnDataRequestFailed.Connect(listener.get(), [&left] { --left; });
        }
        configs->UpdateAll();
        WaitFor([&] { return left <= 0; });
        // Otherwise the callbacks above could run in the next frame, when their local variables are gone.
        listener->Retire();
        std::ranges::sort(heard);
        return heard;
    }
    int Asked() const { return server.Asked(kEvents) + server.Asked(kVersions) + server.Asked(kPackages); }

    // Starts the package manager. Returns what it reports to the game's start: false if the server sent no list.
    static bool Init() {
        std::optional<bool> ok;
        SilentUpdateService::Current()->Init(Always{[&](bool result) { ok = result; }});
        ServerSideConfigService::Current()->UpdateAll();
        WaitFor([&] { return ok.has_value(); });
        return ok.value_or(false);
    }
    static std::string Table(const std::string& name) {
        return SilentUpdateService::Current()->InstalledTable("configs/" + name).value_or("none");
    }
    GameServer server{temp.path};
};

TEST_F(LiveTest, RequestsConfigsEveryTenMinutesAtMostAndKeepsTheLastOnes) {
    server.Write("versions.json", R"({"min_version": "0.1.0", "last_version": "0.2.0"})");
    EXPECT_EQ(Update(), "epv");
    EXPECT_EQ(Asked(), 3);
    EXPECT_EQ(ServerSideConfigService::Current()->ForcedUpdate->Data()->NotifyVersion, "0.2.0");

    DeviceClock::Step(TimeSpan::Of(600));
    Restart();
    EXPECT_EQ(Update(), "epv") << "from what was kept";
    EXPECT_EQ(Asked(), 3);

    DeviceClock::Step(TimeSpan::Of(1));
    server.Write("misbehave", "refuse");
    Restart();
    EXPECT_EQ(Update(), "v") << "old versions are better than none";
    EXPECT_EQ(Asked(), 6);
    EXPECT_EQ(ServerSideConfigService::Current()->ForcedUpdate->Data()->ForceVersion, "0.1.0");
    EXPECT_FALSE(ServerSideConfigService::Current()->GameEvents->Data());

    server.Write("misbehave", "");
    server.Write("versions.json", "null");
    DeviceClock::Step(TimeSpan::Of(-3600));  // The player sets the device's clock back.
    EXPECT_EQ(Update(), "epv");
    EXPECT_EQ(ServerSideConfigService::Current()->ForcedUpdate->Data()->ForceVersion, "0.1.0") << "as none came";
}

TEST_F(LiveTest, KeepsTheEventScheduleIfTheServerSendsInvalidData) {
    server.Write("events.json", R"([{"id": 5, "type": "ChestRush", "start": "+1d", "end": "+2d"}])");
    Update();
    const auto& events = ServerSideConfigService::Current()->GameEvents;
    ASSERT_EQ(events->Data()->size(), 1u);
    for (const char* how : {"nonsense", "cut", "refuse"}) {
        DeviceClock::Step(TimeSpan::Of(601));
        server.Write("misbehave", how);
        Update();
        EXPECT_EQ(events->Data()->size(), 1u) << how;
    }
}

TEST_F(LiveTest, SendsNoRequestIfThereIsNoServer) {
    Addresses::UseServer("");
    const auto& events = ServerSideConfigService::Current()->GameEvents;
    events->OnDataRequestFailed.Connect(events.get(), [] { ADD_FAILURE(); });
    events->Update();
    int frames = 50;
    WaitFor([&] { return --frames < 0; });
}

TEST_F(LiveTest, InstallsPackagesOnlyOnceAllAreDownloaded) {
    server.Write("packages/1/shop.data", "first");
    server.Write("packages/2/shop.data", "\xEF\xBB\xBFsecond");
    server.Write("packages/2/market.data", "stalls");
    server.Write("packages/3/shop.data", "of another game");
    server.Write("packages/3/versions", "7.0.0 8.0.0");
    for (const char* how : {"cut /packages/2.zip", "nonsense /packages/2.zip", "refuse /packages/2.zip"}) {
        server.Write("misbehave", how);
        Preferences::Delete("SilentUpdateServerSideConfigLoader_timestamp");
        Restart();
        EXPECT_TRUE(Init());
        EXPECT_FALSE(SilentUpdateService::Current()->ApplyPendingPackages())
            << how << ": one is nothing without the other";
    }
    server.Write("misbehave", "");
    Restart();
    EXPECT_TRUE(Init());
    EXPECT_EQ(SilentUpdateService::Current()->ListPendingPackages(), "1, 2");
    EXPECT_EQ(Table("shop.data"), "none");

    Restart();  // The last run ended before the packages were installed.
    Init();
    EXPECT_EQ(SilentUpdateService::Current()->ListInstalledPackages(), "1, 2");
    EXPECT_EQ(Table("shop.data"), "second");
    EXPECT_EQ(Table("market.data"), "stalls");
    EXPECT_EQ(server.Asked("/packages/3.zip"), 0);
}

// The game can read the table of package 2, but then hangs during the start.
TEST_F(LiveTest, RemovesPackagesThatKeepTheGameFromStarting) {
    const auto start = [](bool ends_well) {
        DeviceClock::Step(TimeSpan::Of(1201));
        Restart();
        Init();
        const auto used = Table("shop.data");
        SilentUpdateService::Current()->OnBoardLoaded();
        if (ends_well) SilentUpdateService::Current()->OnStartSucceeded();
        return used;
    };
    server.Write("packages/1/shop.data", "good");
    start(true);
    EXPECT_EQ(start(true), "good");
    server.Write("packages/2/shop.data", "hangs");
    EXPECT_EQ(start(true), "good") << "the new one waits";
    EXPECT_EQ(start(false), "hangs");
    EXPECT_EQ(start(false), "hangs");
    EXPECT_EQ(start(true), "none");
    EXPECT_EQ(start(true), "good") << "it came again, the other one stays out";
    EXPECT_EQ(SilentUpdateService::Current()->ListInstalledPackages(), "1");
    server.Write("packages/2/shop.data", "mended");
    start(true);
    EXPECT_EQ(start(true), "mended");
}

TEST_F(LiveTest, KeepsPackagesIfTheStartFailedForAnotherReason) {
    struct {
        int package;
        // The start waits for a time server: no table is read yet when the game is killed.
        bool waits;
        double left_after;
        std::string stay;
    } const cases[]{{1, false, 9, "1"}, {2, true, 600, "1, 2"}, {3, false, 11, "1, 2"}};
    for (const auto& [package, waits, left_after, stay] : cases) {
        const auto number = std::to_string(package);
        const auto start = [&] {
            Restart();
            Init();
            // The player returns from a phone call. This alone must not begin a trial.
            SilentUpdateService::Current()->OnCameBack();
            if (!waits) Table(number + ".data");
        };
        server.Write("packages/" + number + "/" + number + ".data", "new");
        DeviceClock::Step(TimeSpan::Of(1201));
        start();
        for (int starts = 0; starts < 2; ++starts) {
            start();
            DeviceClock::Step(TimeSpan::Of(left_after));
            if (!waits) SilentUpdateService::Current()->OnLeft();
        }
        start();
        EXPECT_EQ(SilentUpdateService::Current()->ListInstalledPackages(), stay) << left_after << " s";
        SilentUpdateService::Current()->OnBoardLoaded();
        SilentUpdateService::Current()->OnStartSucceeded();
    }
}

TEST_F(LiveTest, RejectsPackagesThatAreTooLargeForThePreferences) {
    server.Write("packages/1/shop.data", std::string(9 << 20, ' '));
    EXPECT_TRUE(Init());
    EXPECT_EQ(SilentUpdateService::Current()->ListPendingPackages(), "");
}

// As after an update of the game: package 2 isn't valid for the new version, package 1 still is.
TEST_F(LiveTest, DownloadsAnOlderPackageAgainWhenTheNewerOneExpires) {
    server.Write("packages/1/shop.data", "first");
    server.Write("packages/2/shop.data", "second");
    Init();
    SilentUpdateService::Current()->ApplyPendingPackages();
    ASSERT_EQ(Table("shop.data"), "second");
    PrefsFileSystem files("SilentUpdates");
    auto list = files.ReadFile("SilentUpdates/info").value();
    const auto second = list.find("\"Id\":2");
    list.replace(list.find("999.0.0", second), 7, "0.0.1");
    files.WriteFile("SilentUpdates/info", list);
    server.Write("packages/2/versions", "0.0.0 0.0.1");

    DeviceClock::Step(TimeSpan::Of(1201));
    Restart();
    Init();
    EXPECT_EQ(Table("shop.data"), "none");
    SilentUpdateService::Current()->ApplyPendingPackages();
    EXPECT_EQ(Table("shop.data"), "first");
    EXPECT_EQ(SilentUpdateService::Current()->ListInstalledPackages(), "1");
}

TEST_F(LiveTest, SendsTheLogLineByLine) {
    RemoteLogService::SetManager(New<RemoteLog>());
    for (const char* line : {"one", "two \"2\"", "three"}) LogBook::Warning(line);
    WaitFor([&] { return server.Asked("/log") == 3; });
    std::string lines;
    for (auto& asked : server.Requests()) {
        const auto entry = *JsonText::Parse(asked.body);
        EXPECT_EQ(entry.at("logType"), "warning");
        EXPECT_EQ(entry.at("userId"), "none");
        lines += entry.at("message").get<std::string>();
    }
    EXPECT_EQ(lines, R"("one""two \"2\"""three")");
}

TEST_F(LiveTest, SendsMeasurementsOfAGroupTogether) {
    const auto all = New<PerformanceAnalyzer>(server.Address() + "/v1/record");
    using enum PerformanceAnalyzer::Send;
    all->Add("Profile Init Component", 2, "Start", WithTheNext);
    all->Add("Profile", 5, "Board");
    all->AddOnce("Profile", 6, "Board");
    all->Add("Profile", 3, "Start", WithTheNext);
    PerformanceAnalyzer::frames = {60, 50, 70};
    all->Add("Open", 4, "Start");
    PerformanceAnalyzer::frames.reset();
    all->Add("Open", 7, "Start");
    WaitFor([&] { return server.Asked("/v1/record") == 3; });
    std::string records;
    for (auto& asked : server.Requests()) {
        auto record = *JsonText::Parse(asked.body);
        for (const char* device : {"deviceModel", "operatingSystem", "clientVersion", "memory", "allocatedRam",
                                   "reservedRam", "monoMemory", "totalMemory", "minFPS", "maxFPS"})
            record.erase(device);
        records += JsonText::Write(record);
    }
    EXPECT_EQ(records, R"({"group":"Board","Profile":5.0})"
                       R"({"group":"Start","Profile":3.0,"Open":4.0,"averageFPS":60.0})"
                       R"({"group":"Start","averageFPS":60.0,"Open":7.0})");
}

TEST_F(LiveTest, RemovesLeftoverFilesThatBelongToNoPackage) {
    PrefsFileSystem("SilentUpdates").WriteFile("Packages/Pending/12/shop.data.json", "left over");
    Restart();
    Init();
    EXPECT_FALSE(SilentUpdateService::Current()->ApplyPendingPackages())
        << "else each long pause would load the island anew";
}
}  // namespace
