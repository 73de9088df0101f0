// The market: slots whose goods change every few hours. What a slot may offer, from which level on and how often,
// stands in configs/market.data. Who buys, pays and gets it in one call:
//
//     if (const auto goods = item->Take()) goods->Fly(button);
//
// Pieces wait in an air ship until all windows are closed. market_logic.h knows when there are new goods.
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
enum class MarketGameType { Base, Main, Unicorn, Fluffy, Phoenix };  // the islands on which it is sold; Base: all
enum class MarketItemState {                                         // saved by number
    Lock,                                                            // the player's level is too low
    Normal,                                                          // for sale
    Purchased,                                                       // paid for; only in old saves
    Free,                                                            // waits to be taken
    Claimed,                                                         // sold out
};
std::string_view FieldOf(MarketGameType island);  // they come in the order of GameFieldNames::All

struct MarketDef {  // one thing that a slot may offer
    int Uid = 0;    // of the slot
    int UnlockLevel = 0, Amount = 1;
    int Capacity = 0;  // how often it is to be had; 0: nobody counts
    MarketTabType TabType = MarketTabType::None;
    MarketRandomType RandomType = MarketRandomType::Base;
    MarketItemBundle Bundle = MarketItemBundle::Base;
    MarketGameType GameType = MarketGameType::Base;
    int EventGameType = -1;             // sold only while it runs; -1: always
    std::optional<CurrencyPair> Price;  // none: as the piece says
    ItemWeight Weight;
    bool IsPermanent = false;  // never sold out
    std::string Name, Icon, Description;
    void Describe(Members& m);
};

struct MarketSaveItem;

class MarketItem : public Object {  // a slot
public:
    explicit MarketItem(int uid) : Uid(uid) {}
    const int Uid;

    const MarketDef* Current();       // what it offers, chosen now if need be; none: nothing yet
    const MarketDef* Offer() const {  // the same, and nothing changes
        return index_ < 0 ? nullptr : &defs_[static_cast<std::size_t>(index_)];
    }
    MarketItemState State() const { return state_; }
    bool IsHere() const;  // on this island, and its event runs
    MarketTabType TabType() const;
    int Level() const { return level_; }  // that opens it

    const CurrencyPair& Reward() const { return reward_; }
    const std::optional<CurrencyPair>& Price() const { return price_; }
    bool IsPiece() const;
    std::string Name() const, Icon() const, Description() const;
    bool IsShowCapacity() const;
    int Capacity() const;  // left

    // Pays for it, gives it, and counts it. None, and nothing happens, when it can't be paid or there is nothing to
    // take.
    std::shared_ptr<Earned> Take();
    bool TakeOntoBoard();  // the same; its pieces come onto the board at once

    void Add(MarketDef def);
    void Forget();              // what it offers; not what waits for the player
    void Update(bool isTimer);  // chooses anew; unless the timer wants it, only where there is nothing
    void Restore(const MarketSaveItem& save);
    std::optional<MarketSaveItem> Save() const;  // none while there is nothing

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
    bool IsLoaded() const { return !items_.empty(); }  // otherwise the save keeps what it holds
    const std::vector<std::shared_ptr<MarketItem>>& Items() const { return items_; }
    void UpdateSlots(bool isTimer);  // new goods; without the timer only where there are none
    bool IsAnythingFree(MarketTabType tab = MarketTabType::None) const;  // on a tab, or on any
    Signal<> OnChanged;                                                  // a slot did

    // In the lesson of the market what is taken comes onto the board at once, and the window closes.
    bool IsLesson = false;

private:
    void WatchCharacters();
    std::vector<std::shared_ptr<MarketItem>> items_;
};

struct MarketModel {  // its window
    static constexpr auto kWindow = "MarketWindow";
    MarketTabType OpenTab = MarketTabType::Supplies;
};
