// Drags pieces as new players do: from the middle of one picture to the middle of another one, without regard to cells.
// In a lesson, follows the hand that shows a drag.
//
//     const auto hand = New<NewcomersHand>();
//     Player newcomer(hand);
//     newcomer.Play(600);
//     EXPECT_TRUE(hand->refused.empty());
#pragma once
#include <optional>
#include <string>
#include <vector>
#include "board/piece_type.h"
#include "pieces/matchable_piece.h"
#include "robot/hand.h"
#include "tutorial/finger.h"
#include "ui/ui_manager.h"

class NewcomersHand : public ScreenHand {
public:
    int merges = 0;                    // Drags that should merge, and did.
    std::vector<std::string> refused;  // Drags that should merge, but didn't.

    NewcomersHand() {
        Meanwhile = [this] {
            const auto* finger = Touch::Find(0);
            too_late_ = finger && finger->began_over_ui && UIService::Current()->IsAnyOpen();
        };
    }
    void Drag(BoardPosition from, BoardPosition to, int steps) override {
        auto& board = *BoardService::Current()->FirstBoard();
        const auto dragged = board.BoardLogic()->GetPieceAt(from);
        if (!dragged || !dragged->ActorView()) return;
        const auto sees = [&] {
            LookAt(Middle(from), Middle(to));
            return Pixel(Middle(from));
        };
        // Waits until the game has stopped moving the camera.
        for (int i = 0; i < 120 && sees() != sees(); ++i) {}
        const bool has_landed = !board.BoardLogic()->IsLockedCell(from);
        const bool meant = has_landed && !dragged->GetComponent<DraggablePieceComponent>()->MergesAt(to).empty();
        const auto what = PieceType::Parse(dragged->PieceType()) + " from " + from.ToString() + " to " + to.ToString();
        const auto* shown = board.GetComponent<BoardRenderer>()->ViewRoot().GetBelow<TutorialMergeFinger>();
        if (shown && shown->From == from && shown->To == to) {
            const Vec2 tip = shown->Owner()->Find("shine")->Position().Flat();
            ScreenHand::Drag(Middle(from) + tip, Middle(to) + tip, steps);
        } else {
            const auto face = VisiblePoint(*dragged);
            if (!face) return;  // The piece is hidden behind others.
            const Vec2 end = Middle(to) + FaceAt(to);
            LookAt(*face, end);
            if (Touch::OverUi(Pixel(*face))) return;  // A bubble has just covered the piece.
            ScreenHand::Drag(*face, end, steps);
        }
        const auto merged_now = [&] { return !dragged || !dragged->IsValidPieceAt(dragged->CachedPosition()); };
        // The drop may have to wait until other pieces have landed.
        for (int frame = 0; frame < 60 && !merged_now(); ++frame) Frame::Step(1 / 60.0);
        const bool merged = merged_now();
        if (meant && merged) ++merges;
        if (meant && !merged && !too_late_) refused.push_back(what);
    }

private:
    // True if a window opened just before the finger came down. A drag that didn't merge is then no fault.
    bool too_late_ = false;
    // Middle of the piece's picture, relative to the piece's cell. 0,0 if the cell is free.
    static Vec2 FaceAt(BoardPosition cell) {
        const auto piece = BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt(cell);
        const auto view = piece ? piece->ActorView() : nullptr;
        return view ? view->Outline().At({0.5F, 0.5F}) : Vec2();
    }
    // The visible point of the piece's picture that is nearest to its middle. Empty if the piece is hidden.
    static std::optional<Vec2> VisiblePoint(const Piece& piece) {
        const auto outline = piece.ActorView()->Outline();
        for (const double aside : {0.0, 0.15, 0.3, 0.4})
            for (const Vec2 way :
                 {Vec2{0, 1}, Vec2{1, 0}, Vec2{-1, 0}, Vec2{0, -1}, Vec2{0.7F, 0.7F}, Vec2{-0.7F, 0.7F}}) {
                const Vec2 at = Middle(piece.CachedPosition()) + outline.At(Vec2{0.5F, 0.5F} + way * aside);
                if (Front(at) == piece.ActorView().Get() && !Touch::OverUi(Pixel(at))) return at;
            }
        return std::nullopt;
    }
};
