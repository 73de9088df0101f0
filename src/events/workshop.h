// The workshop makes one rare thing at a time: it asks for pieces, which the player puts in by tapping them on the
// board, and for lamplight, and takes its time. Then it asks for something else. It stands on the board of the main
// island while its event runs, and after that until what it still makes is done; what it holds is kept in the profile.
//
// Whatever is paid, put in or given out changes in one call: no end of the program falls between. Pieces that it gives
// are in the air ship when the call returns.
#pragma once
#include <set>
#include "core/timer.h"
#include "events/event_definitions.h"
#include "fields/field_controller.h"
#include "merge/board_manipulator.h"

struct EventGameWorkshopSaveComponent;
class WarningMarks;

class Workshop : public Component<Workshop, ECSEntity>, public IBoardTouchGuide, public ISetUpPart {
public:
    static Handle<Workshop> Current();  // none where it can't be reached
    static void Open();                 // goes on with what it was doing
    // The event is over: gives back what it holds, and what it still makes once that is done.
    static void Close();
    static void EmptyForgotten();  // the event ended without her: the same, as soon as she is at home

    enum class State { Waiting, InProgress, Complete };  // saved by number
    State GetState() const { return state_; }
    const std::optional<WorkshopOrder>& Order() const { return order_; }
    std::string Result() const;                              // while a season runs, chests are those of the season
    Handle<TimerComponent> Timer() const { return timer_; }  // runs while it brews
    Signal<> OnChanged;

    int PutIn(const CurrencyPair& price) const;  // so many of an ingredient; of lamplight, what there is of it
    std::vector<CurrencyPair> Missing() const;
    bool IsMissingPieces() const;
    bool IsEmpty() const { return state_ == State::Waiting && put_in_.empty(); }
    // In crystals. Pieces cost no less than another order would, or nobody would look for them. None when some of it
    // can't be had for money, or when it makes nothing that is worth as much.
    std::optional<CurrencyPair> PriceOfMissing() const;

    // These answer false, and nothing happens, when it is not the time for them or they can't be paid.
    bool Brew();
    bool BrewFor(const CurrencyPair& missing);  // paying for what is missing
    bool Claim();                               // what it has made. It thinks of the next order
    bool FinishFor(const CurrencyPair& price);  // and gives it
    // For another order. Answers what that doesn't need of the pieces; none when it can't be paid.
    std::optional<std::vector<CurrencyPair>> Reject(const CurrencyPair& price);
    int TakeBack(const CurrencyPair& price);  // how many of that ingredient came back
    std::vector<CurrencyPair> Empty();        // gives back all that was put in, and what it has made

    void TakeIn(Piece& piece);  // from the board

    bool OnTapPiece(Piece& piece) override;
    void OnRegisterEntity(ECSEntity& board) override;
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;
    void UpdateMarks();  // of the pieces on the board that it could use

private:
    friend struct EventGameWorkshopSaveComponent;
    bool IsReadyForOrders() const;
    bool Wants(int piece) const;  // one more of that type
    void Restore(const EventGameWorkshopSaveComponent& save);
    void ChooseOrder();
    void Change(State state);

    State state_ = State::Waiting;
    std::optional<WorkshopOrder> order_;
    OrderedMap<int, int> put_in_;       // how many of each type
    std::vector<int> chests_{0, 0, 0};  // that it was asked for, small ones first
    Handle<TimerComponent> timer_;
    Handle<WarningMarks> marks_;
    Handle<Piece> asked_;    // whether it is to be put in
    std::set<int> watched_;  // types whose coming and going moves the marks
    std::set<int> leading_;  // types that merge into what is asked for
};
