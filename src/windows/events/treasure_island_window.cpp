// Explains the treasure islet: treasures lie under silver mist, and silver light lifts the mist. The button shows where
// silver light comes from.
#include "board/piece_type.h"
#include "core/localization.h"
#include "events/event_manager.h"
#include "events/event_windows.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"
#include "windows/events/hint_picture.h"

namespace {
class TreasureIslandWindow : public Popup {
public:
    static void Describe(Fields<TreasureIslandWindow>& f) {
        f.Bind("#Message1", &TreasureIslandWindow::message1_)
            .Bind("#Message2", &TreasureIslandWindow::message2_)
            .Bind("#ButtonAccept", &TreasureIslandWindow::accept_)
            .Handler("OnClick", &TreasureIslandWindow::OnClick);
    }
    void OnShow() override {
        asks_ = false;
        SetTitle(LocalizationService::Get("window.TreasureIsland.title"));
        message1_->SetText(LocalizationService::Get("window.TreasureIsland.message1"));
        message2_->SetText(LocalizationService::Get("window.TreasureIsland.message2"));
        SetText(*accept_, LocalizationService::Get("common.button.show"));
    }
    void OnClick() {
        asks_ = true;
        Close();
    }
    void OnClosed() override {
        if (!std::exchange(asks_, false)) return;
        const auto events = EventGamesLogicComponent::Current();
        const auto season = events ? events->Active(EventGroup::Seasonal) : nullptr;
        UIService::Current()->ShowWindow(EventHint{LocalizationService::Get("window.TreasureIsland.hint.title"),
                                                   LocalizationService::Get("window.TreasureIsland.hint.message"),
                                                   "TreasureIsland",
                                                   season ? season->Settings.Chain : PieceType::SN_B1});
    }

private:
    Handle<Label> message1_, message2_;
    Handle<Button> accept_;
    bool asks_ = false;
};
const InTemplates<TreasureIslandWindow, Popup> registered("TreasureIslandWindow");

// Picture that explains where silver light comes from: shows a piece of the season's chain. Such pieces give silver
// light.
class TreasureIslandHint : public HintPicture {
public:
    static void Describe(Fields<TreasureIslandHint>& f) {
        f.Bind("#PieceAnchor1", &TreasureIslandHint::first_).Bind("#PieceAnchor2", &TreasureIslandHint::second_);
        f.Bind("#PieceAnchor3", &TreasureIslandHint::third_);
    }
    void ShowAbout(int piece) override {
        for (const auto& icon : {first_, second_, third_}) icon->Show(PieceType::Parse(piece));
    }

private:
    Handle<Icon> first_, second_, third_;
};
const InTemplates<TreasureIslandHint> treasure_hint("TreasureIslandHint");
}  // namespace
