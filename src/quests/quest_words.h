// What a quest's record may say as it begins and ends. The words of the game's own quests are talks (conversations.h).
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
