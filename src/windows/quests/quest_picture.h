// How quests look: what a task is about, and how far it has come.
#pragma once
#include "engine/ui/label.h"
#include "quests/quest.h"
#include "trade/flights.h"
#include "ui/icon.h"

struct QuestLook {
    static std::string Icon(const TaskEntity& task);
    static std::string Progress(TaskEntity& task);  // "<...>5</...>/8"; empty for a task that counts nothing
    static std::string Amount(TaskEntity& task);    // "x8"
};

// On cards and where a quest is praised: what is asked for, and how many.
class QuestPicture : public Behaviour {
public:
    static void Describe(Fields<QuestPicture>& f);
    void Show(const QuestEntity& quest, bool done);

private:
    Handle<::Icon> icon_;
    Handle<Label> amount_;
    Handle<SceneObject> shine_, checkmark_;
};
