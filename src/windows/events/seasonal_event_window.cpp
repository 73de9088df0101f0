// Shows the chain of a season as far as the player has found it. Highlights the last piece that was found.
#include "core/localization.h"
#include "events/event_manager.h"
#include "events/event_windows.h"
#include "progress/codex.h"
#include "quests/quests_data_manager.h"
#include "quests/task_kinds.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"
#include "windows/events/event_look.h"
#include "windows/quests/codex_item.h"

namespace {
class SeasonalEventWindow : public Showing<SeasonPieces, Popup> {
public:
    static void Describe(Fields<SeasonalEventWindow>& f) {
        f.Bind("#message", &SeasonalEventWindow::message_)
            .Bind("panel/content/timerLabel", &SeasonalEventWindow::time_);
        f.Bind("panel/content/iconAnchor", &SeasonalEventWindow::picture_);
        f.Bind("panel/content/inset/scroll", &SeasonalEventWindow::scroll_);
        f.Bind("panel/content/inset/scroll/content", &SeasonalEventWindow::chain_);
        f.Bind("panel/content/showButton", &SeasonalEventWindow::show_);
        f.Handler("OnClickShow", &SeasonalEventWindow::OnClickShow);
    }
    void OnShow() override {
        const auto event = Model().Event;
        if (!event) return Close();
        const std::string key(event->Settings.WindowKey);
        SetTitle(EventLook::EventText(key, "title"));
        message_->SetText(LocalizationService::Get("window." + key + ".descriptoion"));
        picture_->Show(key + "WindowIcon");
        SetText(*show_, LocalizationService::Get("common.button.show"));
        ticks_ = event->TimeController->OnTimeChanged.Connect(this, &SeasonalEventWindow::ShowTime);
        ends_ = EventGamesLogicComponent::Current()->OnStateChanged.Connect(this, [this](EventGame& changed) {
            if (Model().Event == &changed && changed.State() > EventGameState::InProgress) Close();
        });
        ShowTime();
        ShowChain(event->Settings.Chain);
    }
    void OnClickShow() {
        const std::string key = "window." + std::string(Model().Event->Settings.WindowKey) + ".hint.";
        UIService::Current()->ShowWindow(EventHint{LocalizationService::Get(key + "title"),
                                                   LocalizationService::Get(key + "message"),
                                                   std::string(Model().Event->Settings.WindowKey)});
    }
    void OnClose() override {
        ticks_.Stop();
        ends_.Stop();
    }
    void OnClosed() override { picture_->Show(""); }

private:
    void ShowTime() {
        if (Model().Event)
            time_->SetText(EventLook::TimeLeft("window.Seasonal.timeLeft", *Model().Event->TimeController));
    }
    // Returns the last piece of the chain that the player has found. `otherwise`: returned if the season's quest isn't
    // active.
    static int LastFound(int otherwise) {
        if (const auto quests = GameData<QuestsDataManager>())
            for (const auto& quest : quests->ActiveQuests())
                if (const auto* task = dynamic_cast<const TaskSeasonalPieceEntity*>(quest->FirstTask().Get()))
                    return task->CurrentPieceId();
        return otherwise;
    }
    void ShowChain(int first) {
        const auto codex = GameData<CodexDataManager>();
        if (!codex) return;
        const auto chain = GetCodexItemsForChainAndFocus(*codex, LastFound(first), kWholeChain, {true, false, true});
        CodexItemView::Fill(*chain_, chain);
        chain_->Owner()->box->LayOutNow();
        const auto wanted = std::ranges::find(chain, CodexItemState::Highlighted, &CodexItemDef::State) - chain.begin();
        const auto last = std::max<std::ptrdiff_t>(1, static_cast<std::ptrdiff_t>(chain.size()) - 1);
        scroll_->SetPosition({wanted > last ? 0.F : static_cast<float>(wanted) / static_cast<float>(last), 0.5F});
    }
    Handle<Label> message_, time_;
    Handle<Icon> picture_;
    Handle<ScrollView> scroll_;
    Handle<List> chain_;
    Handle<Button> show_;
    Connection ticks_, ends_;
};
const InTemplates<SeasonalEventWindow, Popup> registered("SeasonalEventWindow");
}  // namespace
