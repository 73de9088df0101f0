// The running game with these pieces on open ground, and no others.
#pragma once
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "support/opened_game.h"
#include "support/storage.h"
#include "tutorial/progress.h"
#include "tutorial/tutorial.h"
#include "views/hint_arrow.h"

using Placed = std::vector<std::pair<int, std::vector<BoardPosition>>>;

struct TaughtIsland : Storage {
    static BoardController& Board() { return *BoardService::Current()->FirstBoard(); }
    static Handle<Piece> At(BoardPosition cell) { return Board().BoardLogic()->GetPieceAt(cell); }
    static int Count(int type) { return Board().BoardLogic()->PositionsCache()->GetCountByType(type); }
    static void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.05) Frame::Step(0.05);
    }

    static void Open(std::vector<std::string> fogs, const Placed& pieces) {
        if (const auto before = ProfileService::Current())  // it may still be writing
            before->UploadCurrentProfile(BackendUploadMode::NoUpload);
        TutorialProgressService::SetManager(nullptr);
        PieceType::Init();
        const auto profile = DefaultProfileBuilder::Create();
        profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds(std::move(fogs));
        auto& there = profile->Field()->GetComponent<FieldDefComponent>()->Pieces.emplace();
        for (const auto& [type, cells] : pieces) there.push_back({{}, type, cells});
        OpenGame(profile);
    }
    // Only this lesson is still to come.
    static void Teach(int lesson) {
        auto& done = Saved<TutorialSaveComponent>()->Complete.emplace();
        for (int step = -4; step <= 24; ++step)
            if (step != lesson) done.push_back(step);
        TutorialProgressService::SetManager(New<TutorialDataManager>());
        if (!Board().GetComponent<TutorialLogicComponent>()) Board().Add<TutorialLogicComponent>();
        Board().GetComponent<TutorialLogicComponent>()->Run();
        Pass(2);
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
    static bool IsOver(int lesson) { return TutorialProgressService::IsCompeted(lesson); }

    static Handle<Piece> PointedAt() {  // the first piece with an arrow
        for (const auto& [cell, piece] : Board().BoardLogic()->BoardEntities())
            if (HintArrowView::Of(*piece)) return piece;
        return nullptr;
    }
};
