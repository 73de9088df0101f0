#include "quests/quest_dialogs.h"
#include "board/piece_type.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"
#include "pieces/match_definition.h"
#include "quests/task_kinds.h"
#include "ui/ui_manager.h"

namespace {
QvUIManager* Windows() {
    const auto ui = QuestDialogs::IsEnabled ? UIService::Current() : nullptr;
    return ui && ui->Exists(QuestTalk::kWindow) ? ui.Get() : nullptr;
}
}  // namespace

void QuestDialogs::Offer(const QuestOffer& offer) {
    if (auto* windows = Windows()) windows->ShowWindow(QuestTalk{.Completed = {}, .Offer = offer, .Conversation = {}});
    else FastStartQuest(offer.QuestIds);
}
void QuestDialogs::HandIn(QuestEntity& quest) {
    using enum PieceTypeFilter;
    auto* windows = Windows();
    if (!windows) return FastCompleteQuest(quest);
    const auto* task = quest.FirstTask().Get();
    const bool creates = dynamic_cast<const TaskCreatePieceEntity*>(task);
    const int piece = task ? task->PieceId() : -1;
    const auto& type = PieceType::GetDefById(piece);
    const Unlocked unlocked{&quest, piece};
    if (type.Is(Character)) windows->ShowWindow(CharacterUnlocked{unlocked});
    else if (creates && type.Is(Multicellular | Normal) && !type.Is(Fake) && !type.Is(Mine))
        windows->ShowWindow(MonumentUnlocked{unlocked});
    else if (creates && type.Is(Extra) && New<MatchDefinitionComponent>()->GetLast(piece) == piece)
        windows->ShowWindow(ItemUnlocked{unlocked});
    else windows->ShowWindow(QuestTalk{.Completed = &quest, .Offer = {}, .Conversation = {}});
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
