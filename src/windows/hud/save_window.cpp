// The player chooses which of their saves to keep, and confirms that the others will be lost. They can't close the
// window without a choice.
#include "core/currency.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "engine/app/application.h"
#include "engine/system/plain_text.h"
#include "online/save_choice.h"
#include "profile/user_purchases.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/ui_manager.h"

namespace {
constexpr auto kAreYouSure = "ReplacedIslands";

std::string Text(std::string_view key) { return LocalizationService::Get(key, key); }

bool IsInCloud(const SaveSlot& slot) { return slot.SlotType == SaveWindowSlotType::Cloud; }
std::string Level(const SaveSlot& slot) {
    return Format(Text("common.message.level"), slot.Profile->CurrentProfile()->GetStorageItem(Currency::Level).Amount);
}
void Draw(const SaveSlot& slot, SceneObject& small_island) {
    small_island.SetActive(true);
    small_island.Find("picture")->Get<Image>()->SetSprite(IsInCloud(slot) ? "ui_island_cloud" : "ui_tablet");
    small_island.Find("level")->Get<Label>()->SetText(Level(slot));
}

struct SaveRow {
    SaveSlot slot;
    Later<> on_accept;
};
class SaveSlotView : public ListItem<SaveRow> {
public:
    static void Describe(Fields<SaveSlotView>& f) {
        f.Bind("#levelLabel", &SaveSlotView::level_).Bind("#currenciesLabel", &SaveSlotView::currencies_);
        f.Bind("#label", &SaveSlotView::date_).Bind("#button", &SaveSlotView::button_);
        f.Bind("#localObj", &SaveSlotView::local_).Bind("#serverObj", &SaveSlotView::server_);
    }
    void OnCreated() override {
        button_->OnClick.Connect(this, [this] { Item().on_accept(); });
    }
    void OnFill() override {
        const auto& slot = Item().slot;
        const bool cloud = IsInCloud(slot);
        local_->SetActive(!cloud);
        server_->SetActive(cloud);
        const auto profile = slot.Profile->CurrentProfile();
        level_->SetText(Level(slot));
        std::string amounts;
        for (const auto currency : {Currency::Experience, Currency::Coins, Currency::Crystals})
            amounts += Format("{0}<sprite name=icon_{1}><indent=52px>{2}</indent>", amounts.empty() ? "" : "\n",
                              currency, profile->GetStorageItem(currency).Amount);
        currencies_->SetText(amounts);
        const std::string age =
            slot.Age ? DateTimeExtension::TimeFormat(*slot.Age, {.colon = false, .days = true}) : "";
        date_->SetText(slot.Age ? Format(Text("window.progress.save.state.then"), Trimmed(age))
                                : Text("window.progress.save.state.current"));
        SetText(*button_, Text(cloud ? "window.progress.save.button.server" : "window.progress.save.button.device"));
    }

private:
    Handle<Label> level_, currencies_, date_;
    Handle<Button> button_;
    Handle<SceneObject> local_, server_;
};
const InTemplates<SaveSlotView> slot("SaveSlotView");

class SaveWindow : public Showing<SaveWindowModel, Popup> {
public:
    static void Describe(Fields<SaveWindow>& f) {
        f.Bind("#message", &SaveWindow::message_)
            .Bind("#content", &SaveWindow::slots_)
            .Bind("panel", &SaveWindow::frame_);
    }
    void OnShow() override {
        const auto& all = Model().Profiles;
        SetTitle(Text(all.size() > 2   ? "window.progress.save.title.three"
                      : all.size() > 1 ? "window.progress.save.title"
                                       : "window.progress.save.title.one"));
        message_->SetText(Model().Message);
        constexpr float kSlot = 590, kFrame = 100;
        frame_->SetSize({kFrame + kSlot * std::max(2.F, static_cast<float>(all.size())), frame_->Size().y});
        // If there are three saves, they fill a wide screen. On narrower screens, the window is scaled to the width.
        square = all.size() > 2 ? Vec2{1.7F, 0} : Vec2{1.33F, 1};
        std::vector<SaveRow> rows;
        for (const auto& one : all) rows.push_back({one, {this, [this, i = rows.size()] { Ask(i); }}});
        slots_->Fill<SaveSlotView>(rows);
        chosen_.reset();
        shown_ = DeviceClock::Monotonic();
        // Closes the window when the player comes back to the game, as the saves may have changed.
        back_ = Application::OnPause.Connect(this, [this](bool paused) {
            constexpr std::int64_t kFresh = 10'000;  // In milliseconds. A window that has just opened stays open.
            if (paused || !Model().ShouldAutoCloseOnAppUnpause || DeviceClock::Monotonic() - shown_ < kFresh) return;
            const auto ui = UIService::Current();
            const auto* over_it = ui->GetShowedModel<Message>();
            if (over_it && over_it->Content == kAreYouSure) ui->CloseWindow(Message::kWindow);
            Close();
        });
    }
    void OnClose() override { back_.Stop(); }
    void OnClosed() override {
        const auto model = std::exchange(Model(), {});
        if (const auto chosen = std::exchange(chosen_, {})) model.OnAccept(*chosen);
    }
    void OnBack() override {}

private:
    void Ask(std::size_t which) {
        if (!IsOpen()) return;
        auto gone = Model().Profiles;
        const SaveSlot kept = gone.at(which);
        gone.erase(gone.begin() + static_cast<std::ptrdiff_t>(which));
        const Later<> keep{this, [this, kept] {
                               chosen_ = kept;
                               Close();
                           }};
        if (gone.empty()) return keep();
        std::string says;
        for (const auto& one : gone)
            says += (says.empty() ? "" : "\n") + Text(IsInCloud(one) ? "window.progress.override.gone.cloud"
                                                      : one.IsPlayed ? "window.progress.override.gone.played"
                                                                     : "window.progress.override.gone.device");
        Message{.Title = Text("window.progress.override.title"),
                .Text = says,
                .Content = kAreYouSure,
                .OnContent = Always{[kept, gone](SceneObject& picture) {
                    Draw(kept, *picture.Find("kept"));
                    Draw(gone.front(), *picture.Find("gone"));
                    picture.Find("gone_too")->SetActive(false);
                    if (gone.size() > 1) Draw(gone.back(), *picture.Find("gone_too"));
                }},
                .AcceptLabel = Text("common.button.cancel"),
                .CancelLabel = Text("common.button.override"),
                // Puts "Cancel" under the finger, so that a quick second tap does no harm.
                .IsAcceptLeft = which == 0,
                .OnAccept = Message::Nothing(),
                .OnCancel = keep}
            .Show();
    }
    Handle<Label> message_;
    Handle<List> slots_;
    Handle<Box> frame_;
    std::optional<SaveSlot> chosen_;
    std::int64_t shown_ = 0;
    Connection back_;
};
const InTemplates<SaveWindow, Popup> registered("SaveWindow");
}  // namespace
