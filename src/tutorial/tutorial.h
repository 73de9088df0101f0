// Runs the lessons on its board: starts each step when it may, ends it when it is done, and hides what it points with
// while a window is open or a finger is down. It looks at them several times a second, whenever the board is calm, so
// no step has to be told that something happened.
//
// For steps it has the means to show and to lock: the night around a few lit cells, frames around pieces, a board on
// which only some cells answer, and the princess who talks.
#pragma once
#include "core/entity.h"
#include "merge/board_manipulator.h"
#include "tutorial/messages.h"
#include "tutorial/step.h"

class TutorialFade;

class TutorialLogicComponent : public Component<TutorialLogicComponent>, public IECSSystem, public IBoardTouchGuide {
public:
    void Run();                          // once the main screen is there
    void Restart(int id);                // shows a completed step again
    void Update() { due_ = 0; }          // looks in the next calm frame, not only when it is time
    void UpdateHard() { hard_ = true; }  // in the next frame, also behind windows: steps with IsIgnoreUi
    Handle<BoardController> Board() const { return board_; }
    template <class Step>
    Handle<Step> Find() const {
        for (const auto& step : steps_)
            if (auto* found = dynamic_cast<Step*>(step.get())) return found;
        return nullptr;
    }
    const std::vector<std::shared_ptr<BaseTutorialStep>>& Steps() const { return steps_; }  // as the script has them

    bool IsTaken(const BaseTutorialStep* by_others_than = nullptr) const;  // a lesson holds the island
    bool IsCalm() const;                                         // she drags nothing, and nothing is on its way

    // Cells that no finger reaches. Locking twice is no more than once.
    void LockAll();
    void LockOnly(const Cells& cells);
    void UnlockAll();
    void UnlockCells(const Cells& cells);
    void LockAllBut(const Cells& cells) {
        LockAll();
        UnlockCells(cells);
    }
    void LockCamera();  // for fingers
    void UnlockCamera();
    // Whoever holds it. Zoom: 0 is the nearest, 1 the farthest; none: as it is.
    void MoveCameraHard(BoardPosition cell, std::optional<float> zoom = {});

    // Light: night falls over all but these cells. With `isAdd` they join those that are lit already.
    void SetMask(const Cells& cells, bool isAdd = false);
    void ClearMask() { SetMask({}); }
    // Pieces, with what hangs over them; a pale one rests.
    void Fade(float alpha, const Cells& cells);
    void FadeAll(float alpha, const Cells& exclude = {});
    void Selection(const Cells& cells, bool enabled);  // the frame of a good place

    // At the next calm moment, in place of one that waits.
    void ShowMessage(TutorialMessageModel message);
    void ShowHint(TutorialHintModel hint);
    void HideMessage();
    void StartQuest(const std::string& quest, const std::string& starter);

    bool IsExecuteable() const override { return !steps_.empty(); }
    void Execute() override;
    void OnPress() override { Pause(touched_ = true); }
    void OnRelease() override;
    bool OnTapPiece(Piece& piece) override;  // at night a fog says nothing, unless it is lit: its padlocks are hidden
    void OnRegisterEntity(ECSEntity& board) override;
    void OnUnRegisterEntity(ECSEntity& board) override;

private:
    void Add(std::shared_ptr<BaseTutorialStep> step);
    void Look(bool hard);
    void Pause(bool on);

    Handle<BoardController> board_;
    std::vector<std::shared_ptr<BaseTutorialStep>> steps_;
    std::vector<BoardPosition> locked_;
    Handle<TutorialFade> fade_;  // of the scene
    bool runs_ = false, hard_ = false, touched_ = false, covered_ = false, camera_locked_ = false;
    double due_ = 0, open_again_ = 0, restless_since_ = -1;
};
