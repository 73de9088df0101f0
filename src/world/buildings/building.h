// Building sites. In a chain, the type before a building is its site. Merging makes the site, a builder works on it for
// some time, and then the site turns into the building by itself:
//
//     Warning <-- tap --> Waiting -- builder sent --> InProgress -- time is over --> Complete
//
// Waiting: a bubble asks for a builder. Warning: the bubble is closed, and a mark is shown while a builder is free.
// Sites that need only a few seconds finish without a builder. Plinths and mines use the same component.
#pragma once
#include "board/board_actions.h"
#include "board/piece_board_observer.h"
#include "core/currency_pair.h"
#include "core/timer.h"
#include "fields/field_def.h"
#include "pieces/piece_builders.h"
#include "views/view_type.h"

class BaseWorkerPieceBoardObserver;
class BubbleView;
class Piece;

enum class BuildingState {  // Saves use these numbers.
    Default,
    Waiting,
    Warning,
    InProgress,
    Complete,
    LockedWithCondition
};

class PieceStateComponent : public Component<PieceStateComponent, ECSEntity>,
                            public IPieceBoardObserver,
                            public ISavedPart {
public:
    BuildingState StartState = BuildingState::Waiting;  // The first state of a new site.

    BuildingState State() const { return state_; }
    void SetState(BuildingState state);
    Signal<> OnChangeState;
    // Finishes the work at once. Returns the board action that has turned the site into the building: don't perform it
    // again. Null if there was none.
    std::shared_ptr<IBoardAction> ForceChangeStateToComplete();

    static constexpr int kSendWorker = -1;
    // Starts the work. `delay`: kSendWorker to send a builder; otherwise a red-cap does the work and saves this many
    // seconds. Returns false if the work can't start.
    bool Work(int delay = kSendWorker);
    virtual void Cancel();  // Stops the work and frees the builder.
    void OnChange();        // Opens or closes the bubble. Call when the player taps a site before the work.
    // Offers to finish the work now, for a price. Call when the player taps a site during the work.
    void OfferToSkip();

    // Returns a red-cap that can finish this building at once. Null if there is none, or if a builder is free.
    // `include_locked`: also red-caps in locked cells, such as those that are still flying to their cell.
    Handle<BaseWorkerPieceBoardObserver> FindExtraWorker(bool include_locked = false) const;

    int Becomes() const;           // Type of the finished building.
    virtual int Duration() const;  // In seconds. Shorter during some events.
    Handle<TimerComponent> Timer() const { return GetComponent<TimerComponent>(); }
    Handle<Piece> GetPiece() const { return piece_; }

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& piece) override;
    void SaveTo(FieldDefComponent& save) const override;

protected:
    virtual void InitDefParameters();  // Reads the site's data from the tables. Called when the piece is created.
    virtual bool UsesWorker() const { return true; }
    virtual Handle<BubbleView> SetBubbleData();  // The bubble that asks for a builder. Null if there is none.
    // Gets a builder and pays the price, if the site needs them. Returns false if the work can't start.
    virtual bool PrepareWork(int delay);
    virtual void OnStart();
    virtual void OnComplete();
    void SetDuration(int seconds) { duration_ = seconds; }
    int UsualDuration() const { return duration_; }
    void HideBubble(bool shows_mark);
    void Begin(int delay);  // Starts the work. Call after PrepareWork().

private:
    void OnWaiting();
    void ShowMark();
    void Merge();
    bool ComesQuietly() const;
    bool StandsAtOnce() const;
    std::string Location() const;  // For analytics.
    BuildingState state_ = BuildingState::Default;
    int duration_ = 0;
    Handle<Piece> piece_;
    std::shared_ptr<IBoardAction> merge_;
};

// Sites on event islands. The player pays for the work instead of sending a builder.
class PaidPieceStateComponent : public PieceStateComponent {
protected:
    void InitDefParameters() override;
    bool PrepareWork(int delay) override;
    bool UsesWorker() const override { return false; }
    Handle<BubbleView> SetBubbleData() override;

private:
    CurrencyPair price_;
};

// For mines that stay locked until a wonder is built. `WaitForPiece`: the type of the wonder.
class LockedPieceStateComponent : public PieceStateComponent {
public:
    LockedPieceStateComponent() { StartState = BuildingState::LockedWithCondition; }
    int WaitForPiece = -1;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;

protected:
    virtual void Unlock() { SetState(BuildingState::Complete); }

private:
    void TryUnlock();
};

void AddBuildings(PieceBuilders& builders);
