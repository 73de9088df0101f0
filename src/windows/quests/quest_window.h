// All about one quest: what is asked for, how far it has come, what it pays, and the chain of the piece it is about.
#pragma once
#include "quests/quest.h"

struct QuestWindowModel {
    static constexpr auto kWindow = "QuestWindow";
    Handle<QuestEntity> Quest;
    Later<> OnClosed = {};  // once
};
