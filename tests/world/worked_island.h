// For tests of pieces that take time, on a real island. Pass() plays for some time. Away() saves the game, closes it,
// and loads it again after some time.
#pragma once
#include <gtest/gtest.h>
#include "board/empty_cells_finder.h"
#include "board/piece.h"
#include "economy/currency_helper.h"
#include "economy/workers.h"
#include "fields/test_field.h"
#include "profile/user_purchases.h"
#include "render/board_renderer.h"
#include "world/buildings/building.h"
#include "world/buildings/workers.h"

class WorkedIsland : public testing::Test {
protected:
    void SetUp() override {
        DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
        PurseService::SetManager(New<Purse>());
        const auto profile = DefaultProfileBuilder::Create();
        profile->GetStorageItem(Currency::Worker).Amount = 2;
        field.emplace(profile);
        Pass(1);
    }
    void TearDown() override {
        field.reset();
        PurseService::SetManager(nullptr);
        DeviceClock::Release();
    }
    void Pass(double seconds) const {
        for (; seconds > 0; seconds -= 0.05) {
            DeviceClock::Step(TimeSpan::Of(0.05));
            Frame::Step(0.05);
        }
    }
    void Away(int seconds) {
        const auto saved = field->SaveAndLoad();
        Tween::KillAll();
        field.reset();
        DeviceClock::Step(TimeSpan::Of(seconds));
        field.emplace(saved);
        Pass(1);
    }
    // Puts a piece on a free cell. There(), State() and Tap() then use this cell.
    Handle<Piece> Put(int type) {
        cell = field->Logic().GetComponent<EmptyCellsFinderComponent>()->FindNear({20, 13, 1}, 1).at(0);
        const auto piece = field->Put(type, cell.X, cell.Y);
        field->board->GetComponent<BoardRenderer>()->CreatePieceAt(*piece, cell);
        Pass(0.5);
        return piece;
    }
    Handle<Piece> There() const { return field->Logic().GetPieceAt(cell); }
    BuildingState State() const { return There()->GetComponent<PieceStateComponent>()->State(); }
    int Workers() const { return CurrencyHelper::Balance(Currency::Worker); }  // Number of free builders.
    bool IsWorked() const { return field->board->GetComponent<WorkersComponent>()->Check(cell); }
    void Tap() {
        field->hand->Tap(cell);
        Pass(0.5);
    }
    int Count(int type) const { return static_cast<int>(field->CellsOf(type).size()); }

    std::optional<TestField> field;
    BoardPosition cell;
};
