// The game's board for a test, without a screen. Call Water() to limit the island, Put() for each piece, then Open().
// After that, `hand` can drag and tap pieces.
#pragma once
#include "app/board_assembly.h"
#include "board/area_access_controller.h"
#include "board/pathfind_locker.h"
#include "render/board_renderer.h"
#include "robot/board_picture.h"
#include "robot/player_hand.h"
#include "views/animations/animation_overrides.h"

class TestBoard {
public:
    TestBoard() : TestBoard((PieceType::Init(), BuildAllPieceBuilders())) {}  // With all pieces of the game.
    // `camera`: null to use `hand`, which is a camera, too.
    explicit TestBoard(PieceBuilders builders, CameraManipulator* camera = nullptr) {
        ContentService::SetManager(New<ContentManager>());
        AnimationOverrideDataService::SetManager(New<AnimationOverrideDataManager>());
        BoardService::SetManager(New<BoardManager>());
        board = &AssembleBoard(camera ? *camera : *hand, std::move(builders));
    }
    ~TestBoard() {
        BoardService::Current()->Cleanup();
        BoardService::SetManager(nullptr);
        ContentService::SetManager(nullptr);
    }

    std::shared_ptr<PlayerHand> hand = New<PlayerHand>();
    Handle<BoardController> board;

    static BoardPosition At(int x, int y) { return {x, y, BoardLayer::Piece}; }
    BoardLogicComponent& Logic() const { return *board->BoardLogic(); }
    Handle<Piece> Put(int type, int x, int y) const {
        const auto piece = board->CreatePieceFromType(type);
        if (!Logic().AddPieceToBoard(x, y, piece))
            throw std::logic_error("can't put a piece at " + At(x, y).ToString());
        return piece;
    }
    int TypeAt(int x, int y) const {
        const auto piece = Logic().GetPieceAt(At(x, y));
        return piece ? piece->PieceType() : PieceType::None;
    }
    std::string Picture() const { return BoardPicture(*board).Text(); }

    // Fills all cells outside this rectangle with water. Call before Put().
    void Water(int left, int low, int width, int height) const {
        for (const auto& p : BoardPosition::GetRect(At(0, 0), Logic().Width(), Logic().Height()))
            if (p.X < left || p.X >= left + width || p.Y < low || p.Y >= low + height) Put(PieceType::Empty, p.X, p.Y);
    }
    // Call after the last Put(). Finds out which cells the player can reach, and fills the other free cells with locked
    // ground.
    void Open() const {
        board->AreaAccessController()->FullRecalculate();
        const auto all = BoardPosition::GetRect(At(0, 0), Logic().Width(), Logic().Height());
        for (const auto& p : all)
            if (Logic().IsEmpty(p)) Put(PieceType::LockedEmpty, p.X, p.Y);
        board->PathfindLocker()->OnAddComplete(all);
        for (auto& ground : board->PathfindLocker()->CollectUnlockedEmptyCells())
            Logic().RemovePieceAt(ground->CachedPosition());
        board->GetComponent<BoardRenderer>()->PerformAnimations();
    }
};
