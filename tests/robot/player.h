// Simulates a player with a plan. Unlike the robot (robot.h), which plays at random, the player follows the quests:
// merges, builds, clears trees, cooks, trades and pays for fogs. The player touches only what is visible and within
// reach of a finger.
//
//     OpenGame(nullptr);
//     Player player;
//     player.Play(600);           // Ten minutes.
//     EXPECT_EQ(player.Stuck(), "");
//
// Call DeviceClock::Hold() first: the player moves the device's clock on with each frame, and in Leave().
#pragma once
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>
#include "board/board_controller.h"
#include "core/event_games.h"
#include "engine/system/random.h"
#include "robot/hand.h"

class Button;
class PieceStateComponent;
class QueueManager;
class Window;

class Player {
public:
    explicit Player(std::shared_ptr<ScreenHand> hand = New<ScreenHand>());

    void (*Frames)(double seconds) = Frame::Step;  // Runs a frame. Can be replaced, for example to skip drawing.
    bool watches_videos = false;                   // Also catches fireflies that offer a gift for a video ad.
    void Play(double seconds);
    void Fumble(Random& draw);   // Drags or taps at random, or pauses the game.
    void Leave(double seconds);  // Quits the game, and starts it again after `seconds`.

    const std::string& Stuck() const { return stuck_; }  // What the player can't get past. Empty if nothing.
    std::string Standing() const;                        // A table row: the time, Owns() and the energy.
    std::string Owns() const;
    int QuestsDone() const;
    std::set<std::string> Found() const;            // Pieces in the Book of Things, cleared fogs, and the level.
    double StoodStill() const { return still_; }    // Seconds without a quest that the player could work on.
    double Now() const { return now_; }             // Seconds since the first visit began.
    std::string Worries() const;                    // What the player is waiting for.
    static std::string Columns();                   // Headings of the table in player_test.cpp.
    std::string Events() const;                     // A table of events, with the steps reached.
    std::string Uninvited() const;                  // A table of the windows that opened by themselves.
    std::function<void(const std::string&)> OnAct;  // Called for each action, with a description.

private:
    static constexpr double kFrame = 1 / 30.0;
    void Wait(double seconds);
    void ZoomOut();
    bool Act();  // Does the most useful thing now. Like most functions below, returns false if there was nothing to do.
    void Say(const std::string& what);

    // For everything except the pieces on the board.
    bool AnswerWindow();
    bool FollowLesson();         // Does what the tutorial shows, and confirms its messages.
    bool Press(Button& button);  // Returns false if a finger can't reach the button.
    bool ScrollTo(const Button& button);
    static std::string Place(const Button& button);
    bool Wants(const Button& button) const;
    bool GoToMarket();
    bool GoForEnergy();
    bool CatchFirefly();
    bool UnloadAirShip();
    bool LookAtEvents();  // Opens events that have a gift. Once in each visit, goes to the island of an event.
    bool GoHome();        // Leaves the island of an event after some time, or if there is nothing to do.
    void NoteEvents();

    void Listen();  // Records the windows that open by themselves.
    struct UnaskedWindow {
        // In seconds: when the window opened, and for how long no window had opened or closed before.
        double at = 0, calm = 0;
        std::string window, brought_by;
    };
    std::vector<UnaskedWindow> unasked_windows_;
    // `queued_`: when the queue last ran an action. A window that opens at this time has opened by itself. `gone_`:
    // when a window last opened or closed.
    double queued_ = -1, gone_ = 0;
    std::string queue_id_;
    Handle<QueueManager> heard_;
    Connection shows_, closes_, performs_;

    // For the pieces on the board.
    BoardController& Board() const { return *BoardService::Current()->FirstBoard(); }
    std::vector<Handle<Piece>> Reachable() const;
    // The cells of all pieces that can be merged, by type.
    std::map<int, std::vector<BoardPosition>> Mergeable() const;
    static std::vector<int> WantedPieces();  // Pieces of chains that the quests ask for.
    // `only_new`: only merges whose result is new in the Book of Things, and those of rare parts of portraits.
    bool Merge(int at_least, bool only_new = false);
    bool Gather(int type, std::vector<BoardPosition> there, std::size_t amount);
    bool Collect(bool everything = false);  // `everything`: also fruit of which there is plenty.
    bool Work(bool only_for_quests = false);
    bool IsForLater(const PieceStateComponent& site) const;  // True for long work, which begins at the end of a visit.
    bool CatchUpWithSites();                                 // Builds if many sites are waiting.
    bool WorkForQuests();                                    // Works on pieces for quests, at most every five seconds.
    bool IsCrowded(std::size_t least = 100) const;           // True if fewer than `least` cells are free.
    bool Cook();
    bool Sweep();  // Removes useless pieces with the broom.
    bool UseOrb();
    bool FinishWonder();
    bool LiftFog();
    bool Bribe();  // Pays the Bandit Raccoon to leave.
    // Taps the piece, then presses a button of its bubble. `wanted`: the button's name; empty for any.
    bool TapAndAgree(Piece& piece, const std::string& what, std::string_view wanted = "");
    void LookAt(BoardPosition cell);
    bool TapBubble(Piece& piece, const std::string& what);
    // Returns false for some time after each try: for four seconds if `works`, otherwise longer with each try.
    bool IsWorthATry(const Piece& piece, bool works = false);

    std::shared_ptr<ScreenHand> hand_;
    bool StandsStill() const;
    // All times are in seconds, as in Now(). `last_quest_at_`: when the player last had a quest to work on.
    double now_ = 0, still_ = 0, last_quest_at_ = 0;
    // `next_`: the earliest time for the next try.
    double next_market_ = 0, next_energy_ = 0;
    double next_work_ = 0;
    double next_sweep_ = 0, leaves_ = 0;  // `leaves_`: the end of this visit.
    double next_firefly_ = 0, next_air_ship_ = 0, next_events_ = 0;
    // `busy_`: when the player last did something. `away_`: when the player arrived on the island of an event; 0 at
    // home.
    double busy_ = 0, away_ = 0;
    bool was_away_ = false;  // True if the player has been on the island of an event in this visit.
    struct Reached {
        EventGameType event;
        int steps = 0, of = 0;
    };
    std::map<int, Reached> events_;  // By event id.
    struct Try {
        double next = 0;
        double pause = 15;
    };
    std::map<ObjectId, Try> tried_;
    std::map<int, double> given_up_;  // By piece type: no merge is tried before this time.
    // The type that Gather() moved last, and how many times in a row.
    int gathers_ = 0, gathered_ = 0;
    std::map<std::string, int> pressed_;  // Presses of each button in the open window.
    std::map<int, int> followed_;         // By lesson: how many times the player followed its arrow.
    std::string stuck_;
};
