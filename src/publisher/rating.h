// Asks for the player's rating, through the publisher, when she has reason to be pleased: an islander woke, a chest was
// opened, the lottery closed. The publisher decides whether and how often she is really asked.
#pragma once
#include "core/entity.h"

class QuestEntity;
class TaskEntity;

class RateAppLogicComponent : public Component<RateAppLogicComponent> {  // of the board logic
public:
    void OnRegisterEntity(ECSEntity& board_logic) override;

private:
    void OnQuestStateChanged(QuestEntity& quest, TaskEntity* task);
    void TryShowRateApp();
};
