#include "app/main_scene.h"
#include "core/async_init.h"
#include "core/audio_service.h"
#include "core/queue.h"
#include "ui/ui_manager.h"

namespace {
const std::vector<std::string> kWindowNames{  // made ahead, in this order
    "MainWindow", "MessageWindow", "ChestMessageWindow", "SkipTimerWindow", "IslandMessageWindow", "QuestWindow",
    "ExchangeWindow", "ConvertWindow", "QuestStartWindow", "NextLevelWindow", "DailyQuestWindow", "ResourcePanelWindow",
    "SettingsWindow", "HardShopWindow", "MarketWindow", "ConfirmationWindow", "WaitWindow", "CreditsWindow",
    "EnergyShopWindow", "OfferWindow", "CharacterUnlockedWindow", "EventWindow", "EventSecondWindow", "EventPreviewWindow",
    "EventSubscriptionWindow", "EventAlmostWindow", "EventHintWindow", "LootBoxWindow", "SaveWindow",
    "AirShipRewardWindow", "CloneWindow", "MessageSetWindow", "InstantRewardWindow", "FireflyAdWindow", "FBConnectWindow",
    "ChooseLanguageWindow", "EnergyLotteryWindow", "ExtraWorkerWindow", "MonumentUnlockedWindow", "TreasureIslandWindow",
    "ItemUnlockedWindow", "SpecialOfferWindow"};
}  // namespace

void MainSceneInitializer::OnStart() {
    const auto ui = UIService::Current();
    if (ui->IsComplete()) {  // they outlive a reload
        StartRoutine(ShowGameScene(true));
        return;
    }
    ui->OnUIInited.Connect(this, [this] { StartRoutine(ShowGameScene(false)); });
    ui->Init(kWindowNames);
}

Routine MainSceneInitializer::ShowGameScene(bool reloaded) {
    while (!AsyncInitService::Current()->IsAllComponentsInited()) co_await RealSeconds(0.1);
    co_await EndOfFrame();
    const auto ui = UIService::Current();
    ui->CloseWindow("LauncherWindow");
    for (const char* window : {"MainWindow", "ResourcePanelWindow", "MessageSetWindow"}) ui->ShowWindow(window);
    QueueService::Current()->Run();
    const auto audio = JxAudioService::Current();
    if (reloaded || !audio->Play(SoundId::Ambient1Music, true, 1)) co_return;
    audio->SetVolume(SoundId::Ambient1Music, 0);
    audio->SetVolume(SoundId::Ambient1Music, 1, 2);
}
