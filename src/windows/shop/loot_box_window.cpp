// Window with the possible contents of chests, and their chances.
#include "board/piece_type.h"
#include "core/localization.h"
#include "engine/system/culture.h"
#include "ui/hint_arrows.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/window.h"
#include "world/treasures/chances.h"

namespace {
class LootBoxPiece : public ListItem<LootBoxModel::Chance> {
public:
    static void Describe(Fields<LootBoxPiece>& f) {
        f.Bind("piece", &LootBoxPiece::piece_).Bind("label", &LootBoxPiece::percent_);
    }
    void OnFill() override {
        piece_->Show(PieceType::Parse(Item().Piece));
        percent_->SetText(Culture::Number(Item().Percent) + "%");
    }

private:
    Handle<Icon> piece_;
    Handle<Label> percent_;
};
const InTemplates<LootBoxPiece, AnyListItem> piece("LootBoxPiece");

class LootBoxSlot : public ListItem<LootBoxModel::Slot> {
public:
    static void Describe(Fields<LootBoxSlot>& f) {
        f.Bind("icon", &LootBoxSlot::icon_).Bind("label", &LootBoxSlot::label_);
        f.Bind("list/content", &LootBoxSlot::pieces_).Bind("btnInfo", &LootBoxSlot::info_);
    }
    void OnCreated() override {
        info_->OnClick.Connect(this, [this] {  // A second tap hides the explanation.
            auto& hints = Window::Of(*Owner())->Hints();
            const bool again = static_cast<bool>(bubble_);
            hints.ClearArrows();
            if (again) return;
            bubble_ =
                InThisUse(hints.ShowBubble(*info_->Owner(), LocalizationService::Get("window.market.hint")).Get());
        });
    }
    void OnFill() override {
        icon_->SetSprite("tabIcon" + Item().Kind);
        label_->SetText(Item().Label);
        pieces_->Fill<LootBoxPiece>(Item().Pieces);
        pieces_->Scroll()->SetPosition({0, 0});
    }
    void OnReturned() override { pieces_->Clear(); }

private:
    Handle<Image> icon_;
    Handle<Label> label_;
    Handle<List> pieces_;
    Handle<Button> info_;
    Handle<HintArrow> bubble_;
};
const InTemplates<LootBoxSlot, AnyListItem> slot("LootBoxSlot");

class LootBoxWindow : public Showing<LootBoxModel, Popup> {
public:
    static void Describe(Fields<LootBoxWindow>& f) {
        f.Bind("panel", &LootBoxWindow::panel_);
        f.Bind("#message", &LootBoxWindow::message_).Bind("panel/content/inset/list/content", &LootBoxWindow::slots_);
    }
    void OnShow() override {
        // The height of the window depends on the number of slots.
        constexpr float kFrame = 222, kSlot = 284, kMaxHeight = 856;
        const auto slots = static_cast<float>(std::max<std::size_t>(1, Model().Slots.size()));
        panel_->SetSize({panel_->Size().x, std::min(kFrame + kSlot * slots, kMaxHeight)});
        SetTitle(Model().Title);
        message_->SetText(Model().Message);
        slots_->Fill<LootBoxSlot>(Model().Slots);
        slots_->Scroll()->SetPosition({0, 1});
    }

private:
    Handle<Box> panel_;
    Handle<Label> message_;
    Handle<List> slots_;
};
const InTemplates<LootBoxWindow, Popup> registered("LootBoxWindow");
}  // namespace
