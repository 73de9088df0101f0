// Runs the tutorial steps of its board. The conditions of all steps are checked four times a second, if nothing is
// happening on the board. So steps need no notifications. All steps pause while a window is open or a finger is on the
// board.
//
// Also offers functions to the steps: they can lock cells, darken the board except for a few cells, show frames around
// pieces, and show messages from the princess.
#pragma once
#include "core/entity.h"
#include "merge/board_manipulator.h"
#include "tutorial/messages.h"
#include "tutorial/step.h"

class TutorialFade;

class TutorialLogicComponent : public Component<TutorialLogicComponent>, public IECSSystem, public IBoardTouchListener {
public:
    void Run();                         // Starts the tutorial. Call when the main screen is open.
    void Restart(int id);               // Shows a completed step again.
    void Update() { next_check_ = 0; }  // Checks the steps as soon as the board is calm.
    // Checks the steps with IsIgnoreUi in the next frame, even while a window is open.
    void UpdateHard() { hard_ = true; }
    Handle<BoardController> Board() const { return board_; }
    template <class Step>
    Handle<Step> Find() const {
        for (const auto& step : steps_)
            if (auto* found = dynamic_cast<Step*>(step.get())) return found;
        return nullptr;
    }
    // All steps that aren't completed.
    const std::vector<std::shared_ptr<BaseTutorialStep>>& Steps() const { return steps_; }

    // True if a step blocks the rest of the island. `by_others_than`: this step doesn't count.
    bool IsIslandBlocked(const BaseTutorialStep* by_others_than = nullptr) const;
    // True if no finger is on the board, and no action or merge is in progress.
    bool IsCalm() const;

    // Locked cells don't react to touches. LockAll and LockOnly replace the earlier locks, so one UnlockAll is always
    // enough. LockAll also covers air ships and fireflies.
    void LockAll();
    void LockOnly(const Cells& cells);
    void UnlockAll();
    void UnlockCells(const Cells& cells);
    void LockAllBut(const Cells& cells) {
        LockAll();
        UnlockCells(cells);
    }
    void LockCamera();  // Fingers can't move or zoom the camera.
    void UnlockCamera();
    // Moves the camera even if it is locked or already moving. `zoom`: 0 is the nearest, 1 the farthest. Null: no
    // change.
    void MoveCameraHard(BoardPosition cell, std::optional<float> zoom = {});

    // Darkens the board except for these cells. Empty: the board is bright again. `isAdd`: cells that are lit already
    // stay lit.
    void SetMask(const Cells& cells, bool isAdd = false);
    void ClearMask() { SetMask({}); }
    // Fades pieces. If `alpha` is below 1, their panels are hidden and their timers stop.
    void Fade(float alpha, const Cells& cells);
    void FadeAll(float alpha, const Cells& exclude = {});
    void Selection(const Cells& cells, bool enabled);  // Shows or hides frames around the pieces on these cells.

    // Messages wait until no other window is open and no merge is running. A new message replaces one that still waits.
    void ShowMessage(TutorialMessageModel message);
    void ShowHint(TutorialHintModel hint);
    void HideMessage();
    void StartQuest(const std::string& quest, const std::string& starter);

    bool IsExecuteable() const override { return !steps_.empty(); }
    void Execute() override;
    void OnPress() override { Pause(touched_ = true); }
    void OnRelease() override;
    // While the board is dark, fogs outside the lit cells don't react to taps, because their padlocks are hidden.
    bool OnTapPiece(Piece& piece) override;
    void OnRegisterEntity(ECSEntity& board) override;
    void OnUnRegisterEntity(ECSEntity& board) override;

private:
    void Add(std::shared_ptr<BaseTutorialStep> step);
    void CheckSteps(bool hard);
    void Pause(bool on);

    Handle<BoardController> board_;
    std::vector<std::shared_ptr<BaseTutorialStep>> steps_;
    std::vector<BoardPosition> locked_;
    Handle<TutorialFade> fade_;  // Owned by the scene.
    bool runs_ = false, hard_ = false, touched_ = false, covered_ = false, camera_locked_ = false;
    double next_check_ = 0, resume_at_ = 0, busy_since_ = -1;
};
