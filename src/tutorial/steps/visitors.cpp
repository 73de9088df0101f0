// Whoever comes to the island later: what is for sale around it, and Fergal Clover.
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

// Islands are offered one after the other. What is offered already stays as it is.
class IslandStartTutorialStep : public BaseTutorialStep {
    void OnAdded() override {
        const auto offer = [this](std::size_t island) {
            return [this, island] {
                if (const auto islands = Board().GetComponent<IslandsForSale>()) islands->SpawnPieces(island);
            };
        };
        CompleteWhen(QuestIs("87_KillTree", QuestState::Claimed), offer(0));
        CompleteWhen(StepDone(Lesson::FirstMatch), offer(1));
        CompleteWhen(QuestIs("164_OpenChest_CH_NPC", QuestState::Claimed), offer(2));
    }
};
const InTutorial<IslandStartTutorialStep> islands(Lesson::Islands, [](auto& step) {
    step.StartWhen(IsHome);
    step.CompleteWhen(Never());
});

// Once the first silver mist has lifted he hops out beside it and introduces himself.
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
                                                     fergal->Where()->Position().Flat(), {.isAllLock = true});
                    })
            .CallAt(1.2,
                    [fergal] {
                        if (fergal) fergal->PlayShow();
                    })
            .CallAt(1.9, [this] {
                DefaultSafeQueueBuilder::BuildAndRun("Leprechaun", SafeQueuePriority::DEFAULT, true,
                                                     {this, &LeprechaunStep::Talk}, Hands::MayPlay);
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
    step.IsIgnoreUi = true;  // to end as the talk begins
    step.StartWhen([] { return !UIService::Current()->IsAnyOpen(); });
    step.StartWhen(IsHome);
    step.CompleteWhen(Never());
});
}  // namespace
