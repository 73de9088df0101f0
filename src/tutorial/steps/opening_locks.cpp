// Steps that hide or lock parts of the game until the story has introduced them. These steps show nothing. Most of them
// never complete: at each start of the game, they lock what the player hasn't earned yet.
#include "core/currency.h"
#include "core/localization.h"
#include "fields/field_data_manager.h"
#include "fields/fogs_data_manager.h"
#include "render/queued_camera.h"
#include "trade/customer.h"
#include "tutorial/conditions.h"
#include "tutorial/main_screen.h"
#include "tutorial/tutorial.h"
#include "ui/safe_queue.h"

namespace {
using enum UiLockTutorialItem;

// No islander orders a dish before the quest about the first order. Then the first islander orders at once.
class LockOrdersTutorialStep : public BaseTutorialStep {
    void OnComplete() override {
        const auto orders = GameData<OrdersDataManager>();
        if (!orders) return;
        orders->Locker()->Unlock(*orders, true);
        const auto customers = CustomerComponent::All();
        if (customers.empty() || customers.front()->Order) return;
        customers.front()->Cooldown->Complete();
        const auto at = customers.front()->ContextPiece()->CachedPosition();
        QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, at.TopLeft(), {.isAllLock = true});
    }
};
const InTutorial<LockOrdersTutorialStep> orders(Lesson::Orders, [](auto& step) {
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(QuestAtLeast("65_CompleteOrder", QuestState::New));
});

// The buttons and panels of the main screen appear when the story has explained them.
class LockButtonsTutorialStep : public BaseTutorialStep {
    void OnAdded() override {
        MainScreen::Reset();
        if (IsOnMainIsland()) {
            Show(Level, StepDone(Lesson::FirstMatch));
            Show(Mana, QuestAtLeast("2_ClearFog", QuestState::New));
            Show(Worker, QuestAtLeast("2_ClearFog", QuestState::InProgress));
            Show(Energy, QuestAtLeast("2_ClearFog", QuestState::InProgress));
            Show(Codex, QuestAtLeast("10_OpenChest", QuestState::New));
            Show(Shop, StepDone(Lesson::Market));
            Show(Orders, QuestAtLeast("65_CompleteOrder", QuestState::New));
            Show(Daily, QuestAtLeast("92_CreatePiece_NPC_C4", QuestState::New));
            Show(Remove, QuestAtLeast("12_UseMine", QuestState::New));
            // Once offered, the extra builder stays available, also after a restart.
            const auto offered = [] { return StepStarted(Lesson::ExtraBuilder)() || StepDone(Lesson::ExtraBuilder)(); };
            Enable(Currency::Worker, offered, LevelOf("Fog 8_1"));
            StartWhen(FogOpen("Fog 8_1"), [offered] {
                if (!offered()) Lock(Currency::Worker, "panel.locked.Worker.busy");
            });
            Enable(Currency::Energy, StepDone(Lesson::Energy));
            Enable(Currency::Coins, StepDone(Lesson::Market));
            Enable(Currency::Crystals, StepDone(Lesson::Fog));
        } else {
            for (const auto item : {Codex, Shop, EventBack, EventEnergy}) Show(item, LevelAtLeast(7));
            for (const auto currency : {Currency::EventEnergy, Currency::Coins, Currency::Crystals})
                Enable(currency, LevelAtLeast(7), 7);
            StartWhen(LevelAtLeast(7), [] { MainScreen::SetLocked(Inbox, true); });
        }
    }
    static int LevelOf(std::string_view fog) {  // Level that the player needs for this fog. 0 if it is cleared.
        const auto fogs = GameData<FogsDataManager>();
        const auto at = fogs ? fogs->GetFogPositionByUid(fog) : std::nullopt;
        return at ? fogs->GetDef(*at)->Level : 0;
    }
    // Hides `item` until `when` is true. If `when` is true already, the item is visible from the first frame.
    void Show(UiLockTutorialItem item, const TutorialCondition& when) {
        if (when()) return;
        MainScreen::SetLocked(item, true, false);
        StartWhen(when, [item] { MainScreen::SetLocked(item, false); });
    }
    static void Lock(std::string_view currency, const std::string& why, int level = 0) {
        MainScreen::EnableButton(currency, false, Format(LocalizationService::Get(why, why), level));
    }
    void Enable(std::string_view currency, const TutorialCondition& when, int level = 0) {
        if (when()) return;
        Lock(currency, "panel.locked." + std::string(currency), level);
        StartWhen(when, [currency] { MainScreen::EnableButton(currency, true); });
    }
};
const InTutorial<LockButtonsTutorialStep> buttons(Lesson::Buttons, [](auto& step) { step.CompleteWhen(Never()); });

// The player can't move the camera before the quest about the first fog.
class LockLogicMainFieldTutorialStep : public BaseTutorialStep {
    void OnAdded() override {
        const auto free = QuestAtLeast("2_ClearFog", QuestState::New);
        if (!IsOnMainIsland() || free()) return;
        Tutorial().LockCamera();
        StartWhen(free, [this] { Tutorial().UnlockCamera(); });
    }
};
const InTutorial<LockLogicMainFieldTutorialStep> camera(Lesson::Camera, [](auto& step) { step.CompleteWhen(Never()); });
}  // namespace
