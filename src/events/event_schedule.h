// The schedule: when each event runs. It comes from the server or, in games without one, from EventCalendar. Both pass
// it to Receive(). EventGamesLogicComponent begins and ends the events accordingly.
#pragma once
#include <optional>
#include <string>
#include <tl/expected.hpp>
#include <vector>
#include "core/service.h"
#include "engine/base/json_fwd.h"
#include "engine/base/signal.h"
#include "engine/system/time.h"

struct GameEventServerConfig {  // One occurrence of an event.
    std::int32_t Id = 0;
    std::int32_t IntroDuration = 0;  // Length of the announcement, in hours.
    std::string Type;                // Name or number of an EventGameType. Events of other types are ignored.
    DateTime Start, End;             // In UTC.
    std::string ABGroup;             // Group of the A/B test "event_game". Empty: all players.
    std::string ToString() const;    // For the log.
};
using GameEventServerConfigs = std::vector<GameEventServerConfig>;

// Reads the server's list, in the same order. Returns an error if any date is invalid.
tl::expected<GameEventServerConfigs, std::string> ParseEventSchedule(const Json& list);

class EventSchedule : public Object {
public:
    // No value if the schedule isn't known yet.
    const std::optional<GameEventServerConfigs>& Entries() const { return entries_; }
    void Receive(GameEventServerConfigs entries) {
        entries_ = std::move(entries);
        OnReceived();
    }
    void Forget() { entries_.reset(); }  // Entries() has no value until the next Receive().
    Signal<> OnReceived;

private:
    std::optional<GameEventServerConfigs> entries_;
};
// ServerSideConfigInitComponent creates the schedule at start-up, before the board is built.
class EventScheduleService : public QvService<EventSchedule> {};
