// Pieces that take several steps of work: trees, mines, wonders, beds.
//
// LifeComponent counts the steps. WorkplaceLifeComponent does them: a step has a price, and most steps need a builder.
// When the time of a step is over, its rewards wait in the piece's store until the player takes them. Then the next
// step can begin. By default, the rewards of the last step replace the piece.
//
//     class TreeLife : public WorkplaceLifeComponent {
//         CurrencyPair Energy() const override { return PriceOfStep(Current()); }
//         Pieces GetRewards() override { return WhatFalls(Current() - 1); }
//     };
//     GenericPieceBuilder::AddObserver(*piece, New<TreeLife>());
//
// The island's save keeps steps, timers and rewards.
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
    int HP = -1;                                                // Number of steps. -1: endless.
    int Current() const { return current_; }                    // Steps done. Always 0 if endless.
    int Value() const { return HP == -1 ? 0 : HP - current_; }  // Steps left. 0 if endless.
    bool IsDead() const { return HP != -1 && current_ == HP; }
    float GetProgress() const { return FractionLeft(current_); }          // Fraction of steps left.
    float GetProgressNext() const { return FractionLeft(current_ + 1); }  // Fraction of steps left after one more step.

    void CompleteSteps(int steps) { SetCurrent(current_ + steps); }
    void Heal(int steps) { SetCurrent(current_ - steps); }

    Handle<Piece> GetPiece() const { return piece_; }
    BoardPosition Cell() const { return piece_->CachedPosition(); }
    BoardPosition StartPosition() const { return piece_->TopPosition(); }  // Where earned currencies appear.
    void OnRegisterEntity(ECSEntity& piece) override;

protected:
    void SetCurrent(int steps) {
        if (HP != -1) current_ = std::clamp(steps, 0, HP);
    }

private:
    float FractionLeft(int done) const { return HP <= 0 ? 1 : 1 - static_cast<float>(done) / static_cast<float>(HP); }
    int current_ = 0;
    Handle<Piece> piece_;
};

class WorkplaceLifeComponent : public LifeComponent,
                               public IPieceBoardObserver,
                               public ILockerComponent,
                               public IRewardsSource,
                               public ISavedPart {
public:
    // Seconds that a short step takes: with a builder, and without.
    static constexpr int kWorkerDelay = 2, kNoWorkerDelay = 1;

    bool IsUseWorker = true;
    Handle<TimerComponent> TimerWork;
    // Runs during the pause between two steps, for example while a bed grows the next harvest. Null if the piece needs
    // no pause.
    Handle<TimerComponent> TimerCooldown;
    Handle<RewardsStoreComponent> Rewards;
    // The piece is locked from the start of a step until the rewards are taken, so that no other step can begin.
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }

    // Begins a step. Returns false if the player can't pay or no builder is free. `isExtra`: the step needs no builder.
    virtual bool Work(bool isExtra);
    virtual void Cancel();  // Cancels the step and frees the builder. The player gets no refund.

    virtual CurrencyPair Energy() const { return {Currency::Energy, 0}; }  // Price of the next step.
    virtual std::string Message() const { return {}; }                     // Text of the piece's bubble.
    virtual std::string Price() const;                                     // Text of the bubble's button.
    virtual std::string AnalyticsLocation() const { return {}; }
    // Runs while the piece is busy. Hints and lessons check this timer.
    virtual Handle<TimerComponent> TimerMain() const { return TimerWork; }
    virtual bool IsHideTimer() const { return TimerWork->Delay == kWorkerDelay; }
    bool IsUseCooldown() const { return static_cast<bool>(TimerCooldown); }

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& piece) override;
    void SaveTo(FieldDefComponent& save) const override;

    Pieces GetRewards() override { return {}; }  // Rewards of the step just done.
    void OnRewardsDropped(bool all) override;

protected:
    virtual void Success() {}      // Called when a step is paid, before it is counted.
    virtual void RevertDelay() {}  // Resets the timer's delay after a step was cancelled or loaded.
    virtual void OnTimerStart();
    virtual void OnTimerComplete();
    virtual bool IsReplacedByRewards() const { return IsDead(); }
    virtual void Restore(const std::optional<LifeSaveItem>& saved);  // `saved` is empty if no step was done yet.
    virtual std::optional<LifeSaveItem> Save() const;
    void ChangeTimerView(bool isShow);
};

std::string PriceText(const CurrencyPair& price);  // Red if the player can't pay.
