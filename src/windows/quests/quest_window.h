// The window of one quest: its task, progress and reward, and the chain of the piece that the task is about.
#pragma once
#include "quests/quest.h"

struct QuestWindowModel {
    static constexpr auto kWindow = "QuestWindow";
    Handle<QuestEntity> Quest;
    Later<> OnClosed = {};
};
