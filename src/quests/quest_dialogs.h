// How the player hears of quests: in windows, unless a developer has switched them off or there are none. Without them
// quests begin and end silently, and pay just the same.
#pragma once
#include "economy/earned.h"
#include "quests/quests_data_manager.h"

struct QuestTalk {  // islanders thank for a quest, or offer new ones, or just talk
    static constexpr auto kWindow = "QuestStartWindow";
    static constexpr bool kWaits = true;
    Handle<QuestEntity> Completed{};
    QuestOffer Offer{};
    std::string Conversation{};
};

// What a quest brought is celebrated in place of the thanks. A tap gives the reward.
struct NewlyUnlocked {
    static constexpr bool kWaits = true;
    Handle<QuestEntity> Quest = {};
    int Piece = -1;

    // Or else it is a treasure of a season, found for the first time. What that brought is the player's already.
    std::vector<CurrencyPair> Rewards = {};
    std::shared_ptr<Earned> Flight = {};
};
struct CharacterUnlocked : NewlyUnlocked {
    static constexpr auto kWindow = "CharacterUnlockedWindow";
};
struct MonumentUnlocked : NewlyUnlocked {
    static constexpr auto kWindow = "MonumentUnlockedWindow";
};
struct ItemUnlocked : NewlyUnlocked {  // the last one of a set
    static constexpr auto kWindow = "ItemUnlockedWindow";
};

struct QuestDialogs {
    static inline bool IsEnabled = true;  // until the program ends

    static void Offer(const QuestOffer& offer);
    static void HandIn(QuestEntity& quest);       // a completed one: gives its reward and finishes it
    static Handle<QuestEntity> NextToThankFor();  // another one, for which the same talk can go on

    static void FastStartQuest(const std::vector<std::string>& ids);
    static void FastCompleteQuest(QuestEntity& quest);
};
