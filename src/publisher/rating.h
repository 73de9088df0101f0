// Asks the player to rate the game at moments when they are probably pleased: an islander has woken, the first chest is
// open, the energy lottery has closed. The publisher's service decides whether the question is really shown.
#pragma once
#include "core/entity.h"

class QuestEntity;
class TaskEntity;

class RateAppLogicComponent : public Component<RateAppLogicComponent> {  // A component of the board logic.
public:
    void OnRegisterEntity(ECSEntity& board_logic) override;

private:
    void OnQuestStateChanged(QuestEntity& quest, TaskEntity* task);
    void TryShowRateApp();
};
