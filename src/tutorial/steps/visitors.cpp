// Steps that introduce the islands for sale and Fergal Clover.
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "fields/mists_data_manager.h"
#include "quests/quest_dialogs.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/tutorial.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/neighbours/leprechaun.h"

namespace {

// Offers the islands for sale one after the other. The conditions are checked again at each start of the game, but
// SpawnPieces() has no effect on islands that were offered before.
class IslandStartTutorialStep : public BaseTutorialStep {
    void OnAdded() override {
        const auto offer = [this](std::size_t island) {
            return [this, island] {
                if (const auto islands = Board().GetComponent<IslandsForSale>()) islands->SpawnPieces(island);
            };
        };
        CompleteWhen(QuestAtLeast("87_KillTree", QuestState::Claimed), offer(0));
        CompleteWhen(StepDone(Lesson::FirstMatch), offer(1));
        CompleteWhen(QuestAtLeast("164_OpenChest_CH_NPC", QuestState::Claimed), offer(2));
    }
};
const InTutorial<IslandStartTutorialStep> islands(Lesson::Islands, [](auto& step) {
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(Never());
});

// When the first silver mist is gone, Fergal Clover appears beside it and introduces himself.
class LeprechaunStep : public BaseTutorialStep {
    static bool IsMistGone() {
        const auto mists = GameData<MistsDataManager>();
        return mists && !mists->Mists().empty() &&
               !PieceIn(PieceType::Mist, {mists->Mists().front().Position.SetZ(BoardLayer::Piece)})();
    }
    void OnAdded() override { StartWhen(IsMistGone); }
    void OnPerform() override {
        const auto touchables = Board().BoardLogic()->GetComponent<CustomTouchableBoardObjectLogicComponent>();
        const auto fergal = touchables ? touchables->GetView<LeprechaunView>() : nullptr;
        if (!fergal) return Finish();
        Manipulator()->Locker()->Lock(*this, false);
        Tween(this)
            .CallAt(0.2,
                    [fergal] {
                        if (fergal)
                            QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT,
                                                     fergal->Owner()->Position().Flat(), {.isAllLock = true});
                    })
            .CallAt(1.2,
                    [fergal] {
                        if (fergal) fergal->PlayShow();
                    })
            .CallAt(1.9, [this] {
                DefaultSafeQueueBuilder::BuildAndRun("Leprechaun", SafeQueuePriority::DEFAULT, true,
                                                     {this, &LeprechaunStep::Talk}, WaitForRest::No);
            });
    }
    void Talk() {
        UIService::Current()->ShowWindow(QuestTalk{.Conversation = "extra1"});
        Finish();
    }
    void OnComplete() override { Manipulator()->Locker()->Unlock(*this, true); }
    Handle<BoardManipulatorComponent> Manipulator() const { return Board().GetComponent<BoardManipulatorComponent>(); }
};
const InTutorial<LeprechaunStep> leprechaun(Lesson::Leprechaun, [](auto& step) {
    step.IsIgnoreUi = true;  // Lets the step end while the dialogue is open.
    step.StartWhen([] { return !UIService::Current()->IsAnyOpen(); });
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(Never());
});
}  // namespace
