// Texts for the beginning and end of a quest, if its record has them. The game's own quests have conversations instead
// (conversations.h).
#pragma once
#include "core/entity.h"

class QuestIntroComponent : public Component<QuestIntroComponent>, public IECSSerializeable {
public:
    std::vector<std::string> Message;
    void Describe(Members& m) override { m("Message", Message); }
};
class QuestOutroComponent : public Component<QuestOutroComponent>, public IECSSerializeable {
public:
    std::string Message;
    void Describe(Members& m) override { m("Message", Message); }
};
