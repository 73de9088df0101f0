// Rules of rushes: the player gets feathers, the tokens of the event, for usual actions such as finishing buildings.
#include "board/board_events.h"
#include "board/board_logic.h"
#include "events/firefly_rule.h"
#include "events/warning_marks.h"
#include "merge/merge_rule.h"
#include "pieces/match_definition.h"
#include "world/rewards_store.h"

namespace {
// Finished buildings bring feathers.
class GnomeRushRule : public FireflyRule {
    void Begin() override {
        FireflyRule::Begin();
        std::vector<int> sites = RewardedPieces();
        for (int& site : sites) --site;  // The type of a site is its building's type minus 1.
        Add<WarningMarks>(ViewType::WarningEvent)->Set(sites);
        Board().Events().On<BuildingFinished>().Connect(this, [this](const BuildingFinished& event) {
            if (const auto* reward = RewardOf(event.PieceType)) LeaveFirefly(*reward, event.Position);
        });
    }
    void End() override {
        Remove<WarningMarks>();
        FireflyRule::End();
    }
};
const InEvents<GnomeRushRule> gnomes{EventGameType::GnomeRush};

// Opening and merging chests brings feathers.
class ChestRushRule : public EventRule {
    void Begin() override {
        auto* marks = Add<WarningMarks>(ViewType::WarningEvent);
        marks->Accepts = [](const Piece& chest) {
            const auto store = chest.GetComponent<RewardsStoreComponent>();
            // Chests that are open already and only wait for free cells get no star.
            return !store || !store->IsComplete();
        };
        marks->Set(RewardedPieces());
        auto& events = Board().Events();
        events.On<RewardsDropped>().Connect(marks,
                                            [marks = Handle(marks)](const RewardsDropped&) { marks->Refresh(); });
        events.On<ChestUnlocked>().Connect(this, [this](const ChestUnlocked& event) {
            if (const auto* reward = RewardOf(event.Chest->PieceType()))
                LeaveFirefly(*reward, event.Chest->CachedPosition());
        });
        events.On<PiecesMatched>().Connect(this, &ChestRushRule::OnMerge);
    }
    void End() override { Remove<WarningMarks>(); }

    // For each merged chest, the player gets as many feathers as the chest's level. Opening a chest brings far more.
    void OnMerge(const PiecesMatched& merge) {
        const auto* reward = RewardOf(merge.CreatedPieceType);
        if (!reward) return;
        const auto chains = Board().BoardLogic()->GetComponent<MatchDefinitionComponent>();
        const int merged = merge.SourcePiecesCount - merge.LeftPiecesCount;
        LeaveFirefly({reward->Currency, chains->GetIndexInChain(merge.SourcePieceType) * merged}, merge.To);
    }
};
const InEvents<ChestRushRule> chests{EventGameType::ChestRush};
}  // namespace
