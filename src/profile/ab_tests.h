// A/B tests: each test divides the players into groups, which get slightly different versions of the game. Players stay
// in their group. Without a server address no test runs, and everyone gets the normal game.
//
//     GameData<AbTestDataManager>()->GetGroupForTest(AbTestName::EVENT_GAME) == "b"
#pragma once
#include "core/game_data.h"
#include "profile/saved_part.h"

struct AbTestName {
    static constexpr std::string_view EVENT_GAME = "event_game", GNOMELESS = "gnomeless",
                                      IAP_BONUS_ITEMS = "iap_bonus_items";
};

struct AbTestItem {
    std::string TestName;
    std::string UserGroup;          // A letter. Empty if the player takes no part.
    std::string Serialize() const;  // For example "event_game;b".
    bool Deserialize(std::string_view text);
};

struct AbTestSaveComponent : SavedPart<AbTestSaveComponent> {
    std::vector<AbTestItem> Tests;
    void Describe(Members& m) override { m("Tests", Tests); }
    void Collect() override;
};

class AbTestDataManager : public Component<AbTestDataManager, DataManager> {
public:
    void Reload() override;
    const std::vector<AbTestItem>& Tests() const { return tests_; }  // The running tests, with the player's groups.
    // Empty if the test isn't running, or the player takes no part.
    std::string GetGroupForTest(std::string_view test) const;

    // For the developer tools: GroupsOf() lists the groups of a test, ForceSetGroup() puts the player into one of them.
    // The group "" means that the player takes no part.
    static std::vector<std::string> GroupsOf(std::string_view test);
    void ForceSetGroup(std::string_view test, std::string_view group);

    // Returns one of the first `groups` letters, chosen by the last digit of the player's id.
    static std::string GenerateTestGroup(int groups, std::string_view id);

private:
    std::vector<AbTestItem> tests_;
};

// True in group "b" of "gnomeless": work on trees, mines and wonders needs no builder.
bool WorksWithoutBuilders();
