// How far a quest or a task has come. Saved by number.
#pragma once

enum class QuestState {
    Pending,     // made, not yet started
    New,         // nothing done for it yet
    InProgress,  // something is
    Completed,   // all done, the reward waits
    Claimed,     // the reward was given
};

constexpr bool IsInProgress(QuestState s) { return s == QuestState::New || s == QuestState::InProgress; }
constexpr bool IsCompletedOrClaimed(QuestState s) { return s >= QuestState::Completed; }
