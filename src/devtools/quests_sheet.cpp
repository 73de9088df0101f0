// Tool window with all quests: it shows their stage, task, texts and reward, and can change their stage. Filters
// compare the beginning of the quest's id and of the task's kind.
#include "board/piece_type.h"
#include "core/queue.h"
#include "devtools/tools.h"
#include "economy/currency_text.h"
#include "engine/ui/text_field.h"
#include "quests/quest_dialogs.h"
#include "quests/task_kinds.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/ui_manager.h"
#include "windows/quests/quest_picture.h"
#include "windows/quests/quest_window.h"

namespace {
QuestsDataManager& Quests() { return *GameData<QuestsDataManager>(); }

enum Stage { NotStarted, Running, Finished };
Stage StageOf(const std::string& quest) {
    return Quests().IsQuestCompleted(quest) ? Finished : Quests().GetActiveQuestById(quest) ? Running : NotStarted;
}
// Sets the quest's stage without dialogs or rewards. Quests that become available start at once, also without a dialog.
void SetStage(const std::string& quest, Stage stage) {
    const auto now = StageOf(quest);
    if (now == stage) return;
    if (now == Running || stage == Finished) {
        QuestDialogs::FastStartQuest({quest});  // No effect if the quest is running.
        Quests().GetActiveQuestById(quest)->ForceComplete(true);
        Quests().FinishQuest(quest);
    }
    if (stage != Finished) Quests().ForgetQuest(quest);
    if (stage == Running) QuestDialogs::FastStartQuest({quest});
    auto next = Quests().CheckConditions().QuestIds;
    std::erase(next, quest);
    QuestDialogs::FastStartQuest(next);
    for (const auto& talk : {std::string("StartNewQuestsIfAny"), "ShowQuestCompletedWindow_" + quest})
        QueueService::Current()->RemoveAction(talk);
}

std::string TaskKindOf(const QuestEntity& quest) {  // Returns a kind such as "CreatePiece".
    std::string kind = quest.FirstTask() ? quest.FirstTask()->Kind() : "";
    for (const std::string_view part : {"Task", "Entity"})
        for (auto at = kind.find(part); at != kind.npos; at = kind.find(part)) kind.erase(at, part.size());
    return kind;
}

class QuestRow : public ListItem<std::shared_ptr<QuestEntity>> {
public:
    static void Describe(Fields<QuestRow>& f) {
        f.Bind("#TaskIconAnchor", &QuestRow::icon_).Bind("#Mark", &QuestRow::done_);
        f.Bind("#RecurringMark", &QuestRow::recurs_).Bind("#TaskProgress", &QuestRow::progress_);
        f.Bind("#QuestData", &QuestRow::facts_).Bind("#TaskTexts", &QuestRow::texts_);
        f.Bind("states", &QuestRow::stages_).Handler("OnClickState", &QuestRow::OnClickState);
        f.Handler("OnClickWindow", &QuestRow::OnClickWindow).Handler("OnClickHint", &QuestRow::OnClickHint);
        f.Handler("OnClickStart", &QuestRow::OnClickStart).Handler("OnClickEnd", &QuestRow::OnClickEnd);
    }
    void OnFill() override {
        const auto running = Quests().GetActiveQuestById(Item()->Id);
        auto& quest = running ? *running : *Item();
        const auto task = quest.FirstTask();
        icon_->Show(task ? QuestLook::Icon(*task) : "");
        progress_->SetText(task ? QuestLook::Progress(*task) : "");
        const auto title = task ? task->GetLocalizedTitle() : "", message = task ? task->GetLocalizedMessage() : "";
        texts_->SetText(title == message ? title : title + "\n" + message);
        std::string about = task && task->PieceId() > 0 ? PieceType::Parse(task->PieceId()) : "";
        if (const auto* money = dynamic_cast<const TaskCurrencyEntity*>(task.Get())) about = money->CurrencyName;
        facts_->SetText("<color=#1C6AA6>" + quest.Id + "</color>\n" + TaskKindOf(quest) + " " + about + " " +
                        (task ? QuestLook::Amount(*task) : "") + "\nReward: " + CurrencyText::Of(quest.Rewards()));
        recurs_->SetActive(dynamic_cast<const RecurringQuestEntity*>(&quest));

        constexpr const char* kColors[]{"#F5C9A0", "#FFE27A", "#A9E06A"};
        const Stage stage = StageOf(quest.Id);
        done_->SetActive(stage == Finished);
        for (int i = NotStarted; i <= Finished; ++i)
            stages_->Children()[static_cast<std::size_t>(i)]
                ->Find("face/frame")
                ->Get<Image>()
                ->SetColor(*Color::From(i == stage ? kColors[i] : "#DDE2E9"));
    }

private:
    void OnClickState(int stage) { SetStage(Item()->Id, static_cast<Stage>(stage)); }
    void OnClickWindow() {
        const auto running = Quests().GetActiveQuestById(Item()->Id);
        UIService::Current()->ShowWindow(QuestWindowModel{running ? running : Item(), {}});
    }
    void OnClickHint() {
        if (const auto task = Item()->FirstTask()) task->Hint();
        Window::Of(*Owner())->Close();
    }
    void OnClickStart() {
        SetStage(Item()->Id, NotStarted);
        if (const auto* starter = Quests().GetStarterOf(Item()->Id))
            QuestDialogs::Offer({starter->Id, starter->QuestToStartIds});
    }
    void OnClickEnd() {
        SetStage(Item()->Id, Running);
        const auto quest = Quests().GetActiveQuestById(Item()->Id);
        quest->ForceComplete(true);
        QueueService::Current()->RemoveAction("ShowQuestCompletedWindow_" + quest->Id);
        QuestDialogs::HandIn(*quest);
    }

    Handle<Icon> icon_;
    Handle<SceneObject> done_, recurs_, stages_;
    Handle<Label> progress_, facts_, texts_;
};
const InTemplates<QuestRow, AnyListItem> quest_row("QuestRow");

class QuestCheatSheetWindow : public Popup {
public:
    static void Describe(Fields<QuestCheatSheetWindow>& f) {
        f.Bind("#TaskList", &QuestCheatSheetWindow::rows_).Bind("#TextCounter", &QuestCheatSheetWindow::count_);
        f.Bind("#FilterId", &QuestCheatSheetWindow::id_).Bind("#FilterType", &QuestCheatSheetWindow::kind_);
        f.Bind("#ToggleInactive", &QuestCheatSheetWindow::not_started_);
        f.Bind("#ToggleStarted", &QuestCheatSheetWindow::running_).Bind("#ToggleDone", &QuestCheatSheetWindow::done_);
    }
    void OnCreated() override {
        for (const auto& field : {id_, kind_}) field->OnChange.Connect(this, [this] { Fill(); });
        for (const auto& stage : {not_started_, running_, done_}) stage->OnChange.Connect(this, [this] { Fill(); });
    }
    void OnShow() override {
        SetTitle("Quest Cheats");
        Fill();
        changes_ = Quests().OnActiveQuestsListChanged.Connect(this, [this] { has_changed_ = true; });
    }
    void Update() override {
        if (std::exchange(has_changed_, false)) Fill();
    }
    void OnOpened() override { id_->Focus(); }
    void OnClose() override { changes_.Stop(); }

private:
    void Fill() {
        std::vector<std::shared_ptr<QuestEntity>> found;
        const auto ids = Quests().OfferedQuests();
        const Toggle* stages[]{&*not_started_, &*running_, &*done_};
        for (const auto& id : ids) {
            if (!IsLike(id_->Text() + "*", id) || !stages[StageOf(id)]->IsOn()) continue;
            if (auto quest = Quests().MakeQuest(id); quest && IsLike(kind_->Text() + "*", TaskKindOf(*quest)))
                found.push_back(std::move(quest));
        }
        rows_->Fill<QuestRow>(found);
        count_->SetText(std::to_string(found.size()) + "/" + std::to_string(ids.size()));
    }

    Handle<List> rows_;
    Handle<Label> count_;
    Handle<TextField> id_, kind_;
    Handle<Toggle> not_started_, running_, done_;
    Connection changes_;
    bool has_changed_ = false;
};
const InTemplates<QuestCheatSheetWindow, Popup> registered("QuestCheatSheetWindow");
}  // namespace
