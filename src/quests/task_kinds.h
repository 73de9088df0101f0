// Each kind of task is a class, and the tables name this class. This header declares only the classes that other files
// use. All others are in task_kinds.cpp, which also shows what each class counts.
#pragma once
#include "quests/task.h"

class BoardEvents;
struct Deal;

// True if both pieces belong to the same wonder, event or season (PieceTypeBranch). If one of them belongs to none:
// true if both are in the same merge chain.
bool IsPiecesFromTheSameBranch(int piece, int other);

// Base class of tasks that count something about one piece type, or about all pieces.
class TaskCounterAboutPiece : public TaskCounterEntity {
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

// Counts how many seeds and beds of a retired crop (retired_crops.h) leave the board. The target is the number of these
// pieces when the quest begins.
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
