#include "app/main_scene.h"
#include "app/board_assembly.h"
#include "app/start_graph.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/board_states.h"
#include "board/first_board.h"
#include "board/load_silence.h"
#include "board/pending_changes.h"
#include "board/piece_flyer.h"
#include "core/addresses.h"
#include "core/application_timers.h"
#include "core/async_init.h"
#include "core/audio_service.h"
#include "core/local_notifications.h"
#include "core/queue.h"
#include "core/unsaved.h"
#include "economy/compensations.h"
#include "economy/energy.h"
#include "economy/workers.h"
#include "engine/app/application.h"
#include "events/event_calendar.h"
#include "events/event_manager.h"
#include "events/event_stages.h"
#include "events/event_windows.h"
#include "fields/field_controller.h"
#include "fields/field_data_manager.h"
#include "fields/travel.h"
#include "live/deep_links.h"
#include "live/silent_updates.h"
#include "monetization/offer_data_manager.h"
#include "online/account_saves.h"
#include "online/forced_sync.h"
#include "online/guest_account.h"
#include "profile/base_information.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "progress/codex.h"
#include "publisher/player_facts.h"
#include "publisher/rating.h"
#include "publisher/reporting.h"
#include "quests/quests_data_manager.h"
#include "render/board_camera.h"
#include "render/board_renderer.h"
#include "trade/finds.h"
#include "trade/flights.h"
#include "trade/market_logic.h"
#include "tutorial/hints/hints.h"
#include "tutorial/tutorial.h"
#include "ui/ui_manager.h"
#include "views/board_light.h"
#include "views/still_fog.h"
#include "windows/shop/shops.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/neighbours/leprechaun.h"
#include "world/sky/air_ships.h"
#include "world/sky/clone_balloons.h"
#include "world/sky/fireflies.h"
#include "world/treasures/toys.h"

namespace {
// clang-format off
const std::vector<std::string> kWindowNames{  // Created while the game is loading, in this order.
    "MainWindow", "MessageWindow", "ChestMessageWindow", "SkipTimerWindow", "IslandMessageWindow", "QuestWindow",
    "ExchangeWindow", "ConvertWindow", "QuestStartWindow", "NextLevelWindow", "DailyQuestWindow",
    "ResourcePanelWindow", "SettingsWindow", "HardShopWindow", "MarketWindow", "ConfirmationWindow", "WaitWindow",
    "CreditsWindow", "EnergyShopWindow", "OfferWindow", "CharacterUnlockedWindow", "EventWindow", "EventSecondWindow",
    "EventPreviewWindow", "EventSubscriptionWindow", "EventAlmostWindow", "EventHintWindow", "LootBoxWindow",
    "SaveWindow", "AirShipRewardWindow", "CloneWindow", "MessageSetWindow", "InstantRewardWindow", "FireflyAdWindow",
    "FBConnectWindow", "ChooseLanguageWindow", "EnergyLotteryWindow", "ExtraWorkerWindow", "MonumentUnlockedWindow",
    "TreasureIslandWindow", "ItemUnlockedWindow", "SpecialOfferWindow"};
// clang-format on

class Travel : public ITravel {
public:
    void To(const std::string& field) override { ReloadScene(field); }
    void ChangeLanguage() override { ReloadScene(ProfileService::Current()->CurrentProfile()->NextFieldName(), true); }
};
}  // namespace

void MainSceneInitializer::InitGameField() {
    BoardService::SetManager(New<BoardManager>());
    FlightsService::SetManager(New<Flights>());
    ShopsService::SetManager(New<Shops>());
    TravelService::SetManager(New<Travel>());
    auto& camera = *Scene::Add("BoardCamera")->Add<BoardCamera>();
    camera.Owner()->AddChild("Light")->Add<BoardLight>(camera.Owner()->Get<Camera>());
    auto& board = AssembleBoard(camera, BuildAllPieceBuilders());
    board.BoardLogic()->Add<FindsComponent>();
    if (const auto codex = GameData<CodexDataManager>()) codex->Watch(*board.BoardLogic()->PieceFlyer());
    board.Add<ApplicationTimersComponent>();
    if (Addresses::Get().Backend.empty()) board.BoardLogic()->Add<EventCalendar>();
    // Must come before energy, beds and buildings, which use the rules of running events.
    board.BoardLogic()->Add<EventGamesLogicComponent>();
    const auto field = GameData<FieldDataManager>();
    board.RegisterComponent(field->Settings().EnergyEnabled ? EnergyComponent::Main() : EnergyComponent::OfEvents());
    board.Add<WorkersComponent>();
    board.BoardLogic()->Add<FireflyLogicComponent>();
    board.BoardLogic()->Add<AirShipLogicComponent>()->InitFromSave();
    board.Add<OutdatedRewardsComponent>();
    AddHints(board);
    board.Add<IslandsForSale>();
    board.Add<LeprechaunOnBoard>();
    board.Add<FieldControllerComponent>();
    board.Add<MarketLogicComponent>();
    board.Add<ForceProfileSyncComponent>();
    board.Add<GuestAccountComponent>();
    board.BoardLogic()->Add<CloneBalloonsComponent>();
    if (const auto quests = GameData<QuestsDataManager>()) quests->ConnectToBoard();
    board.BoardLogic()->Add<EventStages>();
    board.BoardLogic()->Add<EventWindows>();
    board.BoardLogic()->Add<RateAppLogicComponent>();
    board.BoardLogic()->Add<FakesCounter>();
    ProfileService::Current()->CurrentProfile()->SetAllowDataCollect(true);
    board.Events().On<PieceAdded>().Connect(this, MarkUnsaved);
    board.Events().On<PieceRemoved>().Connect(this, MarkUnsaved);
    board.Events().On<PiecePositionChanged>().Connect(this, MarkUnsaved);
}

void MainSceneInitializer::OnStart() {
    if (const auto updates = SilentUpdateService::Current()) updates->OnBoardLoaded();
    InitGameField();
    const auto ui = UIService::Current();
    if (ui->IsComplete()) {  // True after a reload, which keeps the windows.
        StartRoutine(ShowGameScene(true));
        return;
    }
    ui->OnUIInited.Connect(this, [this] { StartRoutine(ShowGameScene(false)); });
    ui->Init(kWindowNames);
}

Routine MainSceneInitializer::ShowGameScene(bool reloaded) {
    while (!AsyncInitService::Current()->IsAllComponentsInited()) co_await NextFrame();
    co_await EndOfFrame();
    preloaded_sprites_.clear();
    const auto ui = UIService::Current();
    Application::Hurry(0);
    ui->CloseWindow("LauncherWindow");
    const auto& definition = *FirstBoard()->BoardDef();
    if (auto* camera = dynamic_cast<BoardCamera*>(definition.ViewCamera.Get())) camera->EaseIn();
    MoveFogBack();
    for (const char* window : {"MainWindow", "ResourcePanelWindow", "MessageSetWindow"}) ui->ShowWindow(window);
    ProfileService::Current()->CurrentProfile()->BaseInformation()->PlaytimeCalculation.Run();
    ProfileService::Current()->TellBeganAnew();
    if (const auto owed = Saved<CompensationsComponent>()) owed->Offer();
    QueueService::Current()->Run();
    if (const auto offers = GameData<OfferDataManager>()) offers->Run();
    if (const auto links = DeepLinkService::Current()) links->LoadFromSaveAndRun();
    if (const auto notices = LocalNotificationsService::Current()) notices->CancelNotifications();
    if (const auto lessons = BoardPart<TutorialLogicComponent>()) lessons->Run();
    // Wait for the first board step, which sets up the island. After a reload, it hasn't run yet.
    co_await NextFrame();
    if (const auto silence = BoardPart<LoadSilenceComponent>()) silence->OnLoadComplete();
    StartRoutine(SaveRegularly());
    if (!reloaded) GorrinEvents::Send("game_started");
    const auto audio = JxAudioService::Current();
    if (reloaded || !audio->Play(SoundId::Ambient1Music, true, 1)) co_return;
    audio->SetVolume(SoundId::Ambient1Music, 0);
    audio->SetVolume(SoundId::Ambient1Music, 1, 2);
}

// Saves every few seconds, so that the player loses almost nothing if the game ends unexpectedly. If the player leaves
// the game open without touching it, the save is also uploaded, for their other devices.
Routine MainSceneInitializer::SaveRegularly() {
    // Waits at most this long until nothing is half done, and then saves anyway.
    constexpr int kMaxWaitFrames = 600;
    for (bool is_gone = false;;) {
        co_await RealSeconds(3);
        if (const auto updates = SilentUpdateService::Current()) updates->OnStartSucceeded();
        for (int waits = 0; waits < kMaxWaitFrames && !PendingChanges::AreDone(); ++waits) co_await NextFrame();
        const auto profile = ProfileService::Current();
        const auto saves = AccountSavesService::Current();
        const bool was_gone = std::exchange(is_gone, saves && saves->IsAway());
        if (is_gone && !was_gone) profile->UploadCurrentProfile(BackendUploadMode::SafeUpload);
        else if (profile->AnythingToSave()) profile->SaveInBackground();
    }
}
