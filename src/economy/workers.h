// The player's builders. Work on the board takes a builder for its cell, and returns the builder at the end:
//
//     const auto workers = board.GetComponent<WorkersComponent>();
//     if (!workers->Get(cell, *timer)) return;      // All are busy. The player sees which job ends first.
//     workers->Return(cell);                        // The timer has ended, or the job was cancelled.
//     workers->Replace(from, to, *timer);           // The piece has moved.
//
// Jobs are saved. After loading, each job still has its builder, but no timer: its piece must call Init() with the new
// timer, or Return(). When all pieces are loaded, ReturnLosses() returns the builders of all other jobs.
#pragma once
#include "core/board_position.h"
#include "core/timer.h"
#include "economy/currency_helper.h"

// What the window about the extra builder shows.
enum class ExtraWorkerState { Purchase, Sale, OnBoard, Leaving };

struct ExtraWorkerOffer {
    static constexpr auto kWindow = "ExtraWorkerWindow";
    ExtraWorkerState State = ExtraWorkerState::Purchase;
};

class WorkersComponent : public Component<WorkersComponent, ECSEntity> {
public:
    // Takes a free builder for the work on this cell. Returns false if no builder is free, or if the cell has one
    // already. `timer` may be null: call Init() later, as after loading.
    bool Get(BoardPosition job, Handle<TimerComponent> timer);
    // Return(), Init() and Replace() return false if no builder works on this cell.
    bool Return(BoardPosition job);
    bool Init(BoardPosition job, Handle<TimerComponent> timer);
    bool Replace(BoardPosition from, BoardPosition to, Handle<TimerComponent> timer);
    bool Check(BoardPosition job) const;
    // Returns the builders of jobs that no piece has claimed, including those on event islands. Call on the main island
    // only, when all pieces are loaded.
    void ReturnLosses();

    double GetFirstTime() const;  // Seconds until the first builder is free. 0 if none is busy.
    // The cell of the job that Get() has begun last.
    BoardPosition Last = BoardPosition::Default;

    Signal<> OnReturned;
    // Raised by Get() if all builders are busy for more than two seconds: the cell of the job that ends first, and the
    // timers of all jobs.
    Signal<BoardPosition, const std::vector<Handle<TimerComponent>>&> OnAllBusy;
    Signal<> OnNoneYet;  // Raised by Get() if the player has no builders yet.

    // An extra builder, who stays for a limited time. Call InitExtra() or AddExtra(), then FlyExtra(): the time starts
    // when the builder's icon has reached its panel.
    void InitExtra();  // Call for an extra builder that the player has bought.
    void AddExtra(int seconds);
    void FlyExtra(Vec2 from);  // The builder's icon flies from this point of the screen.
    void StartExtra();
    Handle<TimerComponent> Extra;  // Runs until the extra builder leaves.
    void OpenWindow(ExtraWorkerState state) const;

    void OnRegisterEntity(ECSEntity& board) override;

private:
    struct Job {
        BoardPosition Cell;
        std::string Field;  // The name of the island. All islands share the builders.
        Handle<TimerComponent> Timer;
    };
    std::vector<Job>::iterator Find(BoardPosition cell);
    void AddFree();
    void Load();
    void Save() const;
    void StopExtra();
    std::string field_;
    std::vector<Job> jobs_;
    int leaving_ = 0;                               // How many busy builders leave after their job.
    std::shared_ptr<EarnedRewards> unshown_extra_;  // Extra builder whose icon hasn't flown yet.
};
