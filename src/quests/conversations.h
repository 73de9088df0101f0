// Conversations of islanders, mostly when quests begin and end: up to four islanders speak in bubbles. If they offer
// new quests, the cards of these quests appear with the last bubble. If they thank the player for a completed quest,
// the conversation ends with the quest's reward. Windows play the actions one by one.
#pragma once
#include "quests/field_records.h"

enum class CharacterPosition { Unknown, LeftOuter, LeftInner, RightInner, RightOuter };
enum class CharacterSide { Unknown, Left, Right };
enum class CharacterEmotion { Unknown, Normal, Happy, Sad, Thinking, Shocked, Sleep1, Sleep2, Unlock };

struct ConversationAction {
    enum class Kind { Bubble, ProvideReward } What = Kind::Bubble;
    std::string QuestId;                // Quest for which islanders thank the player. Empty in other conversations.
    std::vector<std::string> QuestIds;  // New quests, whose cards appear with this bubble.

    // The next members are set only for bubbles.
    std::string BubbleView, Message, CharacterId;
    CharacterSide Side = CharacterSide::Unknown;
    CharacterEmotion Emotion = CharacterEmotion::Normal;
    bool AllowTeleType = true;  // Letters appear one by one.
};

struct ConversationScenario {
    std::vector<ConversationAction> Actions;
    // Keys: names of CharacterPosition. Values: ids of the islanders who stand there.
    OrderedMap<std::string, std::string> ConversationCharacters;

    CharacterSide GetCharacterSide(std::string_view character) const;
};

class ConversationsDataManager : public Component<ConversationsDataManager, DataManager> {
public:
    void Reload() override { talks_.Read(*Hub(), "conversations"); }

    // Null if there is no conversation with this id.
    // If `id` is a quest starter: islanders offer the starter's quests.
    // If `id` is a quest: islanders thank the player for the quest, and give its reward.
    std::shared_ptr<ConversationScenario> BuildScenario(std::string_view id) const;
    std::string WhoAsks(std::string_view quest) const;  // Id of the islander who offers this quest.
    std::vector<std::string> GetAvailableScenarioIds() const { return talks_.Ids(); }

private:
    FieldRecords talks_;
};
