#include "quests/start_conditions.h"
#include <algorithm>
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "core/currency.h"
#include "core/event_games.h"
#include "engine/base/enum_names.h"
#include "engine/system/plain_text.h"
#include "fields/fogs_data_manager.h"
#include "profile/ab_tests.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"
#include "quests/quests_data_manager.h"
#include "quests/task_kinds.h"

void QuestStartConditionComponent::Describe(Members& m) {
    m("Id", Id)("Value", Value)("Value2", Value2);
    if (m.Reading() && !IsReadable()) m.Fail("invalid value: " + Value);
}

namespace {
using Condition = QuestStartConditionComponent;

template <bool (*holds)(const Condition&)>
struct When : Condition {
    bool Check() const override { return holds(*this); }
};
template <bool (*holds)(int number)>
struct WhenNumber : Condition {
    bool Check() const override { return holds(*ReadInt(Value)); }
    bool IsReadable() const override { return ReadInt(Value).has_value(); }
};

bool QuestCompleted(const Condition& c) {
    const auto quests = GameData<QuestsDataManager>();
    return quests && quests->IsQuestCompleted(c.Value);
}
bool IsFogCleared(const Condition& c) {
    const auto fogs = GameData<FogsDataManager>();
    return fogs && fogs->IsFogCleared(c.Value);
}
bool FogNotCleared(const Condition& c) { return !IsFogCleared(c); }
bool PieceUnlocked(const Condition& c) { return CodexService::IsPieceUnlocked(PieceType::Parse(c.Value)); }
bool PieceNotUnlocked(const Condition& c) { return !PieceUnlocked(c); }
bool AbTestGroup(const Condition& c) {
    const auto tests = GameData<AbTestDataManager>();
    return tests && !c.Value2.empty() && tests->GetGroupForTest(c.Value) == c.Value2;
}
bool EventGameInProgress(const Condition& c) {
    const auto type = EventNamed(c.Value);
    return type && EventGamesService::IsInProgress(*type);
}

bool PlayerLevel(int level) {
    const auto hub = GameDataService::Current();
    return hub && hub->Profile && hub->Profile->GetStorageItem(Currency::Level).Amount >= level;
}
template <class Kind>
bool MaxActiveQuests(int count) {
    const auto quests = GameData<QuestsDataManager>();
    // Quests of a season stay active until the season ends, so they don't count.
    const auto can_be_done = [](auto& quest) {
        return !dynamic_cast<const TaskSeasonalPieceEntity*>(quest->FirstTask().Get());
    };
    return quests && std::ranges::count_if(quests->ActiveQuestsOf<Kind>(), can_be_done) <= count;
}
bool TutorialStep(int step) { return TutorialProgressService::IsCompeted(step); }
// True if enough trees are left for a task. Trees don't grow back: new ones are found only under fog.
bool TreesStanding(int count) {
    const auto pieces = BoardPart<PiecePositionsCacheComponent>();
    return pieces && std::ssize(pieces->GetPiecePositionsByFilter(PieceTypeFilter::Tree)) >= count;
}

template <bool holds>
struct Constant : Condition {
    bool Check() const override { return holds; }
};

#define CONDITION(word, ...) const InRecords<__VA_ARGS__> word##_("QuestStartCondition" #word "Component")
CONDITION(AlwaysFalse, Constant<false>);
CONDITION(AlwaysTrue, Constant<true>);
CONDITION(QuestCompleted, When<QuestCompleted>);
CONDITION(FogCleared, When<IsFogCleared>);
CONDITION(FogNotCleared, When<FogNotCleared>);
CONDITION(PieceUnlocked, When<PieceUnlocked>);
CONDITION(PieceNotUnlocked, When<PieceNotUnlocked>);
CONDITION(AbTestGroup, When<AbTestGroup>);
CONDITION(EventGameInProgress, When<EventGameInProgress>);
CONDITION(PlayerLevel, WhenNumber<PlayerLevel>);
CONDITION(MaxActiveStoryQuestsCount, WhenNumber<MaxActiveQuests<StoryQuestEntity>>);
CONDITION(MaxActiveRecurringQuestsCount, WhenNumber<MaxActiveQuests<RecurringQuestEntity>>);
CONDITION(TutorialStep, WhenNumber<TutorialStep>);
CONDITION(TreesStanding, WhenNumber<TreesStanding>);
#undef CONDITION
}  // namespace

bool HoldsSoon(const QuestStartConditionComponent& condition, int level, int fog_level) {
    if (condition.Check()) return false;
    if (dynamic_cast<const WhenNumber<PlayerLevel>*>(&condition)) return *ReadInt(condition.Value) <= level;
    const auto fogs = GameData<FogsDataManager>();
    const bool is_fog = dynamic_cast<const When<IsFogCleared>*>(&condition);
    const auto at = is_fog && fogs ? fogs->GetFogPositionByUid(condition.Value) : std::nullopt;
    return at && fogs->GetDef(*at)->Level <= fog_level;
}

const char* QuestOfFirstTrees() { return WorksWithoutBuilders() ? "414_KillTree" : "3_KillTree"; }
