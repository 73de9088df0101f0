// The kinds of tasks that others ask for by class. task_kinds.cpp has the rest, and what each counts; tables name a
// kind by its class.
#pragma once
#include "quests/task.h"

class BoardEvents;
struct Deal;

// Are they of one family: the same branch, or the same merge chain?
bool IsPiecesFromTheSameBranch(int piece, int other);

class TaskCounterAboutPiece : public TaskCounterEntity {  // or about any piece
public:
    int PieceId() const override { return piece_; }
    std::string GetIco() const override;
    void Describe(Members& m) override;

protected:
    virtual int IconPiece() const { return -1; }  // drawn when the table names no icon

private:
    int piece_ = -1;
    std::string uid_;
};

class TaskBoardEntity : public TaskCounterAboutPiece {  // counts what happens on the board
public:
    void ConnectToBoard() override;
    void DisconnectFromBoard() override { heard_.Stop(); }

protected:
    virtual Connection Listen(BoardEvents& events) = 0;

private:
    Connection heard_;
};

class TaskCreatePieceEntity : public TaskBoardEntity {
protected:
    Connection Listen(BoardEvents& events) override;
};

// Shows how far the player is in a chain of the season, and counts nothing.
class TaskSeasonalPieceEntity : public TaskCreatePieceEntity {
public:
    int CurrentPieceId() const;  // the last of its chain that was found
    struct Way {
        int Gone = 0, All = 0;
    };
    Way HowFar() const;  // in pieces of its chain

protected:
    Connection Listen(BoardEvents&) override { return {}; }
};

class TaskConvertProductEntity : public TaskBoardEntity {  // every plant of a kind that stands on the board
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
    const std::string& FogId() const { return fog_; }  // empty: any
    void ConnectToBoard() override;
    void DisconnectFromBoard() override { heard_.Stop(); }
    void Describe(Members& m) override;

private:
    std::string fog_;
    Connection heard_;
};

// Counts what is earned or spent.
class TaskCurrencyEntity : public TaskCounterEntity {
public:
    std::string CurrencyName;  // or a piece type's abbreviation; empty: any
    int PieceId() const override;
    void ConnectToBoard() override;
    void DisconnectFromBoard() override { heard_.Stop(); }
    void Describe(Members& m) override;

protected:
    virtual int Counts(const Deal& deal) const = 0;  // what it adds

private:
    Connection heard_;
};

// Counts the other tasks of the day.
class TaskCompleteDailyTaskEntity : public TaskCounterEntity {
public:
    void ConnectToBoard() override;
    void DisconnectFromBoard() override { heard_.Stop(); }
    void CalculateCurrentValue();

protected:
    void ChooseTarget() override {}  // the day sets it

private:
    Connection heard_;
};
