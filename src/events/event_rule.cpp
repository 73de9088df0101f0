#include "events/event_rule.h"
#include <map>

static std::map<EventGameType, EventRule::Make>& Makers() {
    static std::map<EventGameType, EventRule::Make> makers;
    return makers;
}
void EventRule::Add(EventGameType type, Make make) { Makers()[type] = make; }
std::shared_ptr<EventRule> EventRule::Of(EventGameType type) {
    const auto found = Makers().find(type);
    return found == Makers().end() ? nullptr : found->second();
}

void EventRule::OnRegisterEntity(ECSEntity& game) {
    game_ = dynamic_cast<EventGame*>(&game);
    Begin();
}
BoardController& EventRule::Board() const { return *BoardService::Current()->FirstBoard(); }
