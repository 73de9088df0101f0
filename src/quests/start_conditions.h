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

// The player's level that it waits for, or that of the fog. None: it holds, or waits for something else.
std::optional<int> AwaitedLevel(const QuestStartConditionComponent& condition);

const char* QuestOfFirstTrees();  // players without builders get another
