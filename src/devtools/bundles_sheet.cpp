// All bundles of content: which are on this device, and which are open.
#include "core/asset_bundles.h"
#include "core/localization.h"
#include "devtools/choices.h"
#include "engine/system/bundles.h"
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
        changes_ = QvAssetBundleService::Current()->OnUpdateBundleStatusEvent.Connect(this, [this] { OnShow(); });
    }
    void OnClose() override { changes_.Stop(); }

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
        Choices row{Format("{0}\n<color={1}>{2}</color>{3}{4}{5}", uid, look.color, look.name,
                           bundle.IsLocal ? ", came with the game" : "", is_cached ? ", on this device" : "",
                           bundle.Address().empty() ? "" : "\n" + bundle.Address()),
                    {}};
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
};
const InTemplates<AssetBundlesDebugWindow, Popup> bundles("AssetBundlesDebugWindow");
}  // namespace
