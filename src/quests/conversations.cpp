#include "quests/conversations.h"
#include "quests/quests_data_manager.h"

namespace {
struct BubbleRecord : ConversationAction {
    std::optional<bool> TeleType;
    void Describe(Members& m) {
        m("BubbleView", BubbleView)("Message", Message)("CharacterId", CharacterId)("Side", Side)("Emotion", Emotion);
        m("AllowTeleType", TeleType);
    }
};
struct TalkRecord {
    std::vector<BubbleRecord> Bubbles;
    OrderedMap<std::string, std::string> ConversationCharacters;
    void Describe(Members& m) { m("Bubbles", Bubbles)("ConversationCharacters", ConversationCharacters); }
};

enum class Purpose { Simple, QuestStart, QuestFinish };

Purpose DetectPurpose(std::string_view id) {
    const auto quests = GameData<QuestsDataManager>();
    if (quests && quests->GetQuestStarterById(id)) return Purpose::QuestStart;
    return quests && quests->IsQuestDefined(id) ? Purpose::QuestFinish : Purpose::Simple;
}
}  // namespace

CharacterSide ConversationScenario::GetCharacterSide(std::string_view character) const {
    for (const auto& [position, who] : ConversationCharacters)
        if (who == character && position != "Unknown")
            return position.starts_with("Left") ? CharacterSide::Left : CharacterSide::Right;
    return CharacterSide::Unknown;
}

std::shared_ptr<ConversationScenario> ConversationsDataManager::BuildScenario(std::string_view id) const {
    const auto record = talks_.Make<TalkRecord>(id);
    if (!record || record->Bubbles.empty()) return nullptr;
    const auto purpose = DetectPurpose(id);
    const bool praise = purpose == Purpose::QuestFinish;
    const auto talk =
        std::make_shared<ConversationScenario>(std::vector<ConversationAction>(), record->ConversationCharacters);
    for (auto& bubble : record->Bubbles) {
        if (bubble.BubbleView.empty())
            bubble.BubbleView = praise ? "UICharacterBubbleQuestCompletedView" : "UICharacterBubbleMessageView";
        if (praise) bubble.QuestId = id;
        if (purpose != Purpose::Simple) bubble.Side = talk->GetCharacterSide(bubble.CharacterId);
        bubble.AllowTeleType = bubble.TeleType.value_or(!praise);
        talk->Actions.push_back(bubble);
    }
    if (purpose == Purpose::QuestStart)
        talk->Actions.back().QuestIds = GameData<QuestsDataManager>()->GetQuestStarterById(id)->QuestToStartIds;
    if (praise) {
        auto& last = talk->Actions.emplace_back();
        last.What = ConversationAction::Kind::ProvideReward;
        last.QuestId = id;
    }
    return talk;
}

std::string ConversationsDataManager::WhoAsks(std::string_view quest) const {
    const auto quests = GameData<QuestsDataManager>();
    const auto* starter = quests ? quests->GetStarterOf(quest) : nullptr;
    const auto talk = starter ? BuildScenario(starter->Id) : nullptr;
    return talk ? talk->Actions.front().CharacterId : "SleepingBeauty";
}
