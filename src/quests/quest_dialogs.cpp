#include "quests/quest_dialogs.h"
#include <algorithm>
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
int PieceOf(const QuestEntity& quest) { return quest.FirstTask() ? quest.FirstTask()->PieceId() : -1; }

enum class Brought { Thanks, Islander, Wonder, FullSet };
Brought BroughtBy(const QuestEntity& quest) {
    using enum PieceTypeFilter;
    const int piece = PieceOf(quest);
    const auto& type = PieceType::GetDefById(piece);
    if (type.Is(Character)) return Brought::Islander;
    if (!dynamic_cast<const TaskCreatePieceEntity*>(quest.FirstTask().Get())) return Brought::Thanks;
    if (type.Is(Multicellular | Normal) && !type.Is(Fake) && !type.Is(Mine)) return Brought::Wonder;
    const bool full = type.Is(Extra) && New<MatchDefinitionComponent>()->GetLast(piece) == piece;
    return full ? Brought::FullSet : Brought::Thanks;
}
}  // namespace

void QuestDialogs::Offer(const QuestOffer& offer) {
    if (auto* windows = Windows()) windows->ShowWindow(QuestTalk{.Completed = {}, .Offer = offer, .Conversation = {}});
    else FastStartQuest(offer.QuestIds);
}
void QuestDialogs::HandIn(QuestEntity& quest) {
    auto* windows = Windows();
    if (!windows) return FastCompleteQuest(quest);
    const NewlyUnlocked unlocked{&quest, PieceOf(quest)};
    const auto brought = BroughtBy(quest);
    if (brought == Brought::Islander) windows->ShowWindow(CharacterUnlocked{unlocked});
    else if (brought == Brought::Wonder) windows->ShowWindow(MonumentUnlocked{unlocked});
    else if (brought == Brought::FullSet) windows->ShowWindow(ItemUnlocked{unlocked});
    else windows->ShowWindow(QuestTalk{.Completed = &quest, .Offer = {}, .Conversation = {}});
}
Handle<QuestEntity> QuestDialogs::NextToThankFor() {
    const auto done = GameData<QuestsDataManager>()->UnrewardedQuests();
    const auto next = std::ranges::find_if(done, [](auto& quest) { return BroughtBy(*quest) == Brought::Thanks; });
    return next == done.end() ? nullptr : *next;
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
