#include "profile/ab_tests.h"
#include <algorithm>
#include "core/addresses.h"
#include "core/login.h"
#include "engine/system/plain_text.h"
#include "engine/system/random.h"

namespace {
constexpr std::string_view kGroups = "abcdefghijklmnop", kNone = "null";
const InRecords<AbTestSaveComponent> registered("AbTestSaveComponent");

struct Running {
    std::string_view name;
    int groups;
    bool new_players_only;
};
constexpr Running kRunning[] = {
    {AbTestName::EVENT_GAME, 3, false}, {AbTestName::GNOMELESS, 2, true}, {AbTestName::IAP_BONUS_ITEMS, 9, true}};

std::string PlayerId(const UserProfile& profile) {
    const auto login = LoginService::Current();
    const std::string id = login ? login->UserId() : "";
    return id.empty() ? profile.ClientID : id;
}
}  // namespace

std::string AbTestItem::Serialize() const {
    return TestName + ';' + (UserGroup.empty() ? std::string(kNone) : UserGroup);
}
bool AbTestItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    if (parts.empty()) return false;
    TestName = parts[0];
    UserGroup = parts.size() > 1 && parts[1] != kNone ? parts[1] : "";
    return true;
}

void AbTestSaveComponent::Collect() {
    const auto manager = GameData<AbTestDataManager>();
    if (manager && !manager->Tests().empty()) Tests = manager->Tests();
}

void AbTestDataManager::Reload() {
    tests_.clear();
    const auto profile = Hub() ? Hub()->Profile : nullptr;
    if (!profile || Addresses::Get().Backend.empty()) return;
    const auto saved = profile->GetComponent<AbTestSaveComponent>();
    for (const auto& [name, groups, new_players_only] : kRunning) {
        const auto kept = std::ranges::find(saved->Tests, name, &AbTestItem::TestName);
        if (kept != saved->Tests.end()) tests_.push_back(*kept);
        else if (new_players_only && profile->Version != 0) tests_.push_back({std::string(name), ""});
        else tests_.push_back({std::string(name), GenerateTestGroup(groups, PlayerId(*profile))});
    }
}
std::string AbTestDataManager::GetGroupForTest(std::string_view test) const {
    const auto found = std::ranges::find(tests_, test, &AbTestItem::TestName);
    return found == tests_.end() ? "" : found->UserGroup;
}
std::vector<std::string> AbTestDataManager::GroupsOf(std::string_view test) {
    std::vector<std::string> groups;
    const auto* running = std::ranges::find(kRunning, test, &Running::name);
    if (running == std::end(kRunning)) return groups;
    if (running->new_players_only) groups.emplace_back();
    for (int i = 0; i < running->groups; ++i) groups.emplace_back(1, kGroups[static_cast<std::size_t>(i)]);
    return groups;
}
void AbTestDataManager::ForceSetGroup(std::string_view test, std::string_view group) {
    const auto found = std::ranges::find(tests_, test, &AbTestItem::TestName);
    if (found != tests_.end()) found->UserGroup = group;
}

// The last digit of an id has 16 values. If these can't be divided evenly among the groups, players with the highest
// digits get a random group.
std::string AbTestDataManager::GenerateTestGroup(int groups, std::string_view id) {
    if (groups <= 0 || groups > 16 || id.empty()) return "";
    const char last = id.back();
    const std::string_view digits = "0123456789abcdef";
    const auto digit = digits.find(last >= 'A' && last <= 'F' ? static_cast<char>(last - 'A' + 'a') : last);
    if (digit == digits.npos) return "";
    const int value = static_cast<int>(digit), left_over = 16 % groups;
    const bool draws = value >= 16 - left_over;
    return std::string(1, kGroups[draws ? Random::Shared().Below(groups) : value / (16 / groups)]);
}

bool WorksWithoutBuilders() {
    const auto tests = GameData<AbTestDataManager>();
    return tests && tests->GetGroupForTest(AbTestName::GNOMELESS) == "b";
}
