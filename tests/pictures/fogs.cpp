// Fogs of the running game.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "economy/currency_helper.h"
#include "engine/app/moment.h"
#include "fields/fog_observer.h"
#include "pictures/island.h"
#include "render/board_camera.h"

namespace {
Handle<IFogObserver> LookAt(const char* fog, float zoom) {
    const auto fogs = GameData<FogsDataManager>();
    const auto center = *fogs->GetFogPositionByUid(fog);
    const auto definition = BoardService::Current()->FirstBoard()->BoardDef();
    dynamic_cast<BoardCamera&>(*definition->ViewCamera)
        .ZoomTo(zoom, definition->GetPiecePosition(center.X, center.Y).Flat(), 0.1, Ease::Linear);
    Moment::Frames(60);
    return fogs->GetFogObserver(center);
}

const Moment island("new-game", [] {
    OpenIsland();
    Moment::Frames(120);
});
const Moment waiting("fog-price", [] {
    OpenIsland();
    Moment::Frames(120);
    LookAt("Fog 1_1", 0.05F);
});
const Moment lifting("fog-opening", [] {
    OpenIsland();
    Moment::Frames(120);
    LookAt("Fog 1_1", 0.05F)->Open();
    Moment::Frames(52);
});
const Moment open("fog-open", [] {
    OpenIsland();
    Moment::Frames(120);
    LookAt("Fog 1_1", 0.05F)->Open();
    Moment::Frames(240);
});
const Moment states("fogs-outline", [] {  // some are open, some can be paid, some wait for friends
    OpenIsland({"Fog 1_1", "Fog 2_1"}, {{"NPC_A", {{20, 13, 1}}}, {"PR_C4", {{22, 14, 1}}}});
    CurrencyHelper::Grant({{"Level", 8}, {"Mana", 60}});
    Moment::Frames(200);
    LookAt("Fog 5_1", 0.6F);
});
}  // namespace
