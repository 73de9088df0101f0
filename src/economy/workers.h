// The builders. Whatever on the board takes time and hands takes one of them, by its cell, and gives her back:
//
//     const auto workers = board.GetComponent<WorkersComponent>();
//     if (!workers->Get(cell, *timer)) return;      // nobody is free; the player is told and shown whom to wait for
//     workers->Return(cell);                        // when the timer is over, or the job is called off
//     workers->Replace(from, to, *timer);           // the job's piece was moved
//
// Jobs that a save holds are still taken when it is loaded: each, as its piece comes, binds its timer with Init, or
// gives the builder back. Who has not come once the board stands has lost her job (ReturnLosses).
#pragma once
#include "core/board_position.h"
#include "core/timer.h"
#include "economy/currency_helper.h"

enum class ExtraWorkerState { Purchase, Sale, OnBoard, Leaving };  // what the window of the extra builder is about

struct ExtraWorkerOffer {
    static constexpr auto kWindow = "ExtraWorkerWindow";
    ExtraWorkerState State = ExtraWorkerState::Purchase;
};

class WorkersComponent : public Component<WorkersComponent, ECSEntity> {
public:
    // Without a timer: the job is bound to one later, as if it had been loaded.
    bool Get(BoardPosition job, Handle<TimerComponent> timer);
    bool Return(BoardPosition job);  // false: nobody works there. So do the next two
    bool Init(BoardPosition job, Handle<TimerComponent> timer);
    bool Replace(BoardPosition from, BoardPosition to, Handle<TimerComponent> timer);
    bool Check(BoardPosition job) const;
    void ReturnLosses();  // at home, when the board stands

    double GetFirstTime() const;  // seconds until the first is free again; 0 when nobody works
    BoardPosition Last = BoardPosition::Default;

    Signal<> OnReturned;
    // Nobody is free: the job that ends first, and all that run.
    Signal<BoardPosition, const std::vector<Handle<TimerComponent>>&> OnAllBusy;
    Signal<> OnNoneYet;  // nobody is free, and nobody at work

    // One more for a while. She stands on the panel first, and works once she has flown there.
    void InitExtra();  // bought
    void AddExtra(int seconds);
    void FlyExtra(Vec2 from);  // from a point of the screen, and starts when she lands
    void StartExtra();
    Handle<TimerComponent> Extra;  // until she leaves
    void OpenWindow(ExtraWorkerState state) const;

    void OnRegisterEntity(ECSEntity& board) override;

private:
    struct Job {
        BoardPosition Cell;
        std::string Field;  // the island; a player has one team for all
        Handle<TimerComponent> Timer;
    };
    std::vector<Job>::iterator Find(BoardPosition cell);
    void AddFree();
    void Load();
    void Keep() const;
    void StopExtra();
    std::string field_;
    std::vector<Job> jobs_;
    int not_coming_back_ = 0;        // so many of those at work leave when they are done
    std::shared_ptr<Earned> extra_;  // bought, and not on the panel yet
};
