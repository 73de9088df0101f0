// A newcomer's fingers: they take a piece by the middle of its picture, drop it on the middle of another one's, and
// know nothing of cells. In a lesson they go where the hand shows.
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
    int merges = 0;                    // that she meant, and got
    std::vector<std::string> refused;  // the others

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
        for (int i = 0; i < 120 && sees() != sees(); ++i) {}  // the camera may be on its way to show her something
        const bool stands = !board.BoardLogic()->IsLockedCell(from);  // nobody picks up what still flies there
        const bool meant = stands && !dragged->GetComponent<DraggablePieceComponent>()->MergesAt(to).empty();
        const auto what = PieceType::Parse(dragged->PieceType()) + " from " + from.ToString() + " to " + to.ToString();
        const auto* shown = board.GetComponent<BoardRenderer>()->ViewRoot().GetBelow<TutorialMergeFinger>();
        if (shown && shown->From == from && shown->To == to) {
            const Vec2 tip = shown->Where()->Find("shine")->Position().Flat();
            ScreenHand::Drag(Middle(from) + tip, Middle(to) + tip, steps);
        } else {
            const auto face = Shows(*dragged);
            if (!face) return;  // nobody drags what stands hidden behind something else
            const Vec2 end = Middle(to) + FaceAt(to);
            LookAt(*face, end);
            if (Touch::OverUi(Pixel(*face))) return;  // nor what a bubble has just come up before
            ScreenHand::Drag(*face, end, steps);
        }
        const auto merged_now = [&] { return !dragged || !dragged->IsValidPieceAt(dragged->CachedPosition()); };
        for (int frame = 0; frame < 60 && !merged_now(); ++frame) Frame::Step(1 / 60.0);  // it waits for others' flight
        const bool merged = merged_now();
        if (meant && merged) ++merges;
        if (meant && !merged && !too_late_) refused.push_back(what);
    }

private:
    bool too_late_ = false;  // a window came just before her finger
    // From the foot of a piece to the middle of its picture; free ground has none.
    static Vec2 FaceAt(BoardPosition cell) {
        const auto piece = BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt(cell);
        const auto view = piece ? piece->ActorView() : nullptr;
        return view ? view->Outline().At({0.5F, 0.5F}) : Vec2();
    }
    // Where its picture shows, as near its middle as can be.
    static std::optional<Vec2> Shows(const Piece& piece) {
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
