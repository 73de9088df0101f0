#include "app/game_data_init.h"
#include "board/board_actions.h"
#include "board/first_board.h"
#include "board/piece_ids.h"
#include "core/content.h"
#include "core/currency.h"
#include "core/game_data.h"
#include "core/localization.h"
#include "economy/constants_data_manager.h"
#include "economy/shop_catalogue.h"
#include "events/event_definitions.h"
#include "events/islands.h"
#include "fields/field_data_manager.h"
#include "fields/field_def.h"
#include "fields/fogs_data_manager.h"
#include "fields/islands_data_manager.h"
#include "fields/mists_data_manager.h"
#include "monetization/ad_gifts.h"
#include "monetization/offer_data_manager.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "profile/ab_tests.h"
#include "profile/field_names.h"
#include "profile/profile_service.h"
#include "profile/sequence_save.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "quests/conversations.h"
#include "quests/quests_data_manager.h"
#include "quests/retired_crops.h"
#include "trade/lottery.h"
#include "trade/market.h"
#include "trade/orders.h"
#include "tutorial/progress.h"
#include "ui/message.h"
#include "world/garden/obstacles.h"
#include "world/garden/retirement.h"
#include "world/mines/mine.h"
#include "world/neighbours/enemy.h"
#include "world/sky/air_ships.h"
#include "world/sky/fireflies.h"
#include "world/treasures/chest.h"

bool FillGameData(GameDataManager& hub, UserProfile& profile) {
    hub.Profile = &profile;
    hub.SavedSequences = profile.SequenceSave();
    hub.Add<MatchDefinitionComponent>();
    hub.Add<AbTestDataManager>();
    hub.Add<PiecesDataManager>();
    hub.Add<CodexDataManager>();
    hub.Add<CharactersDataManager>();
    const auto* field = hub.Add<FieldDataManager>();
    const auto* fogs = field->IsLoaded() ? hub.Add<FogsDataManager>() : nullptr;
    if (!fogs || !fogs->IsLoaded()) return false;
    hub.Add<IslandsDataManager>();
    hub.Add<MistsDataManager>();
    hub.Add<LevelsDataManager>();
    hub.Add<ConstantsDataManager>();
    hub.Add<ShopDataManager>();
    hub.Add<ConversationsDataManager>();
    auto& quests = *hub.Add<QuestsDataManager>();
    ObstaclesDataManager::CheckProductionDead = IsCropRetired;
    auto* obstacles = hub.Add<ObstaclesDataManager>();
    const auto retire = [obstacles] {
        const auto board = FirstBoard();
        if (board) board->ActionExecutor()->AddAction(New<ReplacePRAction>());
        else obstacles->UpdateSequence();
        GameData<OrdersDataManager>()->ForgetRetired();
    };
    quests.OnSilentComplete.Connect(obstacles, retire);
    quests.OnQuestStateChanged.Connect(obstacles, [retire](QuestEntity&, const TaskEntity* task) {
        if (task && task->State == QuestState::New && task->Kind() == "TaskConvertProductEntity") retire();
    });
    hub.Add<ChestsDataManager>();
    hub.Add<PiecesMineDataManager>();
    hub.Add<EnemiesDataManager>();
    hub.Add<FireflyDataManager>();
    hub.Add<EventGameDataManager>();
    hub.Add<OrdersDataManager>();
    hub.Add<MarketDataManager>();
    hub.Add<LotteryDataManager>();
    hub.Add<OfferDataManager>();
    return true;
}

namespace {
// For games without the tutorial: gives new players what they would get in its lessons. These are two builders,
// lamplight for the first fogs, and a dish.
void GiveWhatLessonsGive(UserProfile& profile) {
    if (profile.Version > 0) return;  // Not a new player.
    profile.GetStorageItem(Currency::Worker).Amount = 2;
    profile.GetStorageItem(Currency::Mana).Amount = 200;
    profile.Field()->GetComponent<FieldDefComponent>()->BuildPiece(PieceType::RC_I);
}

bool SetUpGameData(UserProfile& profile) {
    TutorialProgressService::SetManager(TutorialDataManager::IsEnabled ? New<TutorialDataManager>() : nullptr);
    if (!TutorialDataManager::IsEnabled) GiveWhatLessonsGive(profile);
    PieceRewardsService::SetManager(New<AirShipRewards>());
    FireflyGiftsService::SetManager(New<AdGifts>());
    // Must be set before the managers load, as some of them use GameDataService.
    GameDataService::SetManager(New<GameDataManager>());
    return FillGameData(*GameDataService::Current(), profile);
}
}  // namespace

void GameDataInitComponent::Execute() {
    const auto manager = ProfileService::Current();
    const auto profile = manager->CurrentProfile();
    if (SetUpGameData(*profile) && !Islands::IsPlayedIslandGone()) return Complete();
    constexpr auto home = GameFieldNames::MAIN_FIELD_NAME;
    if (profile->NextFieldName() != home) {
        profile->ToggleField(home);
        ContentService::Current()->AddBundleToSearch("res_" + std::string(home));
        profile->SequenceSave()->MakeAllAvailable();
        if (SetUpGameData(*profile)) return Complete();
    }
    // Not even the main island can be loaded. Don't save any more: half the board may be missing, and the next save
    // would make that permanent.
    manager->SetReadOnly();
    Message{.Title = LocalizationService::Get("common.title.error", ""),
            .Text = LocalizationService::Get("sync.profile.error.unknown", ""),
            .ProhibitClose = true}
        .Show();
}
