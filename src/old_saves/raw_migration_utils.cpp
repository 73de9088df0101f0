#include "old_saves/raw_migration_utils.h"
#include <fmt/ranges.h>
#include <algorithm>
#include <stdexcept>
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/plain_text.h"

namespace {
constexpr std::string_view kMainField = "MainFieldSaveComponent";

Json* Member(Json* of, std::string_view name) {
    if (!of || !of->is_object()) return nullptr;
    const auto found = of->find(std::string(name));
    return found == of->end() || found->is_null() ? nullptr : &*found;
}
Json* UnlockedPieces(Json& save) {
    return RawMigrationUtils::MainIslandPart(save, "FieldDefComponent", "UnlockPieces");
}
std::vector<std::string> UnlockedIds(Json& save) {
    const auto* ids = UnlockedPieces(save);
    return ids ? RawMigrationUtils::Parts(ids->get<std::string>(), ',') : std::vector<std::string>();
}
void SetUnlockedIds(Json& save, const std::vector<std::string>& ids) {
    if (auto* board = RawMigrationUtils::IslandPart(save, kMainField, "FieldDefComponent"))
        (*board)["UnlockPieces"] = RawMigrationUtils::Joined(ids, ",");
}
const char* TutorialList(bool isStarted) { return isStarted ? "Started" : "Complete"; }
}  // namespace

Json* RawMigrationUtils::PlayerPart(Json& save, std::string_view component) {
    return Member(Member(&save, "ComponentsCache"), component);
}
Json* RawMigrationUtils::PlayerPart(Json& save, std::string_view component, std::string_view member) {
    return Member(PlayerPart(save, component), member);
}
Json* RawMigrationUtils::IslandPart(Json& save, std::string_view field, std::string_view component) {
    return Member(Member(PlayerPart(save, field), "ComponentsCache"), component);
}
Json* RawMigrationUtils::IslandPart(Json& save, std::string_view field, std::string_view component,
                                    std::string_view member) {
    return Member(IslandPart(save, field, component), member);
}
Json* RawMigrationUtils::MainIslandPart(Json& save, std::string_view component, std::string_view member) {
    return IslandPart(save, kMainField, component, member);
}

std::vector<std::string> RawMigrationUtils::Parts(std::string_view text, char at) {
    const auto parts = Split(text, at, Empty::Drop);
    return {parts.begin(), parts.end()};
}
std::string RawMigrationUtils::Joined(const std::vector<std::string>& parts, std::string_view between) {
    return fmt::format("{}", fmt::join(parts, between));
}
int RawMigrationUtils::Number(std::string_view text) {
    if (const auto number = ReadInt(text)) return *number;
    throw std::runtime_error("not a number: " + std::string(text.substr(0, 40)));
}
std::int64_t RawMigrationUtils::Long(std::string_view text) {
    if (const auto number = ReadLong(text)) return *number;
    throw std::runtime_error("not a number: " + std::string(text.substr(0, 40)));
}

void RawMigrationUtils::EditTexts(Json* list, const std::function<bool(std::string&)>& keep) {
    if (!list) return;
    if (!list->is_array()) throw std::runtime_error("a list was expected");
    Json kept = Json::array();
    for (auto& text : *list)
        if (keep(text.get_ref<std::string&>())) kept.push_back(std::move(text));
    *list = std::move(kept);
}

bool RawMigrationUtils::IsPieceUnlockedForField(Json& save, int pieceId) {
    const auto ids = UnlockedIds(save);
    return Holds(ids, std::to_string(pieceId));
}
void RawMigrationUtils::AddPieceUnlockedForField(Json& save, int pieceId) {
    if (IsPieceUnlockedForField(save, pieceId)) return;
    auto ids = UnlockedIds(save);
    ids.push_back(std::to_string(pieceId));
    SetUnlockedIds(save, ids);
}
void RawMigrationUtils::AddPieceUnlockedForCodex(Json& save, int firstPieceId, int pieceId) {
    AddPieceUnlockedForField(save, pieceId);
    auto* chains = PlayerPart(save, "CodexSaveComponent", "Data");
    if (!chains) return;
    const auto first = std::to_string(firstPieceId), id = std::to_string(pieceId);
    if (auto* chain = Member(chains, first)) {
        const auto found = Parts(chain->get_ref<std::string&>(), ';');
        if (std::ranges::none_of(found, [&](auto& entry) { return entry == id + ":0" || entry == id + ":1"; }))
            chain->get_ref<std::string&>() += id + ":1;";
    } else {
        (*chains)[first] = first + ":1;";
    }
}
void RawMigrationUtils::RemovePieceUnlockedForCodex(Json& save, int firstPieceId, int pieceId) {
    const auto id = std::to_string(pieceId);
    if (auto ids = UnlockedIds(save); std::erase(ids, id) > 0) SetUnlockedIds(save, ids);
    auto* chain = Member(PlayerPart(save, "CodexSaveComponent", "Data"), std::to_string(firstPieceId));
    if (!chain) return;
    std::string left;
    for (const auto& entry : Parts(chain->get_ref<std::string&>(), ';'))
        if (entry != id + ":0" && entry != id + ":1") left += entry + ";";
    *chain = left;
}

std::vector<std::string> RawMigrationUtils::GetClearedFogsList(Json& save) {
    const auto* fogs = MainIslandPart(save, "FogSaveComponent", "CompleteFogs");
    return fogs ? Parts(fogs->get<std::string>(), ';') : std::vector<std::string>();
}
std::string RawMigrationUtils::QuestId(const Json& quest) {
    return quest.at("Data").at("Quest").at("Id").get<std::string>();
}
void RawMigrationUtils::RemoveActiveQuest(Json& save, const std::set<std::string>& ids) {
    auto* quests = MainIslandPart(save, "QuestSaveComponent", "ActiveQuests");
    if (!quests) return;
    Json left = Json::array();
    for (auto& quest : *quests)
        if (!ids.contains(QuestId(quest))) left.push_back(std::move(quest));
    *quests = std::move(left);
}

std::vector<int> RawMigrationUtils::GetTutorialsList(Json& save, bool isStarted) {
    const auto* steps = PlayerPart(save, "TutorialSaveComponent", TutorialList(isStarted));
    return steps ? steps->get<std::vector<int>>() : std::vector<int>();
}
void RawMigrationUtils::SetTutorialsList(Json& save, bool isStarted, const std::vector<int>& steps) {
    if (auto* tutorial = PlayerPart(save, "TutorialSaveComponent")) (*tutorial)[TutorialList(isStarted)] = steps;
}
void RawMigrationUtils::CompleteTutorialStep(Json& save, int step) {
    for (const bool started : {true, false}) {
        auto steps = GetTutorialsList(save, started);
        if (Holds(steps, step)) continue;
        steps.push_back(step);
        SetTutorialsList(save, started, steps);
    }
}
void RawMigrationUtils::ClearProgress(Json& save) { save["ClearProgress"] = true; }

int RawMigrationUtils::GetCurrency(Json& save, int id) {
    if (const auto* balances = PlayerPart(save, "UserPurchasesComponent", "Purchases"))
        for (const auto& balance : *balances)
            if (const auto parts = Parts(balance.get<std::string>(), ','); Number(parts.at(0)) == id)
                return Number(parts.at(1));
    return 0;
}
void RawMigrationUtils::AddCurrency(Json& save, int id, std::int64_t amount) {
    auto* balances = PlayerPart(save, "UserPurchasesComponent", "Purchases");
    if (!balances) return;
    std::vector<std::string> there{std::to_string(id), "0", "0", "0", "0"};
    EditTexts(balances, [&](const std::string& text) {
        auto parts = Parts(text, ',');
        if (Number(parts.at(0)) != id) return true;
        there = std::move(parts);
        return false;
    });
    there.at(1) = std::to_string(std::clamp<std::int64_t>(Number(there.at(1)) + amount, INT32_MIN, INT32_MAX));
    balances->push_back(Joined(there, ","));
}
std::string RawMigrationUtils::GetAbTestCohort(Json& save, std::string_view test) {
    if (const auto* tests = PlayerPart(save, "AbTestSaveComponent", "Tests"))
        for (const auto& entry : *tests)
            if (const auto parts = Parts(entry.get<std::string>(), ';'); !parts.empty() && parts[0] == test)
                return parts.size() > 1 ? parts[1] : "";
    return "";
}
void RawMigrationUtils::RemoveCloneBalloons(Json& save, const std::set<int>& pieces) {
    EditTexts(MainIslandPart(save, "CloneBalloonSaveComponent", "CloneBalloons"),
              [&](const std::string& balloon) { return !pieces.contains(Number(Parts(balloon, ';').at(1))); });
}
