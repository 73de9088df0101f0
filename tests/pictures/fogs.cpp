// Fogs of the running game.
#include "board/board_controller.h"
#include "board/board_definition.h"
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
    LookAt("Fog 1_1", 0.1F);
});
void Lift(int frames) {
    OpenIsland();
    Moment::Frames(120);
    LookAt("Fog 1_1", 0.1F)->Open();
    Moment::Frames(frames);
}
const Moment lifting1("fog-1", [] { Lift(15); });
const Moment lifting2("fog-2", [] { Lift(30); });
const Moment lifting3("fog-3", [] { Lift(45); });
const Moment lifting4("fog-4", [] { Lift(60); });
const Moment lifting5("fog-5", [] { Lift(75); });
const Moment lifting6("fog-6", [] { Lift(180); });
}  // namespace
