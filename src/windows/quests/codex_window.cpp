// The window of the Book of Things: all pieces that the player can find, as chains on seven tabs. Each new find brings
// a gift to claim. Gifts for parts of a portrait are visible while their islander is selected.
#include "board/piece_type.h"
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "engine/ui/layout.h"
#include "progress/codex.h"
#include "ui/tabs.h"
#include "ui/warning_mark.h"
#include "ui/window.h"
#include "windows/quests/codex_item.h"

namespace {
constexpr int kColumns = 6;
constexpr int kInSight = 2 * kColumns;  // Items of the first chain that are visible without scrolling.

Handle<CodexDataManager> Codex() { return GameData<CodexDataManager>(); }
bool HasUnclaimedGift(const CodexItemDef& islander) { return Codex()->IsAnyPendingRewardForCharChain(islander.Piece); }
bool IsGift(const CodexItemDef& item) { return item.State == CodexItemState::PendingReward; }

// A chain in the list. Contains its items only while it is visible, so that few pictures are loaded at a time.
class CodexChainView : public ListItem<CodexChainDef> {
public:
    static void Describe(Fields<CodexChainView>& f) {
        f.Bind("caption", &CodexChainView::caption_).Bind("items", &CodexChainView::items_);
    }
    void OnFill() override {
        caption_->SetText(Item().Name);
        const auto& grid = *items_->Owner()->Get<Grid>();
        const auto lines = static_cast<float>((Item().ItemDefs.size() + kColumns - 1) / kColumns);
        auto& wants = *items_->Owner()->Get<Wants>();
        wants.best.y = lines * (grid.cell.y + grid.gap.y) - grid.gap.y;
        wants.Changed();
    }
    void Update() override {
        const auto& box = *Owner()->box;
        const auto list = box.Clip();
        const bool seen = !list || (box.InWorld({0, 0}).y < list->top && box.InWorld({0, 1}).y > list->bottom);
        if (seen == (items_->Size() > 0)) return;
        const auto* now = seen ? Codex()->GetCodexContent()->GetChainDefByFirstItemId(FirstPiece()) : nullptr;
        if (now) CodexItemView::Fill(*items_, now->ItemDefs, kColumns);
        else items_->Clear();
    }
    void OnReturned() override { items_->Clear(); }
    int FirstPiece() const { return Item().ItemDefs.front().Piece; }

private:
    Handle<Label> caption_;
    Handle<List> items_;
};
const InTemplates<CodexChainView, AnyListItem> chain("CodexChainView");

// ---- islanders

class CodexIslanderView : public CodexItemView {
public:
    static void Describe(Fields<CodexIslanderView>& f) { f.Bind("#ExclamationMark", &CodexIslanderView::mark_); }
    void OnFill() override {
        CodexItemView::OnFill();
        Medal()->SetScale({1, 1, 1});
        ShowMark();
    }
    void OnSelect(bool on) override {
        Tween::Kill(Medal());
        Tween(this).Tagged(Medal()).Append(ScaleTo(Medal(), on ? 1.2 : 1, 0.25));
    }
    void ShowMark() { mark_->SetActive(HasUnclaimedGift(Item())); }

protected:
    std::string Picture() const override { return CodexItemView::Picture() + "_Icon"; }
    void OnClick() override {
        Select();
        ClaimReward();
    }

private:
    SceneObject* Medal() const { return piece_->Find("icon"); }
    Handle<SceneObject> mark_;
};
const InTemplates<CodexIslanderView, CodexItemView> islander("CodexIslanderView");

// Shows the selected islander: name and description. If the islander is asleep and the player has found a part of the
// portrait, shows the parts instead of the description.
class CodexSelectItem : public Behaviour {
public:
    static void Describe(Fields<CodexSelectItem>& f) {
        f.Bind("icon", &CodexSelectItem::icon_).Bind("question", &CodexSelectItem::question_);
        f.Bind("name", &CodexSelectItem::name_).Bind("message", &CodexSelectItem::message_);
        f.Bind("chain", &CodexSelectItem::chain_);
    }
    void Show(int islander) {
        const auto codex = Codex();
        const auto name = PieceType::Parse(islander);
        const bool awake = codex->IsPieceUnlocked(islander);
        const bool known = codex->IsAnyPieceUnlockedInChain(codex->Chains().GetChain(islander));
        const auto uid = awake ? name : "NPC_Locked";
        icon_->SetSprite(name + "_Icon");
        icon_->SetMaterial(awake ? nullptr : Material::Named("CodexLockedMaterial"));
        question_->SetActive(!known);
        name_->SetText(LocalizationService::Get("piece.name." + uid));
        const bool parts = known && !awake;
        message_->SetText(parts ? "" : LocalizationService::Get("piece.description." + uid));
        if (parts)
            CodexItemView::Fill(
                *chain_,
                GetCodexItemsForChainStartingFrom(*codex, islander, codex->GetCharChainStartIndex(islander), 0,
                                                  kColumns, {.HideCaptions = true}),
                kColumns);
        else chain_->Clear();
    }

private:
    Handle<Image> icon_;
    Handle<SceneObject> question_;
    Handle<Label> name_, message_;
    Handle<List> chain_;
};
const InTemplates<CodexSelectItem> selected("CodexSelectItem");

// ---- the window

class CodexWindow : public Showing<CodexModel, Popup> {
public:
    static void Describe(Fields<CodexWindow>& f) {
        f.Bind("#Toggles", &CodexWindow::tabs_).Bind("#SelectHero", &CodexWindow::selected_);
        f.Bind("panel/content/inset/list/content", &CodexWindow::chains_);
        f.Bind("panel/content/inset/islanders/content", &CodexWindow::islanders_);
        f.Bind("#TopGradient", &CodexWindow::fade_);
    }
    void OnCreated() override {
        tabs_->OnOpen.Connect(this, &CodexWindow::ShowTab);
        islanders_->OnSelect.Connect(this, [this](int i) {
            islander_ = i;
            selected_->Show(islanders_->At<CodexIslanderView>(i)->Item().Piece);
        });
    }
    void OnShow() override {
        SetTitle(LocalizationService::Get("window.codex.title"));
        if (!Codex()) return;
        const auto& tabs = Codex()->GetCodexContent()->TabDefs;
        for (std::size_t i = 0; i < tabs.size(); ++i)
            tabs_->At(static_cast<int>(i))->Owner()->SetActive(!tabs[i].ChainDefs.empty());
        ShowMarks();
        claims_ = Codex()->OnPieceRewardClaimed.Connect(this, &CodexWindow::ShowMarks);
        opened_ = -1;
        islander_ = 0;
        places_.fill({0, 1});
        const auto gift = std::ranges::find_if(tabs, &CodexTabDef::PendingReward);
        const auto first = gift == tabs.end() ? CodexTabName::Characters : gift->Tab;
        tabs_->Open(static_cast<int>(Model().Tab.value_or(first)));
    }
    void OnClosed() override {
        claims_.Stop();
        Model() = {};
    }

private:
    void ShowMarks() {
        const auto content = Codex()->GetCodexContent();
        for (std::size_t i = 0; i < content->TabDefs.size(); ++i)
            tabs_->At(static_cast<int>(i))->SetMark(content->TabDefs[i].PendingReward);
        for (int i = 0; i < islanders_->Size(); ++i) islanders_->At<CodexIslanderView>(i)->ShowMark();
    }

    void ShowTab(int index) {
        if (!Codex()) return;
        const auto content = Codex()->GetCodexContent();
        const auto& tab = content->TabDefs[static_cast<std::size_t>(index)];
        const bool people = tab.Tab == CodexTabName::Characters;
        const auto& left = islanders_->Size() > 0 ? islanders_ : chains_;
        if (opened_ >= 0) places_[static_cast<std::size_t>(opened_)] = left->Scroll()->Position();
        opened_ = index;
        const Vec2 place = tab.PendingReward ? Vec2{0, 1} : places_[static_cast<std::size_t>(index)];
        selected_->Owner()->SetActive(people);
        islanders_->Scroll()->Owner()->SetActive(people);
        chains_->Scroll()->Owner()->SetActive(!people);
        fade_->SetActive(!people);
        Tween::Kill(chains_);
        chains_->Scroll()->by_hand = true;
        if (people) ShowIslanders(tab.ChainDefs.front().ItemDefs, place);
        else ShowChains(tab, place);
    }
    void ShowIslanders(std::vector<CodexItemDef> all, Vec2 place) {
        chains_->Clear();
        for (auto& one : all) one.ShowArrow = false, one.HideCaption = true;
        islanders_->Fill<CodexIslanderView>(all);
        islanders_->Scroll()->SetPosition(place);
        const auto gift = std::ranges::find_if(all, HasUnclaimedGift);
        islanders_->Select(gift == all.end() ? islander_ : static_cast<int>(gift - all.begin()));
    }
    void ShowChains(const CodexTabDef& tab, Vec2 place) {
        islanders_->Clear();
        chains_->Fill<CodexChainView>(tab.ChainDefs);
        chains_->Owner()->box->LayOutNow();
        chains_->Scroll()->SetPosition(place);
        for (int i = 0; i < chains_->Size(); ++i) chains_->At<CodexChainView>(i)->Update();
        for (std::size_t i = 0; i < tab.ChainDefs.size(); ++i) {
            const auto& items = tab.ChainDefs[i].ItemDefs;
            if (Model().Tab == tab.Tab && Model().Chain != 0) {
                if (items.front().Piece == Model().Chain) return ScrollTo(static_cast<int>(i));
                continue;
            }
            const auto gift = std::ranges::find_if(items, IsGift);
            if (gift == items.end()) continue;
            if (i > 0 || gift - items.begin() >= kInSight) ScrollTo(static_cast<int>(i));
            return;
        }
    }
    // The list scrolls after a short pause, so that the player first sees where in the list they are. They can't scroll
    // by hand until the list has stopped.
    void ScrollTo(int index) {
        constexpr float kMargin = 30;
        auto* scroll = chains_->Scroll();
        scroll->by_hand = false;
        Tween(this).Tagged(chains_).Wait(0.3).Call([this, scroll, index] {
            const auto row = chains_->At<CodexChainView>(index);
            if (!row) return;
            chains_->Owner()->box->LayOutNow();
            const auto& all = *chains_->Owner()->box;
            const auto& one = *row->Owner()->box;
            const float spare = all.Size().y - scroll->Owner()->box->Size().y;
            const float above = all.Inside().top - one.Owner()->Position().y - one.Inside().top - kMargin;
            const float place = spare > 0 ? 1 - std::clamp(above / spare, 0.F, 1.F) : 1;
            Tween(this)
                .Tagged(chains_)
                .Append(To(scroll, &ScrollView::Position, &ScrollView::SetPosition, Vec2{0, place}, 1)
                            .Ease(Ease::InOutBack))
                .OnEnd([scroll = Handle(scroll)] { scroll->by_hand = true; });
        });
    }

    Handle<Tabs> tabs_;
    Handle<CodexSelectItem> selected_;
    Handle<List> chains_, islanders_;
    Handle<SceneObject> fade_;
    Connection claims_;
    int opened_ = -1, islander_ = 0;
    std::array<Vec2, 7> places_;  // Last scroll position of each tab.
};
const InTemplates<CodexWindow, Popup> registered("CodexWindow");

// Button on the main screen. Shows a mark while any gift is unclaimed.
class CodexButton : public Behaviour {
public:
    static void Describe(Fields<CodexButton>& f) { f.Bind("face/exclamationMark", &CodexButton::mark_); }
    void OnEnabled() override {
        if (const auto codex = Codex()) {
            finds_ = codex->OnNewItemUnlocked.Connect(this, &CodexButton::Refresh);
            claims_ = codex->OnPieceRewardClaimed.Connect(this, &CodexButton::Refresh);
        }
        Refresh();
    }
    void OnDisabled() override {
        finds_.Stop();
        claims_.Stop();
    }

private:
    void Refresh() { mark_->SetActive(Codex() && Codex()->GetCodexContent()->PendingReward()); }
    Handle<SceneObject> mark_;
    Connection finds_, claims_;
};
const InTemplates<CodexButton> codex_button("CodexButton");
}  // namespace
