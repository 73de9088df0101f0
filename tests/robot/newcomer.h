// A newcomer's fingers: they take a piece by the middle of its picture, drop it on the middle of another one's, and
// know nothing of cells. In a lesson they go where the hand shows.
//
//     const auto hand = New<NewcomersHand>();
//     Player newcomer(hand);
//     newcomer.Play(600);
//     EXPECT_TRUE(hand->refused.empty());
#pragma once
#include <string>
#include <vector>
#include "board/piece_type.h"
#include "robot/hand.h"
#include "tutorial/finger.h"

class NewcomersHand : public ScreenHand {
public:
    int merges = 0;                    // that she meant, and got
    std::vector<std::string> refused;  // the others

    void Drag(BoardPosition from, BoardPosition to, int steps) override {
        auto& board = *BoardService::Current()->FirstBoard();
        const auto dragged = board.BoardLogic()->GetPieceAt(from);
        if (!dragged || !dragged->ActorView()) return;
        const bool stands = !board.BoardLogic()->IsLockedCell(from);  // nobody picks up what still flies there
        const bool meant = stands && !dragged->ActorView()->MergesAt(to).empty();
        const auto what = PieceType::Parse(dragged->PieceType()) + " from " + from.ToString() + " to " + to.ToString();
        Definition().ViewCamera->SetPosition((Middle(from) + Middle(to)) * 0.5);
        const auto* shown = board.GetComponent<BoardRenderer>()->ViewRoot().GetBelow<TutorialMergeFinger>();
        if (shown && shown->From == from && shown->To == to) {
            const Vec2 tip = shown->Where()->Find("shine")->Position().Flat();
            ScreenHand::Drag(Middle(from) + tip, Middle(to) + tip, steps);
        } else {
            ScreenHand::Drag(FaceOf(from), FaceOf(to), steps);
        }
        const auto merged_now = [&] { return !dragged || !dragged->IsValidPieceAt(dragged->CachedPosition()); };
        for (int frame = 0; frame < 60 && !merged_now(); ++frame) Frame::Step(1 / 60.0);  // it waits for others' flight
        const bool merged = merged_now();
        if (meant && merged) ++merges;
        if (meant && !merged) refused.push_back(what);
    }

private:
    // The middle of the picture there, or of what shows of it; of free ground its own.
    static Vec2 FaceOf(BoardPosition cell) {
        const auto piece = BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt(cell);
        const auto view = piece ? piece->ActorView() : nullptr;
        if (!view) return Middle(cell);
        const Vec2 face = Middle(cell) + view->Outline().At({0.5F, 0.5F});
        return Front(face) == view.Get() && !Touch::OverUi(Pixel(face)) ? face : Seen(cell);
    }
};
