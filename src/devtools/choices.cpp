// Sheets whose rows are a text and what one may choose for it: the groups of A/B tests, and bundles of content.
#include "core/asset_bundles.h"
#include "core/localization.h"
#include "engine/system/bundles.h"
#include "profile/ab_tests.h"
#include "ui/button_look.h"
#include "ui/list.h"
#include "ui/window.h"

namespace {
struct Choice {
    std::string Name;
    bool IsTaken = false;
    std::function<void()> Take;
};
class ChoiceButton : public ListItem<Choice> {
public:
    static void Describe(Fields<ChoiceButton>& f) { f.Bind("face/frame", &ChoiceButton::frame_); }
    void OnCreated() override {
        Where()->Get<Button>()->OnClick.Connect(this, [this] {
            const auto take = Item().Take;
            take();
        });
    }
    void OnFill() override {
        constexpr float kLetter = 64, kWord = 170;
        SetText(*Where()->Get<Button>(), Item().Name);
        Where()->box->SetSize({Item().Name.size() < 4 ? kLetter : kWord, Where()->box->Size().y});
        frame_->SetColor(*Color::From(Item().IsTaken ? "#A9E06A" : "#BFE0F7"));
    }

private:
    Handle<Image> frame_;
};
const InTemplates<ChoiceButton, AnyListItem> button("ChoiceButton");

struct Choices {
    std::string Text;
    std::vector<Choice> All;
};
class ChoicesRow : public ListItem<Choices> {
public:
    static void Describe(Fields<ChoicesRow>& f) {
        f.Bind("text", &ChoicesRow::text_).Bind("choices", &ChoicesRow::choices_);
    }
    void OnFill() override {
        text_->SetText(Item().Text);
        choices_->Fill<ChoiceButton>(Item().All);
    }

private:
    Handle<Label> text_;
    Handle<List> choices_;
};
const InTemplates<ChoicesRow, AnyListItem> row("ChoicesRow");

class AbTestCheatSheetWindow : public Popup {
public:
    static void Describe(Fields<AbTestCheatSheetWindow>& f) { f.Bind("#TestsList", &AbTestCheatSheetWindow::tests_); }
    void OnShow() override {
        SetTitle("AB Tests");
        const auto manager = GameData<AbTestDataManager>();
        std::vector<Choices> rows;
        for (const auto& [test, mine] : manager->Tests()) {
            auto& row = rows.emplace_back(Choices{"Test: " + test, {}});
            for (const auto& group : AbTestDataManager::GroupsOf(test))
                row.All.push_back({group.empty() ? "N/A" : std::string(1, static_cast<char>(std::toupper(group[0]))),
                                   group == mine, [this, test, group] {
                                       GameData<AbTestDataManager>()->ForceSetGroup(test, group);
                                       SomethingToSave();
                                       OnShow();
                                   }});
        }
        if (rows.empty()) rows.push_back({"None runs without a server: ./play --server ADDRESS", {}});
        tests_->Fill<ChoicesRow>(rows);
    }

private:
    Handle<List> tests_;
};
const InTemplates<AbTestCheatSheetWindow, Popup> tests("AbTestCheatSheetWindow");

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
