#include "quests/quest_dialogs.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"

void QuestDialogs::Offer(const QuestOffer& offer) {
    const auto windows = IsEnabled ? QuestDialogsService::Current() : nullptr;
    if (windows) windows->Offer(offer);
    else FastStartQuest(offer.QuestIds);
}
void QuestDialogs::HandIn(QuestEntity& quest) {
    const auto windows = IsEnabled ? QuestDialogsService::Current() : nullptr;
    if (windows) windows->HandIn(quest);
    else FastCompleteQuest(quest);
}

void QuestDialogs::FastStartQuest(const std::vector<std::string>& ids) {
    if (const auto quests = GameData<QuestsDataManager>()) quests->StartQuests(ids);
}
void QuestDialogs::FastCompleteQuest(QuestEntity& quest) {
    const auto rewards = quest.Rewards();
    quest.SetClaimedState();
    GameData<QuestsDataManager>()->FinishQuest(quest.Id);
    CurrencyHelper::Grant(rewards)->Fly(Application::Size() * 0.5);
}
