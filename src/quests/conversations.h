// What the islanders say when quests begin and end: up to four of them on a stage, who speak in bubbles. The last one
// shows new quests, or an old one is paid for after it. Windows play it, action by action.
#pragma once
#include "quests/field_records.h"

enum class CharacterPosition { Unknown, LeftOuter, LeftInner, RightInner, RightOuter };
enum class CharacterSide { Unknown, Left, Right };
enum class CharacterEmotion { Unknown, Normal, Happy, Sad, Thinking, Shocked, Sleep1, Sleep2, Unlock };

struct ConversationAction {
    enum class Kind { Bubble, ProvideReward } What = Kind::Bubble;
    std::string QuestId;                // that is being handed in
    std::vector<std::string> QuestIds;  // whose cards are shown with a bubble

    // Of a bubble.
    std::string BubbleView, Message, CharacterId;
    CharacterSide Side = CharacterSide::Unknown;
    CharacterEmotion Emotion = CharacterEmotion::Normal;
    bool AllowTeleType = true;  // letter by letter
};

struct ConversationScenario {
    std::vector<ConversationAction> Actions;
    OrderedMap<std::string, std::string> ConversationCharacters;  // who stands where, by CharacterPosition's names

    CharacterSide GetCharacterSide(std::string_view character) const;
};

class ConversationsDataManager : public Component<ConversationsDataManager, DataManager> {
public:
    void Reload() override { talks_.Read(*Hub(), "conversations"); }

    // A talk named after a quest starter offers its quests, one named after a quest pays for it. None for an unknown
    // id.
    std::shared_ptr<ConversationScenario> BuildScenario(std::string_view id) const;
    std::string WhoAsks(std::string_view quest) const;  // the islander who offers it first
    std::vector<std::string> GetAvailableScenarioIds() const { return talks_.Ids(); }

private:
    FieldRecords talks_;
};
