// The market: slots whose goods change every few hours (market_logic.h). configs/market.data lists what each slot may
// offer, from which player level on, and how many are in stock. Take() pays for the goods and gives them to the player:
//
//     if (const auto goods = item->Take()) goods->Fly(button);
//
// Bought pieces arrive in an air ship when all windows are closed.
#pragma once
#include "core/event_games.h"
#include "core/game_data.h"
#include "core/item_weight.h"
#include "economy/currency_helper.h"

enum class MarketTabType { None = -1, Coins, Supplies, Building, Magic, Island };
enum class MarketRandomType {
    Base,
    BasePiecesEasy,
    BasePiecesNormal,
    BasePiecesHard,
    BasePiecesUnreal,
    Ingredients,
    BaseChestsFirst,
    BaseChestsSecond,
    BaseChestsLast,
    NPCChests,
    Worker,
    SeasonalPieces,
    NPCPieces,
};
enum class MarketItemBundle { Base, IngredientsEasy, IngredientsHard, Chests, Pieces, Wonder };
// The island on which something is sold. Base: all islands.
enum class MarketGameType { Base, Main, Unicorn, Fluffy, Phoenix };
enum class MarketItemState {  // Saves use these numbers.
    Lock,                     // The player's level is too low.
    Normal,                   // For sale.
    Purchased,                // Paid for. Only in old saves.
    Free,                     // Free, and not taken yet.
    Claimed,                  // Sold out.
};
// The island's name. MarketGameType lists the islands in the order of GameFieldNames::All.
std::string_view FieldOf(MarketGameType island);

struct MarketDef {  // Something that a slot may offer.
    int Uid = 0;    // Uid of the slot.
    int UnlockLevel = 0, Amount = 1;
    int Capacity = 0;  // Number in stock. 0 if IsPermanent.
    MarketTabType TabType = MarketTabType::None;
    MarketRandomType RandomType = MarketRandomType::Base;
    MarketItemBundle Bundle = MarketItemBundle::Base;
    MarketGameType GameType = MarketGameType::Base;
    int EventGameType = -1;             // Sold only while this event runs. -1: always.
    std::optional<CurrencyPair> Price;  // Empty: the piece's own price. Free if the piece has none.
    ItemWeight Weight;
    bool IsPermanent = false;  // Never sold out.
    std::string Name, Icon, Description;
    void Describe(Members& m);
};

struct MarketSaveItem;

class MarketItem : public Object {  // A slot of the market.
public:
    explicit MarketItem(int uid) : Uid(uid) {}
    const int Uid;

    // Chooses goods if the slot has none yet. Null if there is nothing to offer.
    const MarketDef* Current();
    const MarketDef* Offer() const {  // Like Current(), but chooses nothing.
        return index_ < 0 ? nullptr : &defs_[static_cast<std::size_t>(index_)];
    }
    MarketItemState State() const { return state_; }
    // True if the goods are sold on the played island now. Goods of an event are sold only while the event runs.
    bool IsHere() const;
    MarketTabType TabType() const;
    int Level() const { return level_; }  // Player level that unlocks the slot.

    const CurrencyPair& Reward() const { return reward_; }
    const std::optional<CurrencyPair>& Price() const { return price_; }
    bool IsPiece() const;
    std::string Name() const, Icon() const, Description() const;
    bool IsShowCapacity() const;
    int Capacity() const;  // How many are left.

    // Pays for the goods, gives them to the player and reduces the stock. Returns null, and changes nothing, if the
    // player can't pay or the slot has nothing to take.
    std::shared_ptr<EarnedRewards> Take();
    bool TakeOntoBoard();  // Like Take(), but puts pieces onto the board at once.

    void Add(MarketDef def);
    void Forget();  // Removes the goods, unless they are free and not taken yet.
    // Chooses new goods.
    // If `isTimer` is true: always, except if the slot has free goods that the player hasn't taken yet.
    // If `isTimer` is false: only if the slot is locked or has no goods.
    void Update(bool isTimer);
    void Restore(const MarketSaveItem& save);
    std::optional<MarketSaveItem> Save() const;  // Empty if the slot has no goods.

private:
    void SetState(MarketItemState state);
    void SetPrice();
    bool Pay();
    void Sold();

    std::vector<MarketDef> defs_;
    int index_ = -1, level_ = INT32_MAX, capacity_ = -1;
    MarketItemState state_ = MarketItemState::Lock;
    CurrencyPair reward_;
    std::optional<CurrencyPair> price_;
};

class MarketDataManager : public Component<MarketDataManager, DataManager> {
public:
    void Reload() override;
    bool IsLoaded() const { return !items_.empty(); }  // If false, the table is broken, and saves keep their old slots.
    const std::vector<std::shared_ptr<MarketItem>>& Items() const { return items_; }
    // Calls MarketItem::Update() for all slots. If `isTimer` is true, first calls Forget() for all slots.
    void UpdateSlots(bool isTimer);
    bool IsAnythingFree(MarketTabType tab = MarketTabType::None) const;  // `None`: on any tab.
    Signal<> OnChanged;                                                  // Raised when a slot has changed.

    // True during the lesson about the market, until the player takes something. In this lesson, the window closes
    // after the purchase, and the piece is put onto the board at once.
    bool IsLesson = false;

private:
    void WatchCharacters();
    std::vector<std::shared_ptr<MarketItem>> items_;
};

struct MarketModel {  // Opens the market's window.
    static constexpr auto kWindow = "MarketWindow";
    MarketTabType OpenTab = MarketTabType::Supplies;
};
