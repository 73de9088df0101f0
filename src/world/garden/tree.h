// The work on trees and other obstacles. For prices and drops, see obstacles.h.
#pragma once
#include "pieces/piece_builders.h"
#include "world/life.h"

class ObstacleLifeComponent : public WorkplaceLifeComponent {
public:
    explicit ObstacleLifeComponent(bool isUseWorker = true) : wants_worker_(isUseWorker) {}

    bool Work(bool isExtra) override;
    void Cancel() override;
    CurrencyPair Energy() const override;
    std::string Message() const override;
    std::string Price() const override;
    std::string AnalyticsLocation() const override { return "skip_obstacle"; }
    bool IsHideTimer() const override { return TimerWork->Delay == (IsUseWorker ? kWorkerDelay : kNoWorkerDelay); }
    virtual bool IsPermanentBar() const { return false; }  // True if the progress bar is shown before the first step.
    int CalculateResultPrice() const;                      // Price of all steps that are left.

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    Pieces GetRewards() override;
    void OnRewardsDropped(bool all) override;

protected:
    void Success() override;
    void OnTimerStart() override;
    void RevertDelay() override;
    int GetDelay(int step) const;  // In seconds.

private:
    void SetDelay(int step);
    void ShowProgress();  // Shows the progress bar between two steps, and hides it during a step.
    bool wants_worker_;
};

// A fallow bed. Unlike trees, it can be dragged.
class DeadObstacleLifeComponent : public ObstacleLifeComponent {
public:
    using ObstacleLifeComponent::ObstacleLifeComponent;
    bool IsHideTimer() const override { return TimerWork->Delay == 0; }
    bool IsPermanentBar() const override { return true; }
};

void AddTrees(PieceBuilders& builders);
