// The workshop of the event MagicWorkshop. It works on one order at a time: the player puts in pieces by tapping them
// on the board, pays lamplight, waits, and gets a rare piece. The component is on the board of the main island while
// the event runs, and after that until the last order is done. Its state is saved in the profile.
//
// Payments, ingredients and results are booked in the same call, so a save never contains only a part of them. Pieces
// that the player gets are in the air ship when the call returns.
#pragma once
#include <set>
#include "core/timer.h"
#include "events/event_definitions.h"
#include "fields/field_controller.h"
#include "merge/board_manipulator.h"

struct EventGameWorkshopSaveComponent;
class WarningMarks;

class Workshop : public Component<Workshop, ECSEntity>, public IBoardTouchListener, public ISetUpPart {
public:
    static Handle<Workshop> Current();  // Null if this board has no workshop.
    static void Open();                 // Creates the workshop from its saved state.
    // Call when the event is over. Gives back the pieces that were put in. If an order is in progress, the workshop
    // stays until the result is ready, and then gives it to the player.
    static void Close();
    // Like Close(), for an event that ended while the player was away. Call when the main island is loaded.
    static void CloseAfterAbsence();

    enum class State { Waiting, InProgress, Complete };  // Saves use these numbers.
    State GetState() const { return state_; }
    const std::optional<WorkshopOrder>& Order() const { return order_; }
    std::string Result() const;                              // The piece that the order makes, see ReplaceUid().
    Handle<TimerComponent> Timer() const { return timer_; }  // Runs while an order is in progress.
    Signal<> OnChanged;

    // How many pieces of this type were put in. For lamplight: how much the player has, at most the price.
    int AmountPutIn(const CurrencyPair& price) const;
    std::vector<CurrencyPair> Missing() const;
    bool IsMissingPieces() const;
    bool IsEmpty() const { return state_ == State::Waiting && put_in_.empty(); }
    // Price of everything that is missing, in crystals. Null if something isn't for sale, or if the price is higher
    // than the value of the result.
    // All missing pieces together cost at least as much as Reject(). This encourages players to look for the pieces.
    std::optional<CurrencyPair> PriceOfMissing() const;

    // The following actions return false and change nothing if the workshop's state doesn't allow them, or if the
    // player can't pay.
    bool Brew();
    // Buys everything that is missing, and brews. `missing`: the price, see PriceOfMissing().
    bool BrewFor(const CurrencyPair& missing);
    bool Claim();                               // Gives the result to the player and chooses the next order.
    bool FinishFor(const CurrencyPair& price);  // Finishes the order at once.
    // Pays for another order. Returns the pieces that the player gets back, because the new order doesn't need them.
    // Null if the player can't pay.
    std::optional<std::vector<CurrencyPair>> Reject(const CurrencyPair& price);
    int TakeBack(const CurrencyPair& price);  // Gives back the pieces of this type, and returns their number.
    // Gives back all pieces that were put in, and the result if it is ready. Returns these pieces.
    std::vector<CurrencyPair> Empty();

    void PutPieceIn(Piece& piece);  // Puts a piece from the board into the workshop, in the next board step.

    bool OnTapPiece(Piece& piece) override;
    void OnRegisterEntity(ECSEntity& board) override;
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;
    void UpdateMarks();  // Marks the pieces on the board that the order needs.

private:
    friend struct EventGameWorkshopSaveComponent;
    bool IsReadyForOrders() const;
    bool Wants(int piece) const;  // True if the order needs one more piece of this type.
    void Restore(const EventGameWorkshopSaveComponent& save);
    void ChooseOrder();
    void Change(State state);

    State state_ = State::Waiting;
    std::optional<WorkshopOrder> order_;
    OrderedMap<int, int> put_in_;  // Number of pieces by type.
    // Number of small, medium and large chests ordered so far. At most 3 of each size are ordered.
    std::vector<int> chests_{0, 0, 0};
    Handle<TimerComponent> timer_;
    Handle<WarningMarks> marks_;
    Handle<Piece> asked_;    // The piece above which a bubble asks whether to put it in.
    std::set<int> watched_;  // When pieces of these types are added or removed, the marks are updated.
    std::set<int> leading_;  // Marked types that merge into a needed piece.
};
