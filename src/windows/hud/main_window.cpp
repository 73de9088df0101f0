#include "windows/hud/main_window.h"
#include <algorithm>
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/camera_manipulator.h"
#include "board/first_board.h"
#include "core/analytics.h"
#include "engine/app/application.h"
#include "engine/scene/moves.h"
#include "engine/ui/controls.h"
#include "fields/field_data_manager.h"
#include "profile/field_names.h"
#include "publisher/wickery.h"
#include "views/open_question.h"
#include "windows/hud/quit_message.h"

namespace {
const InTemplates<MainWindow, Window> registered("MainWindow");

constexpr struct {
    const char *button, *window;
    bool is_everywhere;  // Also visible on event islands.
} kButtons[] = {
    {"leftButtonsCanvasGroups/optionsBaseButton", "SettingsWindow", true},
    {"rightButtonsCanvasGroups/dailyObjectiveBaseButton", "DailyQuestWindow", false},
    {"rightButtonsCanvasGroups/codexBaseButton", "CodexWindow", true},
    {"bottomButtonsCanvasGroups/shopBaseButton", "MarketWindow", true},
    {"bottomButtonsCanvasGroups/orderBaseButton", "OrdersWindow", false},
};

bool IsOnMainIsland() {
    const auto field = GameData<FieldDataManager>();
    return !field || field->Settings().Name == GameFieldNames::MAIN_FIELD_NAME;
}

// Fades the window in while the loading screen fades out.
void FadeIn(Window& window) {
    auto* all = window.Owner()->Parent();
    all->box->SetAlpha(0);
    Tween::Kill(all);
    Tween(&window).RealTime().Tagged(all).Append(FadeTo(all->box, 1, 0.3));
}

class ResourcePanelWindow : public Window {
public:
    static void Describe(Fields<ResourcePanelWindow>&) {}
    void OnShow() override {
        const bool home = IsOnMainIsland();
        const auto show = [&](const std::string& panel, bool on) {
            Owner()->Find("resourceContainerDown/#ResourcePanelContainerDown" + panel)->SetActive(on);
        };
        for (const char* panel : {"Energy", "Worker", "Mana"}) show(panel, home);
        show("EventEnergy", !home);
        Owner()->Find("#ResourcePanelContainerDownBack")->SetActive(!home);
    }

protected:
    void AnimateShow() override { FadeIn(*this); }
};
const InTemplates<ResourcePanelWindow, Window> purse("ResourcePanelWindow");
}  // namespace

void MainWindow::Describe(Fields<MainWindow>& f) {
    f.Bind("questsCanvasGroup", &MainWindow::quests_).Bind("leftButtonsCanvasGroups", &MainWindow::left_);
    f.Bind("rightButtonsCanvasGroups", &MainWindow::right_).Bind("bottomButtonsCanvasGroups", &MainWindow::bottom_);
    f.Bind("levelCanvasGroup", &MainWindow::level_);
}
void MainWindow::OnCreated() {
    for (const auto& [button, window, is_everywhere] : kButtons)
        Owner()->Find(button)->Get<Button>()->OnClick.Connect(this, [name = window] {
            const auto ui = UIService::Current();
            if (ui->IsAnyOpen()) return;
            if (const auto board = FirstBoard()) board->Events().Raise(ClosePieceUI{});
            AnalyticsService::Current()->SendWindowOpened(name);
            ui->ShowWindow(name);
        });
}
void MainWindow::OnShow() {
    for (const auto& [button, window, is_everywhere] : kButtons)
        Owner()->Find(button)->SetActive(UIService::Current()->Exists(window) && (is_everywhere || IsOnMainIsland()));
    Owner()->Find("inboxGroup")->SetActive(static_cast<bool>(WickeryService::Current()));
    level_->SetActive(IsOnMainIsland());
    bottom_->Owner()->Find("removeCanvasGroup")->SetActive(IsOnMainIsland());
    UIService::Current()->OnCloseQuery = Always{[] {
        // The back key first cancels a drag: a dragged piece returns to its cell.
        if (std::ranges::any_of(Touch::Fingers(), &Finger::dragging)) return Touch::CancelAll();
        const auto question = BoardPart<OpenQuestion>();
        if (!question || !question->Close()) AskToQuit();
    }};
    Application::OnClose = Always{LeaveGame};
    // The areas that panels cover at the edges of the screen. Bubbles and effects on the board avoid them.
    if (const auto board = FirstBoard())
        board->BoardDef()->ViewCamera->panels = {IsOnMainIsland() ? 0.18F : 0, 0, 0.16F, 0.1F};
    for (const auto& side : {quests_, left_, right_, bottom_}) {
        side->SetAlpha(1);
        side->interactive = true;
    }
}
void MainWindow::AnimateShow() { FadeIn(*this); }
void MainWindow::FadeSides(bool visible) {
    for (const auto& side : {quests_, left_, right_, bottom_}) {
        side->interactive = visible;
        Tween::Kill(side);
        Tween(this).Tagged(side).Append(FadeTo(&*side, visible ? 1.F : 0.F, 0.5));
    }
}
