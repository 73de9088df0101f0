// The whole game, without the graphics chip. Targets:
// - The game opens in half a second. Until then, and in the second after that, no frame takes more than 50 ms.
// - A frame with 100 running animations: under 1 ms and 40 draw calls. Without any: almost no time, no allocations.
// - All tables are read in 100 ms.
// - The main screen adds at most 100 us to a frame, four running events at most 10 %.
// - Travelling to the island of an event and back takes less than a second.
#include <benchmark/benchmark.h>
#include <ctime>
#include "allocations.h"
#include "app/game_data_init.h"
#include "app/piece_type_init.h"
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "core/currency.h"
#include "core/service.h"
#include "core/start_steps.h"
#include "economy/purse.h"
#include "engine/draw/sprites.h"
#include "engine/system/resources.h"
#include "engine/text/text_book.h"
#include "events/event_calendar.h"
#include "events/event_manager.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "support/opened_game.h"
#include "views/animations/move_animations.h"

namespace {
class Game {
public:
    explicit Game(bool open = true) {
        Sprites::Load(Resources::Folder() / "pictures");
        Drawing::Open(std::make_unique<CountingDevice>());
        Texts().Load();
        open ? static_cast<void>(OpenGame()) : BeginGame();
    }
    ~Game() {
        EndGame();
        Sprites::Clear();
        Drawing::device.reset();
    }
    static void Frame() {
        ::Frame::Step(1.0 / 60);
        Drawing::Frame(1920, 1080, Clock::Now());
    }
};

// CPU time of this thread, in milliseconds. Other programs on a busy machine don't count.
double WorkTime() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

void Open(benchmark::State& state) {
    double longest = 0, longest_after = 0;
    int frames = 0;
    for (auto _ : state) {
        const Game game(false);
        const auto frame = [](double& most) {
            const double begun = WorkTime();
            Game::Frame();
            most = std::max(most, WorkTime() - begun);
        };
        for (frames = 0; !IsGameOpen(); ++frames) frame(longest);
        state.PauseTiming();
        for (int i = 0; i < 60; ++i) frame(longest_after);
        state.ResumeTiming();
    }
    state.counters["frames"] = frames;
    state.counters["longest_ms"] = longest;
    state.counters["longest_after_ms"] = longest_after;
}

// Reads all tables that the game reads when it starts.
void LoadConfiguration(benchmark::State& state) {
    const Game game;
    for (auto _ : state) {
        New<AudioServiceInitComponent>()->Execute();
        New<LocalizationInitComponent>()->Execute();
        New<PieceTypeInitComponent>()->Execute();
        New<GameDataInitComponent>()->Execute();
        ObjectDeleter::EndFrame();
    }
}

// First argument: how many pieces fly back to their cells at the same time, again and again. Second argument: 0 closes
// the main screen, to measure the board alone.
void Play(benchmark::State& state) {
    const Game game;
    for (int i = 0; i < 120; ++i) Game::Frame();
    const auto board = BoardService::Current()->FirstBoard();
    const auto renderer = board->GetComponent<BoardRenderer>();
    const auto moving = static_cast<std::size_t>(state.range(0));
    if (state.range(1) == 0)
        for (const char* window : {"MainWindow", "ResourcePanelWindow"}) UIService::Current()->CloseWindow(window);
    Drawing::device->counts = {};
    std::size_t running = 0, allocated = 0;
    for (auto _ : state) {
        state.PauseTiming();
        if (moving > 0 && renderer->GetPerformingAnimations().size() < moving / 2) {
            std::size_t started = 0;
            for (const auto& [at, piece] : board->BoardLogic()->BoardEntities()) {
                if (!piece->ActorView() || started == moving) continue;
                piece->ActorView()->Owner()->SetPosition(piece->ActorView()->Owner()->Position() + Vec3{1, 1});
                renderer->AddAnimationToQueue(New<ResetPiecePositionAnimation>(at));
                ++started;
            }
            renderer->PerformAnimations();
        }
        running += renderer->GetPerformingAnimations().size();
        state.ResumeTiming();
        const std::size_t before = Allocations();
        Game::Frame();
        allocated += Allocations() - before;
    }
    state.counters["animations"] = benchmark::Counter(static_cast<double>(running), benchmark::Counter::kAvgIterations);
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocated), benchmark::Counter::kAvgIterations);
    state.counters["draws"] = benchmark::Counter(Drawing::device->counts.draws, benchmark::Counter::kAvgIterations);
}

// Closes windows until none has opened by itself for two seconds.
void CloseWindows() {
    const auto ui = UIService::Current();
    for (int calm = 0; calm < 120; ++calm, Game::Frame())
        for (; ui->IsAnyOpen(); calm = 0) ui->GetTopWindow()->CloseNow();
}

// An island where nothing moves. Argument: 0 for no events, or 4 for a rush, a season, a boost and an island of an
// event.
void WithEvents(benchmark::State& state) {
    const Game game;
    PurseService::Current()->MakeDeal({std::string(Currency::Level), 20});
    GameEventServerConfigs events;
    const auto now = DateTimeExtension::GetCurrentTime();
    if (state.range(0) > 0)
        for (const char* type : {"GnomeRush", "SeasonalSpring", "ShortenConstructionTime", "UnicornIsland"})
            events.push_back({static_cast<int>(events.size()) + 1, 0, type, now, now + TimeSpan::Of(86400), {}});
    BoardService::Current()->FirstBoard()->BoardLogic()->Remove<EventCalendar>();
    EventScheduleService::Current()->Receive(events);
    for (int i = 0; i < 120; ++i) Game::Frame();
    for (const auto& event : EventGamesLogicComponent::Current()->EventGames())
        if (event->State() == EventGameState::Preview) event->NextState();
    // The next event opens its window only after ten seconds without any window.
    for (int window = 0; window < 8; ++window) {
        for (int i = 0; i < 900; ++i) Game::Frame();
        CloseWindows();
    }
    for (auto _ : state) Game::Frame();
    state.counters["events"] = static_cast<double>(EventGamesLogicComponent::Current()->EventGames().size());
}

// Travels to the island of an event and back, and measures how long the player waits.
void Travel(benchmark::State& state) {
    const Game game;
    PurseService::Current()->MakeDeal({std::string(Currency::Level), 20});
    for (int i = 0; i < 120; ++i) Game::Frame();
    const auto to = [](const char* field) {
        constexpr double kFrame = 1000 / 60.0;
        double waited = 0;
        ReloadScene(field);
        do {
            const double begun = WorkTime();
            Game::Frame();
            waited += std::max(kFrame, WorkTime() - begun);
        } while (!IsGameOpen());
        return waited;
    };
    double there = 0, back = 0;
    for (auto _ : state) {
        there = std::max(there, to("event1"));
        back = std::max(back, to("main"));
    }
    state.counters["there_ms"] = there;
    state.counters["back_ms"] = back;
}
}  // namespace

BENCHMARK(Open)->Name("Game/open")->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK(Travel)->Name("Game/to an island and back")->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK(LoadConfiguration)->Name("Game/load all configuration")->Unit(benchmark::kMillisecond);
BENCHMARK(WithEvents)->Name("Game/frame with events")->Arg(0)->Arg(4)->Unit(benchmark::kMicrosecond);
BENCHMARK(Play)
    ->Name("Game/frame")
    ->ArgNames({"moving", "panels"})
    ->Args({0, 1})
    ->Args({100, 1})
    ->Args({100, 0})
    ->Unit(benchmark::kMicrosecond);
