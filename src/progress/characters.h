// The islanders, who wake one after another, and the tables from which chests, trees and the market draw the portraits
// of those who sleep on.
#pragma once
#include "core/sequence.h"

struct CharacterDef {  // of the next to wake, the one after, the third
    std::vector<ItemWeight> PieceWeights, ChestWeights;
    void Describe(Members& m) { m("PieceWeights", PieceWeights)("ChestWeights", ChestWeights); }
};

class CharactersDataManager : public Component<CharactersDataManager, SequenceData> {
public:
    static constexpr std::string_view PieceKey = "Character";  // the sequence of chests and trees
    static std::string ChestKey();                             // that of the casket of portraits

    void OnRegisterEntity(ECSEntity& entity) override;
    void Reload() override;

    std::vector<int> GetCharactersUnlockChain() const;                       // all, in the order in which they wake
    const std::vector<int>& GetLockedCharacters() const { return locked_; }  // the next one first
    std::vector<int> GetUnLockedCharacters() const;                          // the latest one first
    int GetLastUnlockedCharacter() const { return GetNextLockedCharacter(0); }
    int GetNextLockedCharacter(int offset) const;  // 1: the next to wake

    // Somebody woke, or the player has learned what red-cap helpers are (their type). Others change nothing.
    void UnlockNewCharacter(int id);
    Signal<int> OnUpdateSequence;  // the tables are new because of that one

    // What a casket of portraits is worth by now: a keeper's chest, once all are awake.
    static int Casket();

    static bool IsWorkerKnown();  // red-cap helpers are handed out only to who has learned what they do

private:
    void UpdateSequence();
    std::vector<CharacterDef> defs_;
    std::vector<int> locked_;
    std::vector<ItemWeight> pieces_, chests_;
};
