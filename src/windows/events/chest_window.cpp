// Window of a chest that the player has tapped: shows what the chest may contain, and a button that opens it.
#include "board/piece_type.h"
#include "core/localization.h"
#include "ui/button_look.h"
#include "ui/hint_line.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/ui_manager.h"
#include "world/treasures/chest.h"

namespace {
class PossiblePiece : public ListItem<std::string> {
public:
    static void Describe(Fields<PossiblePiece>& f) { f.Bind("piece", &PossiblePiece::piece_); }
    void OnFill() override { piece_->Show(Item()); }

private:
    Handle<Icon> piece_;
};
const InTemplates<PossiblePiece> possible_piece("PossiblePiece");

class ChestMessageWindow : public Showing<ChestMessage, Popup> {
public:
    static void Describe(Fields<ChestMessageWindow>& f) {
        f.Bind("#message", &ChestMessageWindow::message_)
            .Bind("#ChestAnchor", &ChestMessageWindow::chest_)
            .Bind("#Delimiter", &ChestMessageWindow::delimiter_)
            .Bind("panel/content/#Content/content", &ChestMessageWindow::content_)
            .Bind("#OpenButton", &ChestMessageWindow::open_)
            .Handler("OnOpenClick", &ChestMessageWindow::OnOpenClick);
    }
    void OnShow() override {
        opens_ = false;
        const auto chest = Model().Chest;
        const int type = chest ? chest->ContextPiece()->PieceType() : +PieceType::None;
        const std::string key = PieceType::Is(type, PieceTypeFilter::Bag) ? "window.chest.sack" : "window.chest";
        // Parcels, caskets and keeper's chests have their own name as the title. All other chests share one title, and
        // all seed bags another.
        const auto name = "piece.name." + PieceType::Parse(type);
        SetTitle(LocalizationService::Get(PieceType::Is(type, PieceTypeFilter::Ignore) ? name : key + ".title"));
        message_->SetText(LocalizationService::Get(key + ".message"));
        delimiter_->SetText(LocalizationService::Get("window.chest.chance"));
        SetText(*open_, LocalizationService::Get("common.button.unlock"));
        chest_->Show(chest ? PieceType::Parse(type) : "");
        content_->Fill<PossiblePiece>(chest ? chest->PossiblePieces() : std::vector<std::string>());
        content_->Scroll()->SetPosition({0, 0});
    }
    void OnOpenClick() {
        opens_ = Model().Chest && Model().Chest->HasRoom();
        if (!opens_) HintLine::AddNoFreeSpaceError();
        Close();
    }
    void OnClosed() override {  // The chest opens only now, so that no window hides its pieces.
        chest_->Show("");
        const auto chest = std::exchange(Model().Chest, nullptr);
        if (opens_ && chest) chest->Open();
    }

private:
    Handle<Label> message_, delimiter_;
    Handle<Icon> chest_;
    Handle<List> content_;
    Handle<Button> open_;
    bool opens_ = false;
};
const InTemplates<ChestMessageWindow, Popup> registered("ChestMessageWindow");
}  // namespace
