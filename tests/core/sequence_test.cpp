#include "core/sequence.h"
#include <gtest/gtest.h>
#include <map>
#include <numeric>

namespace {

class Chests : public Component<Chests, SequenceData> {
public:
    void Reload() override {
        SequenceData::Reload();
        AddSequence("A", table);
        AddSequence<SequenceHardComponent>("B", table);
    }
    static inline std::vector<ItemWeight> table;
};
class Saves : public Object, public ISequenceSaves {
public:
    std::map<std::string, SequenceSaveItem> saves;
    std::optional<SequenceSaveItem> GetSave(const std::string& uid) override {
        const auto node = saves.extract(uid);
        return node ? std::optional(node.mapped()) : std::nullopt;
    }
};

ItemWeight Item(std::string uid, int weight) { return {.Uid = std::move(uid), .Weight = weight}; }

struct SequenceTest : testing::Test {
    std::shared_ptr<GameDataManager> hub = New<GameDataManager>();
    std::shared_ptr<Saves> saves = New<Saves>();

    void SetUp() override {
        Chests::table = {Item("10", 2), Item("20", 1), Item("30", 5)};
        PieceNames::Parse = [](std::string_view name) { return std::stoi(std::string(name)); };
        hub->SavedSequences = saves;
    }
    void TearDown() override {
        PieceNames::Parse = [](std::string_view) { return -1; };
    }
    // Draws `count` entries. Returns their ids, each followed by a space.
    static std::string Draw(SequenceComponent& sequence, int count) {
        std::string drawn;
        while (count-- > 0) drawn += sequence.GetNext()->Uid + " ";
        return drawn;
    }
    // As after a restart of the game: new sequences continue from the saved state.
    void Restart(const Chests& chests) {
        for (auto& save : chests.GetSaveSequences()) saves->saves[save.Uid] = save;
        hub = New<GameDataManager>();
        hub->SavedSequences = saves;
    }
};

TEST_F(SequenceTest, EachBagContainsEveryEntryAsOftenAsItsWeight) {
    auto* chests = hub->Add<Chests>();
    for (int bag = 0; bag < 3; ++bag) {
        OrderedMap<int, int> counts;
        chests->GetSequence("A")->GetNextDict(8, counts);
        EXPECT_EQ(counts.at(10), 2);
        EXPECT_EQ(counts.at(20), 1);
        EXPECT_EQ(counts.at(30), 5);
    }
}

TEST_F(SequenceTest, ContinuesAfterARestart) {
    const Handle chests = hub->Add<Chests>();
    const auto keep = Share(chests.Get());
    auto hard = chests->GetSequence<SequenceHardComponent>("B");
    hard->AddHard({Item("20", 1), Item("10", 1), Item("gone", 1)});
    hard->AddHard({Item("30", 1)});
    hard->RemoveHardItem(Item("20", 1));
    Draw(*chests->GetSequence("A"), 3);
    Restart(*chests);
    auto* again = hub->Add<Chests>();
    EXPECT_EQ(Draw(*again->GetSequence("A"), 20), Draw(*chests->GetSequence("A"), 20));
    auto same = again->GetSequence<SequenceHardComponent>("B");
    ASSERT_EQ(same->GetHardLine().size(), 1);
    EXPECT_EQ(same->GetHardLine()[0].Uid, "10");
    same->AddHard({Item("30", 1)});
    EXPECT_EQ(same->GetHardLine().size(), 1);
}

TEST_F(SequenceTest, AcceptsItsFixedListAgainIfNoneOfItCouldBeSaved) {
    const std::vector<ItemWeight> list{Item("40", 1)};
    auto* chests = hub->Add<Chests>();
    chests->GetSequence<SequenceHardComponent>("B")->AddHard(list);
    Restart(*chests);
    const auto again = hub->Add<Chests>()->GetSequence<SequenceHardComponent>("B");
    again->AddHard(list);
    EXPECT_EQ(again->GetHardLine(), list);
}

TEST_F(SequenceTest, SurvivesATableThatChanged) {
    auto* chests = hub->Add<Chests>();
    chests->GetSequence<SequenceHardComponent>("B")->AddHard({Item("30", 1)});
    Restart(*chests);
    saves->saves["A"].Count = 1000;
    saves->saves["B"].Count = -5;
    Chests::table = {Item("10", 1)};
    auto* smaller = hub->Add<Chests>();
    EXPECT_EQ(Draw(*smaller->GetSequence("A"), 2), "10 10 ");
    EXPECT_EQ(Draw(*smaller->GetSequence("B"), 1), "10 ");
    EXPECT_TRUE(smaller->GetSequence<SequenceHardComponent>("B")->GetHardLine().empty());

    OrderedMap<int, int> counts;
    Chests::table = {Item("10", 0)};
    smaller->Reload();
    EXPECT_FALSE(smaller->GetSequence("A")->GetNext());
    smaller->GetSequence("A")->GetNextDict(3, counts);
    EXPECT_TRUE(counts.empty());
}

TEST_F(SequenceTest, DrawsOnlyEntriesThatPassTheCheck) {
    auto* chests = hub->Add<Chests>();
    OrderedMap<int, int> counts;
    chests->GetSequence("A")->GetNextDictAndCheckIgnore(4, counts, [](int piece) { return piece == 20; });
    EXPECT_EQ(counts.size(), 1);
    EXPECT_EQ(counts.at(20), 4);
    chests->GetSequence("A")->GetNextDictAndCheckIgnore(4, counts, [](int) { return false; });
    EXPECT_EQ(counts.size(), 1);
}

TEST(ItemWeightTest, TheSameSeedAlwaysGivesTheSameBag) {
    const std::vector<ItemWeight> weights{Item("a", 3), Item("b", 2), Item("c", -1), Item("d", 1)};
    EXPECT_EQ(ItemWeight::GetRandomSequence(weights, 42), (std::vector<std::uint8_t>{0, 1, 0, 3, 0, 1}));
}

TEST(ItemWeightTest, HugeWeightsAreScaledDownToASmallBag) {
    const auto bag = ItemWeight::GetRandomSequence({Item("a", 2'000'000'000), Item("b", 1'000'000'000)}, 1);
    EXPECT_LT(bag.size(), 100'000u);
    EXPECT_NEAR(static_cast<double>(std::ranges::count(bag, 0)) / static_cast<double>(bag.size()), 2 / 3.0, 0.01);
}

TEST(ItemWeightTest, DrawsByWeight) {
    std::vector<ItemWeight> weights{Item("a", 3), Item("never", 0), Item("b", 1)};
    std::map<std::string, int> drawn;
    for (int i = 0; i < 4000; ++i) ++drawn[ItemWeight::GetRandomItemLottery(weights)->Uid];
    EXPECT_FALSE(drawn.contains("never"));
    EXPECT_NEAR(drawn["b"], 1000, 200);
    EXPECT_EQ(weights[0].Uid, "never") << "sorted, lightest first";
    std::vector<ItemWeight> none;
    EXPECT_EQ(ItemWeight::GetRandomItem(none), nullptr);
    std::vector<ItemWeight> zeros{Item("a", 0), Item("b", 0)};
    EXPECT_EQ(ItemWeight::GetRandomItemLottery(zeros), nullptr);
    EXPECT_EQ(ItemWeight::GetRandomItem(zeros)->Uid, "a");
}

TEST(ItemWeightTest, ReplaceWeightsAddsChangesAndRemovesEntries) {
    const auto merged = ItemWeight::ReplaceWeights({Item("A", 5), Item("B", 3)}, {Item("B", 0), Item("C", 2)});
    EXPECT_EQ(merged, (std::vector{Item("A", 5), Item("C", 2)}));
}

}  // namespace
