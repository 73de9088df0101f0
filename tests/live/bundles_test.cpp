// Tests the download of asset bundles from a test server, also if the download fails.
#include "engine/system/bundles.h"
#include <gtest/gtest.h>
#include <set>
#include "app/start_graph.h"
#include "core/addresses.h"
#include "core/asset_bundles.h"
#include "engine/system/codecs.h"
#include "engine/system/random.h"
#include "engine/system/resources.h"
#include "engine/system/zip.h"
#include "engine/ui/label.h"
#include "server/server.h"
#include "support/opened_game.h"
#include "support/wire.h"

namespace {
struct RemoteBundles : testing::Test {
    RemoteBundles() {
        Addresses::UseServer(server.Address());
        server.Write("bundles/songs/words/a.txt", "la");
        QvAssetBundleData songs;
        songs.Uid = "songs";
        songs.IsLocal = false;
        songs.RemotePath = R"({"DefaultPath": "/bundles/songs.zip"})";
        songs.HashVersion = Codecs::Md5(Zip::Pack({{"words/a.txt", "la"}}, 0));
        bundles = New<QvAssetBundleManager>(std::vector{songs});
    }
    ~RemoteBundles() override {
        Bundles::Close("songs");
        Addresses::UseServer("");
    }
    BundleLoadingResultCode Load(double frame = 0.001) {
        std::optional<BundleLoadingResultCode> result;
        bundles->Load("songs", Always{[&](BundleLoadingResultCode code) { result = code; }});
        EXPECT_FALSE(result) << "never inside the call";
        while (!result) {
            Frame::Step(frame);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return *result;
    }
    TempFolder files;
    GameServer server{files.path};
    std::shared_ptr<QvAssetBundleManager> bundles;
};
}  // namespace

TEST_F(RemoteBundles, AreDownloadedOnceAndStayOnTheDevice) {
    EXPECT_EQ(bundles->GetBundleStatus("songs"), BundleStatusCode::NotLoaded);
    EXPECT_EQ(bundles->GetBundleStatus("nobody knows it"), BundleStatusCode::Loaded);
    EXPECT_EQ(Load(), BundleLoadingResultCode::Ok);
    EXPECT_EQ(Resources::Read("bundles/songs/words/a.txt"), "la");
    bundles->UnloadCachedBundle("songs");
    EXPECT_FALSE(Bundles::IsOpen("songs"));
    const auto asked = server.Requests().size();
    EXPECT_EQ(Load(), BundleLoadingResultCode::Ok);
    EXPECT_EQ(server.Requests().size(), asked);
}

TEST_F(RemoteBundles, TimeOutIfTheServerStopsResponding) {
    server.Write("misbehave", "stall /bundles");
    EXPECT_EQ(Load(0.05), BundleLoadingResultCode::ConnectionProblem);
    const auto stalled = bundles->DownloadOf("songs");
    EXPECT_GT(stalled.LoadedSize, 0);
    EXPECT_GT(stalled.TotalSize, stalled.LoadedSize);
    EXPECT_EQ(stalled.NetworkStatusCode, 408);
    server.Write("misbehave", "");
    EXPECT_EQ(Load(), BundleLoadingResultCode::Ok);
    EXPECT_EQ(bundles->DownloadOf("songs").ErrorMessage, "");
}

TEST_F(RemoteBundles, AreDownloadedAgainAfterAnyError) {
    for (const auto* fault : {"cut /bundles", "nonsense", "refuse"}) {
        server.Write("misbehave", fault);
        EXPECT_NE(Load(), BundleLoadingResultCode::Ok) << fault;
        EXPECT_EQ(bundles->GetBundleStatus("songs"), BundleStatusCode::ErrorLoading);
        EXPECT_FALSE(bundles->IsCached("songs"));
    }
    server.Write("misbehave", "");
    server.Write("bundles/songs/words/a.txt", "not what the list says");
    EXPECT_NE(Load(), BundleLoadingResultCode::Ok);
    server.Write("bundles/songs/words/a.txt", "la");
    EXPECT_EQ(Load(), BundleLoadingResultCode::Ok);
}

TEST(Launcher, ShowsHowMuchIsDownloaded) {
    const TempFolder files;
    const GameServer server(files.path);
    OpenGame();
    Random noise(1);  // Random bytes can't be compressed, so the archive stays large.
    std::string picture(1 << 20, ' ');
    for (char& byte : picture) byte = static_cast<char>(noise.Below(256));
    auto list = QvAssetBundleManager::ReadList();
    for (auto& bundle : list) {
        if (!bundle.Uid.starts_with("graphics_character")) continue;
        bundle.IsLocal = false;
        bundle.RemotePath = R"({"DefaultPath": ")" + server.Address() + "/bundles/" + bundle.Uid + R"(.zip"})";
        server.Write("bundles/" + bundle.Uid + "/picture", picture);
    }
    server.Write("misbehave", "stall /bundles");
    QvAssetBundleService::SetManager(New<QvAssetBundleManager>(list));
    ReloadScene("main");
    std::string told;
    // All texts that the launcher has shown, including the empty one before the download begins.
    std::set<std::string> lines;
    WaitFor([&] {
        const auto launcher = UIService::Current()->GetShowed("LauncherWindow");
        if (!launcher) return false;
        told = launcher->Owner()->Find("bar/label")->Get<Label>()->Text();
        lines.insert(launcher->Owner()->Find("#info")->Get<Label>()->Text());
        return told.find(" 0.50/") != told.npos && lines.size() > 2;
    });
    EXPECT_TRUE(told.ends_with(".00 Mb")) << told;
    RunUntilOpen();  // The game must open although the downloads never end.
}
