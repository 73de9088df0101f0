// What a frame of the full board costs the main thread, without the graphics chip: aims at 0.3 ms while 200 pieces hop,
// and at next to nothing while all stand still. Calls to the chip, uploads and allocations are counted too.
#include <benchmark/benchmark.h>
#include "allocations.h"
#include "engine/scene/frame.h"
#include "engine/system/resources.h"
#include "engine/text/text_book.h"
#include "pictures/full_board.h"

namespace {
void Board(benchmark::State& state, bool still) {
    Drawing::Open(std::make_unique<CountingDevice>());
    Sprites::Load(Resources::Folder() / "pictures");
    Texts().Load();
    {
        FullBoard board;
        const auto frame = [] {
            Frame::Step(1.0 / 60);
            Drawing::Frame(1920, 1080, Clock::Now());
        };
        for (int i = 0; i < 120; ++i) frame();
        if (still) board.StandStill();
        frame();
        Drawing::device->counts = {};
        const std::size_t before = Allocations();
        for (auto _ : state) frame();
        const auto a_frame = [](auto n) {
            return benchmark::Counter(static_cast<double>(n), benchmark::Counter::kAvgIterations);
        };
        state.counters["allocations"] = a_frame(Allocations() - before);
        state.counters["draws"] = a_frame(Drawing::device->counts.draws);
        state.counters["uploads"] = a_frame(Drawing::device->counts.uploads);
    }
    Scene::Clear();
    Undertaker::EndFrame();
    Sprites::Clear();
    Drawing::device.reset();
}
void HoppingBoard(benchmark::State& state) { Board(state, false); }
void StillBoard(benchmark::State& state) { Board(state, true); }
}  // namespace

BENCHMARK(HoppingBoard)->Name("Drawing/frame of a full board")->Unit(benchmark::kMicrosecond);
BENCHMARK(StillBoard)->Name("Drawing/frame of a still board")->Unit(benchmark::kMicrosecond);
