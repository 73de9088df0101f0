// Bundles that are fetched over the wire, whatever comes of it.
#include "engine/system/bundles.h"
#include <gtest/gtest.h>
#include "core/addresses.h"
#include "core/asset_bundles.h"
#include "engine/scene/frame.h"
#include "engine/system/codecs.h"
#include "engine/system/resources.h"
#include "engine/system/zip.h"
#include "server/server.h"
#include "support/temp_folder.h"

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
    BundleLoadingResultCode Load() {
        std::optional<BundleLoadingResultCode> result;
        bundles->Load("songs", Always{[&](BundleLoadingResultCode code) { result = code; }});
        EXPECT_FALSE(result) << "never inside the call";
        while (!result) {
            Frame::Step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return *result;
    }
    TempFolder files;
    GameServer server{files.path};
    std::shared_ptr<QvAssetBundleManager> bundles;
};
}  // namespace

TEST_F(RemoteBundles, ComeOnceAndStayOnTheDevice) {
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

TEST_F(RemoteBundles, AreFetchedAgainAfterWhateverWentWrong) {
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
