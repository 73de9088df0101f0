#include "app/queue_init.h"
#include "board/first_board.h"
#include "core/asset_bundles.h"
#include "core/queue_conditions.h"
#include "merge/match_progress.h"
#include "profile/field_condition.h"
#include "progress/level_condition.h"
#include "quests/quest_condition.h"
#include "render/no_board_animation_processor.h"
#include "trade/looked_at.h"
#include "tutorial/progress.h"
#include "ui/window_conditions.h"
#include "views/open_question.h"

void QueueInitComponent::Execute() {
    auto queue = New<QueueManager>();
    QueueService::SetManager(queue);
    const auto is_question_open = [] {
        const auto question = BoardPart<OpenQuestion>();
        return question && question->IsThere();
    };
    const auto is_merging = [] {
        const auto merges = BoardPart<MatchProgressComponent>();
        return merges && merges->AnyMatchInProgress();
    };
    // Conditions are checked in this order.
    queue->AddConditionProcessor(New<OpenedWindowsQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<WindowClosedQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<CalmQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<RestingHandsConditionProcessor>(is_question_open, is_merging));
    queue->AddConditionProcessor(New<NoMatchInProgressQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<NoBoardAnimationInProgressQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<ElapsedTimeQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<IsSpecificBundlesCachedQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<IsAnyBundleStatusQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<IsAllBundleStatusQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<IsWindowCloseTriggeredQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<IsInternetConnectionChangedConditionProcessorComponent>());
    queue->AddConditionProcessor(New<AutoCheckQueueConditionProcessorComponent>());
    queue->AddConditionProcessor(New<TutorialConditionProcessorComponent>());
    queue->AddConditionProcessor(New<CheckQuestProcessor>());
    queue->AddConditionProcessor(New<LevelConditionProcessor>());
    queue->AddConditionProcessor(New<CheckFieldConditionProcessor>());
    queue->AddConditionProcessor(New<LookedAtConditionProcessor>(is_question_open, is_merging));
    Complete();
}
