// The game as it is played, without the graphics chip. Aims: the board can be played after half a second, and no frame
// until then and in the second after it takes more than 50 ms; a frame with 100 running animations
// under 1 ms and 40 draw calls; one in which nothing moves next to nothing, without allocations; all tables read in 100
// ms. The main screen over a full board costs at most 100 us a frame, and four events that run a tenth more than none.
// To an island of events and home again: less than a second.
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

double WorkTime() {  // milliseconds; a busy machine adds none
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

// Everything that is read from tables at the start.
void LoadConfiguration(benchmark::State& state) {
    const Game game;
    for (auto _ : state) {
        New<AudioServiceInitComponent>()->Execute();
        New<LocalizationInitComponent>()->Execute();
        New<PieceTypeInitComponent>()->Execute();
        New<GameDataInitComponent>()->Execute();
        Undertaker::EndFrame();
    }
}

// Every piece that it can move flies home again and again.
void Play(benchmark::State& state) {
    const Game game;
    for (int i = 0; i < 120; ++i) Game::Frame();
    const auto board = BoardService::Current()->FirstBoard();
    const auto renderer = board->GetComponent<BoardRenderer>();
    const auto moving = static_cast<std::size_t>(state.range(0));
    if (state.range(1) == 0)  // what the main screen around the board costs
        for (const char* window : {"MainWindow", "ResourcePanelWindow"}) UIService::Current()->CloseWindow(window);
    Drawing::device->counts = {};
    std::size_t running = 0, allocated = 0;
    for (auto _ : state) {
        state.PauseTiming();
        if (moving > 0 && renderer->GetPerformingAnimations().size() < moving / 2) {
            std::size_t started = 0;
            for (const auto& [at, piece] : board->BoardLogic()->BoardEntities()) {
                if (!piece->ActorView() || started == moving) continue;
                piece->ActorView()->Where()->SetPosition(piece->ActorView()->Where()->Position() + Vec3{1, 1});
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

void CloseWindows() {  // also those that wait for a calm moment
    const auto ui = UIService::Current();
    for (int calm = 0; calm < 120; ++calm, Game::Frame())
        for (; ui->IsAnyOpen(); calm = 0) ui->GetTopWindow()->CloseNow();
}

// A still island, alone or with a rush, a season, a short event and an island of their own.
void WithEvents(benchmark::State& state) {
    const Game game;
    PurseService::Current()->Book({std::string(Currency::Level), 20});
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
    for (int window = 0; window < 8; ++window) {  // each comes when there was none for ten seconds
        for (int i = 0; i < 900; ++i) Game::Frame();
        CloseWindows();
    }
    for (auto _ : state) Game::Frame();
    state.counters["events"] = static_cast<double>(EventGamesLogicComponent::Current()->EventGames().size());
}

// To the island of an event and home again, as the player waits for it.
void Travel(benchmark::State& state) {
    const Game game;
    PurseService::Current()->Book({std::string(Currency::Level), 20});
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
