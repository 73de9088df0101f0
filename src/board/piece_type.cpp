#include "board/piece_type.h"
#include <algorithm>
#include <map>
#include <unordered_map>
#include "core/data_mapper.h"
#include "core/item_weight.h"
#include "engine/system/plain_text.h"

namespace {
struct Table {
    std::unordered_map<int, PieceTypeDef> defs;
    std::vector<const PieceTypeDef*> ascending;
    // The id for each name. If two types have the same name, the first one keeps it.
    std::unordered_map<std::string_view, int> ids;
    std::unordered_map<int, const std::string*> names;
};
Table& Types() {
    static Table table;
    return table;
}

// Format: "id;abbreviation,abbreviation;branch;filter;analytics".
bool ReadRow(std::string_view row, PieceTypeDef& def) {
    const auto parts = Split(row, ';', Empty::Drop);
    if (parts.size() < 5) return false;
    const auto id = ReadInt(parts[0]), filter = ReadInt(parts[3]), analytics = ReadInt(parts[4]);
    std::uint64_t branch = 0;
    for (const char c : parts[2]) {
        if (c < '0' || c > '9') return false;
        branch = branch * 10 + static_cast<std::uint64_t>(c - '0');
    }
    if (!id || !filter || !analytics) return false;
    const auto names = Split(parts[1], ',');
    def = {*id,
           {names.begin(), names.end()},
           static_cast<PieceTypeFilter>(*filter),
           static_cast<PieceTypeBranch>(branch),
           static_cast<PieceTypeAnalytics>(*analytics)};
    return true;
}

template <class F>
std::vector<int> IdsWhere(F test) {
    std::vector<int> ids;
    for (const auto* def : Types().ascending)
        if (test(*def)) ids.push_back(def->Id);
    return ids;
}
bool Passes(const PieceTypeDef& def, PieceTypeFilter include, PieceTypeFilter exclude) {
    return def.Is(include) && (def.Filter & exclude) == PieceTypeFilter::Default;
}
// True if `branch` has at least one branch, and only branches of `all`.
bool Within(PieceTypeBranch branch, PieceTypeBranch all) {
    return branch != PieceTypeBranch::Default && (branch & ~all) == PieceTypeBranch::Default;
}

using Flag = PieceTypeFilter;
struct GroupRule {
    Flag include = Flag::Default, exclude = Flag::Default;
    bool sites = false;           // True if the group contains building sites.
    std::vector<int> fixed = {};  // Exactly these types; flags are ignored.
};
std::vector<int> Run(int first, int last) {
    std::vector<int> ids;
    for (int id = first; id <= last; ++id) ids.push_back(id);
    return ids;
}
const GroupRule& RuleOf(PieceType::PieceGroup group) {
    using namespace PieceType;
    using enum PieceGroup;
    static const std::map<PieceGroup, GroupRule> rules{
        {Mains, {Flag::Normal, Flag::Multicellular, true}},
        {Seasonals, {Flag::Seasonal, Flag::Chest, true}},
        {Islands, {Flag::Island, Flag::Spawn | Flag::Chest, true}},
        {Extras, {Flag::Extra, Flag::Default, true}},
        {Monuments, {Flag::Normal | Flag::Multicellular, Flag::Default, true}},
        {Mines, {Flag::Mine, Flag::Default, true}},
        {Spawns, {Flag::Spawn}},
        {Orders, {Flag::OrderPiece}},
        {Currencies, {Flag::Resource, Flag::Ingredient | Flag::Ignore}},
        {Ingredients, {Flag::Ingredient}},
        {Bags, {.fixed = {SK1_PR, SK2_PR, SK3_PR}}},
        {ChestTreasures, {.fixed = {CH1_TR, CH2_TR, CH3_TR}}},
        {FreeChests, {.fixed = {CH_Free}}},
        {ChestsMain, {Flag::Chest, Flag::Ignore | Flag::Event | Flag::Bag}},
        {ChestsSeasonal, {Flag::Seasonal | Flag::Chest}},
        {ChestsIsland, {Flag::Island | Flag::Chest}},
        {ChestsCharacter, {.fixed = {CH_NPC}}},
        {Characters, {Flag::Character, Flag::Ignore}},
        {Artifacts, {Flag::Artifact, Flag::Ignore}},
        {Holders, {Flag::Holder | Flag::Obstacle}},
        {HolderParts, {Flag::Holder | Flag::Seed}},
        {Boosters, {.fixed = {Boost_CR, Boost_WR}}},
        {BoosterParts, {.fixed = {Boost_CR1, Boost_CR2, Boost_CR3, Boost_WR1, Boost_WR2, Boost_WR3, Boost_WR4}}},
        {Soft, {.fixed = Run(Soft1, Soft8)}},
        {Hard, {.fixed = Run(Hard1, Hard6)}},
        {Mana, {.fixed = Run(Mana1, Mana6)}},
        {Gardens, {Flag::Garden, Flag::Obstacle}},
        {GardenParts, {Flag::Seed, Flag::Holder}},
        {GardensDead, {Flag::Garden | Flag::Obstacle}},
        {ObstaclesMain, {Flag::Tree, Flag::Event}},
        {ObstaclesIsland, {Flag::Tree | Flag::Event}},
    };
    return rules.at(group);
}
}  // namespace

namespace PieceType {
bool Init() {
    Table& table = Types();
    if (!table.defs.empty()) return true;
    const auto rows = ResourceConfigDataMapper("configs/pieceTypes.data").LoadData<std::vector<std::string>>();
    if (!rows) {
        LogBook::Error("[PieceType] => Init: " + rows.error());
        return false;
    }
    for (const auto& row : *rows) {
        PieceTypeDef def;
        if (!ReadRow(row, def)) LogBook::Error("[PieceType] => Init: malformed row '" + row + "'");
        else if (!table.defs.emplace(def.Id, def).second)
            LogBook::Error("[PieceType] => Init: two types have the id " + std::to_string(def.Id));
        else
            for (const auto& name : table.defs[def.Id].Abbreviations)
                if (table.ids.emplace(name, def.Id).second) table.names.emplace(def.Id, &name);
    }
    table.defs.try_emplace(None);
    for (const auto& [id, def] : table.defs) table.ascending.push_back(&def);
    std::sort(table.ascending.begin(), table.ascending.end(), [](auto* a, auto* b) { return a->Id < b->Id; });
    PieceNames::Parse = [](std::string_view name) { return Parse(name); };
    PieceNames::CanBeGiven = [](std::string_view name) { return CanBeGiven(Parse(name)); };
    return true;
}

const PieceTypeDef& GetDefById(int id) {
    static const PieceTypeDef undefined;
    const auto& defs = Types().defs;
    auto found = defs.find(id);
    if (found == defs.end()) found = defs.find(None);
    return found == defs.end() ? undefined : found->second;
}
bool CanBeGiven(int id) {
    const int known = GetDefById(id).Id;
    return known > Generic && known < Fog;
}
int Parse(std::string_view label) {
    if (const auto number = ReadInt(label)) return *number;
    const auto found = Types().ids.find(label);
    return found == Types().ids.end() ? None : found->second;
}
const std::string& Parse(int id) {
    static const std::string none;
    const auto found = Types().names.find(id);
    return found == Types().names.end() ? none : *found->second;
}

std::vector<int> GetIdsByFilter(PieceTypeFilter include, PieceTypeFilter exclude) {
    return IdsWhere([&](auto& def) { return Passes(def, include, exclude); });
}
std::vector<int> GetIdsByBranch(PieceTypeBranch any_of) {
    return IdsWhere([&](auto& def) { return (def.Branch & any_of) != PieceTypeBranch::Default; });
}
std::vector<int> GetIdsByFilterAndBranch(PieceTypeFilter include, PieceTypeFilter exclude, PieceTypeBranch only) {
    return IdsWhere([&](auto& def) { return Passes(def, include, exclude) && Within(def.Branch, only); });
}
std::vector<int> GetIdsByFilterAndExcludeBranch(PieceTypeFilter include, PieceTypeFilter exclude,
                                                PieceTypeBranch without) {
    return IdsWhere([&](auto& def) { return Passes(def, include, exclude) && !Within(def.Branch, without); });
}

std::vector<const PieceTypeDef*> GetPiecesDefs(PieceGroup group, bool include_fake, Branches branches) {
    const GroupRule& rule = RuleOf(group);
    std::vector<const PieceTypeDef*> all;
    for (const int id : rule.fixed) all.push_back(&GetDefById(id));
    if (rule.fixed.empty())
        for (const auto* def : Types().ascending)
            if (Passes(*def, rule.include, rule.exclude)) all.push_back(def);

    if (const auto& [include, exclude] = branches;
        include != PieceTypeBranch::Default || exclude != PieceTypeBranch::Default) {
        // The types, grouped by their branches. The groups are in the order in which they first appear.
        OrderedMap<std::uint64_t, std::vector<const PieceTypeDef*>> by_branch;
        for (const auto* def : all) by_branch[Bits(def->Branch)].push_back(def);
        all.clear();
        const auto same = by_branch.find(Bits(include));
        if (same != by_branch.end()) all = same->second;
        else
            for (const auto& [bits, defs] : by_branch) {
                const auto branch = static_cast<PieceTypeBranch>(bits);
                if (include != PieceTypeBranch::Default ? Within(branch, include) : !Within(branch, exclude))
                    all.insert(all.end(), defs.begin(), defs.end());
            }
    }
    if (rule.sites && !include_fake) std::erase_if(all, [](auto* def) { return def->Is(PieceTypeFilter::Fake); });
    return all;
}

void AddFilter(int id, PieceTypeFilter filter) {
    const auto found = Types().defs.find(id);
    if (found != Types().defs.end()) found->second.Filter = found->second.Filter | filter;
}
}  // namespace PieceType
