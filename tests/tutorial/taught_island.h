// The running game: on an island where nobody teaches, or with one lesson (support/lessons.h).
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

    // With these pieces on open ground, and no others.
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
    static void Kill() {  // the game; and start it again
        EndGame();
        ApplicationInitializer::Launch();
        RunUntilOpen();
    }
    static void GoOn(double seconds) {  // she reads, and taps on
        for (; seconds > 0; seconds -= 0.1) {
            Pass(0.1);
            for (const char* name : {"TutorialMessageWindow", "TutorialHintWindow"}) {
                const auto window = UIService::Current()->GetShowed(name);
                if (!window || !window->IsOpen()) continue;
                for (auto* button : window->Where()->AllBelow<Button>())
                    if (button->Where()->name == "btnAccept") button->OnClick(0);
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

    static Handle<Piece> PointedAt() {  // the first piece with an arrow
        for (const auto& [cell, piece] : Board().BoardLogic()->BoardEntities())
            if (HintArrowView::Of(*piece)) return piece;
        return nullptr;
    }
    static int ArrowsOnScreen() {  // and bubbles, that point at buttons
        int shown = 0;
        for (const char* window : {"MainWindow", "ResourcePanelWindow"})
            for (const auto* arrow : UIService::Current()->GetShowed(window)->Where()->AllBelow<HintArrow>())
                shown += arrow->Where()->IsActive();
        return shown;
    }
};
