#include "fields/fog_opening.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/pending_changes.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/unsaved.h"
#include "engine/base/holds.h"
#include "fields/fog_observer.h"
#include "fields/fog_view.h"
#include "profile/profile_service.h"
#include "render/board_renderer.h"
#include "views/animations/spawn_animations.h"

namespace {
// Saves at once, unless another change is half done, such as another paid fog.
void SaveSoon() {
    MarkUnsaved();
    const auto profile = ProfileService::Current();
    if (profile && PendingChanges::AreDone()) profile->SaveInBackground();
}

void Report(const FogDef& fog) {
    std::vector<CurrencyPair> boosters;
    for (const char* booster : {"Boost_CR", "Boost_WR"})
        if (const auto found = fog.Pieces.find(booster); found != fog.Pieces.end())
            boosters.push_back({booster, static_cast<int>(found->second.size())});
    AnalyticsService::Current()->SendPurchase(
        "board_main", "Fog " + std::to_string(FogsDataManager::ConvertFogIdToInt(fog.Uid)), {fog.Price}, boosters);
}
}  // namespace

bool CollapseFogToAction::PerformAction(BoardController& board) {
    const auto fog = fog_->Def();
    const auto piece = Share(fog_->ItsPiece().Get());
    const auto center = piece->CachedPosition();
    if (!piece->IsValidPieceAt(center)) return false;
    cells_ = fog_->RealPositions();
    const Handle<FogPieceView> view = dynamic_cast<FogPieceView*>(piece->ActorView().Get());
    auto& renderer = *board.GetComponent<BoardRenderer>();

    board.BoardLogic()->RemovePieceAt(center);
    renderer.RemoveElementAt(center, false);
    const auto lifts = New<CollapseFogToAnimation>(view);
    lifts->OnComplete.Connect(Always{SaveSoon});
    renderer.AddAnimationToQueue(lifts);
    GameData<FogsDataManager>()->RemoveFog(center.SetZ(0));
    Report(*fog);

    const auto create = New<CreateGroupPieces>();
    for (const auto& [name, cells] : fog->Pieces) {
        const int type = PieceType::Parse(name);
        for (const auto& cell : cells)
            create->Pieces[cell.SetZ(center.Z)] = type > PieceType::Empty ? type : int{PieceType::LockedEmpty};
    }
    for (const auto& cell : cells_) create->Pieces.emplace(cell, PieceType::LockedEmpty);
    create->LogicCallback = [this, &board](CreateGroupPieces::Group& created) {
        board.PathfindLocker()->OnAddComplete(cells_);
        OpenGround(board, cells_, created);
    };
    create->OnSuccessEvent = [board = Handle(&board)] {
        // Find paths again: until now, the new pieces were locked and may have blocked the way to others.
        CreateGroupPieces::Group none;
        if (board) OpenGround(*board, {}, none);
        if (const auto fogs = GameData<FogsDataManager>()) fogs->UpdateObservers();
    };
    board.ActionExecutor()->PerformAction(create);
    for (const auto& animation : renderer.GetAnimationsQueue())
        if (auto* spawn = dynamic_cast<SpawnPieceAtAnimation*>(animation.get()))
            if (view && Holds(cells_, spawn->At)) spawn->Delay = view->LitAt(spawn->At);
    // In seconds. The edges of neighbouring fogs change after this time, when clouds hide the change.
    constexpr double kCloudSeconds = 0.3;
    Tween(&board).Wait(view ? kCloudSeconds : 0).Call([] {
        if (const auto fogs = GameData<FogsDataManager>()) fogs->UpdateObservers();
    });
    return true;
}

// Removes all locked ground that the player can reach now. Ground in `created` is new, and is removed before it becomes
// visible.
void CollapseFogToAction::OpenGround(BoardController& board, const std::vector<BoardPosition>& cells,
                                     CreateGroupPieces::Group& created) {
    auto& paths = *board.PathfindLocker();
    paths.RecalcCacheOnPieceRemoved(PieceType::Fog, cells);
    for (const auto& ground : paths.CollectUnlockedEmptyCells()) {
        if (!paths.HasPath(*ground)) continue;
        const auto at = ground->CachedPosition();
        if (const auto made = created.find(at); made != created.end()) {
            created.erase(made);
            board.BoardLogic()->RemovePieceAt(at);
            continue;
        }
        const auto collapse = New<CollapsePieceToAction>();
        collapse->To = at;
        collapse->Positions = {at};
        board.ActionExecutor()->AddAction(collapse);
    }
}

void CollapseFogToAnimation::Animate(BoardRenderer& context) {
    PlaySound(SoundId::FogOpen);
    if (!fog_) return CompleteAnimation(context);
    fog_->RollAway({this, [this, board = Handle(&context)] {
                        board->DestroyElement(*fog_);
                        CompleteAnimation(*board);
                    }});
}
