#include "fields/save_items.h"
#include <gtest/gtest.h>
#include <limits>
#include "core/sequence.h"

namespace {
template <class Number>
std::u16string Written(Number n) {
    Packed p;
    p(n);
    return p.Text();
}
template <class Number>
Number Read(const std::u16string& text) {
    Packed p(text);
    Number n{};
    p(n);
    EXPECT_TRUE(p.Good() && p.AtEnd());
    return n;
}
template <class Item>
Item From(const std::u16string& text) {
    Item item;
    EXPECT_TRUE(item.Deserialize(ToUtf8(text)));
    return item;
}
}  // namespace

TEST(Packed, NumbersAreReadBackAndNeverContainSurrogates) {
    std::vector<std::int32_t> all{std::numeric_limits<std::int32_t>::min(), std::numeric_limits<std::int32_t>::max()};
    for (int n = -70000; n <= 70000; ++n) all.push_back(n);
    for (const int n : all) {
        const std::u16string text = Written(n);
        for (const char16_t c : text) ASSERT_FALSE(c >= 0xD800 && c <= 0xDFFF) << n;
        ASSERT_EQ(Read<std::int32_t>(text), n);
    }
    for (const std::int64_t n :
         {std::numeric_limits<std::int64_t>::min(), std::int64_t{0xD800FFFDD812}, std::int64_t{-1}})
        EXPECT_EQ(Read<std::int64_t>(Written(n)), n);
}

TEST(Packed, WritesNumbersInTheFormatOfOlderSaves) {
    EXPECT_EQ(Written(1), (std::u16string{1, 0}));
    EXPECT_EQ(Written(65536), (std::u16string{0, 1}));
    EXPECT_EQ(Written(55296), (std::u16string{0xFFFD, 'D', '8', '0', '0', 0}));
    EXPECT_EQ(Written(std::int64_t{65536}), (std::u16string{0, 1, 0, 0}));
    // Hexadecimal digits may be in lower case, too.
    EXPECT_EQ(Read<std::int16_t>({0xFFFD, 'd', '8', '0', '0'}), static_cast<std::int16_t>(0xD800));
}

TEST(SaveItems, KeepTheFormatOfOlderSaves) {
    const std::u16string pieces{0x3E9, 0, 0, 0, 0x27, 0x27};
    const auto piece = From<PieceSaveItem>(pieces);
    EXPECT_EQ(piece.Id, 1001);
    EXPECT_EQ(piece.Positions, (std::vector<BoardPosition>{{0, 0, 1}, {39, 39, 1}}));
    EXPECT_EQ(piece.Serialize(), ToUtf8(pieces));

    const std::u16string life{3, 0, 5, 6, '1', 0x1000, 0, 0, 0, '0', 0, 0, 0, 0};
    EXPECT_EQ(From<LifeSaveItem>(life).StartTimeTimer, 4096);
    EXPECT_EQ(From<LifeSaveItem>(life).Serialize(), ToUtf8(life));

    const std::u16string waiting{7, 0, 1, 2, 1, 0, 99, 0, 0, 0};
    EXPECT_EQ(From<BuildingSaveItem>(waiting).State, 2) << "who waited comes back with a warning";

    UpgradeablePieceSaveItem upgradeable;
    EXPECT_TRUE(upgradeable.Deserialize("7,,3,4,1,2,15"));
    EXPECT_EQ(upgradeable.Serialize(), "7,3,4,1,2,15");

    const std::u16string sequence{2, 'm', '1', 0x2A, 0, 7, 0, '0'};
    EXPECT_FALSE(From<SequenceSaveItem>(sequence).Hard);
    EXPECT_EQ(From<SequenceSaveItem>(sequence).Serialize(), ToUtf8(sequence));
    EXPECT_EQ(From<SequenceSaveItem>(sequence + std::u16string{3, 0}).Hard, (std::vector<std::uint8_t>{3, 0}));

    CloneBalloonSaveItem balloon;
    EXPECT_TRUE(balloon.Deserialize("1.5,-2.25;1001;5"));
    EXPECT_EQ(balloon.Serialize(), "1.5,-2.25;1001;1");
}

TEST(SaveItems, RejectTruncatedAndInvalidTexts) {
    EXPECT_FALSE(LoopSaveItem().Deserialize(ToUtf8(std::u16string{1, 0, 5})));
    EXPECT_FALSE(LoopSaveItem().Deserialize(ToUtf8(std::u16string{0xFFFD, 'D', 'X', '0', '0', 0, 1, 0})));
    EXPECT_FALSE(PieceSaveItem().Deserialize(ToUtf8(std::u16string{1, 0, 5})));
    EXPECT_FALSE(SequenceSaveItem().Deserialize(ToUtf8(std::u16string{9, 'm', '1'})));
    EXPECT_FALSE(UpgradeablePieceSaveItem().Deserialize("7,3,4,1,2"));
    EXPECT_FALSE(UpgradeablePieceSaveItem().Deserialize("7,3,4,1,2,x"));
    EXPECT_FALSE(CloneBalloonSaveItem().Deserialize("1.5;7;0"));
}
