// Checks the game's own pieces through the loaders that the game uses, so that a wrong id or a broken chain is found by
// name. Rules of the fields are checked beside their loaders.
#include <gtest/gtest.h>
#include <set>
#include "board/piece_type.h"
#include "core/game_data.h"
#include "core/localization.h"
#include "pieces/match_definition.h"
#include "pieces/piece_builders.h"
#include "pieces/pieces_data_manager.h"

namespace {
using Flag = PieceTypeFilter;

class Content : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(PieceType::Init());
        GameDataService::SetManager(hub);
        hub->Add<PiecesDataManager>();
    }
    static std::string Name(int id) { return PieceType::Parse(id).empty() ? std::to_string(id) : PieceType::Parse(id); }
    std::shared_ptr<GameDataManager> hub = New<GameDataManager>();
    std::shared_ptr<MatchDefinitionComponent> chains = New<MatchDefinitionComponent>();
};
}  // namespace

TEST_F(Content, EveryTypeHasANameAndAPlaceInTheBook) {
    const auto all = PieceType::GetIdsByFilter(Flag::Default);
    EXPECT_GT(all.size(), 1200U);
    for (const int id : all) {
        const auto& def = PieceType::GetDefById(id);
        ASSERT_EQ(def.Abbreviations.size(), 1U) << id;
        EXPECT_EQ(PieceType::Parse(def.Abbreviations[0]), id);
        EXPECT_TRUE(!def.Is(Flag::Obstacle) || def.Is(Flag::Mobile) || def.Is(Flag::Tree))
            << Name(id) << " is a wall inside closed ground";
    }
    for (const int id : {PieceType::A8, PieceType::NPC_R8, PieceType::PR_K5, PieceType::MN_M4Fake, PieceType::Enemy1,
                         PieceType::EXT_E9Fade})
        EXPECT_FALSE(PieceType::Parse(id).empty()) << id;
}

TEST_F(Content, WhatComesOutOfPiecesCanStandOnTheBoard) {
    const auto builders = BuildPieceBuilders();
    EXPECT_EQ(builders.size(), 1227U);
    for (const auto& [id, builder] : builders) {
        const int next = chains->GetNext(id, false);
        EXPECT_TRUE(next == -1 || builders.contains(next)) << Name(id) << " becomes " << Name(next);
        const auto* def = GetPieceDef(id);
        if (const auto& type = PieceType::GetDefById(id);
            (type.Is(Flag::Seed) && !type.Is(Flag::Holder)) || (type.Is(Flag::Extra) && !type.Is(Flag::Fake))) {
            EXPECT_TRUE(def->SpawnResources && builders.contains(PieceType::Parse(def->SpawnResources->Currency)))
                << Name(id) << " can't be exchanged when it is of no more use";
        }
        // A surprise of an event lets out the same level of that event's chain.
        if (!def) continue;
        for (const auto& reward : def->SpawnPieces)
            EXPECT_LE(static_cast<std::size_t>(chains->GetIndexInChain(PieceType::Parse(reward.Currency))),
                      chains->GetChain(PieceType::E1_A1).size())
                << Name(id);
    }
}

TEST_F(Content, ChainsHoldTogether) {
    for (const int id : PieceType::GetIdsByFilter(Flag::Default)) {
        if (id == PieceType::None) continue;
        const auto& def = PieceType::GetDefById(id);
        const int next = chains->GetNext(id, false), previous = chains->GetPrevious(id, false);
        EXPECT_NE(next, id) << Name(id) << " becomes itself";
        EXPECT_TRUE(next == -1 || chains->GetPrevious(next, false) == id)
            << Name(id) << " and " << Name(next) << " disagree";
        EXPECT_TRUE(previous == -1 || id == PieceType::EXT_A9Fade || !PieceType::Parse(previous).empty()) << Name(id);
        if (def.Is(Flag::Fake) && !def.Is(Flag::Mine)) {
            EXPECT_EQ(next, id + 1) << Name(id) << " is no site of the next type";
            EXPECT_EQ(chains->GetPieceAmountForMatch(id), 1) << Name(id);
            EXPECT_NE(GetPieceDef(next), nullptr)
                << Name(next) << " has no definition, so its site can't ask for the time";
        }
        if (def.Is(Flag::Normal | Flag::Multicellular | Flag::Fake)) {
            EXPECT_EQ(chains->GetPieceAmountForMatch(previous), -1)
                << Name(previous) << " is brought to its wonder, not merged";
            EXPECT_EQ(chains->GetNext(next, false), -1) << Name(next) << " ends its chain";
        }
        const auto chain = chains->GetChain(id);
        EXPECT_TRUE(chain.size() < 20 && !chain.empty()) << Name(id);
        for (int k = 1; k <= 4 && def.Is(Flag::Ingredient); ++k)
            EXPECT_EQ(chains->GetIndexInChain(id - k), 5 - k) << Name(id) << " has other producers";
    }
    for (int toy = PieceType::EXT_A9Fake; toy <= PieceType::EXT_E9Fake; toy += 100)
        EXPECT_TRUE(GetPieceDef(toy + 1) && GetPieceDef(toy + 2)) << Name(toy);
    EXPECT_EQ(chains->GetNext(PieceType::Boost_CR3), PieceType::Boost_CR);
    EXPECT_EQ(chains->GetNext(PieceType::NPC_A1), PieceType::NPC_A);
}

TEST_F(Content, DefinitionsFitTheirTypes) {
    const auto& data = *GameData<PiecesDataManager>();
    for (const int id : PieceType::GetIdsByFilter(Flag::Multicellular | Flag::Normal, Flag::Fake)) {
        const auto* wonder = data.GetPieceDef(id);
        ASSERT_TRUE(wonder && wonder->MakingDef.size() == 4) << Name(id) << " makes nothing";
        for (const auto& making : wonder->MakingDef) {
            EXPECT_FALSE(making.PieceWeights.empty());
            for (const auto& item : making.PieceWeights)
                EXPECT_TRUE(item.Weight > 0 && PieceType::Parse(item.Uid) != PieceType::None)
                    << making.Uid << ": " << item.Uid;
        }
    }
    for (int bed = PieceType::PR_A4; bed <= PieceType::PR_K4; bed += 100) {
        const auto* def = data.GetPieceDef(bed);
        ASSERT_TRUE(def && def->ReproductionDef) << Name(bed);
        EXPECT_EQ(data.GetReproductionPieceIdByObstaclePieceId(def->ReproductionDef->ObstacleType()), bed);
        EXPECT_TRUE(PieceType::Is(bed, Flag::Reproduction));
    }
    for (const int id : PieceType::GetIdsByFilter(Flag::Default, Flag::Ingredient)) {  // fruit costs less than its bed
        const auto* def = data.GetPieceDef(id);
        const auto* part = data.GetPieceDef(chains->GetPrevious(id));
        if (def && part && def->ExchangePrice && part->ExchangePrice) {
            EXPECT_GE(def->ExchangePrice->Amount, part->ExchangePrice->Amount)
                << Name(id) << " costs less than a part of it";
        }
    }
    for (const auto* piece : PieceType::GetPiecesDefs(PieceType::Shelf::Mains))
        EXPECT_FALSE(data.GetPieceDef(piece->Id)->UnlockBonus.empty()) << Name(piece->Id) << " is found for nothing";
    std::set<std::string> keys;
    for (const auto& sequence : data.GetSaveSequences())
        EXPECT_TRUE(keys.insert(sequence.Uid).second) << sequence.Uid << " names two bags";
}

TEST_F(Content, PricesFollowFromTheTable) {
    using namespace PieceType;
    const CurrencyPair none;
    const struct {
        int piece;
        CurrencyPair exchange, clone;
    } cases[] = {{A4, {"Coins", 41}, none},  // only what took long is worth a copy
                 {A5, {"Coins", 100}, {"Crystals", 5}},
                 {EXT_A5, none, {"Crystals", 5}},
                 {NPC_B3, {"Crystals", 4}, {"Crystals", 4}},
                 {E1_A3, {"EventEnergy", 1}, none},
                 {MN_A2Fake, {"Coins", 20}, none}};
    for (const auto& [piece, exchange, clone] : cases) {
        EXPECT_EQ(GetPieceDef(piece)->ExchangePrice.value_or(none), exchange) << Name(piece);
        EXPECT_EQ(GetPieceDef(piece)->ClonePrice.value_or(none), clone) << Name(piece);
    }
    const int top = GetPieceDef(A8)->UpgradeDef->UpgradePoints;
    EXPECT_EQ(top, 3 * GetPieceDef(A7)->UpgradeDef->UpgradePoints);
    for (std::size_t level = 1; level < 4; ++level)
        EXPECT_EQ(GetPieceDef(AM)->MakingDef[level].UpgradePrice, top * static_cast<int>(level + 1));
}

TEST(PieceTypes, AreFoundByFlagsAndShelves) {
    ASSERT_TRUE(PieceType::Init());
    using namespace PieceType;
    const auto ids = [](const auto& defs) {
        std::vector<int> all;
        for (auto* d : defs) all.push_back(d->Id);
        return all;
    };
    EXPECT_EQ(PieceType::Parse("1000101"), A1);
    EXPECT_EQ(PieceType::Parse("nobody"), None);
    EXPECT_EQ(GetDefById(424242).Id, None);
    EXPECT_TRUE(GetIdsByBranch(PieceTypeBranch::Default).empty());
    EXPECT_EQ(ids(GetPiecesDefs(Shelf::Boosters)), (std::vector<int>{Boost_CR, Boost_WR}));
    const auto a = GetPiecesDefs(Shelf::Mains, false, {PieceTypeBranch::A, {}}),
               sites = GetPiecesDefs(Shelf::Mains, true, {PieceTypeBranch::A, {}});
    EXPECT_EQ(ids(a), (std::vector<int>{A1, A2, A3, A4, A5, A6, A7, A8}));
    EXPECT_EQ(sites.size(), 14U);
    const auto both = ids(GetPiecesDefs(Shelf::Mains, false, {PieceTypeBranch::A | PieceTypeBranch::B, {}}));
    EXPECT_TRUE(both.front() == A1 && both.back() == B9 && both.size() == 17);
}
