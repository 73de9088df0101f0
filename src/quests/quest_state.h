// State of a quest or task. Saved as a number.
#pragma once

enum class QuestState {
    Pending,     // Not started.
    New,         // Started, but without progress.
    InProgress,  // Partly done.
    Completed,   // Done, but the reward wasn't given yet.
    Claimed,     // The reward was given.
};

constexpr bool IsInProgress(QuestState s) { return s == QuestState::New || s == QuestState::InProgress; }
constexpr bool IsCompletedOrClaimed(QuestState s) { return s >= QuestState::Completed; }
