// The icon, progress and amount of a quest's task, as all windows show them.
#pragma once
#include "engine/ui/label.h"
#include "quests/quest.h"
#include "trade/flights.h"
#include "ui/icon.h"

struct QuestLook {
    static std::string Icon(const TaskEntity& task);
    // A text such as "5/8", with tags for font and colours. Empty if the task counts nothing.
    static std::string Progress(TaskEntity& task);
    // A text such as "x8", with tags for the font. Empty if the task counts nothing, and for the task of a season.
    static std::string Amount(TaskEntity& task);
};

// The icon and amount of a quest's first task. `done`: adds a check mark.
class QuestPicture : public Behaviour {
public:
    static void Describe(Fields<QuestPicture>& f);
    void Show(const QuestEntity& quest, bool done);

private:
    Handle<::Icon> icon_;
    Handle<Label> amount_;
    Handle<SceneObject> shine_, checkmark_;
};
