// The whole island with much work going on and no free cell. Target: a frame with 200 running building sites, 60
// bubbles and three builders at trees takes under 0.4 ms and 40 draw calls.
#include <benchmark/benchmark.h>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "economy/currency_helper.h"
#include "opened_game.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/life.h"

namespace {
constexpr int kSites = 200, kTrees = 3, kBubbles = 60;

std::shared_ptr<UserProfile> WithoutFogs() {
    auto profile = PlayedIsland();
    std::vector<std::string> all;
    const auto table = ResourceConfigDataMapper("configs/main_fogs.data").LoadData<detail::FieldTables>().value();
    for (const auto& fog : table.Fogs) all.push_back(fog.Uid);
    profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds(std::move(all));
    return profile;
}

class BusyIsland {
public:
    BusyIsland() {
        OpenGame(WithoutFogs());
        board_ = BoardService::Current()->FirstBoard();
        CurrencyHelper::Grant({{"Worker", kSites + kTrees}, {"Energy", 1000}});
        for (const auto& at : board_->BoardLogic()->EmptyCellsFinder()->FindNear({20, 15, 1}, 1600)) Fill(at);
    }
    int timers = 0, bubbles = 0, pieces = 0;

private:
    Handle<Piece> Put(int type, BoardPosition at) {
        const auto piece = board_->CreatePieceFromType(type);
        if (!board_->BoardLogic()->AddPieceToBoard(at.X, at.Y, piece)) return nullptr;
        board_->GetComponent<BoardRenderer>()->CreatePieceAt(*piece, at);
        ++pieces;
        return piece;
    }
    void Fill(BoardPosition at) {
        constexpr int kPieces[] = {PieceType::A1, PieceType::B2, PieceType::C3, PieceType::D4, PieceType::E5};
        const bool site = timers < kSites, tree = !site && timers < kSites + kTrees;
        const auto piece = Put(site   ? int{PieceType::A8Fake}
                               : tree ? int{PieceType::OB9_A}
                                      : kPieces[pieces % std::size(kPieces)],
                               at);
        if (!piece) return;
        if (site) timers += piece->GetComponent<PieceStateComponent>()->Work();
        else if (tree) {
            const auto life = piece->GetComponent<WorkplaceLifeComponent>();
            timers += life->Work(false);
            life->TimerWork->ForceUpdateDelay(3600);
        } else if (bubbles < kBubbles) {
            ViewDefinitionComponent::Of(*piece).AddView(ViewType::RewardsBubble)->Change(true);
            ++bubbles;
        }
    }
    Handle<BoardController> board_;
};

void Work(benchmark::State& state) {
    const GameWithoutChip game;
    const BusyIsland island;
    for (int i = 0; i < 120; ++i) GameWithoutChip::Frame();
    if (island.timers < kSites + kTrees || island.bubbles < kBubbles) state.SkipWithError("not all are there");
    Drawing::device->counts = {};
    for (auto _ : state) GameWithoutChip::Frame();
    state.counters["pieces"] = island.pieces;
    state.counters["draws"] = benchmark::Counter(Drawing::device->counts.draws, benchmark::Counter::kAvgIterations);
}
}  // namespace

BENCHMARK(Work)->Name("Game/frame of a busy island")->Unit(benchmark::kMicrosecond);
