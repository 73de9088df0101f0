// All quests of the played island: which ones are active, which are finished, and which are offered next.
//
// Starters (quest_starter.h) are checked after each event that they may wait for. New quests are offered only after the
// player has seen what is new on the island (trade/looked_at.h). Active quests make progress as soon as the board is
// ready, and end only with FinishQuest().
#pragma once
#include <limits>
#include "core/game_data.h"
#include "quests/daily_quest.h"
#include "quests/field_records.h"
#include "quests/quest_starter.h"

class EarnedRewards;
class TimerComponent;
struct QuestSaveComponent;

struct QuestOffer {
    // The first starter whose conditions are met. Its conversation offers all quests in `QuestIds`.
    std::string StarterId;
    std::vector<std::string> QuestIds;  // Without duplicates.
};

class QuestsDataManager : public Component<QuestsDataManager, DataManager> {
public:
    void Reload() override;
    // False if the island has no valid quest tables. If so, don't change the saved quests.
    bool IsLoaded() const { return loaded_; }
    void Save(QuestSaveComponent& save) const;

    Signal<> OnActiveQuestsListChanged;
    Signal<QuestEntity&, TaskEntity*> OnQuestStateChanged;  // The task is null if the quest itself has changed.
    Signal<> OnSilentComplete;                              // Quests were finished without being offered.
    // Raised when a day has ended and the player has got the rewards of completed daily tasks that they hadn't claimed.
    // Waits for a calm moment, so that the player sees the rewards arrive.
    Signal<EarnedRewards&> OnDayPaid;

    const std::vector<std::shared_ptr<QuestEntity>>& ActiveQuests() const { return active_; }  // Oldest first.
    template <class Kind>
    std::vector<Handle<Kind>> ActiveQuestsOf() const {
        std::vector<Handle<Kind>> quests;
        for (const auto& quest : active_)
            if (const auto one = std::dynamic_pointer_cast<Kind>(quest)) quests.push_back(one);
        return quests;
    }
    Handle<QuestEntity> GetActiveQuestById(std::string_view id) const;
    // Completed quests whose reward wasn't given yet. Without the daily tasks.
    std::vector<Handle<QuestEntity>> UnrewardedQuests() const;
    // Ids of finished quests, without those that come again: errands, daily tasks and quests of a season.
    const std::vector<std::string>& FinishedQuests() const { return finished_; }
    bool IsQuestCompleted(std::string_view id) const;
    bool IsQuestDefined(std::string_view id) const { return quests_.Contains(id); }
    const QuestStarterEntity* GetQuestStarterById(std::string_view id) const;
    const QuestStarterEntity* GetStarterOf(std::string_view quest) const;  // The first starter with this quest.
    // Creates a quest without starting it. Null if the id is unknown. If the quest is an errand that was offered but
    // not started, returns the offered quest, so that it starts as the player has seen it.
    std::shared_ptr<QuestEntity> InstantiateQuest(std::string_view id);
    std::shared_ptr<QuestEntity> MakeQuest(std::string_view id) const;  // Creates a quest only to read its data.
    std::vector<std::string> OfferedQuests() const;                     // Quests of all starters, in table order.

    void ConnectToBoard();       // Call when the board is ready. Before this, no quest is offered.
    void StartNewQuestsIfAny();  // Offers new quests when the player has seen what is new.
    // Returns the quests to offer now. Has side effects: may draw an errand, and may finish quests without an offer.
    QuestOffer CheckConditions();
    void StartQuests(const std::vector<std::string>& ids);
    void FinishQuest(std::string_view id);  // Throws if the quest isn't completed. Gives no reward.
    void ForgetQuest(std::string_view id);  // Removes a finished quest from the list: it can be offered again.

    // Daily tasks, on islands that have them. They are replaced each day at 1:00 local time. Rewards that the player
    // hasn't claimed by then are given automatically.
    Handle<DailyQuestEntity> DailyQuest() const;
    Handle<TimerComponent> DailyTimer() const;
    void StartNewDailyQuest();
    // Claims the tasks that are completed, and ignores the others.
    std::shared_ptr<EarnedRewards> ClaimDailyTasks(const std::vector<Handle<TaskEntity>>& tasks) const;
    std::size_t TodaysRewardIndex() const;  // Index of today's reward for doing all tasks.
    int DailyQuestRewardIndex = 0;          // See TodaysRewardIndex(). Grows after each day with all tasks done.
    int DailyQuestCompletedCount = 0;       // Number of days with all tasks done.

private:
    void Restore(const QuestSaveComponent& save);
    std::shared_ptr<QuestEntity> StartQuestById(std::string_view id, const std::vector<std::string>* saved);
    void OnChanged(QuestEntity& quest, TaskEntity* task);
    void QueueHandIn(QuestEntity& quest);
    // How many seconds the next quest window waits after any other window. 0 if there is no active quest that the
    // player can work on.
    double PauseAfterWindows() const;
    bool CanOffer(const QuestStarterEntity& starter) const;
    // Errands that were offered but not started. If there are none, draws one whose kind of task the story doesn't need
    // now or soon. `offered`: the story quests of the same offer.
    std::vector<const QuestStarterEntity*> Errands(const std::vector<std::string>& offered);
    std::string GetRecurringQuestTypeStrById(std::string_view quest) const;
    bool CheckSilentComplete(std::string_view id);
    void OpenDailyTasks();
    bool HasDailyQuest() const;
    void StartDailyTimer();
    void StopDailyTimer();

    bool loaded_ = false, connected_ = false;
    // PauseAfterWindows() of the queued offer. A later offer replaces the queued one only if it has a shorter pause.
    double queued_pause_ = std::numeric_limits<double>::infinity();
    FieldRecords quests_, tasks_;
    std::vector<std::shared_ptr<QuestStarterEntity>> starters_;
    std::vector<std::shared_ptr<QuestEntity>> active_;
    std::vector<std::shared_ptr<QuestEntity>> pending_;  // Errands that were offered but not started.
    std::vector<std::string> pending_starters_;
    std::vector<std::string> finished_;
    std::string last_errand_kind_;
    // See QuestSaveComponent::DailyTimerStart. Empty once the timer runs again.
    std::optional<std::int64_t> saved_daily_start_;
};
