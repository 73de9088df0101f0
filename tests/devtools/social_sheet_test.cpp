// Tests the tool window for sign-in, friends and posts, with the small game server of the tests.
#include <gtest/gtest.h>
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "engine/system/native_stand_in.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "online/account_saves.h"
#include "server/server.h"
#include "support/opened_game.h"
#include "support/wire.h"

namespace {
struct SocialSheet : testing::Test {
    void SetUp() override {
        device->online = true;
        Native::Use(device);
        Addresses::UseServer(server.Address());
        SignInAs("Mila");
        BeginGame();
        WaitFor([] { return IsGameOpen(); });
        Open();
    }
    void TearDown() override {
        SignInAs("");
        Addresses::UseServer("");
        Native::Use(nullptr);
    }
    static void Open() { UIService::Current()->ShowWindow("SocialTestWindow"); }
    static auto Rows() {
        return UIService::Current()->GetShowed("SocialTestWindow")->Owner()->Find("#Content")->Children();
    }
    static void Press(const std::string& name) {
        for (const auto& row : Rows())
            for (const auto& choice : row->Find("choices")->Children())
                if (choice->Find("face/label")->Get<Label>()->Text() == name) return choice->Get<Button>()->OnClick(0);
        FAIL() << "no button " << name;
    }
    static std::string Answer() { return Rows().back()->Find("text")->Get<Label>()->Text(); }
    static std::string Ask(const std::string& name) {
        const std::string before = Answer();
        Press(name);
        WaitFor([&] { return Answer() != before; });
        return Answer();
    }
    std::shared_ptr<NativeStandIn> device = std::make_shared<NativeStandIn>();
    TempFolder files;
    GameServer server{files.path};
};

TEST_F(SocialSheet, SendsRequestsAndShowsTheirResponsesAndTheLog) {
    server.Write("positions/Otto.json", R"({"1": "12"})");
    server.Write("accounts/Otto.json", "{}");
    Press("Log in");
    WaitFor([] { return AccountSaves::IsAccountSavePlayed() && IsGameOpen(); });
    Open();
    EXPECT_EQ(Ask("Levels"), "Otto 12  ");
    for (const char* post : {"Picture", "Link", "Empty", "Request"}) {
        const auto answer = Ask(post);
        EXPECT_NE(answer.find("code: Success"), answer.npos) << answer;
        EXPECT_GT(answer.size(), answer.find("id: ") + 4) << answer;
    }
    EXPECT_NE(Ask("Invite").find("aren't supported"), std::string::npos);
    EXPECT_NE(Ask("Share").find("code: Success"), std::string::npos);
    UIService::Current()->GetShowed("SocialTestWindow")->CloseNow();
    Open();
    const auto last = Answer();
    EXPECT_NE(last.find(": ShareUrl"), last.npos) << last;
    const auto before = Ask("<");
    EXPECT_NE(before.find(": LogIn"), before.npos) << before;
}
}  // namespace
