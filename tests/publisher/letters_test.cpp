// Tests letters over a real connection to a test server. The player must get the present of each letter exactly once,
// however the game ends.
#include <gtest/gtest.h>
#include "bridge/facades.h"
#include "core/addresses.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/native_stand_in.h"
#include "publisher/wickery.h"
#include "server/server.h"
#include "support/opened_game.h"
#include "support/wire.h"
#include "ui/list.h"
#include "ui/message.h"

namespace {
constexpr auto kLetter = R"({"title": "Pancakes", "text": "Warm", "reward": [{"Currency": "Coins", "Amount": 100}]})";
constexpr auto kForLater = R"({"title": "For a later version", "reward": [{"Currency": "Coins", "Amount": 100},
                                                                          {"Currency": "NoSuchThing", "Amount": 1}]})";

struct Letters : testing::Test {
    void SetUp() override {
        device->online = true;
        device->open_url = [this](const std::string& url) { return opened = url, has_browser; };
        device->On(KVOSDK::kvoQuor::kClass, "currentQuorId", "mila");
        Native::Use(device);
        QuestDialogs::IsEnabled = false;
        Addresses::UseServer(server.Address());
    }
    void TearDown() override {
        Addresses::UseServer("");
        Native::Use(nullptr);
    }
    static Handle<WickeryManager> Inbox() { return WickeryService::Current(); }
    static void WaitForLetters() {
        WaitFor([] { return IsGameOpen() && Inbox()->IsAllProvidersInited(); });
    }
    static void Ask() {
        std::optional<bool> answered;
        Connection heard =
            Inbox()->OnRequestMessageComplete.Connect(Inbox().Get(), [&](bool good) { answered = good; });
        Inbox()->RequestMessages();
        WaitFor([&] { return answered.has_value(); });
        heard.Stop();
    }
    // Ends the game without saving.
    static void End() { EndGame(); }
    static void BeginAgain() {
        End();
        ApplicationInitializer::Launch();
        WaitForLetters();
    }
    std::string Used() const { return server.Read("letters/used/mila.txt").value_or(""); }
    static int Coins() { return CurrencyHelper::Balance("Coins"); }

    std::shared_ptr<NativeStandIn> device = std::make_shared<NativeStandIn>();
    TempFolder files;
    GameServer server{files.path};
    std::string opened;
    bool has_browser = true;
};

TEST_F(Letters, PayExactlyOnceEvenIfTheGameIsKilled) {
    server.Write("letters/gift.json", kLetter);
    BeginGame();
    WaitForLetters();
    ASSERT_EQ(Inbox()->GetActualMessagesCount(true), 1);
    const int before = Coins();

    {  // The game ends before the present is saved.
        const auto unsaved = ProfileService::Current()->HoldSaving();
        Inbox()->Consume(*Inbox()->GetActualMessages().front());
        EXPECT_EQ(Coins(), before + 100);
        WaitFor([wait = 100]() mutable { return --wait < 0; });
    }
    EXPECT_EQ(Used(), "") << "the service would forget what she never got";
    BeginAgain();
    EXPECT_EQ(Coins(), before);
    ASSERT_EQ(Inbox()->GetActualMessagesCount(false), 1);

    // The game ends before the service knows that the letter was used.
    server.Write("misbehave", "refuse /letters");
    const auto letter = Inbox()->GetActualMessages().front();
    Inbox()->Consume(*letter);
    EXPECT_FALSE(Inbox()->Consume(*letter));
    WaitFor([&] { return server.Requests().back().method == "POST"; });
    server.Write("misbehave", "");
    // The letter now has a present that this version of the game doesn't know, so the game skips the letter. It must
    // still remember that the player has used it.
    server.Write("letters/gift.json", kForLater);
    BeginAgain();
    server.Write("letters/gift.json", kLetter);
    Ask();
    EXPECT_EQ(Inbox()->GetActualMessagesCount(false), 0);
    BeginAgain();
    EXPECT_EQ(Coins(), before + 100);
    EXPECT_EQ(Inbox()->GetActualMessagesCount(false), 0);
    WaitFor([&] { return Used() == "gift\n"; });

    End();
    BeginGame();  // With a new save, as on another device.
    WaitForLetters();
    EXPECT_EQ(Inbox()->GetActualMessagesCount(false), 0);
}

TEST_F(Letters, PayOnlyOnceEvenIfTheServerSendsThemAgain) {
    server.Write("letters/gift.json", kLetter);
    BeginGame();
    WaitForLetters();
    Inbox()->Consume(*Inbox()->GetActualMessages().front());
    WaitFor([&] { return Used() == "gift\n"; });
    Ask();
    server.Write("letters/used/mila.txt", "");
    Ask();
    EXPECT_EQ(Inbox()->GetActualMessagesCount(false), 0);
}

TEST_F(Letters, PayOnOnlyOneOfThePlayersDevices) {
    server.Write("letters/gift.json", kLetter);
    server.Write("letters/second.json", kLetter);
    server.Write("letters/third.json", kLetter);
    BeginGame();
    WaitForLetters();
    const auto claim = [](int which) {
        std::optional<bool> paid;
        Inbox()->Claim(*Inbox()->GetActualMessages().at(static_cast<std::size_t>(which)),
                       Always{[&](const auto& present) { paid = present != nullptr; }});
        WaitFor([&] { return paid.has_value(); });
        return paid.value_or(false);
    };
    const int before = Coins();
    // The device has signed the player out, so the service answers for another player, who has used the third letter.
    device->On(KVOSDK::kvoQuor::kClass, "currentQuorId", "otto");
    server.Write("letters/used/otto.txt", "third\n");
    EXPECT_FALSE(claim(2));
    device->On(KVOSDK::kvoQuor::kClass, "currentQuorId", "mila");
    Ask();
    EXPECT_EQ(Inbox()->GetActualMessagesCount(false), 3);

    server.Write("letters/used/mila.txt", "gift\n");  // The player has used this letter on the other device.
    EXPECT_FALSE(claim(0));
    EXPECT_EQ(Coins(), before);
    ASSERT_EQ(Inbox()->GetActualMessagesCount(false), 2);
    server.Write("misbehave", "refuse /letters");  // The game can't ask whether the letter was used.
    EXPECT_TRUE(claim(0));
    device->On(KVOSDK::kvoQuor::kClass, "currentQuorId",
               [](const NativeValues&) -> NativeValue { throw NativeError("it has died"); });
    EXPECT_TRUE(claim(0));
    EXPECT_EQ(Coins(), before + 200);
}

TEST_F(Letters, ArriveWithinFiveMinutesAndStayIfTheServerFails) {
    BeginGame();
    WaitForLetters();
    server.Write("letters/half.json", "{\"title\": ");
    server.Write("letters/a;b.json", kLetter);
    server.Write("letters/" + std::string(201, 'a') + ".json", kLetter);
    server.Write("letters/later.json", kForLater);
    server.Write("letters/old.json", R"({"title": "Yesterday's pancakes", "days": 1})");
    std::filesystem::last_write_time(server.Folder() / "letters/old.json",
                                     std::chrono::file_clock::now() - std::chrono::hours(25));
    server.Write("letters/news.json", R"({"title": "News", "text": "The cat sleeps"})");
    server.Write("letters/survey.json", R"({"id": "survey", "messageContents": [{"languageCode": "en", "header": "?"}],
        "messageActions": [{"type": "OPEN"}, {"type": "OPEN_OPEN_SURVEY"}]})");
    DeviceClock::Hold(DeviceClock::UtcNow());
    // Letters are requested again after this time.
    DeviceClock::Step(TimeSpan::Of(WickeryManager::REFRESH_INTERVAL + 1));
    WaitFor([] { return Inbox()->GetActualMessagesCount(true) == 1; });
    const auto news = Inbox()->GetActualMessages().front();
    EXPECT_EQ(news->GetLocalizedHeader(), "News");
    Inbox()->MarkViewed(*news);
    for (const char* how : {"refuse", "cut", "nonsense"}) {
        server.Write("misbehave", std::string(how) + " /letters");
        Ask();
        EXPECT_EQ(Inbox()->GetActualMessagesCount(false), 1) << how;
        EXPECT_EQ(Inbox()->GetActualMessagesCount(true), 0) << how;
    }
    server.Write("misbehave", "");
    DeviceClock::Step(TimeSpan::Of(86'400 + 60));
    Ask();
    DeviceClock::Release();
    EXPECT_EQ(Inbox()->GetActualMessagesCount(false), 0) << "read yesterday";
}

TEST_F(Letters, ShowTheirPictureAndGiveTheirPresentOrOpenTheirLink) {
    constexpr auto kPicture =
        "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
    server.Write("letters/cat.png", *Codecs::FromBase64(kPicture));
    server.Write("letters/1.json",
                 R"({"title": "Pancakes", "picture": "cat.png", "reward": [{"Currency": "A1", "Amount": 1},
                     {"Currency": "Coins", "Amount": 5}, {"Currency": "Level", "Amount": 1}]})");
    server.Write("letters/2.json", R"({"title": "Look", "picture": "cat.png", "link": "https://example.com/a"})");
    server.Write("letters/3.json", R"({"title": "A trap", "picture": "none.png", "link": "file:///etc/passwd"})");
    BeginGame();
    WaitForLetters();
    const auto open = [] {
        UIService::Current()->ShowWindow("InboxWindow");
        WaitFor([] { return UIService::Current()->GetShowed("InboxWindow")->IsOpen(); });
        return UIService::Current()->GetShowed("InboxWindow")->Owner();
    };
    auto* window = open();
    const auto loads = [&] { return window->Find("#imageSpinner")->IsActive(); };
    const auto list = window->Find("#masterContent")->Get<List>();
    WaitFor([&] { return !loads(); });
    list->Select(1);
    EXPECT_FALSE(loads()) << "it is here already";
    EXPECT_EQ(server.Asked("/letters/pictures/cat.png"), 1);
    list->Select(2);
    WaitFor([&] { return server.Asked("/letters/pictures/none.png") == 1; });
    EXPECT_TRUE(loads());
    EXPECT_FALSE(window->Find("#buttonEnabled")->IsActive()) << "no page of the web";

    const int before = Coins();
    list->Select(0);
    window->Find("#buttonEnabled")->Get<Button>()->OnClick(0);
    EXPECT_FALSE(window->Find("#buttonEnabled")->IsActive()) << "it is on its way";
    WaitFor([&] { return Coins() == before + 5; });
    // The present contains a piece, so the window closes to show the board.
    WaitFor([] { return !UIService::Current()->IsShown("InboxWindow"); });
    LocalizationService::Current()->SwitchLocalization("German");
    window = open();
    ASSERT_EQ(window->Find("#masterContent")->Get<List>()->Size(), 2);
    const auto follow = [&] { window->Find("#buttonEnabled")->Get<Button>()->OnClick(0); };
    has_browser = false;
    follow();
    WaitFor([] { return UIService::Current()->IsShown(Message::kWindow); });
    EXPECT_TRUE(window->Find("#buttonEnabled")->IsActive()) << "she has seen nothing";
    has_browser = true;
    follow();
    EXPECT_EQ(opened, "https://example.com/a");
    EXPECT_FALSE(window->Find("#buttonEnabled")->IsActive());
}

TEST_F(Letters, HaveNoInboxButtonWithoutAServer) {
    Addresses::UseServer("");
    OpenGame();
    EXPECT_FALSE(Inbox());
    const auto main = UIService::Current()->GetShowed("MainWindow");
    EXPECT_FALSE(main->Owner()->Find("inboxGroup")->IsActive());
}

TEST(LetterItems, AreSkippedIfTheyCantBeRead) {
    const auto kept = New<WickerySaveComponent>();
    auto& save = *kept;
    const auto json = JsonText::Parse(R"({"Items": ["a;1;3;1700000000;1700000001", "b;c;1;3;5;6", "d;1;9;0;0", "",
                                                    "e;1;1;5;0;more"]})");
    ASSERT_TRUE(ReadRecord(*json, save));
    ASSERT_EQ(save.Items.size(), 2U);
    Json written;
    WriteRecord(save, written);
    EXPECT_EQ(JsonText::Write(written), R"({"Items":["a;1;3;1700000000;1700000001","e;1;1;5;0"]})");
}

TEST(LettersInAFile, AreReadLikeThoseFromTheServer) {
    const TempFolder folder;
    const auto provider = LettersOfFile(folder.path / "letters.json");
    std::vector<std::string> heard;
    provider->OnRequestFailed = Always{[&] { heard.emplace_back("nothing"); }};
    provider->OnReceived = Always{[&](const WickeryDataProvider::Letters& letters) {
        for (const auto& [id, letter] : letters) {
            heard.push_back(id);
            EXPECT_EQ(letter->GetKindOfMessage(), KindOfMessage::Direct);
            EXPECT_EQ(letter->ProviderId, provider->ProviderId);
        }
    }};
    const auto ask = [&] {
        provider->RequestData();
        for (int i = 0; i < 11; ++i) Frame::Step(0.1);
    };
    ask();
    const auto written = Files::Write(folder.path / "letters.json", R"([{"id": "dm-1", "messageContents": [{}],
        "messageActions": [{"type": "IMPRESSION"}, {"type": "OPEN"}]}])");
    ASSERT_TRUE(written);
    ask();
    EXPECT_EQ(heard, (std::vector<std::string>{"nothing", "dm-1"}));
}

TEST(LettersWithLinks, OpenStoresAndAppsOnlyOnPhones) {
    struct Device : NativeStandIn {
        DeviceFacts Facts() const override { return facts; }
        DeviceFacts facts;
    };
    const auto device = std::make_shared<Device>();
    Native::Use(device);
    const auto leads = [&](const char* platform, const std::string& url) {
        device->facts.platform = platform;
        const auto letter = New<WickeryMessageDef>();
        letter->urls.emplace("en", url);
        return letter->GetUrl() == url;
    };
    for (const char* url : {"https://example.com/a", "HTTP://example.com"}) EXPECT_TRUE(leads("Linux", url)) << url;
    for (const char* url : {"market://details?id=a", "file:///etc/passwd", "FILE:/a", "example.com"}) {
        EXPECT_FALSE(leads("Linux", url)) << url;
        EXPECT_EQ(leads("Android", url), std::string_view(url).starts_with("market")) << url;
    }
    Native::Use(nullptr);
}

TEST(LetterKinds, AreRecognisedByTheActionsOfTheLetter) {
    const auto create = [](const char* actions) {
        return WickeryMessageDef::Create(
            *JsonText::Parse(R"({"id": 5, "messageContents": [{}], "messageActions": )" + std::string(actions) + "}"));
    };
    for (const auto& [actions, kind] : {
             std::pair(R"([{"type": "IMPRESSION"}, {"type": "OPEN"}])", WickeryActionType::Info),
             {R"([{"type": "OPEN_EXTERNAL_URL"}, {"type": "OPEN_DEEPLINK"}])", WickeryActionType::ExternalUrl},
             {R"([{"type": "OPEN"}, {"type": "PROCESS_PAYLOAD", "customPayload": {"type": "gift"}}])",
              WickeryActionType::Gift},
         }) {
        const auto letter = create(actions).value();
        EXPECT_EQ(letter->ActionType, kind) << actions;
        EXPECT_EQ(letter->HasCallToAction(), kind != WickeryActionType::Info) << actions;
        EXPECT_EQ(letter->GetKindOfMessage(), KindOfMessage::Segmented);
    }
    for (const auto& [actions, error] : {
             std::pair("[]", "Can't detect action type"),
             {R"([{"type": "OPEN"}])", "Can't detect action type"},
             {R"([{"type": "OPEN"}, null])", "an action isn't an object"},
             {R"([{"type": "OPEN"}, {"type": "OPEN_DEEPLINK"}])", "Unsupported action type: OPEN_DEEPLINK"},
             {R"([{"type": "OPEN"}, {"type": "PROCESS_PAYLOAD"}])", "Invalid payload for PROCESS_PAYLOAD action"},
             {R"([{"type": "OPEN"}, {"type": "PROCESS_PAYLOAD", "customPayload": {"type": "Gift"}}])",
              "Unknown payload '\"Gift\"' for PROCESS_PAYLOAD action"},
         })
        EXPECT_EQ(create(actions).error(), error);
}
}  // namespace
