// Moments for screenshots: signing in, and the choice between several saves.
#include "bridge/stand_in.h"
#include "core/currency.h"
#include "core/localization.h"
#include "engine/app/moment.h"
#include "engine/ui/controls.h"
#include "online/account_saves.h"
#include "pictures/server.h"
#include "profile/user_purchases.h"
#include "support/opened_game.h"

void SignInAtServer() {
    Server();
    SignInAs("Mila");
    Moment::Show("main");
    LoginController::Current()->LogIn("settings");
    const auto login = LoginController::Current();
    FramesUntil([&] { return AccountSaves::IsAccountSavePlayed() && !login->IsInProgress() && IsGameOpen(); });
    Moment::Frames(120);
}

namespace {
const Moment signed_in("settings-signed-in", [] {
    SignInAtServer();
    UIService::Current()->ShowWindow("SettingsWindow");
    Moment::Frames(60);
});

SaveSlot Island(SaveWindowSlotType type, int level, int stars, int coins, int crystals, std::optional<TimeSpan> age) {
    const auto profile = DefaultProfileBuilder::Create();
    for (const auto& [currency, amount] : {std::pair{Currency::Level, level},
                                           {Currency::Experience, stars},
                                           {Currency::Coins, coins},
                                           {Currency::Crystals, crystals}})
        profile->GetStorageItem(currency).Amount = amount;
    return {type, New<ProfileManager>(nullptr, profile), age, !age};
}
void ShowIslands(std::vector<SaveSlot> islands) {
    Moment::Show("main");
    UIService::Current()->ShowWindow(SaveWindowModel{
        .Message = LocalizationService::Get("window.progress.save.message"), .Profiles = std::move(islands)});
    Moment::Frames(60);
}
using enum SaveWindowSlotType;
const Moment saves("saves", [] {
    ShowIslands({Island(Local, 18, 3180, 868, 55, {}), Island(Cloud, 21, 412, 2950, 140, TimeSpan::Of(7805))});
});
const Moment three_saves("saves-three", [] {
    ShowIslands({Island(Guest, 2, 31, 120, 5, {}), Island(Local, 18, 3180, 868, 55, TimeSpan::Of(400'000)),
                 Island(Cloud, 21, 412, 2950, 140, TimeSpan::Of(7805))});
});
void Keep(std::size_t which) {
    const auto& cards = UIService::Current()->GetShowed("SaveWindow")->Owner()->Find("#content")->Children();
    cards.at(which)->Find("#button")->Get<Button>()->OnClick(0);
    Moment::Frames(60);
}
const Moment replaces("override", [] {
    Moment::Show("saves");
    Keep(1);
});
const Moment replaces_two("override-two", [] {
    Moment::Show("saves-three");
    Keep(1);
});
const Moment connect("connect", [] {
    Moment::Show("main");
    UIService::Current()->ShowWindow("FBConnectWindow");
    Moment::Frames(60);
});
}  // namespace
