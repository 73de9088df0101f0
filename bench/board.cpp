// Time of a drop and of a search for reachable cells, on a full board of 1,600 pieces. Targets: under 0.1 ms for a drop
// with its merge, under 0.5 ms for the search.
#include <benchmark/benchmark.h>
#include "merge/drops.h"
#include "support/test_board.h"

namespace {
using enum PieceType::Id;

// Fills all cells without three equal pieces side by side, so that nothing merges yet. Trees enclose a quarter of the
// board, which the player can't reach.
void Fill(const TestBoard& test) {
    constexpr int kinds[] = {A1, B1, C1, D1, E1, F1, G1};
    for (const auto& p : BoardPosition::GetRect(TestBoard::At(0, 0), 40, 40)) {
        const bool tree = (p.X == 20 && p.Y >= 20) || (p.Y == 20 && p.X >= 20);
        test.Put(tree ? int{OB1_A} : kinds[(p.X / 2 + p.Y * 3) % 7], p.X, p.Y);
    }
    test.Open();
}

void DropAndMerge(benchmark::State& state) {
    const TestBoard test;
    Fill(test);
    const auto to = TestBoard::At(4, 4), beside = TestBoard::At(5, 4), from = TestBoard::At(10, 4);
    const auto& logic = test.Logic();
    for (auto _ : state) {
        state.PauseTiming();
        for (const auto& p : {to, beside, from}) {
            test.Logic().RemovePieceAt(p);
            test.Put(H1, p.X, p.Y);
        }
        state.ResumeTiming();
        test.board->ActionExecutor()->AddAction(NewDrop(from, to));
        test.board->ActionExecutor()->PerformStep();
        state.PauseTiming();
        PlayerHand::Watch();  // Runs frames until the animations have ended.
        if (logic.GetElementTypeAt(to) != H2) {
            state.SkipWithError("nothing merged");
            break;
        }
        state.ResumeTiming();
    }
}
BENCHMARK(DropAndMerge)->Unit(benchmark::kMicrosecond);

void Reachability(benchmark::State& state) {
    const TestBoard test;
    Fill(test);
    const auto all = BoardPosition::GetRect(TestBoard::At(0, 0), 40, 40);
    for (auto _ : state) {
        test.board->AreaAccessController()->FullRecalculate();
        test.board->PathfindLocker()->OnAddComplete(all);
    }
}
BENCHMARK(Reachability)->Unit(benchmark::kMicrosecond);

}  // namespace
