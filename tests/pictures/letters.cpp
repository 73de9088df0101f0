// Moments for screenshots: the mailbox, with letters from the server.
#include "engine/app/moment.h"
#include "engine/ui/controls.h"
#include "pictures/server.h"
#include "publisher/wickery.h"
#include "support/opened_game.h"
#include "ui/list.h"

namespace {
constexpr std::pair<const char*, const char*> kLetters[]{
    {"1", R"({"title": "Pancakes for everybody", "from": "face_SnowWhite", "picture": "ui_island_in_fog", "days": 3,
              "text": "I made too many. Eat them while they are warm, and wake the others. Bianca",
              "reward": [{"Currency": "Coins", "Amount": 100}]})"},
    {"2", R"({"title": "The unicorns are back", "picture": "event_unicorn", "link": "https://example.com",
              "text": "It drifts past for five days. Please do not stare at anybody."})"},
    {"3", R"({"title": "How to wake a cat", "text": "Slowly.", "from": "face_PussInBoots"})"},
    {"4", R"({"title": "A film about sheep", "text": "It is long.", "link": "https://example.com", "days": 1})"},
    {"5", R"({"title": "Sorry about the fog", "text": "It was us."})"}};

SceneObject& ShowInbox(bool any = true) {
    auto& server = Server();
    for (const auto& [name, letter] : kLetters)
        if (any) server.Write(std::string("letters/") + name + ".json", letter);
    Moment::Show("main");
    const auto inbox = WickeryService::Current();
    FramesUntil([&] { return inbox->IsAllProvidersInited(); });
    auto& window = *UIService::Current()->ShowWindow("InboxWindow")->Owner();
    Moment::Frames(90);
    return window;
}
const Moment letters("inbox", [] { ShowInbox(); });
const Moment claimed("inbox-claimed", [] {
    ShowInbox().Find("#buttonEnabled")->Get<Button>()->OnClick(0);
    Moment::Frames(150);
});
const Moment link("inbox-letter", [] {
    ShowInbox().Find("#masterContent")->Get<List>()->Select(1);
    Moment::Frames(30);
});
// Opens the mailbox with a gift or a wish from a friend. `gift`: a file for the server's folder "gifts". `claims`: true
// if the player presses the letter's button.
void ShowFriends(const char* gift, bool claims) {
    Server().Write("gifts/rain.json", gift);
    Server().Write("accounts/Otto.json", R"({"picture": "face_PussInBoots"})");
    SignInAtServer();
    FramesUntil([] { return !WickeryService::Current()->GetActualMessages().empty(); });
    auto& window = *UIService::Current()->ShowWindow("InboxWindow")->Owner();
    Moment::Frames(90);
    if (!claims) return;
    window.Find("#buttonEnabled")->Get<Button>()->OnClick(0);
    FramesUntil([frames = 0]() mutable { return ++frames > 400; });
}
constexpr auto kGift = R"({"from": "Otto", "to": "Mila", "item": "Boost_CR", "back": true})";
const Moment gift("inbox-friend", [] { ShowFriends(kGift, false); });
const Moment coins("inbox-friend-coins",
                   [] { ShowFriends(R"({"from": "Otto", "to": "Mila", "item": "Coins", "amount": 50})", false); });
const Moment thanks("inbox-friend-back", [] { ShowFriends(kGift, true); });
const Moment wish("inbox-friend-wish",
                  [] { ShowFriends(R"({"from": "Otto", "to": "Mila", "item": "A3", "asks": true})", false); });

const Moment none("inbox-empty", [] { ShowInbox(false); });
}  // namespace
