// What is seen of the events: which window each of them opens, and what the windows show. Nobody need ask for them:
// this part of the board follows the events and shows what is new at a calm moment.
//
//     EventWindows::Open(event);  // the player asks for it
#pragma once
#include <algorithm>
#include "core/currency_pair.h"
#include "core/entity.h"
#include "economy/earned.h"

class EventGame;
enum class EventGameState;

class EventWindows : public Component<EventWindows> {  // of the board logic, after the events
public:
    static void Open(EventGame& event);
    static void Explain(const EventGame& event);                      // how it is played
    static void PointAtPanel(const EventGame& event, float seconds);  // of its tokens
    static bool IsInSight(const EventGame& event);                    // at home all are, on an island only its own
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Follow(EventGame& event);
    OrderedMap<int, EventGameState> known_;  // by the event's id
};

// The stages of an event, what each of them gives, and how far the player has come.
struct RushStages {
    static constexpr auto kWindow = "EventWindow";
    Handle<EventGame> Event = {};
};
struct IslandStages {
    static constexpr auto kWindow = "EventSecondWindow";
    Handle<EventGame> Event = {};
};
struct WorkshopOrders {
    static constexpr auto kWindow = "WorkshopEventWindow";
    Handle<EventGame> Event = {};
};
struct ShortEvent {  // that begins once the player has read of it; also the end of a season
    static constexpr auto kWindow = "ShortEventWindow";
    Handle<EventGame> Event = {};
};
struct SeasonPieces {  // what a season brings, and what is to be found next
    static constexpr auto kWindow = "SeasonalEventWindow";
    Handle<EventGame> Event = {};
};

struct EventPreview {  // an event is about to begin, or an island has gone
    static constexpr auto kWindow = "EventPreviewWindow";
    std::string Key = {};          // of the event's texts and pictures
    Handle<EventGame> Event = {};  // none: it has gone
    Later<> OnClosed = {};
};

struct EventHint {  // how something is played
    static constexpr auto kWindow = "EventHintWindow";
    std::string Title = {}, Message = {};
    std::string Picture = {};  // a template's name without the "Hint" at its end
    int Piece = 0;             // that it is about, where the picture asks for one
};

struct EventAlmost {  // time ran out for something, which can still be had
    static constexpr auto kWindow = "EventAlmostWindow";
    CurrencyPair Price = {};
    std::vector<CurrencyPair> Rewards = {};
    Later<> OnBuy = {};  // pays for it, while the window is still there
    Later<> OnClosed = {};
    bool IsNear = true;       // she nearly had it. Otherwise nothing is made of that, and nobody hurries her
    bool ComesLater = false;  // without being paid for
};

// Celebrations, one after the other. What they show is the player's already.
struct InstantReward {  // of a stage: it flies to the purse at a tap
    static constexpr auto kWindow = "InstantRewardWindow";
    static constexpr bool kWaits = true;
    std::string Title = {}, Header = {};
    CurrencyPair Reward = {};
    std::shared_ptr<Earned> Flight = {};
};
struct AirShipReward {  // pieces: the air ship that brings them waits over the island
    static constexpr auto kWindow = "AirShipRewardWindow";
    static constexpr bool kWaits = true;
    struct Picture {
        std::string Id;
        std::optional<Vec2> Screen = {};  // where it was seen last
    };
    std::vector<Picture> Rewards = {};
    void Add(const CurrencyPair& pieces, std::optional<Vec2> screen = {}) {  // three fit into the basket
        Rewards.insert(Rewards.end(), static_cast<std::size_t>(std::clamp(pieces.Amount, 0, 3)),
                       {pieces.Currency, screen});
    }
};
