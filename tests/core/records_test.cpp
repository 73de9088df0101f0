#include <gtest/gtest.h>
#include <fstream>
#include "core/cipher_utility.h"
#include "core/data_mapper.h"
#include "core/localization.h"
#include "core/start_steps.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/resources.h"
#include "support/storage.h"

namespace {

enum class Kind { Tree = 3 };
struct Shape : IECSSerializeable {
    int sides = 0;
};
struct Square : Shape {
    void Describe(Members& m) override {
        sides = 4;
        m("width", width);
    }
    int width = 0;
};
struct Circle : Shape {
    void Describe(Members& m) override { m("radius", radius); }
    int radius = 0;
};
struct Stranger : IECSSerializeable {
    void Describe(Members&) override {}
};
const InRecords<Square> square("Square");
const InRecords<Circle> circle("Circle");
const InRecords<Stranger> stranger("Stranger");

struct Cell {  // Written as one string.
    int x = 0;
    std::string Serialize() const { return "x" + std::to_string(x); }
    bool Deserialize(std::string_view text) {
        x = static_cast<int>(text.size());
        return text.starts_with('x');
    }
};
struct Piece {
    std::string name = "none";
    Kind kind{};
    float weight = 0;
    std::uint8_t level = 0;
    std::optional<int> price;
    std::vector<Cell> cells;
    OrderedMap<int, std::string> parts;
    std::vector<std::shared_ptr<Shape>> shapes;
    void Describe(Members& m) {
        m("name", name)("kind", kind)("weight", weight)("level", level)("price", price);
        m("cells", cells)("parts", parts)("shapes", shapes);
    }
};

TEST(RecordTest, ReadsWhatItWrote) {
    const std::string text = R"({"name":"Oak","kind":3,"weight":0.1,"level":200,"price":null,"cells":["x4"],)"
                             R"("parts":{"-7":"root","2":"leaf"},"shapes":[{"$type":"Circle","radius":2},null]})";
    Piece piece;
    ASSERT_TRUE(ParseRecord(text, piece));
    EXPECT_EQ(piece.parts.at(-7), "root");
    EXPECT_FALSE(piece.price);
    piece.cells[0].x = 4;
    Json written;
    WriteRecord(piece, written);
    EXPECT_EQ(JsonText::Write(written), text);

    Piece defaults;
    ASSERT_TRUE(ParseRecord(R"({"name":null,"unknown":[1]})", defaults));
    EXPECT_EQ(defaults.name, "none");

    Piece loose;
    ASSERT_TRUE(ParseRecord(R"({"NAME":"Oak","Kind":"Tree","kind":null,"LEVEL":7,"level":8})", loose));
    EXPECT_EQ(loose.name, "Oak");
    EXPECT_EQ(loose.kind, Kind{}) << "the name as it is spelt goes first, also for null";
    EXPECT_EQ(loose.level, 8);
    ASSERT_TRUE(ParseRecord(R"({"kind":"Tree"})", loose));
    EXPECT_EQ(loose.kind, Kind::Tree);
}

TEST(RecordTest, ParseErrorsSayWhatIsWrongAndWhere) {
    const std::pair<const char*, const char*> cases[] = {
        {R"([{},{"name":7}])", "[1].name: not a string"},
        {R"([{"level":256}])", "[0].level: the number is too large"},
        {R"([{"kind":"Bush"}])", "[0].kind: unknown value: Bush"},
        {R"([{"kind":""}])", "[0].kind: unknown value: "},
        {R"([{"price":1.5}])", "[0].price: not a whole number"},
        {R"([{"price":3000000000}])", "[0].price: the number is too large"},
        {R"([{"cells":["x","y"]}])", "[0].cells[1]: unreadable: y"},
        {R"([{"parts":{"a":""}}])", "[0].parts: invalid key: a"},
        {R"([{"shapes":[{"$type":"Stranger, Game"}]}])", "[0].shapes[0]: $type names no class that is allowed here"},
        {R"([{"shapes":[{"$type":"std::thread"}]}])", "[0].shapes[0]: $type names no class that is allowed here"},
        {R"([{"shapes":[{}]}])", "[0].shapes[0]: $type is missing"},
        {R"({})", "not a list"},
    };
    for (auto [text, error] : cases) {
        std::vector<Piece> pieces;
        const auto done = ParseRecord(text, pieces);
        EXPECT_EQ(done ? "read" : done.error(), error);
    }
}

struct TablesTest : Storage {
    TablesTest() {
        JxConfigsSettings::Instance();  // Reads the game's own settings, before the folder changes.
        std::filesystem::create_directories(temp.path / "configs");
        Resources::SetFolder(temp.path);
    }
    ~TablesTest() override {
        Resources::SetFolder({});
        HybridConfigDataMapper::Updated = nullptr;
    }
    void Put(const std::string& name, const std::string& text) { std::ofstream(temp.path / "configs" / name) << text; }
};

TEST_F(TablesTest, ReturnTheirRecordsOrAnError) {
    using Numbers = std::vector<int>;
    const HybridConfigDataMapper mapper("configs/numbers.data");
    EXPECT_FALSE(mapper.IsDataExists());
    EXPECT_EQ(mapper.LoadData<Numbers>().error(), "resource not founded: configs/numbers.data");
    Put("numbers.data", "[1, 2]");
    EXPECT_EQ(mapper.LoadData<Numbers>().value(), (Numbers{1, 2}));
    Put("numbers.data", "[1, \"two\"]");
    EXPECT_EQ(mapper.LoadData<Numbers>().error(), "configs/numbers.data: [1]: not a whole number");
    Put("numbers.data", "[1,");
    EXPECT_FALSE(mapper.LoadData<Numbers>());
    EXPECT_EQ(JsonStringDataMapper("").LoadData<Numbers>().error(), "jsonData is null or empty");

    HybridConfigDataMapper::Updated = [](const std::string&) -> std::unique_ptr<IDataMapper> {
        return std::make_unique<JsonStringDataMapper>("[3]");
    };
    EXPECT_EQ(HybridConfigDataMapper("configs/numbers.data").LoadData<Numbers>().value(), Numbers{3});
    HybridConfigDataMapper::Updated = [](const std::string&) -> std::unique_ptr<IDataMapper> {
        return std::make_unique<JsonStringDataMapper>("[3");
    };
    Put("numbers.data", "[1, 2]");
    EXPECT_EQ(HybridConfigDataMapper("configs/numbers.data").LoadData<Numbers>().value(), (Numbers{1, 2}));
}

TEST_F(TablesTest, TextsComeFromTheTableOfTheChosenLanguage) {
    Put("localization.English.data", R"([{"hello":"Hello\\nyou"},{"bye":"Bye"},{"":"empty"}])");
    Put("localization.German.data", R"([{"hello":"Hallo"}])");
    auto texts = New<LocalizationManager>(std::vector<std::string>{"English", "German", "Dutch"});
    LocalizationService::SetManager(texts);
    int changes = 0;
    texts->OnLocalizationChangedEvent.Connect(Always{[&] { ++changes; }});
    EXPECT_EQ(LocalizationService::Get("hello"), "no text");
    EXPECT_TRUE(texts->SwitchLocalization("English"));
    EXPECT_EQ(LocalizationService::Get("hello"), "Hello\nyou");
    EXPECT_EQ(LocalizationService::Get("", "none"), "none");
    EXPECT_TRUE(texts->SwitchLocalization("German"));
    EXPECT_EQ(LocalizationService::Get("bye", "none"), "none");

    EXPECT_FALSE(texts->SwitchLocalization("Klingon"));
    EXPECT_FALSE(texts->SwitchLocalization("Dutch")) << "it has no texts";
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    EXPECT_EQ(texts->CurrentLocalization(), "German");
    EXPECT_EQ(LocalizationService::Get("hello"), "Hallo");
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(texts->GetIndexForLocalization("German"), 1);
}

TEST(LanguageTest, IsTheDevicesFirstLanguageThatTheGameSupports) {
    const struct {
        const char *language, *lc_all, *lang, *expected;
    } cases[] = {
        {"", "", "", "English"},
        {"", "", "pt_BR.UTF-8", "Portuguese"},
        {"", "de_DE.UTF-8", "fr_FR.UTF-8", "German"},
        {"sv:zh_TW:de", "fr_FR.UTF-8", "", "ChineseTraditional"},
        {"sv", "it_IT@euro", "", "Italian"},
        {"sv", "fi_FI.UTF-8", "de_DE.UTF-8", "English"},
    };
    for (const auto& device : cases) {
        setenv("LANGUAGE", device.language, 1);
        setenv("LC_ALL", device.lc_all, 1);
        setenv("LANG", device.lang, 1);
        Preferences::Delete("CurrentLocalization");
        New<LocalizationInitComponent>()->Execute();
        EXPECT_EQ(LocalizationService::Current()->CurrentLocalization(), device.expected)
            << device.language << ", " << device.lc_all << ", " << device.lang;
    }
}

TEST(FormatTest, LeavesInvalidPlaceholdersUnchanged) {
    EXPECT_EQ(Format("{1} of {0}", 5, "three"), "three of 5");
    for (const char* odd : {"{", "}", "{2}", "{-1}", "{x}", "a { b", "{}", "{99999999999}"})
        EXPECT_EQ(Format(odd, 1), odd);
    EXPECT_EQ(Format("{{0}}", 1), "{1}");
}

}  // namespace

TEST(CipherUtility, DecryptsEveryTextThatItEncrypted) {
    const std::string key = "0123456789abcdef";
    for (const std::string text : {"", "{\"a\": 1}", "Flügel, 灯火 und 🕯 – länger als der Schlüssel"}) {
        const auto enciphered = CipherUtility::XOR(text, key);
        EXPECT_TRUE(text.empty() || enciphered != text);
        EXPECT_EQ(CipherUtility::XOR(enciphered, key), text);
    }
    EXPECT_EQ(CipherUtility::XOR("a", "a"), std::string(1, '\0'));
}
