// Moments for screenshots: fogs.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/piece.h"
#include "economy/currency_helper.h"
#include "engine/app/moment.h"
#include "fields/fog_observer.h"
#include "pictures/island.h"
#include "pieces/touch_reaction.h"
#include "render/board_camera.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"

namespace {
void LookAt(BoardPosition cell, float zoom) {
    const auto definition = BoardService::Current()->FirstBoard()->BoardDef();
    dynamic_cast<BoardCamera&>(*definition->ViewCamera)
        .ZoomTo(zoom, definition->GetPiecePosition(cell.X, cell.Y).Flat(), 0.1, Ease::Linear);
    Moment::Frames(60);
}
Handle<IFogObserver> LookAt(const char* fog, float zoom) {
    const auto fogs = GameData<FogsDataManager>();
    const auto center = *fogs->GetFogPositionByUid(fog);
    LookAt(center, zoom);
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
// fog-1 to fog-8 show how the first fog opens, beginning with the tap that pays for it.
const std::vector<Moment> stages = [] {
    std::vector<Moment> all;
    for (const int frames : {30, 50, 62, 74, 86, 100, 130, 180})
        all.emplace_back("fog-" + std::to_string(all.size() + 1), [frames] {
            OpenIsland();
            Moment::Frames(120);
            const auto fog = dynamic_cast<FogObserver*>(LookAt("Fog 1_1", 0.05F).Get());
            Moment::Frames(60);
            ViewDefinitionComponent::Of(*fog->ItsPiece()).GetView<BubbleView>(ViewType::Bubble)->OnClick();
            Moment::Frames(frames);
        });
    return all;
}();
// Fogs that need a higher level, an islander, or both. After a tap, a fog shows what is missing.
const Moment padlocks("fog-padlocks", [] {
    OpenIsland({"Fog 1_1", "Fog 2_1", "Fog 3_1", "Fog 4_1", "Fog 5_1", "Fog 402", "Fog 6_1", "Fog 7_1"},
               {{"NPC_A", {{20, 13, 1}}}, {"PR_C4", {{22, 14, 1}}}});
    CurrencyHelper::Grant({{"Level", 9}, {"Mana", 60}});
    Moment::Frames(200);
    const auto piece = dynamic_cast<FogObserver*>(LookAt("Fog 8_1", 0.5F).Get())->ItsPiece();
    piece->GetComponent<TouchReactionComponent>()->Touch(piece->CachedPosition());
    Moment::Frames(30);
});
const Moment unlocks("fog-unlocks", [] {  // The last padlock is just falling off the fog.
    OpenIsland();
    Moment::Frames(120);
    LookAt("Fog 2_1", 0.1F);
    CurrencyHelper::Grant({{"Level", 1}});
    Moment::Frames(20);
});
const Moment bridge("fog-bridge", [] {
    OpenIsland();
    Moment::Frames(120);
    LookAt({33, 5}, 0.3F);
});
// Some fogs are open, some can be paid for, and some need an islander.
const Moment states("fogs-outline", [] {
    OpenIsland({"Fog 1_1", "Fog 2_1"}, {{"NPC_A", {{20, 13, 1}}}, {"PR_C4", {{22, 14, 1}}}});
    CurrencyHelper::Grant({{"Level", 8}, {"Mana", 60}});
    Moment::Frames(200);
    LookAt("Fog 5_1", 0.6F);
});
}  // namespace
