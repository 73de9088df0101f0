// Trees and their like: see obstacles.h for what they cost and drop. While one is worked on a builder stands beside it.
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
    virtual bool IsPermanentBar() const { return false; }  // its small bar is there before the first step
    int CalculateResultPrice() const;                      // of all steps left

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    Pieces GetRewards() override;
    void OnRewardsDropped(bool all) override;

protected:
    void Success() override;
    void OnTimerStart() override;
    void RevertDelay() override;
    int GetDelay(int step) const;  // seconds

private:
    void SetDelay(int step);
    void ShowProgress();  // the small bar, while nothing is going on
    bool wants_worker_;
};

class DeadObstacleLifeComponent : public ObstacleLifeComponent {  // a fallow bed: it can be carried around
public:
    using ObstacleLifeComponent::ObstacleLifeComponent;
    bool IsHideTimer() const override { return TimerWork->Delay == 0; }
    bool IsPermanentBar() const override { return true; }
};

void AddTrees(PieceBuilders& builders);
