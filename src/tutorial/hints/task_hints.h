// Where on the island can a task be done? The arrow points at the best piece for it, else at what yields such pieces,
// else at a fog, a button or a shop. What the player can reach comes first; then what still lies behind something.
#pragma once
#include "quests/task.h"

class TaskHints : public ITaskHints {
public:
    void Show(TaskEntity& task) override;

    // For others who want to show where something comes from. False: nowhere, at present.
    static bool ShowLamplight();
    static bool ShowIngredient(int piece);
    static bool ShowPiece(int piece, bool itselfToo);  // of a chain of buildings
};
