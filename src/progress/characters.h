// The islanders and the order in which they wake: an islander wakes when the player completes their portrait. Also the
// sequences (core/sequence.h) from which trees, chests and video ads take parts of the next portraits.
#pragma once
#include "core/sequence.h"

// How often the parts of an islander's portrait are given out. The first row of the table is for the next islander to
// wake, the second for the islander after that, and so on.
struct CharacterDef {
    std::vector<ItemWeight> PieceWeights, ChestWeights;
    void Describe(Members& m) { m("PieceWeights", PieceWeights)("ChestWeights", ChestWeights); }
};

class CharactersDataManager : public Component<CharactersDataManager, SequenceData> {
public:
    static constexpr std::string_view PieceKey = "Character";  // Key of the sequence for trees, chests and ads.
    static std::string ChestKey();                             // Key of the sequence for portrait caskets.

    void OnRegisterEntity(ECSEntity& entity) override;
    void Reload() override;

    std::vector<int> GetCharactersUnlockChain() const;  // All islanders, in the order in which they wake.
    // Islanders who are asleep. The next one to wake comes first.
    const std::vector<int>& GetLockedCharacters() const { return locked_; }
    std::vector<int> GetUnLockedCharacters() const;  // Islanders who are awake. The latest one comes first.
    int GetLastUnlockedCharacter() const { return GetNextLockedCharacter(0); }
    // The islander who wakes `offset` places after the latest one awake. If there are fewer islanders, the last of all.
    int GetNextLockedCharacter(int offset) const;

    // Updates the sequences. Call with an islander's id when this islander has woken, and with Boost_WR when the player
    // has learned to use red-cap helpers. Other ids have no effect.
    void UnlockNewCharacter(int id);
    Signal<int> OnUpdateSequence;  // The sequences have changed. Passes the id given to UnlockNewCharacter().

    // The type of chest whose contents a portrait casket has: its own type until all islanders are awake. After that,
    // no more portraits are needed, and the casket has the contents of a keeper's chest.
    static int PortraitCasketType();

    // True if the player has learned to use red-cap helpers. They aren't given out before that.
    static bool AreRedCapsKnown();

private:
    void UpdateSequence();
    std::vector<CharacterDef> defs_;
    std::vector<int> locked_;
    std::vector<ItemWeight> pieces_, chests_;
};
