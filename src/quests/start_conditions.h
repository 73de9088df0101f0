// What must hold before a quest is offered, or before a task may be drawn for the day. The tables name a condition by
// its class: see start_conditions.cpp for all of them.
#pragma once
#include "core/lessons.h"
#include "core/record.h"
#include "core/service.h"

class QuestStartConditionComponent : public IECSSerializeable {
public:
    std::string Id;             // the word by which tables are written
    std::string Value, Value2;  // what it asks for
    void Describe(Members& m) override;
    virtual bool Check() const = 0;

protected:
    virtual bool IsReadable() const { return true; }  // false: Value can't mean anything here
};

// It waits for a level up to this one, or for a fog that can be lifted at a level up to that one.
bool HoldsSoon(const QuestStartConditionComponent& condition, int level, int fog_level);

const char* QuestOfFirstTrees();  // players without builders get another
