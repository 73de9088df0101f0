// How the player hears of quests: in their windows, once these are built and unless a developer has switched them off.
// Otherwise quests begin and end without a word, and pay just the same.
#pragma once
#include "core/service.h"
#include "quests/quests_data_manager.h"

class IQuestDialogs : public Object {
public:
    virtual void Offer(const QuestOffer& offer) = 0;  // and start them: QuestsDataManager::StartQuests
    virtual void HandIn(QuestEntity& quest) = 0;      // a completed one: give its reward and finish it
};
class QuestDialogsService : public QvService<IQuestDialogs> {};

struct QuestDialogs {
    static inline bool IsEnabled = true;  // until the program ends

    static void Offer(const QuestOffer& offer);
    static void HandIn(QuestEntity& quest);

    static void FastStartQuest(const std::vector<std::string>& ids);
    static void FastCompleteQuest(QuestEntity& quest);
};
