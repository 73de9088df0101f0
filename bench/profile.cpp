// Time to save and load a game with a full board. The game saves when the player leaves; while it loads, the player
// waits.
#include <benchmark/benchmark.h>
#include "board/piece_type.h"
#include "profile/profile_slots.h"
#include "support/temp_folder.h"
#include "support/test_board.h"

namespace {
// A full board with many types of pieces, and a player profile in a temporary folder.
struct FullGame {
    TempFolder folder;
    TestBoard test;
    std::shared_ptr<ProfileManager> manager;

    FullGame() {
        Files::SetDataFolder(folder.path);
        const auto all = PieceType::GetIdsByFilter(PieceTypeFilter::Default);
        std::size_t next = 0;
        for (const auto& p : BoardPosition::GetRect(test.At(0, 0), 40, 40))
            while (test.Logic().IsEmpty(p)) {
                const auto piece = test.board->CreatePieceFromType(all[next++ % all.size()]);
                if (piece) test.Logic().AddPieceToBoard(p.X, p.Y, piece);
            }
        manager = ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID)).manager;
        manager->CurrentProfile()->SetAllowDataCollect(true);
    }
    ~FullGame() { Files::SetDataFolder({}); }
};

void Encode(benchmark::State& state) {
    const FullGame game;
    BsonStringDataMapper memory;
    for (auto _ : state) benchmark::DoNotOptimize(game.manager->Save(memory));
    state.counters["bytes"] = static_cast<double>(memory.Data().size());
}
void Save(benchmark::State& state) {
    const FullGame game;
    for (auto _ : state) game.manager->UploadCurrentProfile(BackendUploadMode::NoUpload);
}
void Load(benchmark::State& state) {
    const FullGame game;
    game.manager->UploadCurrentProfile(BackendUploadMode::NoUpload);
    for (auto _ : state) {
        ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID));
        ObjectDeleter::EndFrame();
    }
}
}  // namespace

BENCHMARK(Encode)->Name("Profile/encode")->Unit(benchmark::kMillisecond);
BENCHMARK(Save)->Name("Profile/save, both copies on the disk")->Unit(benchmark::kMillisecond);
BENCHMARK(Load)->Name("Profile/load")->Unit(benchmark::kMillisecond);
