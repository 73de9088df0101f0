#include "devtools/board_tools.h"
#include <climits>
#include "app/start_graph.h"
#include "board/board_actions.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "core/currency.h"
#include "economy/ads.h"
#include "engine/app/application.h"
#include "engine/base/clock.h"
#include "events/islands.h"
#include "merge/basic_actions.h"
#include "merge/group_actions.h"
#include "pieces/match_action_builder.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "pieces/touch_reaction.h"
#include "profile/profile_slots.h"
#include "progress/levels.h"
#include "quests/quests_data_manager.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"
#include "views/hint_arrow.h"
#include "windows/quests/quest_window.h"
#include "world/sky/air_ships.h"
#include "world/sky/fireflies.h"

namespace {
// The cells of all matching pieces that the player can reach and that aren't locked.
Cells ReachableCells(PieceTypeFilter filter, PieceTypeFilter exclude = PieceTypeFilter::Default) {
    const auto logic = FirstBoard()->BoardLogic();
    auto cells = logic->PositionsCache()->GetUnlockedPiecePositionsByFilter(filter, exclude);
    std::erase_if(cells, [&](auto cell) { return logic->IsLockedCell(cell); });
    return cells;
}
}  // namespace

void BringPieces(int piece, int count) {
    const auto finder = FirstBoard()->BoardLogic()->EmptyCellsFinder();
    const auto center = finder->ScreenCenter();
    const bool is_large = PieceType::Is(piece, PieceTypeFilter::Multicellular);
    for (int i = 0; i < count; ++i) {  // Search again for each piece, because the last one has taken a cell.
        const auto cells = is_large ? finder->Find2x2Area(center).value_or(Cells{}) : finder->FindNear(center, 1);
        if (cells.empty()) return HintLine::AddNoFreeSpaceError();
        FirstBoard()->ActionExecutor()->PerformAction(New<CreatePieceAtAction>(piece, cells.front()));
        HintArrowView::Over(cells.front());
    }
}

void CollectIngredients() {
    for (const auto cell : ReachableCells(PieceTypeFilter::Ingredient))
        if (const auto piece = FirstBoard()->BoardLogic()->GetPieceAt(cell))
            if (const auto tap = piece->GetComponent<TouchReactionComponent>()) tap->Touch(cell);
}

void RemoveTrash() {
    using enum PieceTypeFilter;
    constexpr auto kept = Multicellular | Obstacle | Chest | Resource | Ingredient | Reproduction | Character | Fake |
                          Booster | Workplace | Garden | Bag | Seed | Artifact;
    for (const auto cell : ReachableCells(Default, kept)) {
        const int type = FirstBoard()->BoardLogic()->GetPieceAt(cell)->PieceType();
        if (type == PieceType::Fog || type == PieceType::Mist) continue;
        const auto removal = New<CollapsePieceToAction>();
        removal->To = cell;
        removal->Positions = {cell};
        FirstBoard()->ActionExecutor()->AddAction(removal);
    }
}

void AutoMerge(int amount) {
    constexpr double kPause = 2;  // In seconds, until the merged pieces have landed.
    static double again_at = 0;
    if (Clock::RealNow() < again_at) return;
    const auto logic = FirstBoard()->BoardLogic();
    const auto chains = GameData<MatchDefinitionComponent>();
    OrderedMap<int, Cells> groups;
    for (const auto cell : ReachableCells(PieceTypeFilter::Default)) {
        const int type = logic->GetPieceAt(cell)->PieceType();
        if (chains->GetPieceAmountForMatch(type) >= 2) groups[type].push_back(cell);
    }
    int lowest = INT_MAX;
    for (const auto& [type, cells] : groups) {
        const auto part = logic->GetPieceAt(cells.front())->GetComponent<MatchablePieceComponent>();
        if (std::ssize(cells) < amount || !part || !part->IsMatchable()) groups[type].clear();
        else lowest = std::min(lowest, chains->GetIndexInChain(type));
    }
    for (const auto& [type, cells] : groups) {
        if (chains->GetIndexInChain(type) != lowest) continue;
        for (auto from = cells.begin(); cells.end() - from >= amount; from += amount) {
            const auto merge =
                logic->GetComponent<MatchActionBuilderComponent>()->GetMatchAction({from, from + amount}, type, *from);
            if (!merge) break;
            FirstBoard()->ActionExecutor()->AddAction(merge);
            again_at = Clock::RealNow() + kPause;
        }
    }
}

void CompleteFirstQuest() {
    const auto quests = GameData<QuestsDataManager>()->ActiveQuestsOf<StoryQuestEntity>();
    if (!quests.empty()) quests.front()->ForceComplete(true);
}

void AddExperience() {
    const auto levels = GameData<LevelsDataManager>();
    const auto &now = levels->Current(), &next = levels->Row(levels->Level() + 1);
    if (&now == &next) return HintLine::AddErrorWithoutPreprocessing("Reached max level");
    int missing = now.Price.Amount - CurrencyHelper::Balance(Currency::Experience);
    // If only one point is missing already, adds experience until one point is missing for the level after the next.
    if (missing == 1) missing += next.Price.Amount;
    if (missing > 1) CurrencyHelper::Grant({{Currency::Experience, missing - 1}});
}

void SpawnFireflies() { BoardPart<FireflyLogicComponent>()->SendWave(); }
void SpawnAirShip() {
    AirShipLogicComponent::Pieces payload;
    for (const char* piece : {"A1", "B3", "A2", "E1_AR"}) payload[PieceType::Parse(piece)] = 1;
    BoardPart<AirShipLogicComponent>()->Add(std::move(payload));
}

void ViewAd() {
    const auto ads = AdsService::Current();
    if (!ads || !ads->IsAvailable("")) return HintLine::AddErrorWithoutPreprocessing("No video ad is available");
    const auto pay = [] { CurrencyHelper::Grant({{Currency::Coins, 100}})->Fly(Application::Size() * 0.5); };
    ads->Play("", Always{pay}, {});
}

namespace {
void ShowFrom(const std::shared_ptr<std::vector<std::shared_ptr<QuestEntity>>>& quests, std::size_t index) {
    if (index >= quests->size()) return;
    const auto& quest = (*quests)[index];
    quest->Start();
    UIService::Current()->ShowWindow(QuestWindowModel{quest, Always{[quests, index] { ShowFrom(quests, index + 1); }}});
}
}  // namespace
void ShowAllQuests() {
    const auto manager = GameData<QuestsDataManager>();
    const auto quests = std::make_shared<std::vector<std::shared_ptr<QuestEntity>>>();
    for (const auto& id : manager->OfferedQuests())
        if (auto quest = manager->MakeQuest(id); quest && !dynamic_cast<DailyQuestEntity*>(quest.get()))
            quests->push_back(std::move(quest));
    ShowFrom(quests, 0);
}

// Resets the islands in the save file, not in the running game. From then on the running game must not save, as that
// would undo the reset.
void ResetIslands() {
    const auto say = [](const std::string& wrong) { HintLine::AddErrorWithoutPreprocessing("Not now: " + wrong); };
    const auto played = ProfileService::Current();
    if (const auto saved = played->SaveNow(); !saved) return say(saved.error());
    const auto left = ProfileSlots::Load(ProfileSlots::GetDataMapper(ProfileSlots::ActiveSlotId()));
    if (left.error) return say(left.error->ToString());
    Islands::ClearAll(*left.manager->CurrentProfile());
    if (const auto saved = left.manager->SaveNow(); !saved) return say(saved.error());
    played->SetReadOnly();
    ReloadScene(std::string(GameFieldNames::MAIN_FIELD_NAME));
}
