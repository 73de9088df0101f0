// Conditions for offering a quest or drawing a daily task. Tables name a condition by its class. All of these classes
// are in start_conditions.cpp.
#pragma once
#include "core/lessons.h"
#include "core/record.h"
#include "core/service.h"

class QuestStartConditionComponent : public IECSSerializeable {
public:
    std::string Id;             // Short name of the class, such as "PlayerLevel".
    std::string Value, Value2;  // The meaning depends on the class.
    void Describe(Members& m) override;
    virtual bool Check() const = 0;

protected:
    virtual bool IsReadable() const { return true; }  // False if `Value` is invalid.
};

// True if the condition isn't met yet, but waits for a player level up to `level`, or for a fog that can be lifted at a
// level up to `fog_level`.
bool HoldsSoon(const QuestStartConditionComponent& condition, int level, int fog_level);

// Id of the quest that asks the player to clear the first trees. Players who work without builders have another quest
// for it, see WorksWithoutBuilders().
const char* QuestOfFirstTrees();
