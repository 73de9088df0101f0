#include "windows/quests/quest_window.h"
#include "core/audio_service.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "fields/fogs_data_manager.h"
#include "pieces/reward_value.h"
#include "progress/codex.h"
#include "quests/start_conditions.h"
#include "quests/task_kinds.h"
#include "ui/button_look.h"
#include "ui/hint_arrows.h"
#include "ui/ui_manager.h"
#include "windows/quests/codex_item.h"
#include "windows/quests/quest_picture.h"

namespace {
// During the lesson about the market, only this quest has a "Find" button.
constexpr std::string_view kMarketQuest = "21_OpenChest";
constexpr float kChain = 220, kTerms = 126;  // How much higher the window is with a chain, or with a hint.

// For a task to clear a fog: the fog's first condition that isn't met. If all are met, the player's lamplight and the
// price, such as "120/300". Empty for other tasks.
std::string TermsOf(const TaskEntity& task) {
    const auto* wanted = dynamic_cast<const TaskClearFogEntity*>(&task);
    const auto fogs = GameData<FogsDataManager>();
    if (!wanted || !fogs) return "";
    const auto at = fogs->GetFogPositionByUid(wanted->FogId());
    const auto fog = at ? fogs->GetDef(*at) : wanted->FogId().empty() ? fogs->GetNextFog() : nullptr;
    if (!fog) return "";
    if (auto missing = fogs->MissingConditionText(*fog); !missing.empty()) return missing;
    const int price = fog->Price.Amount, there = std::min(CurrencyHelper::Balance(fog->Price.Currency), price);
    return "<sprite name=" + CurrencyText::Icon(fog->Price.Currency) + "> " + std::to_string(there) + "/" +
           std::to_string(price);
}

class QuestWindow : public Showing<QuestWindowModel, Popup> {
public:
    static void Describe(Fields<QuestWindow>& f) {
        f.Bind("panel/content/target/icon", &QuestWindow::icon_);
        f.Bind("panel/content/target/progress_back", &QuestWindow::progress_back_);
        f.Bind("panel/content/target/progress_back/progress", &QuestWindow::progress_);
        f.Bind("panel/content/message", &QuestWindow::message_);
        f.Bind("panel", &QuestWindow::sheet_).Bind("panel/content/terms", &QuestWindow::terms_);
        f.Bind("panel/content/terms/label", &QuestWindow::hint_);
        f.Bind("panel/content/reward/label", &QuestWindow::reward_);
        f.Bind("panel/content/chain", &QuestWindow::chain_);
        f.Bind("panel/content/chain/list", &QuestWindow::scroll_);
        f.Bind("panel/content/chain/list/content", &QuestWindow::items_);
        f.Bind("panel/content/find", &QuestWindow::find_);
        f.Handler("OnClickFind", &QuestWindow::OnClickFind);
    }

    void OnShow() override {
        const auto quest = Model().Quest;
        const auto task = quest ? quest->FirstTask() : nullptr;
        SetTitle(LocalizationService::Get("window.quest.title", "window.quest.title"));
        if (!task) return;
        SetText(*find_, LocalizationService::Get("common.button.find"));
        icon_->Show(QuestLook::Icon(*task));
        progress_back_->SetActive(typeid(*task) != typeid(TaskSeasonalPieceEntity));
        height_ = height_ > 0 ? height_ : sheet_->Size().y;
        const bool chain = ShowChain(*task), terms = !chain && !Hint(*task).empty();
        terms_->SetActive(terms);
        sheet_->SetSize({sheet_->Size().x, height_ + (chain ? kChain : terms ? kTerms : 0)});
        changes_ = quest->OnChanged.Connect(this, [this] {
            if (Model().Quest->State == QuestState::Completed) Close();
            else Refresh();
        });
        Refresh();
    }
    void OnOpened() override {
        if (IsMarketTaught() && find_->Owner()->IsActive()) Hints().ShowArrow(*find_->Owner(), 5);
    }
    void OnClose() override { changes_.Stop(); }
    void OnClosed() override {
        icon_->Show("");
        std::exchange(Model(), {}).OnClosed();
    }

private:
    static bool IsMarketTaught() { return TutorialProgressService::IsUnderWay(Lesson::Market); }
    void Refresh() {
        const auto& quest = *Model().Quest;
        const auto task = quest.FirstTask();
        message_->SetText(task->GetLocalizedMessage());
        hint_->SetText(Hint(*task));
        progress_->SetText(QuestLook::Progress(*task));
        reward_->SetText(Format(LocalizationService::Get("common.message.reward", "{0}"), "") + "    " +
                         RewardValue::Text(quest.Rewards(), "    "));
        find_->Owner()->SetActive(IsInProgress(quest.State) && TutorialProgressService::IsCompeted(Lesson::Merge3) &&
                                  (!IsMarketTaught() || quest.Id == kMarketQuest));
    }

    static std::string Hint(const TaskEntity& task) {
        auto hint = task.GetLocalizedHint();
        return hint.empty() ? TermsOf(task) : hint;
    }

    // Shows the chain of the task's piece; short chains are centred. Returns false if there is no chain to show: a
    // single piece is already visible as the task's icon.
    bool ShowChain(const TaskEntity& task) {
        const auto* season = dynamic_cast<const TaskSeasonalPieceEntity*>(&task);
        const int piece = season ? season->CurrentPieceId() : task.PieceId();
        const auto codex = GameData<CodexDataManager>();
        const bool has_chain = piece > 0 && task.GetLocalizedHint().empty() && codex;
        const auto chain = has_chain ? GetCodexItemsForChainAndFocus(*codex, piece, kWholeChain, {true, false, true})
                                     : std::vector<CodexItemDef>();
        chain_->SetActive(chain.size() > 1);
        CodexItemView::Fill(*items_, chain);
        items_->Owner()->box->LayOutNow();
        const Vec2 room = chain_->box->Size() - Vec2{8, 8};
        const float all = items_->Owner()->box->Size().x, seen = std::min(room.x, all);
        // Position of the task's piece in the row. The list scrolls until this point is in the middle, if possible.
        float wanted = 0;
        for (std::size_t i = 0; i < chain.size(); ++i)
            if (chain[i].Piece == piece)
                wanted = (static_cast<float>(i) + 0.5F) / static_cast<float>(chain.size()) * all;
        scroll_->Owner()->box->SetSize({seen, room.y});
        scroll_->SetPosition({all > seen ? std::clamp((wanted - seen / 2) / (all - seen), 0.F, 1.F) : 0.F, 0.5F});
        return chain.size() > 1;
    }

    void OnClickFind() {
        const auto quest = Model().Quest;
        if (!quest || IsCompletedOrClaimed(quest->State)) return;
        // During the lesson about the market, show no hint, because the lesson has an arrow of its own.
        if (!IsMarketTaught()) quest->FirstTask()->Hint();
        PlaySound(SoundId::QuestHint);
        Close();
    }

    Handle<Icon> icon_;
    Handle<Label> progress_, message_, hint_, reward_;
    Handle<SceneObject> progress_back_, chain_, terms_;
    Handle<Box> sheet_;
    float height_ = 0;  // Height of the window without chain and hint.
    Handle<List> items_;
    Handle<ScrollView> scroll_;
    Handle<Button> find_;
    Connection changes_;
};
const InTemplates<QuestWindow, Popup> registered("QuestWindow");
}  // namespace
