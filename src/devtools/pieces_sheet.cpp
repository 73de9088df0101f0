// Tool window that adds pieces to the board. Pieces are found in lists or by typing. Buttons add one or more near the
// screen centre, Return adds one, and a piece can be dragged from the window to a cell.
#include "board/board_events.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "devtools/board_tools.h"
#include "devtools/piece_lists.h"
#include "engine/ui/text_field.h"
#include "merge/new_piece.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/window.h"

namespace {
BoardController& Board() { return *FirstBoard(); }

class PieceTab : public ListItem<std::string> {
public:
    static void Describe(Fields<PieceTab>& f) { f.Bind("face/frame", &PieceTab::frame_); }
    void OnCreated() override {
        Owner()->Get<Button>()->OnClick.Connect(this, [this] { Select(); });
    }
    void OnFill() override {
        SetText(*Owner()->Get<Button>(), Item());
        OnSelect(false);
    }
    void OnSelect(bool on) override { frame_->SetColor(*Color::From(on ? "#FFE2A0" : "#C9D2DE")); }

private:
    Handle<Image> frame_;
};
const InTemplates<PieceTab, AnyListItem> tab("PieceTab");

class PieceCard : public ListItem<int> {
public:
    static void Describe(Fields<PieceCard>& f) {
        f.Bind("#Anchor", &PieceCard::icon_).Bind("#NameLabel", &PieceCard::name_).Bind("#IdLabel", &PieceCard::id_);
    }
    void OnCreated() override {
        auto* button = Owner()->Get<Button>();
        button->OnClick.Connect(this, [this] { Select(); });
        button->OnDrag.Connect(this,
                               [this](int finger) { Board().GetComponent<NewPieceComponent>()->Take(finger, Item()); });
    }
    void OnFill() override {
        icon_->Show(PieceType::Parse(Item()));
        name_->SetText(PieceType::Parse(Item()));
        id_->SetText(std::to_string(Item()));
        OnSelect(false);
    }
    void OnSelect(bool on) override { Owner()->Get<Image>()->SetColor(*Color::From(on ? "#FFE2A0" : "#FFFFFF")); }

private:
    Handle<Icon> icon_;
    Handle<Label> name_, id_;
};
const InTemplates<PieceCard, AnyListItem> card("PieceCard");

class PiecesCheatSheetWindow : public Popup {
public:
    static void Describe(Fields<PiecesCheatSheetWindow>& f) {
        f.Bind("#Input", &PiecesCheatSheetWindow::typed_).Bind("#StatsLabel", &PiecesCheatSheetWindow::count_);
        f.Bind("#TabsContainer", &PiecesCheatSheetWindow::tabs_).Bind("#Container", &PiecesCheatSheetWindow::pieces_);
        f.Bind("#SpawnPanelContent", &PiecesCheatSheetWindow::chosen_);
        f.Bind("#SpawnIcoAnchor", &PiecesCheatSheetWindow::picture_);
        f.Handler("OnClickSpawn", &PiecesCheatSheetWindow::Spawn);
    }
    void OnCreated() override {
        typed_->OnChange.Connect(this, [this] { tabs_->Select(kFound); });
        typed_->OnReturn.Connect(this, [this] {
            Spawn(1);
            typed_->Focus();  // Return ends the input, so give the focus back to the text field.
        });
        tabs_->OnSelect.Connect(this, &PiecesCheatSheetWindow::ShowTab);
        pieces_->OnSelect.Connect(this, [this](int index) { Choose(pieces_->At<PieceCard>(index)->Item()); });
    }
    void OnShow() override {
        SetTitle("Cheat Sheet");
        Hide(false);
        recent_.clear();
        std::vector<std::string> names{"Filter", "Recent"};
        for (const auto& list : PieceLists()) names.push_back(list.Name);
        tabs_->Fill<PieceTab>(names);
        tabs_->Select(typed_->Text().empty() ? kLists : kFound);
        added_ =
            Board().Events().On<PieceAdded>().Connect(this, [this](const PieceAdded& e) { Remember(e.PieceType); });
        const auto drag = Board().GetComponent<NewPieceComponent>();
        drag->OnBegin.Connect(this, [this] { Hide(true); });
        drag->OnEnd.Connect(this, [this] { Hide(false); });
    }
    void OnOpened() override { typed_->Focus(); }
    void OnClose() override {
        added_.Stop();
        const auto drag = Board().GetComponent<NewPieceComponent>();
        drag->OnBegin.Disconnect(this);
        drag->OnEnd.Disconnect(this);
    }

private:
    static constexpr int kFound = 0, kRecent = 1, kLists = 2;  // Tab indices. kLists: the first of PieceLists().
    static constexpr std::size_t kMost = 31, kMostRecent = 10;

    void ShowTab(int tab) {
        if (tab == kFound) return ShowFound();
        Show(tab == kRecent ? recent_ : PieceLists()[static_cast<std::size_t>(tab - kLists)].Pieces);
    }
    void ShowFound() {
        auto found = FindPieces(typed_->Text());
        count_->SetText(
            Format("Matches: {0}{1}/{2}", found.size(), found.size() > kMost ? "*" : "", AllPieces().size()));
        found.resize(std::min(found.size(), kMost));
        Show(found);
    }
    void Show(const std::vector<int>& pieces) {
        pieces_->Fill<PieceCard>(pieces);
        pieces_->Scroll()->SetPosition({0, 0});
        if (pieces.empty()) Choose(PieceType::None);
        else pieces_->Select(0);
    }
    void Choose(int piece) {
        piece_ = piece;
        chosen_->SetActive(piece != PieceType::None);
        picture_->Show(piece == PieceType::None ? "" : PieceType::Parse(piece));
    }
    void Remember(int piece) {
        std::erase(recent_, piece);
        recent_.insert(recent_.begin(), piece);
        recent_.resize(std::min(recent_.size(), kMostRecent));
        if (tabs_->Selected() == kRecent) Show(recent_);
    }

    void Spawn(int count) {
        if (piece_ != PieceType::None) BringPieces(piece_, count);
    }
    void Hide(bool on) {
        Owner()->box->SetAlpha(on ? 0.0F : 1.0F);
        Owner()->box->catches = !on;
    }

    Handle<TextField> typed_;
    Handle<Label> count_;
    Handle<List> tabs_, pieces_;
    Handle<SceneObject> chosen_;
    Handle<Icon> picture_;
    int piece_ = PieceType::None;
    std::vector<int> recent_;  // Types added since the window opened, latest first.
    Connection added_;
};
const InTemplates<PiecesCheatSheetWindow, Popup> registered("PiecesCheatSheetWindow");
}  // namespace
