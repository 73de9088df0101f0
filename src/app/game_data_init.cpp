#include "app/game_data_init.h"
#include "core/game_data.h"
#include "economy/constants_data_manager.h"
#include "fields/field_data_manager.h"
#include "pieces/pieces_data_manager.h"
#include "profile/profile_service.h"
#include "profile/sequence_save.h"
#include "profile/user_profile.h"

void GameDataInitComponent::Execute() {
    auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);  // first: managers reach it while they load
    if (const auto profile = ProfileService::Current()) {
        hub->Profile = profile->CurrentProfile();
        hub->SavedSequences = hub->Profile->SequenceSave();
    }
    hub->Add<ConstantsDataManager>();
    hub->Add<PiecesDataManager>();
    hub->Add<FieldDataManager>();
    Complete();
}
