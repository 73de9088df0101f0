// Rushes: what the player does anyway brings feathers.
#include "board/board_events.h"
#include "board/board_logic.h"
#include "events/firefly_rule.h"
#include "events/warning_marks.h"
#include "merge/merge_rule.h"
#include "pieces/match_definition.h"
#include "world/rewards_store.h"

namespace {
// ---- finishing buildings

class GnomeRushRule : public FireflyRule {
    void Begin() override {
        FireflyRule::Begin();
        std::vector<int> sites = Rewarded();
        for (int& site : sites) --site;  // each stands before its building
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

// ---- opening and merging chests

class ChestRushRule : public EventRule {
    void Begin() override {
        auto* marks = Add<WarningMarks>(ViewType::WarningEvent);
        marks->Accepts = [](const Piece& chest) {
            const auto store = chest.GetComponent<RewardsStoreComponent>();
            return !store || !store->IsComplete();  // it was opened, and holds what had no room
        };
        marks->Set(Rewarded());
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

    // Each merged chest brings its level in feathers, far fewer than opening it.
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
