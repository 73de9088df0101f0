// Classes of tasks that other files use directly. task_kinds.cpp has all others, and shows what each class counts.
// Tables name a task's class.
#pragma once
#include "quests/task.h"

class BoardEvents;
struct Deal;

// True if both pieces belong to the same branch, or to the same merge chain if one of them has no branch.
bool IsPiecesFromTheSameBranch(int piece, int other);

class TaskCounterAboutPiece : public TaskCounterEntity {  // Counts something about one piece type, or about any.
public:
    int PieceId() const override { return piece_; }
    std::string GetIco() const override;
    void Describe(Members& m) override;

protected:
    virtual int IconPiece() const { return -1; }  // Piece for the icon if the table names no icon.

private:
    int piece_ = -1;
    std::string uid_;
};

class TaskBoardEntity : public TaskCounterAboutPiece {  // Counts events on the board.
public:
    void ConnectToBoard() override;
    void DisconnectFromBoard() override { connection_.Stop(); }

protected:
    virtual Connection Listen(BoardEvents& events) = 0;

private:
    Connection connection_;
};

class TaskCreatePieceEntity : public TaskBoardEntity {
protected:
    Connection Listen(BoardEvents& events) override;
};

// Shows how many pieces of a season's chain the player has found. Never completes by itself.
class TaskSeasonalPieceEntity : public TaskCreatePieceEntity {
public:
    int CurrentPieceId() const;  // The highest piece of the chain that the player has found; PieceId() if none.
    struct Way {
        int Gone = 0, All = 0;
    };
    Way HowFar() const;  // Position of the highest found piece, and length of the chain.

protected:
    Connection Listen(BoardEvents&) override { return {}; }
};

// Counts seeds and beds of a retired crop that leave the board. The target is their number when the quest begins.
class TaskConvertProductEntity : public TaskBoardEntity {
protected:
    Connection Listen(BoardEvents& events) override;
    bool HasDynamicTarget() const override { return true; }
    int CalculateDynamicTarget() override;
    int IconPiece() const override;

private:
    std::vector<int> Products() const;
};

class TaskClearFogEntity : public TaskCounterEntity {
public:
    const std::string& FogId() const { return fog_; }  // Empty: any fog.
    void ConnectToBoard() override;
    void DisconnectFromBoard() override { connection_.Stop(); }
    void Describe(Members& m) override;

private:
    std::string fog_;
    Connection connection_;
};

// Counts currencies or pieces that the player receives or spends.
class TaskCurrencyEntity : public TaskCounterEntity {
public:
    std::string CurrencyName;  // Currency or piece type. May be empty, for example to count all ingredients.
    int PieceId() const override;
    void ConnectToBoard() override;
    void DisconnectFromBoard() override { connection_.Stop(); }
    void Describe(Members& m) override;

protected:
    virtual int Counts(const Deal& deal) const = 0;  // How much the deal adds to the progress.

private:
    Connection connection_;
};

// Counts how many of the other daily tasks are done.
class TaskCompleteDailyTaskEntity : public TaskCounterEntity {
public:
    void ConnectToBoard() override;
    void DisconnectFromBoard() override { connection_.Stop(); }
    void CalculateCurrentValue();

protected:
    void ChooseTarget() override {}  // DailyQuestEntity sets the target.

private:
    Connection connection_;
};
