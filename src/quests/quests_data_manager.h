// The quest engine: which quests of the island that is played are open, which are done, and which come next.
//
// Starters are asked after all that may matter to them (StartNewQuestsIfAny), and what they offer reaches the player at
// a calm moment (quest_dialogs.h). An open quest counts once the board stands. It ends with FinishQuest and with
// nothing else.
#pragma once
#include <limits>
#include "core/game_data.h"
#include "quests/daily_quest.h"
#include "quests/field_records.h"
#include "quests/quest_starter.h"

class Earned;
class TimerComponent;
struct QuestSaveComponent;

struct QuestOffer {
    std::string StarterId;              // the first that fired: its conversation offers them all
    std::vector<std::string> QuestIds;  // each once
};

class QuestsDataManager : public Component<QuestsDataManager, DataManager> {
public:
    void Reload() override;
    bool IsLoaded() const { return loaded_; }  // otherwise the save keeps what it holds
    void Save(QuestSaveComponent& save) const;

    Signal<> OnActiveQuestsListChanged;
    Signal<QuestEntity&, TaskEntity*> OnQuestStateChanged;  // no task: the quest itself
    Signal<> OnSilentComplete;                              // some were done as they came
    Signal<Earned&> OnDayPaid;  // by itself, as the day ended. Told once she can see it come

    const std::vector<std::shared_ptr<QuestEntity>>& ActiveQuests() const { return active_; }  // as they started
    template <class Kind>
    std::vector<Handle<Kind>> ActiveQuestsOf() const {
        std::vector<Handle<Kind>> quests;
        for (const auto& quest : active_)
            if (const auto one = std::dynamic_pointer_cast<Kind>(quest)) quests.push_back(one);
        return quests;
    }
    Handle<QuestEntity> GetActiveQuestById(std::string_view id) const;
    std::vector<Handle<QuestEntity>> ToHandIn() const;                            // done, and not yet thanked for
    const std::vector<std::string>& FinishedQuests() const { return finished_; }  // those that come once
    bool IsQuestCompleted(std::string_view id) const;
    bool IsQuestDefined(std::string_view id) const { return quests_.Contains(id); }
    const QuestStarterEntity* GetQuestStarterById(std::string_view id) const;
    const QuestStarterEntity* GetStarterOf(std::string_view quest) const;  // the first that offers it
    std::shared_ptr<QuestEntity> InstantiateQuest(std::string_view id);    // not started; none for an unknown id
    std::shared_ptr<QuestEntity> MakeQuest(std::string_view id) const;     // the same, only to be looked at
    std::vector<std::string> OfferedQuests() const;                        // all that starters offer, in their order

    void ConnectToBoard();         // once the board stands; before that nothing starts
    void StartNewQuestsIfAny();    // asks the starters at the next calm moment
    QuestOffer CheckConditions();  // asks them now. Not a mere question: it draws errands and finishes silently
    void StartQuests(const std::vector<std::string>& ids);
    void FinishQuest(std::string_view id);  // throws for one that isn't completed
    void ForgetQuest(std::string_view id);  // as if it had never been finished

    // The tasks of the day change at one in the morning, on islands that have them. What is done by then and not
    // claimed pays by itself.
    Handle<DailyQuestEntity> DailyQuest() const;
    Handle<TimerComponent> DailyTimer() const;
    void StartNewDailyQuest();
    std::shared_ptr<Earned> ClaimDailyTasks(const std::vector<Handle<TaskEntity>>& tasks) const;  // those that are done
    std::size_t TodaysGift() const;    // for a cleared list: which of its rewards
    int DailyQuestRewardIndex = 0;     // of the next gift for a cleared list
    int DailyQuestCompletedCount = 0;  // lists cleared

private:
    void Restore(const QuestSaveComponent& save);
    std::shared_ptr<QuestEntity> StartQuestById(std::string_view id, const std::vector<std::string>* saved);
    void OnChanged(QuestEntity& quest, TaskEntity* task);
    void QueueHandIn(QuestEntity& quest);
    double Breath() const;  // that talk leaves her after a window: none when she has nothing else to do
    bool Fires(const QuestStarterEntity& starter) const;
    // Those that she was offered and hasn't taken yet, or one that is drawn now, unlike what the story asks for.
    std::vector<const QuestStarterEntity*> Errands(const std::vector<std::string>& offered);
    std::string GetRecurringQuestTypeStrById(std::string_view quest) const;
    bool CheckSilentComplete(std::string_view id);
    void OpenDailyTasks();
    bool HasDailyQuest() const;
    void StartDailyTimer();
    void StopDailyTimer();

    bool loaded_ = false, connected_ = false;
    double offers_after_ = std::numeric_limits<double>::infinity();  // the breath before the next talk
    FieldRecords quests_, tasks_;
    std::vector<std::shared_ptr<QuestStarterEntity>> starters_;
    std::vector<std::shared_ptr<QuestEntity>> active_;
    std::vector<std::shared_ptr<QuestEntity>> pending_;  // errands that were offered: they start as they were shown
    std::vector<std::string> pending_starters_;
    std::vector<std::string> finished_;
    std::string last_errand_;                  // the kind of its first task
    std::optional<std::int64_t> daily_start_;  // of the saved day, until its timer runs again
};
