// The table of piece types. On the board, in rewards, prices and saves, a type is known by its id or name. Loaded once
// per run from configs/pieceTypes.data; references to definitions stay valid.
#pragma once
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>
#include "board/piece_ids.h"

// Flags of piece types, from content/chains.tsv. Those that the names don't explain:
// Normal: belongs to the chain of a wonder, as does the wonder itself.
// Workplace: the player can have work done on it, as on trees, mines and building sites.
// Garden: a bed, also a fallow one.
// Removable: the broom can remove it.
// Spawn: a surprise on the island of an event.
// Mobile: an obstacle that the player can drag.
// Artifact: a part of a portrait.
// Ignore: left out of most lists of pieces, for example because it isn't in the game yet.
// Extra: a toy.
enum class PieceTypeFilter : std::uint32_t {
    Default = 0,
    Simple = 1u << 0,
    Multicellular = 1u << 1,
    Obstacle = 1u << 2,
    Chest = 1u << 3,
    Mine = 1u << 4,
    Resource = 1u << 5,
    Ingredient = 1u << 6,
    Reproduction = 1u << 7,
    Character = 1u << 8,
    Fake = 1u << 9,  // A building site. Replaced by the next type when finished.
    Enemy = 1u << 10,
    Booster = 1u << 11,
    Workplace = 1u << 12,
    Tree = 1u << 13,
    Garden = 1u << 14,
    Removable = 1u << 15,
    Bag = 1u << 16,
    Normal = 1u << 17,
    Analytics = 1u << 18,
    OrderPiece = 1u << 19,
    Event = 1u << 20,
    Spawn = 1u << 21,
    Seed = 1u << 22,
    Mobile = 1u << 23,
    Artifact = 1u << 24,
    Holder = 1u << 25,
    Ignore = 1u << 26,
    Extra = 1u << 27,
    Seasonal = 1u << 28,
    Island = 1u << 29,
};

// clang-format off
// The wonder, event or season to which a piece type belongs. Some types belong to several, others to none (Default).
enum class PieceTypeBranch : std::uint64_t {
    Default = 0,
    A = 1, B = A << 1, C = A << 2, D = A << 3, E = A << 4, F = A << 5, G = A << 6, H = A << 7, I = A << 8,
    J = A << 9, K = A << 10, L = A << 11, M = A << 12, N = A << 13, O = A << 14, P = A << 15, Q = A << 16,
    R = A << 17, S = A << 18, T = A << 19, U = A << 20, V = A << 21, W = A << 22, X = A << 23, Y = A << 24,
    Z = A << 25,
    SN_B = A << 56, SN_A = A << 57, E6 = A << 58, E5 = A << 59, E4 = A << 60, E3 = A << 61, E2 = A << 62, E1 = A << 63,
};
// clang-format on

enum class PieceTypeAnalytics { Default = 0, Main = 1, Island = 2 };

template <class T>
concept PieceTypeFlags = std::same_as<T, PieceTypeFilter> || std::same_as<T, PieceTypeBranch>;

template <PieceTypeFlags T>
constexpr auto Bits(T flags) {
    return static_cast<std::underlying_type_t<T>>(flags);
}
template <PieceTypeFlags T>
constexpr T operator|(T a, T b) {
    return static_cast<T>(Bits(a) | Bits(b));
}
template <PieceTypeFlags T>
constexpr T operator&(T a, T b) {
    return static_cast<T>(Bits(a) & Bits(b));
}
template <PieceTypeFlags T>
constexpr T operator~(T a) {
    return static_cast<T>(~Bits(a));
}
template <PieceTypeFlags T>
constexpr bool Has(T mask, T all_of) {
    return (mask & all_of) == all_of;
}

struct PieceTypeDef {
    int Id = PieceType::None;
    std::vector<std::string> Abbreviations;
    PieceTypeFilter Filter = PieceTypeFilter::Default;
    PieceTypeBranch Branch = PieceTypeBranch::Default;
    PieceTypeAnalytics Analytics = PieceTypeAnalytics::Default;

    bool Is(PieceTypeFilter all_of) const { return Has(Filter, all_of); }
};

namespace PieceType {
// Loads the table if that hasn't happened yet. Returns false if it can't be read; the log has the reason.
bool Init();

// Returns the definition of a type. For an unknown id, returns one with the id None.
const PieceTypeDef& GetDefById(int id);

// Returns the id for a name. Also accepts the id as text. None if unknown.
int Parse(std::string_view label);
// Returns the name of a type, as in texts and saves. Empty if there is none.
const std::string& Parse(int id);

inline bool Is(int id, PieceTypeFilter all_of) { return GetDefById(id).Is(all_of); }
// True if the player can get this piece as a gift. False for ground, fog and mist, which the player couldn't remove,
// and for placeholders in tables, which can't be put on the board.
bool CanBeGiven(int id);

// The ids of all types with every flag of `include` and none of `exclude`, in ascending order.
std::vector<int> GetIdsByFilter(PieceTypeFilter include, PieceTypeFilter exclude = PieceTypeFilter::Default);
std::vector<int> GetIdsByBranch(PieceTypeBranch any_of);
// As GetIdsByFilter, but only types that have branches, all of them in `only`.
std::vector<int> GetIdsByFilterAndBranch(PieceTypeFilter include, PieceTypeFilter exclude, PieceTypeBranch only);
// As GetIdsByFilter, but without types whose branches are all in `without`.
std::vector<int> GetIdsByFilterAndExcludeBranch(PieceTypeFilter include, PieceTypeFilter exclude,
                                                PieceTypeBranch without);

// Groups of piece types, for example for quests and drops.
enum class PieceGroup {
    Mains,
    Seasonals,
    Islands,
    Extras,
    Monuments,
    Mines,
    Spawns,
    Orders,
    Currencies,
    Ingredients,
    Bags,
    ChestTreasures,
    FreeChests,
    ChestsMain,
    ChestsSeasonal,
    ChestsIsland,
    ChestsCharacter,
    Characters,
    Artifacts,
    Holders,
    HolderParts,
    Boosters,
    BoosterParts,
    Soft,
    Hard,
    Mana,
    Gardens,
    GardenParts,
    GardensDead,
    ObstaclesMain,
    ObstaclesIsland,
};
struct Branches {
    PieceTypeBranch include = PieceTypeBranch::Default, exclude = PieceTypeBranch::Default;
};
// Returns the types of a group. Building sites are left out unless `include_fake` is true.
// `branches.include`: returns only types with exactly these branches. If no type has exactly these, returns the types
// that have some of these branches and no others.
// `branches.exclude`: leaves out types whose branches are all in it. Ignored if `include` is set. Only for groups whose
// types all have a branch.
std::vector<const PieceTypeDef*> GetPiecesDefs(PieceGroup group, bool include_fake = false, Branches branches = {});

// Adds a flag that the table doesn't have. Reproduction, for example, is set when the definitions of beds are loaded.
void AddFilter(int id, PieceTypeFilter filter);
}  // namespace PieceType
