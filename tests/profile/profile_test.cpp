#include <fmt/format.h>
#include <gtest/gtest.h>
#include <fstream>
#include "core/currency.h"
#include "core/record.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/scene/frame.h"
#include "engine/system/bson.h"
#include "engine/system/preferences.h"
#include "engine/system/time.h"
#include "old_saves/steps.h"
#include "profile/base_information.h"
#include "profile/fresh_profile.h"
#include "profile/matches_counter.h"
#include "profile/profile_archive.h"
#include "profile/profile_slots.h"
#include "profile/sequence_save.h"
#include "profile/start_steps.h"
#include "profile/user_purchases.h"
#include "quests/quest.h"

namespace {

std::shared_ptr<StorageBinaryFileDataMapper> Slot() {
    return ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId());
}
Json Written(UserProfile& profile) {
    BsonStringDataMapper data;
    EXPECT_TRUE(New<ProfileManager>(nullptr, Share(&profile))->Save(data));
    return *Bson::Read(data.Data());
}
std::string Bytes(const Json& document) { return Bson::Write(document); }
std::vector<std::string> Names(const Json& object) {
    std::vector<std::string> names;
    for (auto& [name, value] : object.items()) names.push_back(name);
    return names;
}
int Coins() { return ProfileSlots::Load(Slot()).manager->CurrentProfile()->GetStorageItem(Currency::Coins).Amount; }
void SaveWithCoins(int coins) {
    const auto loaded = ProfileSlots::Load(Slot());
    loaded.manager->CurrentProfile()->GetStorageItem(Currency::Coins).Amount = coins;
    loaded.manager->UploadCurrentProfile(BackendUploadMode::NoUpload);
}
void Damage(const std::filesystem::path& file) {
    auto bytes = *Files::Read(file);
    ASSERT_TRUE(Files::Write(file, bytes.substr(0, bytes.size() / 2)));
}
// Writes the save as an older game did: without a checksum.
void WriteByHand(const std::string& bytes) {
    Slot()->Delete();
    for (const auto& path : {Slot()->Path(), Slot()->BackupPath()}) ASSERT_TRUE(Files::Write(path, bytes));
}

// Fills a record, so that its whole form is written: each list and map gets one item, and each optional member a value.
// Texts become the examples in `listed`, the lines of what_is_saved.txt. Those without an example become "1".
class Filling : public Members {
public:
    Filling(std::string name, const std::vector<std::string>& listed) : names_{std::move(name)}, listed_(listed) {}
    using Members::Value;
    bool Reading() const override { return true; }
    void Fail(std::string_view) override {
        if (!is_example_) return;
        ADD_FAILURE() << names_.back() << ": the game can't read the last example of this value in "
                      << "tests/profile/what_is_saved.txt. Add one that it can read.";
    }
    void Value(bool&) override {}
    void Value(std::int32_t&) override {}
    void Value(std::int64_t&) override {}
    void Value(std::uint64_t&) override {}
    void Value(float&) override {}
    void Value(double&) override {}
    void Value(std::string& v) override {
        v = "1";
        is_example_ = false;
        const std::string start = names_.back() + ": ";
        for (const auto& line : listed_)
            if (line.starts_with(start + '"')) {
                v = Json::parse(line.substr(start.size())).get<std::string>();
                is_example_ = true;
            }
    }
    void Value(Json&) override {}
    bool Enter(std::string_view name) override {
        names_.push_back(names_.back() + "." + std::string(name));
        return true;
    }
    void Leave() override { names_.pop_back(); }
    void OpenObject() override {}
    std::size_t OpenList(std::size_t) override {
        item_ = "[]";
        return 1;
    }
    std::size_t Size() override {
        item_ = ".1";
        return 1;
    }
    std::string EnterItem(std::size_t) override {
        names_.push_back(names_.back() + item_);
        return "1";
    }
    void Close() override {}

private:
    bool Nothing() override { return false; }
    bool Named(std::span<const std::string_view>, std::int64_t&) override { return false; }
    std::vector<std::string> names_;  // Of the current value and all that contain it, as in what_is_saved.txt.
    std::string item_;                // The end of the next item's name.
    bool is_example_ = false;         // True if the last text was an example.
    const std::vector<std::string>& listed_;
};
void TellForm(const std::string& name, const Json& value, std::vector<std::string>& lines) {
    if (value.is_structured() && !value.empty())
        for (auto& [key, member] : value.items()) TellForm(name + (value.is_array() ? "[]" : "." + key), member, lines);
    else if (value.is_string() && value.get<std::string>() != "1")
        lines.push_back(name + ": " + value.dump(-1, ' ', true));
    else lines.push_back(name + ": " + (value.is_number_float() ? "fraction" : value.type_name()));
}

// Returns the names and types of all values that a save may contain, in the form of what_is_saved.txt.
std::vector<std::string> WhatIsSaved(const std::vector<std::string>& listed) {
    std::vector<std::string> lines;
    const auto add = [&](auto& record, const std::string& name) {
        Filling filling(name, listed);
        record.Describe(filling);
        Json written;
        WriteRecord(record, written);
        TellForm(name, written, lines);
    };
    add(*New<UserProfile>(), "profile");
    constexpr std::string_view kAddedByEvents[] = {"EventGameOrderRushSaveComponent", "EventGameWorkshopSaveComponent"};
    const std::string new_profile = Written(*DefaultProfileBuilder::Create()).dump();
    for (const auto& name : RecordKinds::Names()) {
        if (name == "DailyRewardSaveComponent" || name == "GoodsOfThisTest") continue;  // Registered by other tests.
        const auto part = RecordKinds::New(name);
        const bool is_saved = new_profile.find('"' + name + '"') != new_profile.npos || Holds(kAddedByEvents, name);
        EXPECT_TRUE(is_saved || !dynamic_cast<IProfileSaveComponent*>(part.get()))
            << name << " is never saved, as no profile has it. Add its name to src/profile/fresh_profile.cpp.";
        if (is_saved) add(*part, name);
    }

    // Quests and tasks are packed before they are added to their saved part.
    const auto quest = New<StoryQuestEntity>();
    const auto task = New<TaskCounterEntity>();
    task->TargetMin = 1;  // Only then does a task save its target.
    quest->AddTask(task);
    for (const auto& text : quest->Serialize()) TellForm("quest and task", text, lines);

    for (int id = 0; id < 10'000; ++id)
        if (const auto* currency = Currency::GetCurrencyDef(id))
            lines.push_back(fmt::format("currency {}: {}", id, currency->Name));
    return lines;
}

TEST(Profile, SavesExactlyTheValuesListedInWhatIsSavedTxt) {
    const std::string list = "tests/profile/what_is_saved.txt";
    std::vector<std::string> listed;
    int version = 0;  // The last one in the list.
    std::ifstream file(list);
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with("Version ")) {
            version = std::stoi(line.substr(8));
        } else if (line.starts_with("- ")) {
            std::erase(listed, line.substr(2));
            EXPECT_TRUE(Holds(DocumentSteps(), version - 1, &Step<Json>::version))
                << line.substr(2) << "\nOlder saves contain this, and players would lose it. Convert or remove it in a "
                << "migration step with version " << version - 1 << " in src/old_saves/document_steps.cpp.";
        } else if (!line.empty() && !line.starts_with('#')) {
            listed.push_back(line);
        }
    }

    const auto saved = WhatIsSaved(listed);
    std::string changes;
    for (const auto& line : listed)
        if (!Holds(saved, line)) changes += "- " + line + '\n';
    for (const auto& line : saved)
        if (!Holds(listed, line)) changes += line + '\n';
    EXPECT_EQ(changes.find(": array\n"), changes.npos)
        << "Instead of \"NAME: array\", add an example of the text that is saved for each item: NAME[]: \"2,4,1,3600\"";
    EXPECT_TRUE(changes.empty()) << fmt::format(
        "What the game saves has changed. Raise UserProfile::PROFILE_VERSION to {0}, and add this to the end of {1}:\n"
        "\nVersion {0}\n{2}",
        version + 1, list, changes);
    EXPECT_EQ(version, UserProfile::PROFILE_VERSION)
        << "PROFILE_VERSION must be the last version in " << list << ". Raise it, or add the line \"Version "
        << UserProfile::PROFILE_VERSION << "\" to the end of the list.";
}

TEST(Profile, OfANewPlayerHasAnIdAndTheFirstBalances) {
    const auto document = Written(*DefaultProfileBuilder::Create());
    EXPECT_EQ(document["ClientID"].get<std::string>().size(), 36u);
    EXPECT_EQ(document["SystemVersion"], UserProfile::PROFILE_VERSION);
    EXPECT_EQ(document["Version"], 1);
    EXPECT_TRUE(document["VersionsHistory"].is_null());
    EXPECT_EQ(document["ComponentsCache"]["UserPurchasesComponent"]["Purchases"],
              Json({"60,1,0,0,0", "51,2,0,0,0", "40,80,0,0,0", "41,79,0,0,0", "45,75,0,0,0", "46,75,0,0,0"}));
}

TEST(Profile, AddsPartsThatTheSaveLacks) {
    auto document = Written(*DefaultProfileBuilder::Create());
    auto& parts = document["ComponentsCache"];
    parts.erase("OfferSaveComponent");
    parts["EventGame2SaveComponent"]["ComponentsCache"].erase("QuestSaveComponent");
    document["CurrentFieldName"] = "event2";
    const auto read = ReadProfile(Bytes(document));
    ASSERT_TRUE(read) << read.error().ToString();
    EXPECT_EQ((*read)->Field()->Name(), "event2");
    const auto again = Written(**read);
    const auto& kept = again["ComponentsCache"];
    EXPECT_EQ(Names(kept).back(), "OfferSaveComponent") << "what was missing comes last";
    EXPECT_EQ(Names(kept["EventGame2SaveComponent"]["ComponentsCache"]).back(), "QuestSaveComponent");
}

struct Chests : Component<Chests, SequenceData> {
    void Reload() override {
        SequenceData::Reload();
        AddSequence("here", {{.Uid = "A1", .Weight = 2}});
    }
};

TEST(Profile, KeepsTheSequencesOfOtherIslands) {
    auto document = Written(*DefaultProfileBuilder::Create());
    SequenceSaveItem there;
    there.Uid = "there";
    there.Seed = 3;
    document["ComponentsCache"]["SequenceSaveComponent"]["Sequences"] = {there.Serialize()};
    const auto profile = *ReadProfile(Bytes(document));
    const auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);
    hub->SavedSequences = profile->SequenceSave();
    hub->Add<Chests>();
    profile->SetAllowDataCollect(true);
    for (int saves = 0; saves < 2; ++saves) {
        const auto written = Written(*profile);
        const auto& kept = written["ComponentsCache"]["SequenceSaveComponent"]["Sequences"];
        ASSERT_EQ(kept.size(), 2u);
        EXPECT_EQ(kept[1], there.Serialize());
    }
}

TEST(Profile, OnlyTheIslandThatIsPlayedCollectsItsState) {
    const auto profile = DefaultProfileBuilder::Create();
    const auto main = profile->Field();
    profile->SetAllowDataCollect(true);
    EXPECT_TRUE(main->AllowDataCollect());
    EXPECT_FALSE(profile->GetComponent<EventGame1SaveComponent>()->AllowDataCollect());
    // The player leaves, but the old board isn't closed yet.
    profile->ToggleField("event1");
    EXPECT_TRUE(main->AllowDataCollect());
    EXPECT_EQ(profile->Field(), main);
    EXPECT_EQ(profile->NextFieldName(), "event1");
    profile->ToggleField("event9");
    EXPECT_EQ(profile->NextFieldName(), "event1");
    EXPECT_EQ(LogBook::last, "Field with name event9 not found in the save!");
    LogBook::errors = 0;
}

TEST(Profile, CountsPlayTimeInWholeMinutes) {
    PlaytimeCalculation time(10);
    const auto after = [&](int seconds) {
        Frame::Step(seconds);
        return time.PlayTime();
    };
    EXPECT_EQ(after(600), 10) << "it has not begun";
    time.Run();
    EXPECT_EQ(after(59), 10);
    time.Run();
    EXPECT_EQ(after(91), 12);
    time.Pause();
    EXPECT_EQ(after(600), 12);
    time.Run();
    DeviceClock::Hold(DateTime::Of(2024, 5, 1));
    DeviceClock::Step(TimeSpan::Of(8 * 3600));
    EXPECT_EQ(time.PlayTime(), 12) << "a night with the lid closed is no play";
    DeviceClock::Release();
}

TEST(Profile, ReadsBalancesAndRejectsBrokenOnes) {
    const auto balance = [](std::string_view text) {
        StorageItem item;
        return item.Deserialize(text) ? item.Currency + " " + std::to_string(item.Amount) : "broken";
    };
    EXPECT_EQ(balance("40,80,1,2,3"), "Energy 80");
    EXPECT_EQ(balance("4040,80,1,2,3"), " 0") << "a currency that is no more";
    for (const char* broken : {"", "40,80,1,2", "40,80,1,2,x", "40,99999999999,0,0,0"})
        EXPECT_EQ(balance(broken), "broken");
    EXPECT_EQ(BaseInformationSaveComponent::CutStoreId("com.ostrivane.vospreygoog.vi.gems"), "gems");
}

TEST(MatchesCounter, SavesTheNumberOfMergesAndTheShareOfFives) {
    const auto counter = New<MatchesCounter>();
    EXPECT_TRUE(counter->Deserialize("7;0.5"));
    counter->AddMatch(5);
    EXPECT_EQ(counter->Serialize(), "8;0.55");
    counter->AddMatch(3);
    EXPECT_EQ(counter->Serialize(), "9;0.495");
    EXPECT_FALSE(counter->Deserialize("7"));
}

TEST(ProfileSlots, CreateANewGameAndLoadItAfterItWasSaved) {
    const auto first = ProfileSlots::Load(Slot());
    EXPECT_FALSE(first.dataExists);
    EXPECT_EQ(first.error->ToString(), "[BrokenFile] resource not founded: user.profile");
    first.manager->UploadCurrentProfile(BackendUploadMode::NoUpload);
    EXPECT_EQ(Files::Read(Slot()->Path()), Files::Read(Slot()->BackupPath()));
    const auto second = ProfileSlots::Load(Slot());
    EXPECT_FALSE(second.error);
    EXPECT_EQ(second.manager->CurrentProfile()->ClientID, first.manager->CurrentProfile()->ClientID);
    EXPECT_EQ(Written(*second.manager->CurrentProfile())["Version"], 2);
}

TEST(ProfileSlots, KeepTheLatestSaveEvenIfEarlierOnesAreStillBeingWritten) {
    const auto game = ProfileSlots::Load(Slot()).manager;
    auto& coins = game->CurrentProfile()->GetStorageItem(Currency::Coins).Amount;
    for (coins = 1; coins < 40; ++coins) {
        game->SaveInBackground();
        if (coins % 3 > 0) continue;
        const int saved = coins;
        if (coins % 2) game->FinishSaving();
        else game->UploadCurrentProfile(BackendUploadMode::NoUpload);
        ASSERT_EQ(Coins(), saved);
    }
}

TEST(ProfileSlots, TakeTheBackupWhenTheMainFileIsBrokenOrGone) {
    SaveWithCoins(7);
    Damage(Slot()->Path());
    EXPECT_EQ(Coins(), 7);
    std::filesystem::remove(Slot()->Path());
    EXPECT_EQ(Coins(), 7);
    SaveWithCoins(8);
    std::filesystem::remove(Slot()->BackupPath());
    EXPECT_EQ(Coins(), 8);
}

TEST(ProfileSlots, RejectNamesThatPointOutsideTheirFolder) {
    EXPECT_EQ(ProfileSlots::GetDataMapper("42")->Path().filename(), "user.profile.42.bin");
    for (const char* id : {"", "../x", "a/b", "a\\b", "..", "a\nb"})
        EXPECT_FALSE(ProfileSlots::GetDataMapper(id)) << id;
}

TEST(ProfileSlots, MoveSavesFromThePreferencesToFiles) {
    auto document = Written(*DefaultProfileBuilder::Create());
    document["ClientID"] = "old";
    Preferences::Set("user.profile", JsonText::Write(document));
    EXPECT_EQ(ProfileSlots::Load(Slot()).manager->CurrentProfile()->ClientID, "old");
    EXPECT_FALSE(Preferences::Has("user.profile"));

    // This number is too large for a save.
    Preferences::Set("user.profile.7", R"({"Playtime": 18446744073709551615})");
    EXPECT_TRUE(ProfileSlots::GetDataMapper("7"));
    EXPECT_TRUE(Preferences::Has("user.profile.7"));
    Preferences::Set("user.profile", "no profile");
    EXPECT_TRUE(Slot()->IsDataExists());
    EXPECT_TRUE(Preferences::Has("user.profile")) << "somebody may still read it";
}

TEST(ProfileSlots, ReplaceTheCurrentSaveOnlyIfTheNewOneCanBeRead) {
    SaveWithCoins(7);
    const auto played = ProfileSlots::Load(Slot()).manager;
    ProfileService::SetManager(played);
    EXPECT_TRUE(ProfileSlots::SafeReplaceCurrentProfile(std::make_shared<BsonStringDataMapper>("broken")));
    EXPECT_FALSE(played->ReadOnly());

    const auto other = DefaultProfileBuilder::Create();
    other->GetStorageItem(Currency::Coins).Amount = 99;
    const auto copy = std::make_shared<BsonStringDataMapper>(Bytes(Written(*other)));
    EXPECT_FALSE(ProfileSlots::SafeReplaceCurrentProfile(copy));
    std::string answer;
    played->UploadCurrentProfile(BackendUploadMode::NoUpload,
                                 Always{[&](const std::string& error) { answer = error; }});
    EXPECT_EQ(answer, "readonly");
    EXPECT_EQ(Coins(), 99);
}

TEST(ProfileZipHelper, PacksAndUnpacks) {
    const std::string bytes("a\0b", 3);
    for (const bool binary : {true, false}) {
        const auto again = ProfileZipHelper::ExtractZipFileAsRawData(ProfileZipHelper::Archive({bytes, binary}));
        ASSERT_TRUE(again) << again.error();
        EXPECT_EQ(again->bytes, bytes);
        EXPECT_EQ(again->isBinary, binary);
    }
    EXPECT_FALSE(ProfileZipHelper::ExtractZipFileAsRawData("no archive"));
    EXPECT_FALSE(
        ProfileZipHelper::ExtractZipFileAsRawData(ProfileZipHelper::Archive({std::string(65 << 20, ' '), true})));
}

struct Cloud : IProfileCloud {
    void Upload(std::string, std::string bson, bool force, Later<std::string> on_done) override {
        sent += force ? "forced " : "sent ";
        EXPECT_TRUE(ReadProfile(bson));
        on_done("");
    }
    std::string sent;
};

struct ProfileStart : testing::Test {
    static bool Start() {
        auto step = New<ProfileInitComponent>();
        step->Execute();
        return step->IsCompleted();
    }
    // Counts the files with these bytes that were set aside, for the support team.
    static int Aside(const std::string& bytes) {
        int aside = 0;
        for (auto& file : std::filesystem::directory_iterator(StorageBinaryFileDataMapper::RootDir()))
            aside += file.path().string().find(".broken-") != std::string::npos && Files::Read(file.path()) == bytes;
        return aside;
    }
    static void Save() { ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::SafeUpload); }
    std::shared_ptr<Cloud> cloud = New<Cloud>();
    void SetUp() override { ProfileCloudService::SetManager(cloud); }
};

TEST_F(ProfileStart, SetsBrokenFilesAsideAndKeepsTheCopyInTheCloud) {
    EXPECT_TRUE(Start());
    Save();
    EXPECT_EQ(cloud->sent, "sent ");
    Damage(Slot()->Path());
    Damage(Slot()->BackupPath());
    const auto broken = Files::Read(Slot()->Path());
    for (int run = 0; run < 2; ++run) {
        EXPECT_TRUE(Start());
        Save();
        EXPECT_EQ(cloud->sent, "sent ") << "the copy there may be all that is left of the old game";
    }
    EXPECT_FALSE(ProfileSlots::Load(Slot()).error) << "the new game is saved";
    EXPECT_EQ(Aside(*broken), 2);
}

TEST_F(ProfileStart, LoadsTheReadablePartsOfADamagedSave) {
    auto document = Written(*DefaultProfileBuilder::Create());
    auto& parts = document["ComponentsCache"];
    auto& island = parts["EventGame2SaveComponent"]["ComponentsCache"];
    parts["UserPurchasesComponent"]["Purchases"] = {"60,7,0,0,0"};
    parts["BaseInformationSaveComponent"]["IapsList"] = 1;
    island["NobodyKnows"] = Json::object();
    island["FogSaveComponent"]["CompleteFogs"] = "a;b";
    const auto damaged = Bytes(document);
    WriteByHand(damaged);
    EXPECT_TRUE(ProfileSlots::Load(Slot()).error) << "others are told";
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    const auto no_room = StorageBinaryFileDataMapper::RootDir() /
                         ("user.profile_backup.broken-" + std::to_string(DeviceClock::Unix()) + ".bin.new");
    std::filesystem::create_directory(no_room);
    EXPECT_TRUE(Start());
    Save();
    EXPECT_TRUE(Files::Read(Slot()->Path()) == damaged) << "it can't be kept aside yet";
    EXPECT_EQ(std::exchange(LogBook::errors, 0), 1);
    std::filesystem::remove(no_room);
    Save();
    DeviceClock::Release();
    EXPECT_EQ(cloud->sent, "") << "the copy there may be whole";
    const auto again = ProfileSlots::Load(Slot());
    ASSERT_FALSE(again.error);
    const auto saved = Written(*again.manager->CurrentProfile());
    const auto& left = saved["ComponentsCache"];
    EXPECT_EQ(left["UserPurchasesComponent"]["Purchases"], Json({"60,7,0,0,0"}));
    EXPECT_EQ(left["EventGame2SaveComponent"]["ComponentsCache"]["FogSaveComponent"]["CompleteFogs"], "a;b");
    EXPECT_EQ(left["BaseInformationSaveComponent"]["IapsList"], Json::array());
    EXPECT_EQ(Aside(damaged), 2);

    parts["UserPurchasesComponent"]["Purchases"] = {"sixty"};
    WriteByHand(Bytes(document));
    EXPECT_TRUE(Start());
    EXPECT_EQ(ProfileService::Current()->CurrentProfile()->Version, 0) << "without balances it is a new game";
}

// The save may contain values that only another version of the game knows, or a content package that has been removed.
TEST_F(ProfileStart, SkipsUnknownValuesAndKeepsTheRestOfTheSave) {
    auto document = Written(*DefaultProfileBuilder::Create());
    auto& parts = document["ComponentsCache"];
    parts["UserPurchasesComponent"]["Purchases"] = {"60,7,0,0,0", "99999999999,1,0,0,0", "40,80,0,0,0"};
    parts["AbTestSaveComponent"]["Tests"] = {"event_game;b", 7};
    parts["BaseInformationSaveComponent"]["Playtime"] = "long";
    parts["BaseInformationSaveComponent"]["IapsList"] = {"gems"};
    parts["MainFieldSaveComponent"]["ComponentsCache"]["FogSaveComponent"]["CompleteFogs"] = "a;b";
    ASSERT_TRUE(Slot()->Save(Bytes(document)));
    EXPECT_TRUE(Start());
    Save();
    EXPECT_EQ(cloud->sent, "sent ") << "nothing is damaged";
    const auto saved = Written(*ProfileService::Current()->CurrentProfile());
    const auto& left = saved["ComponentsCache"];
    EXPECT_EQ(left["UserPurchasesComponent"]["Purchases"], Json({"60,7,0,0,0", "40,80,0,0,0"}));
    EXPECT_EQ(left["AbTestSaveComponent"]["Tests"], Json({"event_game;b"}));
    EXPECT_EQ(left["BaseInformationSaveComponent"]["IapsList"], Json({"gems"}));
    EXPECT_EQ(left["MainFieldSaveComponent"]["ComponentsCache"]["FogSaveComponent"]["CompleteFogs"], "a;b");
}

// The player has copied the data folder to a new computer, and goes on playing on both.
TEST_F(ProfileStart, AccountsGetNewIdsOnANewDevice) {
    const auto id = [](const char* slot) {
        return ProfileSlots::Load(ProfileSlots::GetDataMapper(slot)).manager->CurrentProfile()->ClientID;
    };
    for (const auto& slot : {std::string("mila"), std::string(ProfileSlots::DEFAULT_SLOT_ID)})
        EXPECT_TRUE(ProfileSlots::Load(ProfileSlots::GetDataMapper(slot)).manager->SaveNow());
    const auto hers = id("mila"), guests = id("user.profile");
    const auto start = [] { New<OwnDeviceInitComponent>()->Execute(); };
    Preferences::SetSecret("token", "s3cret");
    start();
    EXPECT_EQ(id("mila"), hers);

    const std::filesystem::path key = Files::DataFolder().string() + ".key";
    std::filesystem::remove(key);
    start();
    const auto fresh = id("mila");
    EXPECT_NE(fresh, hers);
    EXPECT_EQ(id("user.profile"), guests);
    start();
    EXPECT_EQ(id("mila"), fresh) << "once";
}

TEST_F(ProfileStart, DoesntOverwriteTheSaveOfANewerVersion) {
    auto document = Written(*DefaultProfileBuilder::Create());
    document["SystemVersion"] = UserProfile::PROFILE_VERSION + 1;
    document["ComponentsCache"]["NobodyKnowsYet"] = Json::object();
    const auto newer = Bytes(document);
    ASSERT_TRUE(Slot()->Save(newer));
    EXPECT_FALSE(Start());
    EXPECT_EQ(LogBook::errors, 1);
    LogBook::errors = 0;
    Save();
    EXPECT_TRUE(Files::Read(Slot()->Path()) == newer);
}

}  // namespace
