// Opens the windows in which islanders offer new quests and thank for completed ones. If these windows are switched off
// or missing, quests begin and end without them, and give the same rewards.
#pragma once
#include "economy/earned_rewards.h"
#include "quests/quests_data_manager.h"

// Content of QuestStartWindow: islanders thank for a quest, offer new ones, or only talk.
struct QuestTalk {
    static constexpr auto kWindow = "QuestStartWindow";
    static constexpr bool kQueued = true;
    Handle<QuestEntity> Completed{};
    QuestOffer Offer{};
    std::string Conversation{};
};

// Content of the windows that celebrate a new islander, wonder or complete set. If a completed quest was about one of
// these, its window opens instead of the conversation in which islanders thank the player. A tap in the window gives
// the quest's reward.
struct NewlyUnlocked {
    static constexpr bool kQueued = true;
    Handle<QuestEntity> Quest = {};
    int Piece = -1;

    // Used only if `Quest` is null. Then the player has found a new piece of a season's chain: the rewards were granted
    // already, and `Flight` only shows them.
    std::vector<CurrencyPair> Rewards = {};
    std::shared_ptr<EarnedRewards> Flight = {};
};
struct CharacterUnlocked : NewlyUnlocked {
    static constexpr auto kWindow = "CharacterUnlockedWindow";
};
struct MonumentUnlocked : NewlyUnlocked {
    static constexpr auto kWindow = "MonumentUnlockedWindow";
};
struct ItemUnlocked : NewlyUnlocked {  // For the last piece of a set, or a new piece of a season.
    static constexpr auto kWindow = "ItemUnlockedWindow";
};

struct QuestDialogs {
    static inline bool IsEnabled = true;  // If false, quests begin and end without windows. Not saved.

    static void Offer(const QuestOffer& offer);
    // For a completed quest: shows the thanks, gives the reward and finishes the quest.
    static void HandIn(QuestEntity& quest);
    // Returns another completed quest for which islanders can thank the player in the same conversation. Null if there
    // is none.
    static Handle<QuestEntity> NextToThankFor();

    // Start and complete quests without a window.
    static void FastStartQuest(const std::vector<std::string>& ids);
    static void FastCompleteQuest(QuestEntity& quest);
};
