// A player who knows what she wants. Unlike the robot, who tries anything, she follows her quests, merges, builds,
// fells, cooks, trades and pays for fogs; and she touches only what a finger can touch, where it is seen.
//
//     OpenGame(nullptr);
//     Player player;
//     player.Play(600);           // ten minutes
//     EXPECT_EQ(player.Stuck(), "");
//
// The device's clock is hers: it goes on with each frame she sees, and with Leave. Hold it first.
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

    void (*Frames)(double seconds) = Frame::Step;  // how a frame passes for her
    bool watches_videos = false;                   // for what fireflies bring
    void Play(double seconds);
    void Fumble(Random& draw);   // drags or taps whatever is there, or is called away
    void Leave(double seconds);  // quits the game, and opens it again after a while

    const std::string& Stuck() const { return stuck_; }  // what she couldn't get past; empty when all is well
    std::string Standing() const;                        // when it is, and what she owns: a line of a table
    std::string Owns() const;
    int QuestsDone() const;
    std::set<std::string> Found() const;            // pieces in the Book, fogs lifted, and her level
    double StoodStill() const { return still_; }    // seconds without a quest that her level lets her go on with
    double Now() const { return now_; }             // seconds since she first came
    std::string Worries() const;                    // what she waits for
    static std::string Columns();                   // its headings
    std::string Events() const;                     // how far she came in each: lines of a table
    std::string Uninvited() const;                  // the windows that came up by themselves, and when
    std::function<void(const std::string&)> OnAct;  // each thing she does, in words

private:
    static constexpr double kFrame = 1 / 30.0;
    void Wait(double seconds);
    void StepBack();
    bool Act();  // the first thing worth doing; false: there is none
    void Say(const std::string& what);

    // The screen.
    bool AnswerWindow();
    bool FollowLesson();         // does what the hand shows, and goes on when she is told something
    bool Press(Button& button);  // false: a finger doesn't get there
    bool ScrollTo(const Button& button);
    static std::string Place(const Button& button);
    bool Wants(const Button& button) const;
    bool GoToMarket();
    bool GoForEnergy();
    bool CatchFirefly();
    bool UnloadAirShip();
    bool LookAtEvents();  // takes their gifts, and sets off to an island once in each visit
    bool GoHome();        // from there, when nothing is left to do
    void NoteEvents();

    void Listen();  // to what comes up
    struct Guest {
        double at = 0, calm = 0;  // and for how long no other window had been there
        std::string window, brought_by;
    };
    std::vector<Guest> guests_;
    double queued_ = -1, gone_ = 0;  // when the queue last did something, and when the last window went
    std::string queue_id_;
    Handle<QueueManager> heard_;
    Connection shows_, closes_, performs_;

    // The board.
    BoardController& Board() const { return *BoardService::Current()->FirstBoard(); }
    std::vector<Handle<Piece>> Reachable() const;
    std::map<int, std::vector<BoardPosition>> Mergeable() const;  // by type
    static std::vector<int> WantedPieces();                       // of chains, by her quests
    bool Merge(int at_least, bool only_new = false);              // new: what she has never seen, or waits for
    bool Gather(int type, std::vector<BoardPosition> there, std::size_t amount);
    bool Collect(bool everything = false);  // also what she has plenty of
    bool Work(bool only_for_quests = false);
    bool IsForLater(const PieceStateComponent& site) const;  // while she is here she needs her builders
    bool CatchUpWithSites();                                 // when more of them wait than two builders get done
    bool WorkForQuests();                                    // now and then, before all that could be merged
    bool IsCrowded(std::size_t least = 100) const;           // fewer cells are free
    bool Cook();
    bool Sweep();  // what she has too much of
    bool UseOrb();
    bool FinishWonder();
    bool LiftFog();
    bool Bribe();  // who keeps ground and a treasure for himself
    bool TapAndAgree(Piece& piece, const std::string& what, std::string_view wanted = "");  // any, or that one
    void LookAt(BoardPosition cell);
    bool TapBubble(Piece& piece, const std::string& what);
    bool IsWorthATry(const Piece& piece, bool works = false);  // what did nothing is left alone ever longer

    std::shared_ptr<ScreenHand> hand_;
    bool StandsStill() const;
    double now_ = 0, still_ = 0, since_ = 0;  // since when she had no such quest
    double market_ = 0, energy_ = 0;          // when she goes there next
    double work_ = 0;                         // and when to what her quests would have her do
    double sweeps_ = 0, leaves_ = 0;          // when she sweeps next, and when this visit ends
    double fireflies_ = 0, air_ships_ = 0, events_next_ = 0;
    double busy_ = 0, away_ = 0;  // when she last had something to do; since when she is on another island
    bool was_away_ = false;       // in this visit
    struct Reached {
        EventGameType event;
        int steps = 0, of = 0;
    };
    std::map<int, Reached> events_;  // by their ids
    struct Try {
        double next = 0;
        double pause = 15;
    };
    std::map<ObjectId, Try> tried_;
    std::map<int, double> given_up_;      // until when she leaves a type of piece alone
    int gathers_ = 0, gathered_ = 0;      // the type that she brings together, and how often in a row
    std::map<std::string, int> pressed_;  // in the window that is open now
    std::map<int, int> followed_;         // how often she did what a lesson's arrow showed
    std::string stuck_;
};
