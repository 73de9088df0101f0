// Buildings take their time. In their chains a building site stands before each of them: the type just before it, which
// merges lead to. It waits for a builder, and when his time is over it merges with itself, into what it was to be.
//
//            a tap        a builder           his time is over
//     Warning <-> Waiting ----> InProgress -------> Complete
//
// While it waits a bubble asks for the builder; without it a mark does, as long as one is free. What takes a moment
// only stands at once. Plinths and mines run the same way.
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

enum class BuildingState {  // saved by number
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
    BuildingState StartState = BuildingState::Waiting;  // of a new one

    BuildingState State() const { return state_; }
    void SetState(BuildingState state);
    Signal<> OnChangeState;
    std::shared_ptr<IBoardAction> ForceChangeStateToComplete();  // done at once; the merge, if there was one

    static constexpr int kSendWorker = -1;
    // Or a worker piece does it, which takes so many seconds off. False: it doesn't begin.
    bool Work(int delay = kSendWorker);
    virtual void Cancel();  // calls the builder back
    void OnChange();        // a tap while nothing is being built
    void OfferToSkip();     // a tap while it is

    // A worker piece that would finish it at once, while no builder is free.
    Handle<BaseWorkerPieceBoardObserver> FindExtraWorker(bool on_his_way = false) const;  // or only one who is here

    int Becomes() const;           // the type that will stand there
    virtual int Duration() const;  // seconds, fewer while an event shortens them
    Handle<TimerComponent> Timer() const { return GetComponent<TimerComponent>(); }
    Handle<Piece> GetPiece() const { return piece_; }

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& piece) override;
    void SaveTo(FieldDefComponent& save) const override;

protected:
    virtual void InitDefParameters();  // once it stands on its piece
    virtual bool UsesWorker() const { return true; }
    virtual Handle<BubbleView> SetBubbleData();  // what asks for the builder
    virtual bool Engage(int delay);              // whoever does the work is there, and all is paid
    virtual void OnStart();
    virtual void OnComplete();
    void SetDuration(int seconds) { duration_ = seconds; }
    int UsualDuration() const { return duration_; }
    void HideBubble(bool warns);
    void Begin(int delay);  // the builder is there, or all is paid

private:
    void OnWaiting();
    void ShowMark();
    void Merge();
    bool ComesQuietly() const;
    bool StandsAtOnce() const;
    std::string Location() const;  // for reports
    BuildingState state_ = BuildingState::Default;
    int duration_ = 0;
    Handle<Piece> piece_;
    std::shared_ptr<IBoardAction> merge_;
};

// Nobody is sent there: it is paid for, and builds itself. So they do it on the islands of events.
class PaidPieceStateComponent : public PieceStateComponent {
protected:
    void InitDefParameters() override;
    bool Engage(int delay) override;
    bool UsesWorker() const override { return false; }
    Handle<BubbleView> SetBubbleData() override;

private:
    CurrencyPair price_;
};

// Out of use until a piece of some type stands on the board: a mine that waits for a wonder.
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
