// Time of a frame on the main thread, without the graphics chip. Targets: 0.3 ms for a full board with 200 hopping
// pieces, almost nothing if nothing moves. Draw calls, uploads and memory allocations per frame are counted, too.
#include <benchmark/benchmark.h>
#include "allocations.h"
#include "core/service.h"
#include "engine/app/application.h"
#include "engine/scene/frame.h"
#include "engine/system/resources.h"
#include "engine/text/text_book.h"
#include "engine/ui/controls.h"
#include "pictures/full_board.h"
#include "pictures/templates.h"
#include "support/opened_game.h"

namespace {
// Measures the frames of a scene. `show` fills the scene and returns a function to call before each frame.
template <class F>
void Frames(benchmark::State& state, F show) {
    Drawing::Open(std::make_unique<CountingDevice>());
    Sprites::Load(Resources::Folder() / "pictures");
    Texts().Load();
    {
        auto change = show();
        const auto frame = [&] {
            change();
            Frame::Step(1.0 / 60);
            Drawing::Frame(1920, 1080, Clock::Now());
        };
        for (int i = 0; i < 120; ++i) frame();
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
    Touch::CancelAll();
    Scene::Clear();
    ObjectDeleter::EndFrame();
    Sprites::Clear();
    Drawing::device.reset();
}

void HoppingBoard(benchmark::State& state) {
    Frames(state, [] {
        const FullBoard board;
        return [] {};
    });
}
void StillBoard(benchmark::State& state) {
    Frames(state, [] {
        FullBoard().StandStill();
        return [] {};
    });
}
void StillWindow(benchmark::State& state) {
    Frames(state, [] {
        ShowWindow("window");
        return [] {};
    });
}
void FingerOnWindow(benchmark::State& state) {
    Frames(state, [] {
        ShowWindow("window");
        Touch::Down(0, {960, 900});
        return [x = 0]() mutable { Touch::Move(0, {960 + static_cast<float>(++x % 10), 900}); };
    });
}
void ScrolledList(benchmark::State& state) {
    Frames(state, [] {
        auto* list = ShowWindow("window")->GetBelow<ScrollView>();
        return [list, at = 0]() mutable { list->SetPosition({0, static_cast<float>(++at % 100) / 100}); };
    });
}
// In every frame, one piece changes its place in the z-order, so that the drawing order must be sorted again.
void LeadingPiece(benchmark::State& state) {
    Frames(state, [] {
        FullBoard().StandStill();
        auto* piece = Scene::Root().AllBelow<SpriteRenderer>()[500];
        return [piece, at = 0]() mutable { piece->SetSortingOrder(++at % 2 ? 5000 : 0); };
    });
}

// Draws the whole island with the system's OpenGL. Without a graphics chip, that is a software renderer.
void FillScreen(benchmark::State& state) {
    if (!Application::Open({"bench", 1920, 1080, Resources::Folder() / "pictures"}))
        return state.SkipWithError("no graphics");
    OpenGame();
    for (int i = 0; i < 120; ++i) Frame::Step(1.0 / 60);
    Drawing::device->Read(1, 1);  // Waits until the chip has finished all earlier commands.
    for (auto _ : state) {
        Drawing::Frame(1920, 1080, 0);
        Drawing::device->Read(1, 1);
    }
    EndGame();
    Application::Close();
}
}  // namespace

BENCHMARK(LeadingPiece)->Name("Drawing/frame of a still board with one piece moving")->Unit(benchmark::kMicrosecond);
BENCHMARK(FillScreen)->Name("Drawing/pixels of the island")->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK(HoppingBoard)->Name("Drawing/frame of a full board")->Unit(benchmark::kMicrosecond);
BENCHMARK(StillBoard)->Name("Drawing/frame of a still board")->Unit(benchmark::kMicrosecond);
BENCHMARK(StillWindow)->Name("Drawing/frame of a still window")->Unit(benchmark::kMicrosecond);
BENCHMARK(FingerOnWindow)->Name("Drawing/frame with a finger on a window")->Unit(benchmark::kMicrosecond);
BENCHMARK(ScrolledList)->Name("Drawing/frame of a list that scrolls")->Unit(benchmark::kMicrosecond);
