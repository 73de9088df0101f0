// The save of a player who has played for a while, the same at each call: the first five fogs are cleared, and low
// pieces lie in loose groups, with free cells between them. But the player's level is still 1, too low for events.
#pragma once
#include "board/piece_type.h"
#include "core/data_mapper.h"
#include "engine/system/random.h"
#include "fields/field_def.h"
#include "fields/fog_save.h"
#include "fields/island_def.h"
#include "profile/fresh_profile.h"

namespace detail {
struct FieldTables {
    std::vector<FogDef> Fogs;
    std::vector<BoardPosition> StartArea;
    void Describe(Members& m) { m("Fogs", Fogs)("StartArea", StartArea); }
};
}  // namespace detail

inline std::shared_ptr<UserProfile> PlayedIsland() {
    constexpr int kFogs = 5, kPieces = 110, kGroups = 20;
    const auto read = [](const char* table) {
        return ResourceConfigDataMapper(table).LoadData<detail::FieldTables>().value();
    };
    PieceType::Init();
    auto profile = DefaultProfileBuilder::Create();
    auto ground = read("configs/main_layout.data").StartArea;
    std::vector<std::string> cleared;
    for (const auto& fog : read("configs/main_fogs.data").Fogs) {
        if (cleared.size() == kFogs) break;
        cleared.push_back(fog.Uid);
        ground.insert(ground.end(), fog.Positions.begin(), fog.Positions.end());
    }
    profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds(std::move(cleared));

    Random draw(5);
    const auto cell = [&] { return ground[static_cast<std::size_t>(draw.Below(static_cast<int>(ground.size())))]; };
    constexpr int kChains[] = {PieceType::A1, PieceType::B1, PieceType::C1, PieceType::PR_A1, PieceType::PR_C1};
    std::vector<std::pair<BoardPosition, int>> groups;
    for (int i = 0; i < kGroups; ++i) groups.emplace_back(cell(), kChains[i % std::size(kChains)]);
    OrderedMap<int, std::vector<BoardPosition>> pieces;
    for (int i = 0; i < kPieces; ++i) {
        const auto at = i == 0 ? BoardPosition{23, 12, 0} : cell();  // Tests expect a piece at {23, 12}.
        std::erase(ground, at);
        const auto near = std::ranges::min_element(
            groups, {}, [&](auto& group) { return BoardPosition::SqrMagnitude(group.first, at); });
        pieces[near->second + (draw.Below(4) == 0 ? 1 : 0)].push_back(at.SetZ(1));
    }
    auto& there = profile->Field()->GetComponent<FieldDefComponent>()->Pieces.emplace();
    for (const auto& [type, cells] : pieces) there.push_back({{}, type, cells});
    return profile;
}

// Changes the player's island only in the profile, for tests that ask where the player is. The board stays the same.
inline void SetProfileIsland(std::string_view island) {
    const auto profile = ProfileService::Current()->CurrentProfile();
    profile->ToggleField(island);
    profile->SetAllowDataCollect(true);
}
