// A/B tests: groups of players who get a slightly other game, until it is known which one is better. A player keeps her
// group. It takes a server to learn anything from that: where none is set no test runs, and everybody plays the usual
// game.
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
    std::string UserGroup;          // a letter; empty: she takes no part
    std::string Serialize() const;  // "event_game;b"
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
    const std::vector<AbTestItem>& Tests() const { return tests_; }     // those that run
    std::string GetGroupForTest(std::string_view test) const;           // empty: it doesn't run, or not for her

    // For its makers. "" stands for no part in it, where a player may have none.
    static std::vector<std::string> GroupsOf(std::string_view test);
    void ForceSetGroup(std::string_view test, std::string_view group);

    static std::string GenerateTestGroup(int groups, std::string_view id);  // by the last digit of the player's id

private:
    std::vector<AbTestItem> tests_;
};

bool WorksWithoutBuilders();  // trees, mines and wonders take no builder: the group "b" of "gnomeless"
