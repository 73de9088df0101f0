// Moments for screenshots: settings, languages, credits and promo codes.
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "engine/app/moment.h"
#include "engine/system/native_stand_in.h"
#include "engine/ui/controls.h"
#include "live/deep_links.h"
#include "live/promo_codes.h"
#include "quests/quest_save.h"
#include "quests/quests_data_manager.h"
#include "quests/start_conditions.h"
#include "trade/flights.h"
#include "ui/ui_manager.h"

namespace {
void Tap(const char* window, const char* part) {
    const Vec2 at = ScreenPoint(*UIService::Current()->GetShowed(window)->Owner()->Find(part)->box);
    Touch::Down(0, at);
    Touch::Up(0, at);
    Moment::Frames(60);
}
const Moment settings("settings", [] {
    Moment::Show("main");
    // With a server address, the settings also have help, terms and privacy.
    Addresses::UseServer("https://candlewren.example");
    Tap("MainWindow", "leftButtonsCanvasGroups/optionsBaseButton");
});
const Moment languages("languages", [] {
    Moment::Show("settings");
    Tap("SettingsWindow", "#btnLanguage");
});
const Moment credits("credits", [] {
    Moment::Show("settings");
    Tap("SettingsWindow", "#btnCredits");
    Moment::Frames(60);
});

// The code was redeemed before the last restart. Its present is still waiting.
const Moment promo("promo-code", [] {
    Moment::Show("main");
    DeferredLink link;
    link.OriginalLink = "candlewren://promocode?name=NAP";
    link.Flags = DeepLinkPromoCodeHandler::FLAG_VALID;
    link.Payload = R"({"reward": [{"Currency": "Coins", "Amount": 100}, {"Currency": "Boost_CR", "Amount": 2},
                                  {"Currency": "Crystals", "Amount": 5}]})";
    Saved<DeepLinkSaveComponent>()->Items = {link};
    DeepLinkService::Current()->Stop();
    DeepLinkService::Current()->LoadFromSaveAndRun();
    Moment::Frames(60);
});
const Moment refused("promo-error", [] {
    const auto device = std::make_shared<NativeStandIn>();
    device->online = true;
    Native::Use(device);
    Moment::Show("main");
    // Never contacted: the link below is only for versions up to 0.0.1.
    Addresses::UseServer("http://127.0.0.1");
    // Promo codes wait until the quest of the first trees is finished.
    const auto quests = GameData<QuestsDataManager>();
    Saved<QuestSaveComponent>()->FinishedQuests.emplace_back(QuestOfFirstTrees());
    quests->Reload();
    quests->ConnectToBoard();
    OpenLink("candlewren://promocode?name=NAP&max-version=0.0.1");
    Moment::Frames(90);
});
}  // namespace
