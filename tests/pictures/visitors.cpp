// Moments for screenshots: visitors of the island (fireflies, Fergal Clover, the Bandit Raccoon), and islands for sale.
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "economy/currency_helper.h"
#include "engine/app/moment.h"
#include "engine/ui/controls.h"
#include "fields/fogs_data_manager.h"
#include "pictures/island.h"
#include "pieces/touch_reaction.h"
#include "render/board_camera.h"
#include "ui/ui_manager.h"
#include "views/bubble_view.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/neighbours/leprechaun.h"
#include "world/sky/fireflies.h"
#include "world/sky/firefly_gifts.h"
#include "world/sky/firefly_view.h"

namespace {
BoardController& Board() { return *BoardService::Current()->FirstBoard(); }
void LookAt(BoardPosition cell, float zoom) {
    const auto definition = Board().BoardDef();
    dynamic_cast<BoardCamera&>(*definition->ViewCamera)
        .ZoomTo(zoom, definition->GetPiecePosition(cell.X, cell.Y).Flat(), 0.1, Ease::Linear);
    Moment::Frames(60);
}

// Some fireflies fly, others rest. An arrow points at one, as the player is new to fireflies.
const Moment firefly("firefly", [] {
    Moment::Show("main");
    const auto fireflies = Board().BoardLogic()->GetComponent<FireflyLogicComponent>();
    for (int i = 0; i < 2; ++i) fireflies->SendWave();
    const auto at = [](int x, int y) { return Board().BoardDef()->GetPiecePosition(x, y).Flat() + Vec2{0, 1}; };
    fireflies->CreateStatic(at(24, 10), {"MistMana", 2}, ViewType::FireflySeasonalEvent);
    fireflies->CreateStatic(at(19, 8), {"Energy", 2}, ViewType::FireflyEnergyEvent);
    fireflies->CreateStatic(at(22, 7), {"Token", 2});
    fireflies->CreateStatic(at(20, 12), {"ui_gift", 1}, ViewType::FireflyAd);
    const BoardPosition where[] = {{17, 13}, {21, 14}, {26, 15}, {25, 7}, {16, 9}, {28, 11}};
    // Moves the fireflies to where they could be after some seconds.
    for (std::size_t i = 0; i < fireflies->Flying().size(); ++i) {
        const auto view = fireflies->Flying()[i];
        view->Stop();
        view->Owner()->SetPosition({at(where[i].X, where[i].Y).x, at(where[i].X, where[i].Y).y, -0.4F});
        view->GoOn();
    }
    Moment::Frames(100);
});
const Moment firefly_gift("firefly-gift", [] {
    Moment::Show("main");
    CurrencyHelper::Grant({{"Firefly", 3}});
    const auto fireflies = Board().BoardLogic()->GetComponent<FireflyLogicComponent>();
    fireflies->SendWave();
    const auto view = fireflies->Flying().front();
    const auto at = Board().BoardDef()->GetPiecePosition(22, 10);
    view->Owner()->SetPosition({at.x, at.y + 1, view->Owner()->Position().z});
    fireflies->OnClick(*view);
    Moment::Frames(12);
});
const Moment firefly_offer("firefly-offer", [] {
    Moment::Show("main");
    UIService::Current()->ShowWindow(FireflyOffer{{{{"CH1_A", 1}, ""}, {{"B3", 2}, ""}, {{"PR_C5", 6}, ""}}, {}, {}});
    Moment::Frames(60);
});

void Offer(std::size_t island, BoardPosition look, float zoom = 0.3F) {
    OpenIsland();
    Moment::Frames(60);
    Board().GetComponent<IslandsForSale>()->SpawnPieces(island);
    Moment::Frames(200);
    LookAt(look, zoom);
}
const Moment island("island-for-sale", [] { Offer(0, {33, 6, 1}); });
const Moment island_later("island-not-for-sale-yet", [] { Offer(1, {5, 6, 1}); });
const Moment island_window("island-window", [] {
    Offer(0, {33, 6, 1});
    for (const auto& view : Scene::Root().AllBelow<IslandBalloonView>()) view->OnClick();
    Moment::Frames(90);
});
const Moment island_bought("island-bought", [] {
    Offer(0, {33, 6, 1});
    CurrencyHelper::Grant({{"Crystals", 500}});
    Board().GetComponent<IslandsForSale>()->Buy(0);
    Moment::Frames(200);
});

const Moment leprechaun("leprechaun", [] {
    OpenIsland();
    Moment::Frames(60);
    CurrencyHelper::Grant({{"MistMana", 40}});
    Moment::Frames(120);
    for (const auto& view : Scene::Root().AllBelow<LeprechaunView>()) view->PlayShow();
    LookAt({3, 19, 1}, 0.2F);
    Moment::Frames(60);
});
const Moment treasure("treasure-island", [] {
    Moment::Show("main");
    UIService::Current()->ShowWindow("TreasureIslandWindow");
    Moment::Frames(60);
});
const Moment silver("treasure-island-hint", [] {
    Moment::Show("treasure-island");
    UIService::Current()->GetShowed("TreasureIslandWindow")->Owner()->Find("#ButtonAccept")->Get<Button>()->OnClick(0);
    Moment::Frames(120);
});

// The Bandit Raccoon on a treasure, and the bubble in which he asks for coins.
const Moment enemy("enemy", [] {
    OpenIsland({"Fog 1_1", "Fog 2_1", "Fog 6_1", "Fog 10_1"}, {{"NPC_A", {{20, 13, 1}}}, {"PR_C4", {{22, 14, 1}}}});
    Moment::Frames(120);
    const auto fogs = GameData<FogsDataManager>();
    const auto fog = *fogs->GetFogPositionByUid("Fog 16_2");
    LookAt(fog, 0.1F);
    fogs->GetFogObserver(fog)->Open();
    Moment::Frames(240);
    const auto positions = Board().BoardLogic()->PositionsCache();
    const auto at = positions->GetPiecePositionsByType(PieceType::Enemy1).at(0);
    Board().BoardLogic()->GetPieceAt(at)->GetComponent<TouchReactionComponent>()->Touch(at);
    Moment::Frames(60);
});
const Moment enemy_leaves("enemy-leaves", [] {
    Moment::Show("enemy");
    CurrencyHelper::Grant({{"Coins", 200}});
    for (const auto& bubble : Scene::Root().AllBelow<BubbleView>()) bubble->OnClickBuy();
    Moment::Frames(40);
});
}  // namespace
