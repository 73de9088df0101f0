// What a frame of the full board costs the main thread, without the graphics chip: aims at 0.3 ms while 200 pieces hop,
// and at next to nothing while all stand still. `draws`: calls to the chip a frame; `uploads`: what goes up to it.
#include <benchmark/benchmark.h>
#include "engine/scene/frame.h"
#include "engine/system/resources.h"
#include "engine/text/text_book.h"
#include "pictures/full_board.h"

namespace {
void Board(benchmark::State& state, bool still) {
    Drawing::Open(std::make_unique<CountingDevice>(), 16);
    Sprites::Load(Resources::Folder() / "atlas");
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
        for (auto _ : state) frame();
        state.counters["draws"] = benchmark::Counter(Drawing::device->counts.draws, benchmark::Counter::kAvgIterations);
        state.counters["uploads"] = benchmark::Counter(Drawing::device->counts.uploads, benchmark::Counter::kAvgIterations);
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
