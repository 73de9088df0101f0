// Shows where on the island the player can work on a task. An arrow points at the best piece for the task. If there is
// none, the arrow points at a piece that yields such pieces, or else at a fog or a button. Pieces within reach come
// first.
#pragma once
#include "quests/task.h"

class TaskHints : public ITaskHints {
public:
    void Show(TaskEntity& task) override;

    // Show where the player can get something. Return false if there is nothing to point at now.
    static bool ShowLamplight();
    static bool ShowIngredient(int piece);
    // `piece`: a piece of a chain of buildings. `itselfToo`: also points at such a piece if the board has one.
    static bool ShowPiece(int piece, bool itselfToo);
};
