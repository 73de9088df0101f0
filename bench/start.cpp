// Everything that is read from tables when the game starts.
#include <benchmark/benchmark.h>
#include "app/game_data_init.h"
#include "app/piece_type_init.h"
#include "core/service.h"
#include "core/start_steps.h"

namespace {
void LoadConfiguration(benchmark::State& state) {
    for (auto _ : state) {
        New<ContentAndIconManagersInitComponent>()->Execute();
        New<AudioServiceInitComponent>()->Execute();
        New<LocalizationInitComponent>()->Execute();
        New<PieceTypeInitComponent>()->Execute();
        New<GameDataInitComponent>()->Execute();
        Services::RemoveAll();
        Undertaker::EndFrame();
    }
}
}  // namespace

BENCHMARK(LoadConfiguration)->Name("Start/load all configuration")->Unit(benchmark::kMillisecond);
