// The window of the daily tasks. Each task has its own reward. Above the tasks are the gifts of five days: the player
// gets one gift for each day on which all tasks are done.
#include "core/audio_service.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "core/timer.h"
#include "economy/currency_text.h"
#include "economy/earned_rewards.h"
#include "engine/app/application.h"
#include "engine/scene/moves.h"
#include "pieces/reward_value.h"
#include "quests/quests_data_manager.h"
#include "ui/button_look.h"
#include "ui/hint_arrows.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "windows/quests/quest_picture.h"

namespace {
constexpr std::size_t kDays = 5;
constexpr int kOpenDescription = 15, kOpenReward = 14, kDoneDescription = 20, kDoneReward = 19;  // Text styles.
constexpr const char *kOpenBack = "#FCBF69", *kDoneBack = "#B4C911", *kHintBack = "#FFE6B9";
constexpr float kClaimedAlpha = 0.4F;

std::string Text(const char* key) { return LocalizationService::Get(std::string("window.daily.quest.") + key); }
std::string White(const std::string& text) {
    return R"(<color=#FFFFFF><font="POETSENONE-REGULAR SDF" material="POETSENONE-REGULAR SubtitleFinal">)" + text +
           "</font></color>";
}
Handle<DailyQuestEntity> Today() {
    const auto quests = GameData<QuestsDataManager>();
    return quests ? quests->DailyQuest() : nullptr;
}
bool CountsTheOthers(const TaskEntity& task) { return dynamic_cast<const TaskCompleteDailyTaskEntity*>(&task); }
bool WaitsForTheOthers(const TaskEntity& task) { return CountsTheOthers(task) && !Today()->IsAllTasksClaimed(true); }

// Sort order: claimable tasks first, then open ones by difficulty, then the task to complete all others, then claimed
// ones.
int Rank(const TaskEntity& task) {
    int rank = static_cast<int>(task.Group) + (CountsTheOthers(task) ? 5000 : 0);
    if (task.State == QuestState::Claimed) rank += 10000;
    if (task.State == QuestState::Completed) rank -= 1000;
    return rank;
}

class DailyTaskRow : public ListItem<Handle<TaskEntity>> {
public:
    static void Describe(Fields<DailyTaskRow>& f) {
        f.Bind("#View", &DailyTaskRow::view_)
            .Bind("#Back", &DailyTaskRow::back_)
            .Bind("#TaskIcon", &DailyTaskRow::icon_);
        f.Bind("#Shine", &DailyTaskRow::shine_).Bind("#Mark", &DailyTaskRow::mark_);
        f.Bind("#TaskDescription", &DailyTaskRow::description_).Bind("#TaskProgress", &DailyTaskRow::progress_);
        f.Bind("#TaskReward", &DailyTaskRow::reward_).Bind("#ClaimButton", &DailyTaskRow::button_);
        f.Bind("#DoneLabel", &DailyTaskRow::done_);
    }
    void OnCreated() override { button_->OnClick.Connect(this, &DailyTaskRow::OnClick); }
    void OnFill() override {
        changes_ = Today()->OnChanged.Connect(this, &DailyTaskRow::Refresh);
        view_->SetAlpha(Item()->State == QuestState::Claimed ? kClaimedAlpha : 1);
        Refresh();
    }
    void OnReturned() override {
        changes_.Stop();
        icon_->Show("");
    }
    SceneObject& Claim() const { return *button_->Owner(); }
    void Blink() {
        const auto back = IsCompletedOrClaimed(Item()->State) ? kDoneBack : kOpenBack;
        Tween::Kill(this);
        Tween(this)
            .Append(::Count(0.F, 1.F, 0.3,
                            [this, back](float k) { Tint(Lerp(*Color::From(back), *Color::From(kHintBack), k)); })
                        .Yoyo(4))
            .Call([this] {
                if (Item()) Refresh();  // The task is null if the day has ended.
            });
    }

private:
    void Tint(const Color& color) { back_->SetColor(color); }
    void Refresh() {
        auto& task = *Item();
        const bool done = task.State == QuestState::Completed, claimed = task.State == QuestState::Claimed;
        icon_->Show(QuestLook::Icon(task));
        description_->SetText(task.GetLocalizedMessage());
        description_->SetStyle(done ? kDoneDescription : kOpenDescription);
        progress_->SetText(QuestLook::Progress(task));
        reward_->SetText(CountsTheOthers(task) ? Text("todays.reward.text")
                                               : Format(LocalizationService::Get("common.message.reward", "{0}"), "") +
                                                     "\n" + RewardValue::Text(RewardsOf(task), "  "));
        reward_->SetStyle(done ? kDoneReward : kOpenReward);
        Tint(*Color::From(done ? kDoneBack : kOpenBack));
        shine_->SetActive(done);
        mark_->SetActive(done);
        done_->Owner()->SetActive(claimed);
        done_->SetText(Text("task.button.done"));
        button_->Owner()->SetActive(!claimed);
        const bool pays = done && !WaitsForTheOthers(task);
        SetText(*button_, Text(pays ? "task.button.claim" : "task.button.help"));
        SetColor(*button_, pays ? ButtonColor::Green : ButtonColor::Cream);
        Tween::Kill(view_);
        if (claimed) Tween(this).Tagged(view_).Append(FadeTo(&*view_, kClaimedAlpha, 0.3));
        else view_->SetAlpha(1);
    }

    void OnClick();

    Handle<Box> view_;
    Handle<Image> back_;
    Handle<Icon> icon_;
    Handle<SceneObject> shine_, mark_;
    Handle<Label> description_, progress_, reward_, done_;
    Handle<Button> button_;
    Connection changes_;
};
const InTemplates<DailyTaskRow, AnyListItem> row("DailyTaskRow");

struct Day {
    CurrencyPair Gift;
    enum { ToCome, Today, Received } When = ToCome;
    int Number = 1;
};
class DailyGift : public ListItem<Day> {
public:
    static void Describe(Fields<DailyGift>& f) {
        f.Bind("#RewardIco", &DailyGift::picture_)
            .Bind("#RewardCount", &DailyGift::count_)
            .Bind("burst", &DailyGift::burst_);
        f.Bind("#LineItemEmpty", &DailyGift::empty_).Bind("#LineItemCheck", &DailyGift::check_);
        f.Bind("#LineItemFill", &DailyGift::fill_).Bind("#LineLabel", &DailyGift::label_);
        f.Bind("#LineItemFillHighlight", &DailyGift::blinks_);
    }
    void OnFill() override {
        const auto& [gift, when, number] = Item();
        auto* icon = picture_->Find("icon")->Get<Image>();
        icon->SetSprite(CurrencyText::Icon(gift.Currency));
        icon->SetMaterial(when == Day::Received ? Material::Named("PiecesGrayscaleMaterial") : nullptr);
        picture_->Find("frame")->Get<Image>()->SetSprite(when == Day::Today ? "ui_frame_now" : "ui_frame");
        count_->SetText(gift.Amount > 1 && when != Day::Received ? "x" + std::to_string(gift.Amount) : "");
        burst_->SetActive(when == Day::Today);
        empty_->SetActive(when == Day::ToCome);
        check_->SetActive(when == Day::Received);
        fill_->SetActive(when == Day::Today);
        Tween::Kill(blinks_);
        if (when == Day::Today)
            Tween(this).Tagged(blinks_).Append(FadeTo(&*blinks_, 0.7F, 0.45).Yoyo(16)).OnEnd([this] {
                blinks_->SetAlpha(0);
            });
        label_->Owner()->SetActive(when != Day::Received);
        label_->SetText(when == Day::Today ? Text("reward.check")
                                           : Format(LocalizationService::Get("window.dailyReward.item.day"), number));
    }

private:
    Handle<SceneObject> picture_, burst_, empty_, check_, fill_;
    Handle<Box> blinks_;
    Handle<Label> count_, label_;
};
const InTemplates<DailyGift, AnyListItem> gift("DailyGift");

class DailyQuestWindow : public Popup {
public:
    static void Describe(Fields<DailyQuestWindow>& f) {
        f.Bind("#SequenceView", &DailyQuestWindow::gifts_).Bind("#SequenceHeader", &DailyQuestWindow::header_);
        f.Bind("panel/content/inset/#ScrollView/content", &DailyQuestWindow::tasks_);
        f.Bind("panel/content/inset", &DailyQuestWindow::inset_).Bind("#MainTimer", &DailyQuestWindow::timer_);
        f.Bind("#MainTimerLabel", &DailyQuestWindow::time_).Bind("#ComeBackPanel", &DailyQuestWindow::come_back_);
        f.Bind("#ComeBackLabel", &DailyQuestWindow::come_back_text_)
            .Bind("#InformationButton", &DailyQuestWindow::information_);
    }
    void OnCreated() override {
        information_->OnClick.Connect(this, [] {
            Message{
                .Title = Text("information.title"), .Text = Text("information.message"), .OnAccept = Message::Nothing()}
                .Show();
        });
    }

    void OnShow() override {
        const auto quests = GameData<QuestsDataManager>();
        const auto quest = Today();
        SetTitle(Text("title"));
        if (!quest) return;
        const bool over = quest->State == QuestState::Claimed;
        header_->SetText(Format(Text("sequence.header.mask"), White(Text("all.cleared.task.name"))));
        auto tasks = quest->ActiveTasks();
        std::ranges::stable_sort(tasks, {}, [](auto& task) { return Rank(*task); });
        tasks_->Fill<DailyTaskRow>(tasks);
        tasks_->Owner()->box->LayOutNow();
        tasks_->Scroll()->SetPosition({0, 1});  // To the top, where the claimable tasks are.
        FillGifts(over);
        quest->Immortal = !over;  // Keeps the tasks until the window closes, even if the day ends.
        end_ = quests->OnActiveQuestsListChanged.Connect(this, [this] {
            if (!Today()) Close();
        });
        if (quest->State == QuestState::New) quest->SetInProgressState();
        inset_->SetActive(!over);
        timer_->SetActive(!over);
        come_back_->SetActive(over);
        if (const auto timer = quests->DailyTimer()) {
            ticks_ = timer->OnTimeChanged.Connect(this, &DailyQuestWindow::ShowTime);
            back_ = Application::OnPause.Connect(this, [this, timer](bool paused) {
                // Close the window if the day has ended while the game was paused.
                if (!paused && (!timer || timer->IsComplete())) Close();
            });
        }
        ShowTime();
    }
    // In the lesson about daily tasks: shows the player an open task, or how to claim the reward of a completed one.
    void OnOpened() override {
        if (!TutorialProgressService::IsUnderWay(Lesson::DailyTasks)) return;
        const auto first = tasks_->At<DailyTaskRow>(0);
        if (first && first->Item()->State == QuestState::Completed) Hints().ShowArrow(first->Claim(), 2.5F);
        else Tween(this).Wait(0.5).Call([this] { ShowFirstOpenTask(); });
    }
    void OnClose() override {
        ticks_.Stop();
        end_.Stop();
        back_.Stop();
        if (const auto quest = Today()) quest->Immortal = false;
        const auto quests = GameData<QuestsDataManager>();
        const auto timer = quests ? quests->DailyTimer() : nullptr;
        if (Today() && !(timer && timer->IsTicking())) quests->StartNewDailyQuest();
    }

    void ShowFirstOpenTask() {
        for (const auto looks_open : {+[](QuestState s) { return !IsCompletedOrClaimed(s); },
                                      +[](QuestState s) { return s != QuestState::Claimed; }})
            for (int i = 0; i < tasks_->Size(); ++i)
                if (const auto row = tasks_->At<DailyTaskRow>(i); looks_open(row->Item()->State)) {
                    auto* scroll = tasks_->Scroll();
                    const Vec2 place{0,
                                     1 - static_cast<float>(i) / static_cast<float>(std::max(1, tasks_->Size() - 1))};
                    const double seconds = scroll->Position() == place ? 0 : 1;
                    scroll->by_hand = false;
                    Tween(this)
                        .Append(To(scroll, &ScrollView::Position, &ScrollView::SetPosition, place, seconds)
                                    .Ease(Ease::InOutBack))
                        .Call([row] {
                            if (row) row->Blink();
                        })
                        .OnEnd([scroll = Handle(scroll)] { scroll->by_hand = true; });
                    return;
                }
    }

private:
    void FillGifts(bool over) {
        const auto all_clear = Today()->GetAllClearTask();
        const auto gifts = all_clear ? RewardsOf(*all_clear) : std::vector<CurrencyPair>();
        if (gifts.empty()) return;
        const auto today = GameData<QuestsDataManager>()->TodaysRewardIndex();
        std::vector<Day> days;
        for (std::size_t i = 0; i < kDays; ++i)
            days.push_back({gifts[i % gifts.size()],
                            i > today             ? Day::ToCome
                            : i == today && !over ? Day::Today
                                                  : Day::Received,
                            static_cast<int>(i) + 1});
        gifts_->Fill<DailyGift>(days);
    }
    void ShowTime() {
        const auto timer = GameData<QuestsDataManager>()->DailyTimer();
        DateTimeExtension::Look look;
        look.icon = true;
        const auto left = timer ? DateTimeExtension::GetTimeLeftText(timer->CompleteTime, timer->UseUTC, look) : "";
        time_->SetText(White(Text("main.timer.title") + "  ") + left);
        come_back_text_->SetText(Text("message.all.cleared") + "\n\n<size=34>" + Text("main.timer.title") +
                                 "</size>\n" + left);
    }

    Handle<List> gifts_, tasks_;
    Handle<Label> header_, time_, come_back_text_;
    Handle<SceneObject> inset_, timer_, come_back_;
    Handle<Button> information_;
    Connection ticks_, end_, back_;
};
const InTemplates<DailyQuestWindow, Popup> registered("DailyQuestWindow");

void DailyTaskRow::OnClick() {
    const auto task = Item();
    auto& window = *Owner()->GetAbove<DailyQuestWindow>();
    if (task->State == QuestState::Claimed) return;
    if (WaitsForTheOthers(*task)) return window.ShowFirstOpenTask();
    if (task->State != QuestState::Completed) {
        task->Hint();
        return window.Close();
    }
    GameData<QuestsDataManager>()->ClaimDailyTasks({task})->Fly(ScreenPoint(*button_->Owner()->box));
    if (CountsTheOthers(*task)) window.Close();
}

// Button on the main screen. Shows how many tasks are done, a check mark while a reward is unclaimed, and a "!" if the
// tasks are new. Invisible if there are no daily tasks.
class DailyQuestButton : public Behaviour {
public:
    static void Describe(Fields<DailyQuestButton>& f) {
        f.Bind("face/label", &DailyQuestButton::progress_).Bind("face/exclamationMark", &DailyQuestButton::mark_);
        f.Bind("face/markComplete", &DailyQuestButton::gift_).Bind("shine", &DailyQuestButton::shine_);
    }
    void OnCreated() override { shine_->SetSiblingIndex(0); }  // Puts the shine behind the button's face.
    void OnEnabled() override {
        if (const auto quests = GameData<QuestsDataManager>()) {
            changes_ = quests->OnQuestStateChanged.Connect(this, &DailyQuestButton::Refresh);
            comes_ = quests->OnActiveQuestsListChanged.Connect(this, &DailyQuestButton::Refresh);
            pays_ = quests->OnDayPaid.Connect(
                this, [this](EarnedRewards& earned) { earned.Fly(ScreenPoint(*Owner()->box)); });
        }
        Refresh();
    }
    void OnDisabled() override {
        changes_.Stop();
        comes_.Stop();
        pays_.Stop();
    }

private:
    void Refresh() {
        const auto quest = Today();
        Owner()->box->SetAlpha(quest ? 1.F : 0.F);
        Owner()->box->interactive = Owner()->box->catches = static_cast<bool>(quest);
        if (!quest) return;
        const int done = quest->GetCompletedTasksCount();
        progress_->SetText(std::to_string(done) + "/" + std::to_string(quest->ActiveTasks().size()));
        const bool gift = done > quest->GetClaimedTasksCount();
        gift_->SetActive(gift);
        shine_->SetActive(gift);
        mark_->SetActive(!gift && quest->State == QuestState::New);
    }
    Handle<Label> progress_;
    Handle<SceneObject> mark_, gift_, shine_;
    Connection changes_, comes_, pays_;
};
const InTemplates<DailyQuestButton> daily_button("DailyQuestButton");
}  // namespace
