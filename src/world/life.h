// Pieces that are worked on: trees, mines, wonders, beds.
//
// LifeComponent counts the steps of work. A WorkplaceLifeComponent is the work itself. A step is paid, takes a builder
// and some time; then what it yields waits in the piece's store until the player takes it, and the next step can begin.
// After the last one the rewards take the place of the piece.
//
//     class TreeLife : public WorkplaceLifeComponent {
//         CurrencyPair Energy() const override { return PriceOfStep(Current()); }
//         Pieces GetRewards() override { return WhatFalls(Current() - 1); }
//     };
//     GenericPieceBuilder::AddObserver(*piece, New<TreeLife>());
//
// Steps, timers and rewards come back with the island's save.
#pragma once
#include "board/lockers.h"
#include "board/piece.h"
#include "board/piece_board_observer.h"
#include "core/currency.h"
#include "core/currency_pair.h"
#include "core/timer.h"
#include "fields/field_def.h"
#include "world/buildings/workers.h"
#include "world/rewards_store.h"

class LifeComponent : public Component<LifeComponent, ECSEntity> {
public:
    int HP = -1;                                                // steps; -1: it never ends
    int Current() const { return current_; }                    // steps done
    int Value() const { return HP == -1 ? 0 : HP - current_; }  // left
    bool IsDead() const { return HP != -1 && current_ == HP; }
    float GetProgress() const { return Share_(current_); }          // of the steps left, from 1 to 0
    float GetProgressNext() const { return Share_(current_ + 1); }  // after one more

    void Wear(int steps) { SetCurrent(current_ + steps); }
    void Heal(int steps) { SetCurrent(current_ - steps); }

    Handle<Piece> GetPiece() const { return piece_; }
    BoardPosition Cell() const { return piece_->CachedPosition(); }
    BoardPosition StartPosition() const { return piece_->TopPosition(); }  // where what it gives comes out
    void OnRegisterEntity(ECSEntity& piece) override;

protected:
    void SetCurrent(int steps) {
        if (HP != -1) current_ = std::clamp(steps, 0, HP);
    }

private:
    float Share_(int done) const { return HP <= 0 ? 1 : 1 - static_cast<float>(done) / static_cast<float>(HP); }
    int current_ = 0;
    Handle<Piece> piece_;
};

class WorkplaceLifeComponent : public LifeComponent,
                               public IPieceBoardObserver,
                               public ILockerComponent,
                               public IRewardsSource,
                               public ISavedPart {
public:
    static constexpr int kWorkerDelay = 2, kNoWorkerDelay = 1;  // seconds of a short step

    bool IsUseWorker = true;
    Handle<TimerComponent> TimerWork;
    Handle<TimerComponent> TimerCooldown;  // its rest between two steps; most have none
    Handle<RewardsStoreComponent> Rewards;
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }  // it is busy

    // One step, if it can be paid and a builder is free. `isExtra`: a worker piece does it.
    virtual bool Work(bool isExtra);
    virtual void Cancel();  // the player calls the builder back; what was paid is gone

    virtual CurrencyPair Energy() const { return {Currency::Energy, 0}; }  // the price of a step
    virtual std::string Message() const { return {}; }                     // what its bubble asks,
    virtual std::string Price() const;                                     // and its button
    virtual std::string AnalyticsLocation() const { return {}; }
    virtual Handle<TimerComponent> TimerMain() const { return TimerWork; }  // that the player sees
    virtual bool IsHideTimer() const { return TimerWork->Delay == kWorkerDelay; }
    bool IsUseCooldown() const { return static_cast<bool>(TimerCooldown); }

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& piece) override;
    void SaveTo(FieldDefComponent& save) const override;

    Pieces GetRewards() override { return {}; }  // of the step that is done
    void OnRewardsDropped(bool all) override;

protected:
    virtual void Success() {}      // a step is paid, and not counted yet
    virtual void RevertDelay() {}  // it was cancelled
    virtual void OnTimerStart();
    virtual void OnTimerComplete();
    virtual bool IsReplacedByRewards() const { return IsDead(); }
    virtual void Restore(const std::optional<LifeSaveItem>& saved);  // none: it is new here
    virtual std::optional<LifeSaveItem> Save() const;
    void ChangeTimerView(bool isShow);
};

std::string PriceText(const CurrencyPair& price);  // red while the player can't pay it
