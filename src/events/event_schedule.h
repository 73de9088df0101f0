// Which events are played when. The server decides, or, where there is none, the game's own calendar. Whoever learns a
// schedule hands it to Receive; the games of events follow it.
#pragma once
#include <optional>
#include <string>
#include <tl/expected.hpp>
#include <vector>
#include "core/service.h"
#include "engine/base/json_fwd.h"
#include "engine/base/signal.h"
#include "engine/system/time.h"

struct GameEventServerConfig {  // one occurrence
    std::int32_t Id = 0;
    std::int32_t IntroDuration = 0;  // hours
    std::string Type;                // the name of an EventGameType, or its number; others are passed over
    DateTime Start, End;             // UTC
    std::string ABGroup;             // only for this group of the test "event_game"; empty: for everybody
    std::string ToString() const;    // for the log
};
using GameEventServerConfigs = std::vector<GameEventServerConfig>;

// A server's list, in its order, nothing left out. One date that is none makes all of it worthless.
tl::expected<GameEventServerConfigs, std::string> ParseEventSchedule(const Json& list);

class EventSchedule : public Object {
public:
    const std::optional<GameEventServerConfigs>& Entries() const { return entries_; }  // none: not known yet
    void Receive(GameEventServerConfigs entries) {
        entries_ = std::move(entries);
        OnReceived();
    }
    void Forget() { entries_.reset(); }  // until it is told anew
    Signal<> OnReceived;

private:
    std::optional<GameEventServerConfigs> entries_;
};
class EventScheduleService : public QvService<EventSchedule> {};  // installed before the board is built
