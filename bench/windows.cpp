// Windows over the running game. Targets: a window with 100 rows, and each of the game's own windows, opens within one
// frame (16 ms), except for the first time. A frame in which nothing moves takes almost no time and isn't drawn.
#include <benchmark/benchmark.h>
#include "opened_game.h"
#include "render/board_element_view.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"

namespace {
class HundredCard : public ListItem<int> {
public:
    static void Describe(Fields<HundredCard>& f) {
        f.Bind("title", &HundredCard::title_).Bind("picture", &HundredCard::picture_).Bind("buy", &HundredCard::buy_);
    }
    void OnFill() override {
        static constexpr const char* kThings[]{"A3", "B2", "C5", "Boost_CR", "icon_Coins"};
        title_->SetText("Thing " + std::to_string(Item()));
        picture_->Show(kThings[Item() % 5]);
        SetText(*buy_, "<sprite name=icon_Crystals>" + std::to_string(Item() * 7));
    }

private:
    Handle<Label> title_;
    Handle<Icon> picture_;
    Handle<Button> buy_;
};
const InTemplates<HundredCard> card("HundredCard");

class HundredWindow : public Popup {
public:
    static void Describe(Fields<HundredWindow>& f) { f.Bind("panel/content/list/content", &HundredWindow::list_); }
    void OnShow() override {
        std::vector<int> all(100);
        for (int i = 0; i < 100; ++i) all[static_cast<std::size_t>(i)] = i;
        list_->Fill<HundredCard>(all);
    }

private:
    Handle<List> list_;
};
const InTemplates<HundredWindow, Popup> window("HundredWindow");

class Game : public GameWithoutChip {
public:
    Game() {
        Resources::Mount("templates/windows/bench", "bench/windows");
        OpenGame();
        Wait(1);
    }
    ~Game() { Resources::Mount("templates/windows/bench", {}); }
    static void Wait(double seconds) {
        for (int i = 0; i < seconds * 60; ++i) Frame();
    }
};
constexpr auto kWindow = "bench/HundredWindow";

void OpenWindow(benchmark::State& state) {
    const Game game;
    int seen = 0;
    for (auto _ : state) {
        UIService::Current()->ShowWindow(kWindow);
        const int before = Drawing::counts.built;
        Game::Frame();
        state.PauseTiming();
        seen = Drawing::counts.built - before;
        Game::Wait(0.6);
        UIService::Current()->CloseWindow(kWindow);
        Game::Wait(0.6);
        state.ResumeTiming();
    }
    // Number of pictures and texts whose triangles were written.
    state.counters["written"] = seen;
}
void SlidingWindow(benchmark::State& state) {
    const Game game;
    for (auto _ : state) {
        state.PauseTiming();
        UIService::Current()->ShowWindow(kWindow);
        Game::Frame();
        state.ResumeTiming();
        Game::Wait(0.5);
        state.PauseTiming();
        UIService::Current()->GetTopWindow()->CloseNow();
        Game::Frame();
        state.ResumeTiming();
    }
}
void OpenOwnWindow(benchmark::State& state) {
    static constexpr const char* kNames[]{"CodexWindow",        "MarketWindow",     "OrdersWindow",
                                          "DailyQuestWindow",   "EnergyShopWindow", "HardShopWindow",
                                          "EnergyLotteryWindow"};
    const Game game;
    const std::string name = kNames[state.range(0)];
    state.SetLabel(name);
    for (auto _ : state) {
        UIService::Current()->ShowWindow(name);
        Game::Frame();
        state.PauseTiming();
        Game::Wait(0.6);
        UIService::Current()->CloseWindow(name);
        Game::Wait(0.6);
        state.ResumeTiming();
    }
}
void Still(benchmark::State& state) {
    // Two seconds: after that the game shows a hint, and hints are animated.
    constexpr int kFrames = 120;
    int drawn = 0;
    for (auto* view : Scene::Root().AllBelow<BoardElementView>())
        // The leprechaun is always animated.
        if (view->Owner()->name == "LeprechaunView") view->Owner()->SetActive(false);
    for (int i = 0; i < kFrames; ++i) drawn += Game::Frame();
    for (auto _ : state) Game::Frame();
    state.counters["drawn"] = static_cast<double>(drawn) / kFrames;
}
void StillWindow(benchmark::State& state) {
    const Game game;
    UIService::Current()->ShowWindow(kWindow);
    Game::Wait(6);
    Still(state);
}
void StillGame(benchmark::State& state) {
    const Game game;
    Game::Wait(6);
    Still(state);
}
}  // namespace

BENCHMARK(OpenWindow)->Name("Windows/first frame of 100 rows")->Unit(benchmark::kMillisecond);
BENCHMARK(OpenOwnWindow)->Name("Windows/first frame of")->DenseRange(0, 6)->Unit(benchmark::kMillisecond);
BENCHMARK(SlidingWindow)->Name("Windows/all 30 frames in which 100 rows slide in")->Unit(benchmark::kMillisecond);
BENCHMARK(StillWindow)->Name("Windows/frame of 100 rows that stand still")->Unit(benchmark::kMicrosecond);
BENCHMARK(StillGame)->Name("Windows/frame of the game without them")->Unit(benchmark::kMicrosecond);
