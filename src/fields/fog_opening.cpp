#include "fields/fog_opening.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/pathfind_locker.h"
#include "board/piece_type.h"
#include "board/whole_save.h"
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
// At once, but not while another fog is paid for.
void SaveSoon() {
    SomethingToSave();
    const auto profile = ProfileService::Current();
    if (profile && WholeSave::IsNow()) profile->SaveMeanwhile();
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
        CreateGroupPieces::Group none;  // whoever found no way while all of this was locked looks again
        if (board) OpenGround(*board, {}, none);
        if (const auto fogs = GameData<FogsDataManager>()) fogs->UpdateObservers();
    };
    board.ActionExecutor()->PerformAction(create);
    for (const auto& animation : renderer.GetAnimationsQueue())
        if (auto* spawn = dynamic_cast<SpawnPieceAtAnimation*>(animation.get()))
            if (view && Holds(cells_, spawn->At)) spawn->Delay = view->LitAt(spawn->At);
    constexpr double kClouds = 0.3;  // seconds: they hide by then that others have an open edge now
    Tween(&board).Wait(view ? kClouds : 0).Call([] {
        if (const auto fogs = GameData<FogsDataManager>()) fogs->UpdateObservers();
    });
    return true;
}

// Of the ground that lay under the fog only what stays out of reach is locked. Older locked ground may open as well.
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
