// What isn't there yet when the island begins, and when it comes. These steps show nothing. Most of them never end: at
// each start they hold back what the player hasn't earned.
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

// Nobody orders before the story comes to it. Then the first islander does so at once.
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
    step.StartWhen(IsHome);
    step.CompleteWhen(QuestIs("65_CompleteOrder", QuestState::New));
});

// The main screen fills up with what the story has explained.
class LockButtonsTutorialStep : public BaseTutorialStep {
    void OnAdded() override {
        MainScreen::Reset();
        if (IsHome()) {
            Show(Level, StepDone(Lesson::FirstMatch));
            Show(Mana, QuestIs("2_ClearFog", QuestState::New));
            Show(Worker, QuestIs("2_ClearFog", QuestState::InProgress));
            Show(Energy, QuestIs("2_ClearFog", QuestState::InProgress));
            Show(Codex, QuestIs("10_OpenChest", QuestState::New));
            Show(Shop, StepDone(Lesson::Market));
            Show(Orders, QuestIs("65_CompleteOrder", QuestState::New));
            Show(Daily, QuestIs("92_CreatePiece_NPC_C4", QuestState::New));
            Show(Remove, QuestIs("12_UseMine", QuestState::New));
            // An offer stands, be it from before the last start.
            const auto offered = [] { return StepStarted(Lesson::ExtraBuilder)() || StepDone(Lesson::ExtraBuilder)(); };
            Enable(Currency::Worker, offered, LevelOf("Fog 8_1"));
            StartWhen(FogOpen("Fog 8_1"), [offered] {
                if (!offered()) Lock(Currency::Worker, "panel.locked.Worker.busy");
            });
            Enable(Currency::Energy, StepDone(Lesson::Energy));
            Enable(Currency::Coins, StepDone(Lesson::Market));
            Enable(Currency::Crystals, StepDone(Lesson::Fog));
        } else {
            for (const auto item : {Codex, Shop, EventBack, EventEnergy}) Show(item, LevelIs(7));
            for (const auto currency : {Currency::EventEnergy, Currency::Coins, Currency::Crystals})
                Enable(currency, LevelIs(7), 7);
            StartWhen(LevelIs(7), [] { MainScreen::SetLocked(Inbox, true); });
        }
    }
    static int LevelOf(std::string_view fog) {  // while it lies there
        const auto fogs = GameData<FogsDataManager>();
        const auto at = fogs ? fogs->GetFogPositionByUid(fog) : std::nullopt;
        return at ? fogs->GetDef(*at)->Level : 0;
    }
    // What is earned already is there from the first picture on.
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

// The camera keeps to the first merges until there is a fog to go to.
class LockLogicMainFieldTutorialStep : public BaseTutorialStep {
    void OnAdded() override {
        const auto free = QuestIs("2_ClearFog", QuestState::New);
        if (!IsHome() || free()) return;
        Tutorial().LockCamera();
        StartWhen(free, [this] { Tutorial().UnlockCamera(); });
    }
};
const InTutorial<LockLogicMainFieldTutorialStep> camera(Lesson::Camera, [](auto& step) { step.CompleteWhen(Never()); });
}  // namespace
