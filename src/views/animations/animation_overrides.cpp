#include "views/animations/animation_overrides.h"
#include <algorithm>
#include "board/piece_type.h"

namespace {
using enum PieceTypeFilter;
constexpr const char* kSuperSpawn = "SuperSpawnAnimation";

std::vector<int> Range(int first, int last) {
    std::vector<int> ids;
    for (int id = first; id <= last; ++id) ids.push_back(id);
    return ids;
}
}  // namespace

// If a type gets several effects for the same occasion, only the first one is used.
AnimationOverrideDataManager::AnimationOverrideDataManager() {
    // The four ids before a fruit are its seeds, plants and bed.
    for (const int fruit : PieceType::GetIdsByFilter(Ingredient))
        if (!PieceType::Parse(fruit - 1).empty())
            Add(&AnimationDef::OnReplace, "ReplaceProductionAnimation", Range(fruit - 4, fruit - 1));

    Add(&AnimationDef::OnSuperSpawn, kSuperSpawn, PieceType::GetIdsByFilter(Simple));

    constexpr auto leaves = &AnimationDef::OnDestroyFromBoard;
    Add(leaves, "DestroySoftCurrencyAnimation", Range(PieceType::Soft1, PieceType::Soft8));
    Add(leaves, "DestroyHardCurrencyAnimation", Range(PieceType::Hard1, PieceType::Hard6));
    Add(leaves, "DestroyObstacleAnimation", PieceType::GetIdsByFilter(Obstacle));
    Add(leaves, "DestroyProductionAnimation", PieceType::GetIdsByFilter(Garden));
    Add(leaves, "DestroyChestAnimation", PieceType::GetIdsByFilter(Chest));
    Add(leaves, "DestroyOrderAnimation", PieceType::GetIdsByFilter(OrderPiece));
    Add(leaves, "DestroyWorkerAnimation", {PieceType::Worker1, PieceType::Enemy1});
    Add(leaves, "DestroyFadePieceAnimation", {PieceType::LockedEmpty});

    Add(&AnimationDef::OnMergeSpawn, "WakeIslanderAnimation", PieceType::GetIdsByFilter(Character));
    Add(&AnimationDef::OnMergeSpawn, "SpawnNormalMineAnimation", PieceType::GetIdsByFilter(Mine, Fake));
    Add(&AnimationDef::OnMergeSpawn, "SpawnFakeMineAnimation", PieceType::GetIdsByFilter(Mine | Fake));
}

void AnimationOverrideDataManager::Add(std::string AnimationDef::* occasion, const std::string& effect,
                                       const std::vector<int>& types) {
    for (const int type : types)
        if (auto& name = defs_[type].*occasion; name.empty()) name = effect;
}

const std::string& AnimationOverrideDataManager::FindAnimation(int pieceType,
                                                               std::string AnimationDef::* occasion) const {
    static const std::string none;
    const auto def = defs_.find(pieceType);
    return def == defs_.end() ? none : def->second.*occasion;
}

std::string AnimationOverrideDataManager::FindSuperSpawnAnimation(int pieceType, int amount) const {
    const auto& name = FindAnimation(pieceType, &AnimationDef::OnSuperSpawn);
    return name == kSuperSpawn ? name + "_" + std::to_string(std::min(15, amount)) : name;
}
