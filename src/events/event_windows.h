// The windows of events: which window an event opens, and the data that each window shows. EventWindows opens them by
// itself at a calm moment when there is news. Call Open() only when the player asks for a window:
//
//     EventWindows::Open(event);
#pragma once
#include <algorithm>
#include "core/currency_pair.h"
#include "core/entity.h"
#include "economy/earned_rewards.h"

class EventGame;
enum class EventGameState;

// Component of the board logic. Add it after EventGamesLogicComponent.
class EventWindows : public Component<EventWindows> {
public:
    static void Open(EventGame& event);
    static void Explain(const EventGame& event);                      // Shows how the event is played.
    static void PointAtPanel(const EventGame& event, float seconds);  // Shows an arrow at the event's token panel.
    // True if the player may see this event now: on the main island all events, on an event's island only its own.
    static bool IsInSight(const EventGame& event);
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Follow(EventGame& event);
    OrderedMap<int, EventGameState> known_;  // Last known state, by event id. Only a new state opens a window.
};

// Windows with the stages of an event, their gifts and the player's progress.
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
// Announces a short event, which begins when the player closes the window. Also used for the end of a season.
struct ShortEvent {
    static constexpr auto kWindow = "ShortEventWindow";
    Handle<EventGame> Event = {};
};
struct SeasonPieces {  // The chain of a season, and the piece to find next.
    static constexpr auto kWindow = "SeasonalEventWindow";
    Handle<EventGame> Event = {};
};

struct EventPreview {  // Announces an event, or tells that an event's island has disappeared.
    static constexpr auto kWindow = "EventPreviewWindow";
    std::string Key = {};          // EventSettings::WindowKey. Selects texts and pictures.
    Handle<EventGame> Event = {};  // Null: the island has disappeared.
    Later<> OnClosed = {};
};

struct EventHint {  // Explains an event or another feature.
    static constexpr auto kWindow = "EventHintWindow";
    std::string Title = {}, Message = {};
    std::string Picture = {};  // Name of a template, without "Hint" at the end.
    int Piece = 0;             // The piece that the picture explains, if any.
};

struct EventAlmost {  // Offers something that the player hasn't finished in time.
    static constexpr auto kWindow = "EventAlmostWindow";
    CurrencyPair Price = {};
    std::vector<CurrencyPair> Rewards = {};
    Later<> OnBuy = {};  // Must pay the price. Called before the window closes.
    Later<> OnClosed = {};
    bool IsNear = true;       // True: the texts say that the player nearly had it.
    bool ComesLater = false;  // True: the player gets it later even without paying.
};

// The following windows celebrate a reward that the player already owns. They open one after the other.
struct InstantReward {  // Reward of a stage. Flies to its currency panel after a tap.
    static constexpr auto kWindow = "InstantRewardWindow";
    static constexpr bool kQueued = true;
    std::string Title = {}, Header = {};
    CurrencyPair Reward = {};
    std::shared_ptr<EarnedRewards> Flight = {};
};
struct AirShipReward {  // Pieces that wait in an air ship over the island.
    static constexpr auto kWindow = "AirShipRewardWindow";
    static constexpr bool kQueued = true;
    struct Picture {
        std::string Id;
        std::optional<Vec2> Screen = {};  // Where the picture flies from, in screen pixels.
    };
    std::vector<Picture> Rewards = {};
    // Shows at most three pictures for `pieces`, for lack of room. `screen`: see Picture.
    void Add(const CurrencyPair& pieces, std::optional<Vec2> screen = {}) {
        Rewards.insert(Rewards.end(), static_cast<std::size_t>(std::clamp(pieces.Amount, 0, 3)),
                       {pieces.Currency, screen});
    }
};
