// Tool window with all asset bundles: whether they are on this device, whether they are loaded, and the progress or
// error of their downloads.
#include "core/asset_bundles.h"
#include "core/localization.h"
#include "devtools/choices.h"
#include "engine/base/clock.h"
#include "engine/system/bundles.h"
#include "engine/system/plain_text.h"
#include "ui/window.h"

namespace {
class AssetBundlesDebugWindow : public Popup {
public:
    static void Describe(Fields<AssetBundlesDebugWindow>& f) { f.Bind("#Content", &AssetBundlesDebugWindow::bundles_); }
    void OnShow() override {
        SetTitle("Remote asset bundles");
        auto all = QvAssetBundleService::Current()->List();
        std::ranges::stable_partition(all, &QvAssetBundleData::IsLocal);
        std::vector<Choices> rows;
        for (const auto& bundle : all) rows.push_back(About(bundle));
        bundles_->Fill<ChoicesRow>(rows);
        changes_ =
            QvAssetBundleService::Current()->OnUpdateBundleStatusEvent.Connect(this, [this] { has_changed_ = true; });
        has_changed_ = false;
        filled_at_ = Clock::RealNow();
    }
    void Update() override {
        // Shortest time between two refills of the list, in seconds. A refill replaces the buttons, and a download
        // changes its status so often that no button could be pressed without this pause.
        constexpr double kMinInterval = 0.5;
        if (has_changed_ && Clock::RealNow() - filled_at_ > kMinInterval) OnShow();
    }
    void OnClose() override {
        changes_.Stop();
        has_changed_ = false;
    }

private:
    Choices About(const QvAssetBundleData& bundle) {
        using enum BundleStatusCode;
        struct Look {
            BundleStatusCode status;
            const char *color, *name;
        };
        constexpr Look kLooks[]{{NotLoaded, "#0000FF", "NotLoaded"},  {Loading, "#A07A00", "Loading"},
                                {LoadingStart, "#A07A00", "Loading"}, {Loaded, "#1C8A1C", "Loaded"},
                                {ErrorLoading, "#FF0000", "Error"},   {Undefined, "#808080", "Undefined"}};
        const std::string uid = bundle.Uid;
        const auto manager = QvAssetBundleService::Current();
        const auto status = manager->GetBundleStatus(uid);
        const auto& look = *std::ranges::find(kLooks, status, &Look::status);
        const bool is_cached = manager->IsCached(uid);
        const auto download = manager->DownloadOf(uid);
        const auto kilobytes = [](std::int64_t bytes) { return FloatText(static_cast<float>(bytes) / 1024); };
        Choices row{Format("{0}\n<color={1}>{2}</color>{3}{4}", uid, look.color, look.name,
                           bundle.IsLocal ? ", came with the game" : "", is_cached ? ", on this device" : ""),
                    {}};
        if (!bundle.IsLocal)
            row.Text += Format(", {0}/{1} kB", kilobytes(download.LoadedSize), kilobytes(download.TotalSize));
        if (status == ErrorLoading) row.Text += Format("\n{0}: {1}", download.NetworkStatusCode, download.ErrorMessage);
        else if (!bundle.Address().empty()) row.Text += "\n" + bundle.Address();
        if (is_cached && !bundle.IsLocal)
            row.All.push_back({"Clear cache", false, [this, uid] {
                                   QvAssetBundleService::Current()->UnloadCachedBundle(uid);
                                   Bundles::Drop(uid);
                                   OnShow();
                               }});
        if (status == Loaded)
            row.All.push_back({"Unload", false, [uid] { QvAssetBundleService::Current()->UnloadCachedBundle(uid); }});
        if (status == NotLoaded || status == ErrorLoading)
            row.All.push_back({"Load", false, [uid] { QvAssetBundleService::Current()->Load(uid); }});
        return row;
    }

    Handle<List> bundles_;
    Connection changes_;
    bool has_changed_ = false;
    double filled_at_ = 0;
};
const InTemplates<AssetBundlesDebugWindow, Popup> bundles("AssetBundlesDebugWindow");
}  // namespace
