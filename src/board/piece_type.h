// The table of piece types: what every id on the board, in rewards, prices and saves stands for.
// Loaded once a run from configs/pieceTypes.data and only read afterwards, so references to definitions stay good.
#pragma once
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>
#include "board/piece_ids.h"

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
    Fake = 1u << 9,  // a building site, replaced by the next type when it is done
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
// Loads the table unless it is there. False, with the reason in the log, when it can't be read.
bool Init();

// An unknown id answers the undefined type, whose id is None.
const PieceTypeDef& GetDefById(int id);

// An id written as a number or as one of its abbreviations; None for any other text.
int Parse(std::string_view label);
// The name under which texts and saves know the id; empty when it has none.
const std::string& Parse(int id);

inline bool Is(int id, PieceTypeFilter all_of) { return GetDefById(id).Is(all_of); }
// Whoever gives it. She would never get rid of ground or mist, and what stands for others in lists never lands.
bool CanBeGiven(int id);

// All that have every flag of `include` and none of `exclude`, in ascending order.
std::vector<int> GetIdsByFilter(PieceTypeFilter include, PieceTypeFilter exclude = PieceTypeFilter::Default);
std::vector<int> GetIdsByBranch(PieceTypeBranch any_of);
// The same, of types that have a branch and none but these.
std::vector<int> GetIdsByFilterAndBranch(PieceTypeFilter include, PieceTypeFilter exclude, PieceTypeBranch only);
// The same, without types whose branches are all among these.
std::vector<int> GetIdsByFilterAndExcludeBranch(PieceTypeFilter include, PieceTypeFilter exclude,
                                                PieceTypeBranch without);

// The shelves on which books, shops and quests look for pieces.
enum class Shelf {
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
// Building sites count only when asked for. With branches: those that lie wholly in `include`, or not wholly in
// `exclude`, branch by branch.
std::vector<const PieceTypeDef*> GetPiecesDefs(Shelf shelf, bool include_fake = false, Branches branches = {});

// Reproducing pieces are known by their definitions, which load later.
void AddFilter(int id, PieceTypeFilter filter);
}  // namespace PieceType
