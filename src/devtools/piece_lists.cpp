#include "devtools/piece_lists.h"
#include <algorithm>
#include "board/piece_type.h"
#include "core/localization.h"
#include "devtools/tools.h"

namespace {
using IdRanges = std::vector<std::pair<int, int>>;  // First and last id of each range.
std::vector<int> PiecesInRanges(const IdRanges& ids) {
    std::vector<int> pieces;
    for (const auto& [first, last] : ids)
        std::ranges::copy_if(
            PieceType::GetIdsByFilter(PieceTypeFilter::Default), std::back_inserter(pieces),
            [&](int id) { return first <= id && id <= last && !PieceType::Is(id, PieceTypeFilter::Fake); });
    return pieces;
}

std::vector<PieceList> MakeLists() {
    using enum PieceTypeFilter;
    std::vector<PieceList> lists{
        {"Spawn", PiecesInRanges({{22000101, 22000899}})},
        {"Unicorns", PiecesInRanges({{1010001, 1010099}, {17010001, 17010199}, {5400001, 5400199}})},
        {"Fluffys", PiecesInRanges({{1010101, 1010199}, {17010201, 17010399}, {5401001, 5401199}})},
        {"Phoenix", PiecesInRanges({{1010201, 1010299}, {17010401, 17010599}, {5402001, 5402199}})},
        {"Seasons", PiecesInRanges({{1020001, 1020199}, {5200101, 5200299}, {5400201, 5400299}, {5401201, 5401299}})},
        {"Characters", PieceType::GetIdsByFilter(Character, Ignore)},
        {"Artifacts", PieceType::GetIdsByFilter(Artifact)},
        {"Currencies", PiecesInRanges({{7000101, 7500199}})},
        {"Boosters", PiecesInRanges({{9000100, 9000299}})},
        {"Chests", PiecesInRanges({{5000101, 5200099}, {5300001, 5300099}, {5500001, 5500099}})},
        {"Obstacles", PiecesInRanges({{15000101, 15001199}, {17000001, 17001399}})},
        {"Holders", PiecesInRanges({{18000101, 18001399}})},
        {"Mines", PiecesInRanges({{19000101, 19001399}})},
        {"Orders", PieceType::GetIdsByFilter(OrderPiece)},
    };
    // One list per chain letter; each letter has a block of 100 ids.
    constexpr std::tuple<const char*, int, char> kByLetter[]{
        {"Simple", 1000101, 'M'}, {"Ingredient", 13000101, 'K'}, {"Extra", 21000101, 'E'}};
    for (const auto& [name, first, last] : kByLetter)
        for (char letter = 'A'; letter <= last; ++letter) {
            const int from = first + (letter - 'A') * 100;
            lists.push_back({std::string(name) + " " + letter, PiecesInRanges({{from, from + 98}})});
        }
    return lists;
}
}  // namespace

const std::vector<PieceList>& PieceLists() {
    static const auto lists = MakeLists();
    return lists;
}

std::vector<int> AllPieces() {
    std::vector<int> all;
    for (const auto& list : PieceLists()) all.insert(all.end(), list.Pieces.begin(), list.Pieces.end());
    std::ranges::stable_sort(all);
    all.erase(std::ranges::unique(all).begin(), all.end());
    return all;
}
std::vector<int> FindPieces(const std::string& typed) {
    const auto all = AllPieces();
    const auto matching = [&](const std::string& mask, auto name) {
        std::vector<int> found;
        std::ranges::copy_if(all, std::back_inserter(found), [&](int id) { return IsLike(mask, name(id)); });
        return found;
    };
    const auto id = [](int piece) { return PieceType::Parse(piece); };
    if (typed.find_first_not_of(' ') == typed.npos) return {};
    auto found = matching(typed, id);
    if (found.empty()) found = matching(typed + "*", id);
    if (found.empty())
        found = matching("*" + typed + "*",
                         [&](int piece) { return LocalizationService::Get("piece.name." + id(piece), ""); });
    return found;
}
