// For tests of lessons and hints in the running game. Open() starts an island without lessons, Begin() one with a
// single lesson (support/lessons.h).
#pragma once
#include <gtest/gtest.h>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "support/lessons.h"
#include "tutorial/tutorial.h"
#include "ui/hint_arrows.h"
#include "views/hint_arrow.h"

struct TaughtIsland : testing::Test {
    ~TaughtIsland() override { TutorialDataManager::IsEnabled = false; }

    static BoardController& Board() { return *BoardService::Current()->FirstBoard(); }
    static Handle<Piece> At(BoardPosition cell) { return LessonIsland::At(cell); }
    static int Count(int type) { return Board().BoardLogic()->PositionsCache()->GetCountByType(type); }
    static bool IsLocked(BoardPosition cell) { return Board().BoardLogic()->IsLockedCell(cell); }
    static void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.05) Frame::Step(0.05);
    }

    // Opens an island with exactly these cleared fogs and pieces.
    static void Open(std::vector<std::string> fogs, const Placed& pieces) {
        TutorialDataManager::IsEnabled = false;
        const auto profile = TaughtPlayer{.Pieces = pieces}.Profile();
        profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds(std::move(fogs));
        OpenGame(profile);
    }
    static void Begin(int lesson, const Placed& pieces = {}) {
        auto island = LessonIsland::Of(lesson);
        if (!pieces.empty()) island.pieces = pieces;
        island.Open();
        Pass(2);
    }
    // Ends the game without saving, and starts it again.
    static void Kill() {
        EndGame();
        ApplicationInitializer::Launch();
        RunUntilOpen();
    }
    // Waits, and closes the messages of lessons as a player does.
    static void GoOn(double seconds) {
        for (; seconds > 0; seconds -= 0.1) {
            Pass(0.1);
            for (const char* name : {"TutorialMessageWindow", "TutorialHintWindow"}) {
                const auto window = UIService::Current()->GetShowed(name);
                if (!window || !window->IsOpen()) continue;
                for (auto* button : window->Owner()->AllBelow<Button>())
                    if (button->Owner()->name == "btnAccept") button->OnClick(0);
            }
        }
    }
    static void Visit(const char* window) {
        UIService::Current()->ShowWindow(window);
        Pass(1);
        UIService::Current()->CloseWindow(window);
        Pass(2);
    }
    static bool IsOver(int lesson) { return TutorialProgressService::IsCompeted(lesson); }

    static Handle<Piece> PointedAt() {  // The first piece with an arrow. Null if there is none.
        for (const auto& [cell, piece] : Board().BoardLogic()->BoardEntities())
            if (HintArrowView::Of(*piece)) return piece;
        return nullptr;
    }
    static int ArrowsOnScreen() {  // Includes speech bubbles that point at buttons.
        int shown = 0;
        for (const char* window : {"MainWindow", "ResourcePanelWindow"})
            for (const auto* arrow : UIService::Current()->GetShowed(window)->Owner()->AllBelow<HintArrow>())
                shown += arrow->Owner()->IsActive();
        return shown;
    }
};
