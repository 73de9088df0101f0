// Tests rich text: badly written tags as in real texts, line breaks in several scripts, sizes and positions.
#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/utf8.h"
#include "engine/draw/sprites.h"
#include "engine/text/rich_text.h"
#include "support/texts.h"

namespace {
class Text : public testing::Test {
protected:
    static void SetUpTestSuite() {
        LoadTexts();
        Texts().icons["Common"]["coin"] = {nullptr, {0, TextIcon::kMiddle - 0.5F}};
    }
};
const TextStyle kStyle{"Text", "Plain", "Common", {0.1F, 0.2F, 0.3F}, 20, 0};

RichText Make(std::string_view text, float width = RichText::kEndless, Vec2 align = {0, 1}) {
    RichText t;
    t.Set(text, kStyle);
    t.Place({0, -1000, width, 0}, 20, align);
    return t;
}
std::string Plain(const RichText& t) {
    std::string s;
    for (auto& c : t.Characters()) AppendCharacter(s, c.code == 0xFFFC ? U'*' : c.code);
    return s;
}
std::string Lines(const RichText& t) {
    std::string s;
    for (auto& line : t.Lines()) {
        if (&line != &t.Lines().front()) s += "|";
        for (int i = line.first; i < line.ink_end; ++i) AppendCharacter(s, t.Characters()[i].code);
    }
    return s;
}
}  // namespace

TEST_F(Text, AcceptsBadlyWrittenTags) {
    static const struct {
        const char *tagged, *plain;
    } kCases[] = {
        {"a<size=90 >b</size></size>c</color>", "abc"},  // Space in a tag, closed twice, never opened.
        {"<sprite name=coin></size><mspace=0.6em>12", "*12"},
        {"<size=120><sprite name=coin></size> to <size=120></color></size>", "* to "},  // Tags inside size tags.
        {"<pos=0.2em><sprite name=coin></pos><indent=45px>5</indent>", "*5"},
        {"<font=\"No such\" material=\"none\">a</font>", "a"},
        {"a < b <3 <b>c</b> <unclosed", "a < b <3 <b>c</b> <unclosed"},  // Unknown tags are shown as text.
        {"<sprite name=coin> <sprite name=\"coin\" > <sprite name=none>", "* * "},
        {"<color=#12>a<color=>b<size=x>c<size", "abc<size"},  // Invalid values are ignored.
        {"\xC3\x28\xE2\x82", "\xEF\xBF\xBD(\xEF\xBF\xBD"},
        {"", ""},
    };
    for (auto& c : kCases) EXPECT_EQ(Plain(Make(c.tagged)), c.plain);
}

TEST_F(Text, AClosingTagRestoresOnlyItsOwnProperty) {
    const auto t = Make("<color=#FF0000>a<size=40>b</color>c</size>d<size=inf><color=red><color=white>e</color>f");
    const Color red{1, 0, 0}, white{};
    const struct {
        Color color;
        float size;
    } want[] = {{red, 20}, {red, 40}, {kStyle.color, 40}, {kStyle.color, 20}, {white, 20}, {red, 20}};
    ASSERT_EQ(t.glyphs.size(), std::size(want));
    for (std::size_t i = 0; i < std::size(want); ++i) {
        EXPECT_EQ(t.glyphs[i].color[0], want[i].color) << i;
        EXPECT_EQ(t.glyphs[i].size, want[i].size) << i;
    }
}

TEST_F(Text, TagsSetSpacingPositionAndIndent) {
    const auto t = Make("<mspace=1em>1:8</mspace>a<space=-1em>b<pos=10em>c<voffset=-0.5em>d");
    const auto box = [&](int i) { return t.Characters()[i].box; };
    EXPECT_EQ(box(1).left, 20);
    EXPECT_EQ(box(2).left, 30);  // A colon is half as wide as a digit.
    EXPECT_EQ(box(3).left, 50);
    EXPECT_NEAR(box(4).left, box(3).right - 20, 0.01);
    EXPECT_EQ(box(5).left, 200);
    EXPECT_NEAR(t.Characters()[6].baseline, t.Characters()[5].baseline - 10, 0.01);

    // Gaps in a row add up, here to half an em.
    const auto gaps = Make("a<space=1em><space=-0.5em>b");
    EXPECT_NEAR(gaps.Characters()[1].box.right, Make("ab").Characters()[1].box.right + 10, 0.01);

    // The text beside the icon is indented on each of its lines.
    const auto table = Make("<sprite name=coin><indent=45px>250 one</indent>\n7", 100);
    EXPECT_EQ(Lines(table), "\uFFFC250|one|7");
    EXPECT_EQ(table.Characters()[1].box.left, 45);
    EXPECT_EQ(table.Characters()[5].box.left, 45);
    EXPECT_EQ(table.Characters()[9].box.left, 0);
}

TEST_F(Text, ALineIsAsHighAsItsLargestCharacterEvenATrailingSpace) {
    const auto t = Make("one\n<size=40>two</size>\none<size=40> </size>\n\n");
    const float usual = t.Lines()[0].height;
    const float want[] = {1, 2, 2, 1, 1};
    ASSERT_EQ(t.Lines().size(), std::size(want));
    for (std::size_t i = 0; i < std::size(want); ++i) EXPECT_EQ(t.Lines()[i].height, usual * want[i]) << i;
}

TEST_F(Text, IconsKeepTheirColorsAndAreCenteredOnTheLetters) {
    const auto t = Make("<gradient=Gold><color=red>H<sprite name=coin><size=120><sprite name=coin>");
    ASSERT_EQ(t.glyphs.size(), 3U);
    EXPECT_EQ(t.glyphs[0].color[2], Texts().gradients["Gold"].top);
    EXPECT_EQ(t.glyphs[1].color[2], Color{});
    const auto middle = [&](int i) { return (t.glyphs[i].corner[0].y + t.glyphs[i].corner[2].y) / 2; };
    EXPECT_NEAR(middle(1), middle(0), 1);
    EXPECT_NEAR(middle(2), middle(0), 1);
}

TEST_F(Text, BreaksLinesByTheRulesOfEachLanguage) {
    static const struct {
        const char* text;
        float ems;
        const char* lines;
    } kCases[] = {
        {"one two  three", 4, "one two|three"},  // Spaces at a line's end need no room.
        {"one\u00A0two three", 5, "one\u00A0two|three"},
        {"好\u00A0好 好", 2.5F, "好\u00A0好|好"},
        {"a\n\nb\n", 9, "a||b|"},
        {"老塔醒了，我的", 4, "老塔醒|了，我的"},  // No line begins with a comma.
        {"他说「好的」", 3, "他说|「好|的」"},     // No line begins with a closing bracket or ends with an opening one.
        {"大チケット", 4, "大|チケット"},          // A Katakana word isn't broken.
        {"大工さんに仕事をあげよう", 7, "大工さんに|仕事をあげよう"},  // Phrases aren't broken.
        {"好石头。又平又干", 5, "好石头。|又平又干"},
        {"大工さんに仕事をあげよう", 6, "大工さんに仕|事をあげよう"},  // Whole phrases would need another line.
        {"장미 화분 세", 2.5F, "장미|화분|세"},                        // Korean breaks only at spaces.
        {"Баран с лентой", 5, "Баран|с лентой"},                       // Russian: short words stay with the next word.
        {"well-known 5-3", 3.2F, "well-|known|5-3"},
        {"Donaudampf a", 2.5F, "Dona|uda|mpf|a"},  // Too long for any line.
    };
    for (auto& c : kCases) EXPECT_EQ(Lines(Make(c.text, c.ems * 20)), c.lines);
}

TEST_F(Text, AvoidsBreakingWordsInLanguagesWithoutSpaces) {
    Texts().words = Words({"体力", "恢复", "时间", "缩短"});
    EXPECT_EQ(Lines(Make("体力恢复的时间缩短了", 6 * 20)), "体力恢复的|时间缩短了");
    EXPECT_EQ(Lines(Make("时间、时间", 2.5F * 20)), "时|间、|时间") << "no comma begins a line";
    Texts().words = Words({"もどる", "時間", "から"});
    EXPECT_EQ(Lines(Make("もどる時間が短くなる", 5 * 20)), "もどる|時間が|短くなる") << "nor what hangs on a word";
    EXPECT_EQ(Lines(Make("家から1時間もどる", 5.2F * 20)), "家から|1時間|もどる") << "or on a number";
    Texts().words = Words();
}

TEST_F(Text, BreaksAWordAtSoftHyphensOnlyIfItIsLongerThanALine) {
    const auto width = [](const char* text) { return Make(text).Bounds().Size().x; };
    const auto whole = Make("Schnee\u00ADkugel\u00ADbrunnen");
    EXPECT_NEAR(whole.Bounds().Size().x, width("Schneekugelbrunnen"), 1);
    EXPECT_EQ(whole.glyphs.size(), 18U);
    const float two = width("Schneekugel-") + 1;
    const auto broken = Make("Schnee\u00ADkugel\u00ADbrunnen", two);
    EXPECT_EQ(Lines(broken), "Schnee\u00ADkugel\u00AD|brunnen");
    EXPECT_EQ(broken.glyphs.size(), 19U) << "with a hyphen";
    EXPECT_NEAR(broken.Bounds().Size().x, two - 1, 1);
    EXPECT_EQ(Make("Schnee\u00ADkugel\u00ADbrunnen", two - 4).Lines().size(), 3U) << "no room for the hyphen";
    EXPECT_EQ(Lines(Make("Der Schnee\u00ADball", width("Der Schnee-"))), "Der|Schnee\u00ADball");
}

TEST_F(Text, CenteredTextLeavesNoSingleWordOnTheLastLine) {
    constexpr auto kText = "one two three four";
    const float width = Make("one two three").Bounds().Size().x + 1;
    EXPECT_EQ(Lines(Make(kText, width)), "one two three|four");
    const auto centred = Make(kText, width, {0.5F, 1});
    EXPECT_EQ(Lines(centred), "one two|three four");
    EXPECT_NEAR((centred.Bounds().left + centred.Bounds().right) / 2, width / 2, 1);
    EXPECT_EQ(Lines(Make("one two three a", width)), "one two|three a") << "hardly a line";
}

TEST_F(Text, BreaksBetweenSentencesIfThatTakesNoExtraLine) {
    const float width = Make("One two three. Four").Bounds().Size().x + 1;
    EXPECT_EQ(Lines(Make("One two three. Four five six", width)), "One two three.|Four five six");
    EXPECT_EQ(Lines(Make("A. One two three four", width)), "A. One two|three four") << "no line for one letter";
}

TEST_F(Text, RightToLeftTextKeepsNumbersAndLatinLeftToRight) {
    const auto t = Make("سلام 12 ab");
    const auto x = [&](int i) { return t.Characters()[i].box.left; };
    EXPECT_GT(x(0), x(3));
    EXPECT_GT(x(3), x(5));
    EXPECT_LT(x(5), x(6));
    EXPECT_GT(x(6), x(8));
    EXPECT_LT(x(8), x(9));
}

TEST_F(Text, SearchesIconsInTheOwnSetThenCommonThenThePictures) {
    const auto picture = std::make_shared<Sprite>();
    picture->name = "rose_tall";
    picture->box = {0, 0, 30, 60};
    Sprites::Add(picture);
    Texts().sprite_of = [](std::string_view name) { return name == "Rose" ? "rose_tall" : ""; };
    Texts().icons["Large"]["coin"] = {nullptr, {}, {3, 3}, 3};
    const auto height = [](const char* set, const char* name) {
        const auto icon = Texts().IconOf(set, name);
        return icon ? icon->size.y : 0;
    };
    EXPECT_EQ(height("Large", "coin"), 3);
    EXPECT_EQ(height("No such", "coin"), 1);
    EXPECT_FLOAT_EQ(height("Large", "Rose"), 1.2F);
    EXPECT_FLOAT_EQ(height("Large", "rose_tall"), 1.2F);
    EXPECT_FLOAT_EQ(Texts().IconOf("", "Rose")->size.x, 0.6F);
    EXPECT_EQ(height("Large", "Tulip"), 0);
    Texts().icon_places["Rose"] = {{2, -3}, 1.5F, 40};  // In pixels of the picture; 50 pixels are 1 em.
    const auto placed = *Texts().IconOf("", "Rose");
    EXPECT_FLOAT_EQ(placed.size.y, 1.8F);
    EXPECT_FLOAT_EQ(placed.advance, 0.8F);
    EXPECT_FLOAT_EQ(placed.corner.x, 0.04F);
    EXPECT_FLOAT_EQ(placed.corner.y, -1.86F) << "its upper edge lies a little below the baseline";
    Texts().icon_places.clear();
    Texts().sprite_of = nullptr;
    Texts().icons.erase("Large");
    Sprites::Clear();
}

TEST_F(Text, EmojiMissingInAllFontsAreLeftOut) {
    const auto t = Make("Zoë \U0001F339\uFE0F!");
    EXPECT_EQ(t.glyphs.size(), 4U);
    EXPECT_EQ(t.Bounds().right, Make("Zoë !").Bounds().right);
}

TEST_F(Text, FindsTheLinkAtAPositionInAlignedText) {
    const auto t = Make("say <link=\"shop:1\">here</link> now", 1000, {0.5F, 0.5F});
    const Rect here = t.Characters()[5].box;
    ASSERT_TRUE(t.LinkAt(here.At({0.5F, 0.5F})));
    EXPECT_EQ(*t.LinkAt(here.At({0.5F, 0.5F})), "shop:1");
    EXPECT_FALSE(t.LinkAt(t.Characters()[0].box.At({0.5F, 0.5F})));
    EXPECT_NEAR(t.Bounds().left + t.Bounds().right, 1000, 0.1);
    EXPECT_NEAR(here.bottom + here.top, -1000, 0.1);
}

TEST_F(Text, FitChoosesTheLargestFontSizeThatBreaksNoWord) {
    const auto t = Make("say here now");
    const Vec2 box{150, 60};
    const float size = t.Fit(box, 5, 90);
    const auto fits = [&](float s) {
        const auto e = t.Measure(box.x, s);
        return e.size.x <= box.x && e.size.y <= box.y && !e.word_broken;
    };
    EXPECT_GT(size, 5);
    EXPECT_TRUE(fits(size));
    EXPECT_FALSE(fits(size + 0.5F));
    EXPECT_EQ(t.Fit({1, 1}, 12, 90), 12);
    const auto wide = t.Measure(RichText::kEndless, 20), narrow = t.Measure(wide.size.x * 0.8F, 20);
    EXPECT_EQ(wide.lines, 1);
    EXPECT_EQ(narrow.lines, 2);
    EXPECT_EQ(narrow.size.y, 2 * wide.size.y);
}

TEST_F(Text, EachLanguageUsesItsOwnFont) {
    // The shape of this character differs between Chinese and Japanese.
    const auto east = [] { return Texts().FontOf("Text")->For(U'直'); };
    const Face* chinese = east();
    const int edition = Texts().Edition();
    Texts().SetLanguage("Japanese");
    EXPECT_NE(east(), chinese);
    const auto text = Texts().FontOf("Text"), bold = Texts().FontOf("TextBold");
    EXPECT_EQ(text->For(U'3'), bold->For(U'3')) << "thin digits among bold letters";
    EXPECT_EQ(text->For(U'…'), east()) << "its dots stand in the middle of the line";
    EXPECT_GT(Texts().Edition(), edition);
    Texts().SetLanguage("");
    EXPECT_EQ(east(), chinese);
}

TEST(Texts, InvalidStylesAreSkippedAndLogged) {
    TextBook book;
    EXPECT_FALSE(book.Load(Json::parse(R"({"looks": {"Odd": [{"color": "mud"}], "Good": [{}]},
        "styles": {"1": {"size": 20}, "2": {"size": 20, "colour": "#FFFFFF"}}})"),
                           ""));
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 2);
    EXPECT_EQ(LogBook::last, "texts: styles.2: there is no field 'colour'");
    EXPECT_TRUE(book.looks.size() == 1 && book.styles.size() == 1);
}
