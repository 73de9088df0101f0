// Tests JSON, BSON, ZIP archives, hashes and plain text: exact output, and invalid input.
#include <gtest/gtest.h>
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/codecs.h"
#include "engine/system/culture.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "engine/system/random.h"
#include "engine/system/zip.h"

using namespace std::string_literals;

TEST(PlainText, WritesFloatsWithAtMostSevenDigits) {
    for (const auto& [value, text] : std::vector<std::pair<float, const char*>>{{0.75f, "0.75"},
                                                                                {0.1f, "0.1"},
                                                                                {1e-5f, "1E-05"},
                                                                                {0.0001f, "0.0001"},
                                                                                {1.5e10f, "1.5E+10"},
                                                                                {1234567, "1234567"},
                                                                                {12345678, "1.234568E+07"},
                                                                                {-3, "-3"},
                                                                                {-0.0f, "0"},
                                                                                {0.58830273f, "0.5883027"},
                                                                                {1e38f * 10, "Infinity"}})
        EXPECT_EQ(FloatText(value), text);
}

TEST(PlainText, RejectsInvalidAndTooLargeNumbers) {
    EXPECT_EQ(ReadInt(" +12 "), 12);
    EXPECT_EQ(ReadInt("-2147483648"), std::numeric_limits<int>::min());
    for (const auto* text : {"", " ", "+-1", "- 1", "1.0", "1x", "2147483648", "0x1"})
        EXPECT_EQ(ReadInt(text), std::nullopt) << text;
    EXPECT_EQ(ReadFloat("-1E-05"), -1e-5f);
    EXPECT_EQ(ReadFloat("1,5"), std::nullopt);
}

TEST(PlainText, SplitsWithAndWithoutEmptyParts) {
    using Parts = std::vector<std::string_view>;
    EXPECT_EQ(Split(";a;;b;", ';'), (Parts{"", "a", "", "b", ""}));
    EXPECT_EQ(Split(";a;;b;", ';', Empty::Drop), (Parts{"a", "b"}));
    EXPECT_EQ(Split("", ';'), Parts{""});
}

TEST(PlainText, ConvertsUtf16ToUtf8AndBackWithoutLoss) {
    std::u16string all;
    for (char32_t c = 0; c < 0x10000; ++c)
        if (c < 0xD800 || c >= 0xE000) all += static_cast<char16_t>(c);
    all += u"\U0001F344";
    EXPECT_TRUE(ToUtf16(ToUtf8(all)) == all);
    EXPECT_EQ(ToUtf8(u"a\xD800"
                     u"b\xDC00"),
              "a\uFFFDb\uFFFD");
    EXPECT_EQ(ToUtf16("\xC0\x80"
                      "a\xE2\x82"),
              u"\uFFFD\uFFFDa\uFFFD");
}

TEST(JsonForms, ParsingAndWritingKeepsFieldOrderAndAllCharacters) {
    const std::string text = R"({"z":1,"a":[1.5,-2,null,true],"t":"\u0000)"
                             "\uFFFF\uFFFE\U0001F344"
                             R"(\n"})";
    const auto json = JsonText::Parse(text);
    ASSERT_TRUE(json) << json.error();
    EXPECT_EQ(JsonText::Write(*json), text);
    EXPECT_EQ(JsonText::WriteIndented({{"a", {1}}}), "{\n  \"a\": [\n    1\n  ]\n}");
    EXPECT_EQ(JsonText::Write("\xFF"), "\"\uFFFD\"");
    EXPECT_EQ(JsonText::WriteAsTexts({{"a", 1}, {"b", {true, nullptr, "x\n"}}, {"c", Json::object()}}),
              R"({"a":"1", "b":[ "true", "null", "x\n" ], "c":{}})");
}

TEST(JsonForms, IncompleteSurrogatePairsAreReplaced) {
    const auto read = [](const std::string& text) { return JsonText::Parse('"' + text + '"').value(); };
    EXPECT_EQ(read(R"(a\ud83d)"), "a\uFFFD");
    EXPECT_EQ(read(R"(\uDC00\uD83D\uD83D\uDE00\ud83d\n)"), "\uFFFD\uFFFD\U0001F600\uFFFD\n");
    EXPECT_EQ(read(R"(\\ud83d\\\ud83d)"), R"(\ud83d\)"
                                          "\uFFFD")
        << "a backslash that is written, not meant";
    EXPECT_FALSE(JsonText::Parse(R"("\ud83)"));
}

TEST(JsonForms, RemoveDeletesAFieldAtEveryDepth) {
    Json json = *JsonText::Parse(R"({"a":1,"b":{"a":{"a":2},"c":[{"a":3},[{"a":4,"d":5}]]}})");
    JsonText::Remove(json, "a");
    EXPECT_EQ(JsonText::Write(json), R"({"b":{"c":[{},[{"d":5}]]}})");
}

TEST(JsonForms, ParsingInvalidTextReturnsAnError) {
    for (const auto& text :
         {""s, "{"s, "{\"a\":1,}"s, "[1] 2"s, "\"\xFF\""s, "nul"s, std::string(1'000'000, '['), "[1e999]"s})
        EXPECT_FALSE(JsonText::Parse(text)) << text.substr(0, 20);
    EXPECT_NE(JsonText::Parse("{\n\"a\" 1}").error().find("line 2"), std::string::npos);
    EXPECT_FALSE(JsonText::Parse("[1]", {.bytes = 2}));
    EXPECT_TRUE(JsonText::Parse(R"(["[[[[\"[[[["])", {.bytes = 100, .depth = 1})) << "brackets inside texts don't nest";
}

TEST(JsonForms, LooseReadsConvertBetweenTextsNumbersAndBooleans) {
    const Json o = *JsonText::Parse(R"({"n":5,"t":" 7 ","f":"2.9","no":"False","zero":0,"null":null,"o":{}})");
    EXPECT_EQ(LooseJson::Text(LooseJson::Member(o, "n")), "5");
    EXPECT_EQ(LooseJson::Text(LooseJson::Member(o, "o")) + LooseJson::Text(LooseJson::Member(o, "missing")), "");
    EXPECT_EQ(LooseJson::Long(LooseJson::Member(o, "t")), 7);
    EXPECT_EQ(LooseJson::Long(LooseJson::Member(o, "f")), 2);
    EXPECT_EQ(LooseJson::Long(LooseJson::Member(o, "no")), 0);
    EXPECT_FALSE(LooseJson::Truth(LooseJson::Member(o, "no")));
    EXPECT_FALSE(LooseJson::Truth(LooseJson::Member(o, "null")));
    EXPECT_TRUE(LooseJson::Truth(LooseJson::Member(o, "zero")));
    EXPECT_TRUE(LooseJson::Member(Json(3), "a").is_null());
}

TEST(BsonForms, FollowThePublishedExample) {
    const std::string bytes =
        "\x31\0\0\0\4BSON\0\x26\0\0\0\2\x30\0\x08\0\0\0awesome\0\1\x31\0\x33\x33\x33\x33\x33\x33\x14\x40\x10\x32\0\xc2\x07\0\0\0\0"s;
    const Json json = {{"BSON", {"awesome", 5.05, 1986}}};
    EXPECT_EQ(Bson::Write(json), bytes);
    EXPECT_EQ(Bson::Read(bytes).value(), json);
}

TEST(BsonForms, FieldsDeclaredAsLongUse64BitsEvenForSmallValues) {
    const Json json = {{"n", 1}, {"time", 1}, {"times", {1, -2}}, {"inner", {{"time", 3}}}, {"big", 5'000'000'000}};
    const std::string bytes = Bson::Write(json, {"time", "times"});
    EXPECT_NE(bytes.find("\x10n\0\1\0\0\0"s), std::string::npos);
    EXPECT_NE(bytes.find("\x12time\0\1\0\0\0\0\0\0\0"s), std::string::npos);
    EXPECT_NE(bytes.find("\x12\x31\0\xFE\xFF\xFF\xFF\xFF\xFF\xFF\xFF"s), std::string::npos);
    EXPECT_NE(bytes.find("\x12time\0\3"s), std::string::npos);
    EXPECT_NE(bytes.find("\x12"
                         "big\0"s),
              std::string::npos);
    EXPECT_EQ(Bson::Read(bytes).value(), json);
}

TEST(BsonForms, WritingUnsupportedValuesThrows) {
    EXPECT_THROW(Bson::Write({{"n", std::uint64_t{1} << 63}}), std::out_of_range);
    EXPECT_THROW(Bson::Write({{"a\0b"s, 1}}), std::invalid_argument);
    EXPECT_THROW(Bson::Write({1, 2}), std::invalid_argument);
}

TEST(BsonForms, KeepTextsAndFieldOrder) {
    const Json json = {
        {"z", "a\0\uFFFF\uFFFE"s}, {"a", nullptr}, {"", false}, {"l", Json::array()}, {"o", Json::object()}};
    const auto read = Bson::Read(Bson::Write(json));
    EXPECT_EQ(JsonText::Write(read.value()), JsonText::Write(json));
}

TEST(BsonForms, ReadingDamagedBytesNeverCrashes) {
    const std::string good = Bson::Write({{"a", {1, "text", {{"b", 2.5}}}}, {"c", true}});
    for (std::size_t n = 0; n < good.size(); ++n) EXPECT_FALSE(Bson::Read(good.substr(0, n))) << n;
    EXPECT_FALSE(Bson::Read(good + '\0'));
    Random random(1);
    // Any result is right, but no memory outside `bad` may be read.
    for (int i = 0; i < 20'000; ++i) {
        std::string bad = good;
        for (int n = random.Between(1, 4); n > 0; --n)
            bad[random.Below(static_cast<int>(bad.size()))] = static_cast<char>(random.Below(256));
        if (const auto read = Bson::Read(bad)) Bson::Write(*read);
    }
    std::string deep = "\5\0\0\0\0"s;
    for (int i = 0; i < 200; ++i) {
        const auto size = static_cast<int>(deep.size()) + 8;
        deep = std::string(reinterpret_cast<const char*>(&size), 4) + "\3a\0"s + deep + '\0';
    }
    EXPECT_NE(Bson::Read(deep).error().find("deep"), std::string::npos);
}

TEST(Archives, PackAndUnpack) {
    const std::string packed = Zip::Pack({{"data.bin", std::string(100'000, 'a')}, {"b/c", ""}});
    EXPECT_LT(packed.size(), 1000u);
    const auto entries = Zip::Unpack(packed);
    ASSERT_TRUE(entries) << entries.error();
    ASSERT_EQ(entries->size(), 2u);
    EXPECT_EQ((*entries)[0].name, "data.bin");
    EXPECT_EQ((*entries)[0].bytes, std::string(100'000, 'a'));
    EXPECT_EQ((*entries)[1].name, "b/c");
}

TEST(Archives, InvalidTooLargeOrUnsafeArchivesReturnAnError) {
    const std::string packed = Zip::Pack({{"data.bin", std::string(100'000, 'a')}});
    EXPECT_FALSE(Zip::Unpack(packed, 99'999)) << "inflates to more than allowed";
    EXPECT_FALSE(Zip::Unpack("no archive"));
    EXPECT_FALSE(Zip::Unpack(""));
    EXPECT_FALSE(Zip::Unpack(packed.substr(0, packed.size() / 2)));
    std::string changed = packed;
    changed[60] ^= 1;
    EXPECT_FALSE(Zip::Unpack(changed));
    EXPECT_FALSE(Zip::Unpack(Zip::Pack({{"../../outside", "x"}})));
    EXPECT_FALSE(Zip::Unpack(Zip::Pack({{"/etc/outside", "x"}})));
}

TEST(Codes, HashesAndBase64MatchKnownValues) {
    EXPECT_EQ(Codecs::Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Codecs::Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    for (const auto& [plain, text] : std::vector<std::pair<std::string, std::string>>{
             {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\0\xFF"s, "AP8="}}) {
        EXPECT_EQ(Codecs::ToBase64(plain), text);
        EXPECT_EQ(Codecs::FromBase64(text), plain);
    }
    for (const auto* text :
         {"Zg", "Zg=", "Zg===", "Zh==", "Z===", "====", "Zm9v\n", "Zm 9", "Zm9v====", "Z=9v", "Zm9\xC3"})
        EXPECT_EQ(Codecs::FromBase64(text), std::nullopt) << text;
}

TEST(Codes, UrlTextsAreEncodedAndDecoded) {
    EXPECT_EQ(Codecs::UrlEncode("aZ09-_.!*() /~'%&=+ö\0"s), "aZ09-_.!*()+%2F%7E%27%25%26%3D%2B%C3%B6%00");
    EXPECT_EQ(Codecs::UrlDecode("a+b%2f%C3%B6%zz%4"), "a b/ö%zz%4");
    EXPECT_EQ(Codecs::UrlDecode("%41"), "A");
}

TEST(Codes, GuidsAreRandomAndWellFormed) {
    const std::string guid = Codecs::NewGuid();
    ASSERT_EQ(guid.size(), 36u);
    for (std::size_t i = 0; i < guid.size(); ++i)
        EXPECT_EQ(guid[i] == '-', i == 8 || i == 13 || i == 18 || i == 23) << guid;
    EXPECT_EQ(guid.find_first_not_of("0123456789abcdef-"), std::string::npos);
    EXPECT_NE(guid, Codecs::NewGuid());
}

TEST(Codes, EncryptedTextsAreRejectedIfChangedOrWithTheWrongKey) {
    const std::string key = Codecs::NewKey(), sealed = Codecs::Seal("hello", key);
    EXPECT_EQ(Codecs::Open(sealed, key), "hello");
    EXPECT_EQ(Codecs::Open(sealed, Codecs::NewKey()), std::nullopt);
    for (std::size_t i = 0; i < sealed.size(); ++i) {
        std::string changed = sealed;
        changed[i] ^= 1;
        EXPECT_EQ(Codecs::Open(changed, key), std::nullopt) << i;
        EXPECT_EQ(Codecs::Open(sealed.substr(0, i), key), std::nullopt) << i;
    }
}

TEST(Cultures, FormatDatesAndNumbersByLocale) {
    setenv("LC_ALL", "C", 1);
    Culture::Reread();
    EXPECT_EQ(Culture::ShortDate(DateTime::Of(2024, 5, 1)), "05/01/2024");
    EXPECT_EQ(Culture::DateAndTime(DateTime::Of(2024, 5, 1, 13, 45, 10)), "05/01/2024 13:45:10");
    EXPECT_EQ(Culture::Number(1.5f), "1.5");
    EXPECT_EQ(Culture::Lower("AbC"), "abc");
    setenv("LC_ALL", "xx_YY", 1);
    Culture::Reread();
    EXPECT_EQ(Culture::DecimalSign(), ".") << "a locale that isn't installed";
    unsetenv("LC_ALL");
    Culture::Reread();
}
