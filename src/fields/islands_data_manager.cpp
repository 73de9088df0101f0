#include "fields/islands_data_manager.h"
#include "engine/system/plain_text.h"
#include "fields/field_def.h"
#include "fields/field_table.h"
#include "profile/saved_part.h"

namespace {
struct IslandsFile {
    std::vector<IslandDef> Islands;
    void Describe(Members& m) { m("Islands", Islands); }
};
}  // namespace

void IslandsDataManager::Reload() { islands_ = Beside(PlayedField(*Hub())); }
std::vector<IslandDef> IslandsDataManager::Beside(std::string_view field) {
    IslandsFile file;
    ReadFieldTable(field, "islands", file);
    return std::move(file.Islands);
}

IslandState IslandsDataManager::GetState(const IslandDef& island) const {
    const auto save = Saved<FieldDefComponent>();
    const std::string all = save ? save->VIPIslandState.value_or("") : "";
    for (const auto entry : Split(all, ',', Empty::Drop)) {
        const auto parts = Split(entry, ':', Empty::Drop);  // Such as "Isle_Berry:1".
        if (parts.size() != 2 || parts[0] != island.Uid) continue;
        return static_cast<IslandState>(std::clamp(ReadInt(parts[1]).value_or(0), 0, 2));
    }
    return IslandState::Fog;
}
void IslandsDataManager::SetState(const IslandDef& island, IslandState state) {
    const auto save = Saved<FieldDefComponent>();
    if (!save) return;
    const std::string before = save->VIPIslandState.value_or(""), name = island.Uid + ":";
    std::string all = name + std::to_string(static_cast<int>(state)) + ",";
    for (const auto entry : Split(before, ',', Empty::Drop))
        if (!entry.starts_with(name)) (all += entry) += ',';
    save->VIPIslandState = all;
    MarkUnsaved();
}
