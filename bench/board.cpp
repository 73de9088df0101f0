// What the player's moves cost on a board without a free cell: 1,600 pieces. Aims: a drop with its merge under 0.1 ms,
// a full pass of reachability under 0.5 ms.
#include <benchmark/benchmark.h>
#include "merge/drops.h"
#include "robot/test_board.h"

namespace {
using enum PieceType::Id;

// Pieces in pairs along the rows, so that nothing is merged already, with trees around a closed quarter.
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
        PlayerHand::Watch();  // until its animations end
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
