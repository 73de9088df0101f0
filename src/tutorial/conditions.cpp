#include "tutorial/conditions.h"
#include <algorithm>
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "core/codex.h"
#include "economy/currency_helper.h"
#include "engine/base/holds.h"
#include "fields/fogs_data_manager.h"
#include "profile/field_names.h"
#include "profile/user_profile.h"
#include "progress/levels.h"
#include "quests/quests_data_manager.h"
#include "tutorial/progress.h"
#include "world/buildings/building.h"
#include "world/sky/air_ships.h"

namespace {
Handle<BoardLogicComponent> Logic() { return BoardPart<BoardLogicComponent>(); }
int Reachable(int type) {
    const auto logic = Logic();
    return logic ? static_cast<int>(logic->PositionsCache()->GetUnlockedPiecePositionsByType(type).size()) : 0;
}

class Counter : public Object {  // Counts received or spent currencies, see CurrencyReaches().
public:
    Counter(std::vector<std::string> currencies, int target) : currencies_(std::move(currencies)), target_(target) {
        if (target >= 0)
            for (const auto& currency : currencies_) count_ += CurrencyHelper::Balance(currency);
        if (const auto purse = PurseService::Current()) purse->OnDeal.Connect(this, &Counter::OnDeal);
    }
    bool Reached() const { return std::abs(count_) >= std::abs(target_); }

private:
    bool Counts(const std::string& currency) const { return Holds(currencies_, currency); }
    void OnDeal(const Deal& deal) {
        if (target_ >= 0) {
            if (Counts(deal.Product)) count_ += deal.Amount;
        } else {
            for (const auto& price : deal.Prices)
                if (Counts(price.Currency)) count_ -= price.Amount;
        }
    }
    std::vector<std::string> currencies_;
    int target_, count_ = 0;
};
}  // namespace

TutorialCondition Never() {
    return [] { return false; };
}
bool IsOnMainIsland() {
    const auto hub = GameDataService::Current();
    return hub && hub->Profile && hub->Profile->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME;
}
TutorialCondition LevelAtLeast(int atLeast) {
    return [=] {
        const auto levels = GameData<LevelsDataManager>();
        return levels && levels->Level() >= atLeast;
    };
}
TutorialCondition QuestAtLeast(std::string id, QuestState atLeast) {
    return [=] {
        const auto quests = GameData<QuestsDataManager>();
        if (!quests) return false;
        if (quests->IsQuestCompleted(id)) return true;
        const auto quest = quests->GetActiveQuestById(id);
        return quest && quest->State >= atLeast;
    };
}
TutorialCondition QuestOfKindAtLeast(std::string taskKind, QuestState atLeast) {
    return [=] {
        const auto quests = GameData<QuestsDataManager>();
        if (!quests) return false;
        const auto& active = quests->ActiveQuests();
        const auto quest = std::ranges::find_if(
            active, [&](const auto& q) { return q->FirstTask() && q->FirstTask()->Kind() == taskKind; });
        return quest != active.end() && (*quest)->State >= atLeast;
    };
}
TutorialCondition StepDone(int id) {
    return [=] { return TutorialProgressService::IsCompeted(id); };
}
TutorialCondition StepStarted(int id) {
    return [=] {
        const auto progress = TutorialDataManager::Current();
        return progress && progress->IsStarted(id);
    };
}
TutorialCondition FogOpen(std::string uid) {
    return [=] {
        const auto fogs = GameData<FogsDataManager>();
        return fogs && fogs->IsFogCleared(uid);
    };
}

TutorialCondition PieceCountIs(int type, int count) {
    return [=] { return Reachable(type) == count; };
}
TutorialCondition MorePiecesThan(int type, int count) {
    return [=] { return Reachable(type) > count; };
}
TutorialCondition AnyPieceOf(std::vector<int> types) {
    return [=] { return std::ranges::any_of(types, [](int type) { return Reachable(type) > 0; }); };
}
TutorialCondition PieceIn(int type, Cells cells, bool all) {
    return [=] {
        const auto logic = Logic();
        const auto holds = [&](BoardPosition cell) {
            const auto* piece = logic ? logic->PieceAt(cell) : nullptr;
            return piece && piece->PieceType() == type;
        };
        return all ? std::ranges::all_of(cells, holds) : std::ranges::any_of(cells, holds);
    };
}
TutorialCondition PiecesChangedBy(int type, int amount) {
    return [=, base_count = std::optional<int>()]() mutable {
        const auto logic = Logic();
        if (!logic) return false;
        const int now = logic->PositionsCache()->GetCountByType(type);
        const int change = now - base_count.value_or(now);
        if (amount > 0 ? change <= 0 : change >= 0) base_count = now;
        return amount > 0 ? change >= amount : amount < 0 && change <= amount;
    };
}
TutorialCondition AirShipCarries(int type) {
    return [=] {
        const auto logic = Logic();
        const auto ships = logic ? logic->GetComponent<AirShipLogicComponent>() : nullptr;
        return ships && ships->CheckPayload(type);
    };
}
TutorialCondition BuiltOrKnown(int site, int piece) {
    return [=] {
        if (CodexService::IsPieceUnlocked(piece)) return true;
        const auto logic = Logic();
        if (!logic) return false;
        return std::ranges::any_of(logic->PositionsCache()->GetPiecePositionsByType(site), [&](BoardPosition at) {
            const auto there = logic->GetPieceAt(at);
            const auto building = there ? there->GetComponent<PieceStateComponent>() : nullptr;
            return building && building->State() == BuildingState::InProgress;
        });
    };
}

TutorialCondition CurrencyReaches(std::vector<std::string> currencies, int amount) {
    return [counter = New<Counter>(std::move(currencies), amount)] { return counter->Reached(); };
}
