#include "tutorial/hints/pointers.h"
#include <algorithm>
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "core/localization.h"
#include "engine/scene/tween.h"
#include "fields/fog_observer.h"
#include "render/board_camera.h"
#include "render/queued_camera.h"
#include "trade/orders.h"
#include "ui/hint_arrows.h"
#include "ui/message.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "views/bubble_view.h"
#include "views/hint_arrow.h"
#include "views/view_definition.h"
#include "world/sky/fireflies.h"
#include "world/sky/firefly_view.h"

namespace {
template <class T>
Handle<UIBoardView> ShownOne(const ViewDefinitionComponent& views) {
    for (const auto& view : views.GetViews())
        if (dynamic_cast<T*>(view.Get())) return view->IsShow() ? view : nullptr;
    return nullptr;
}
}  // namespace

bool PointAtFog(std::string_view uid) {
    constexpr double kWindowCloses = 0.5, kCameraMoves = 0.85, kStays = 8;
    const auto fogs = GameData<FogsDataManager>();
    const auto center = fogs ? fogs->GetFogPositionByUid(uid) : std::nullopt;
    const auto piece = center ? FirstBoard()->BoardLogic()->GetPieceAt(center->SetZ(BoardLayer::Piece)) : nullptr;
    if (!piece) return false;
    // Removes the arrow after 8 seconds: by then the camera has arrived, and the player has noticed the arrow.
    const auto remove_later = [](const Handle<HintArrowView>& arrow) {
        if (arrow) Tween(arrow.Get()).Wait(kStays).Call([arrow] { arrow->Remove(); });
    };
    const auto* fog = dynamic_cast<FogObserver*>(piece->Multicellular().Get());
    if (const auto lock = fog ? fog->Lock() : nullptr) {
        remove_later(HintArrowView::At(*lock->Owner(),
                                       {.offset = {0, 0.9F}, .focus = true, .loop = true, .delay = kWindowCloses}));
        return true;
    }
    const auto views = piece->GetComponent<ViewDefinitionComponent>();
    auto view = views ? ShownOne<BubbleView>(*views) : nullptr;
    if (views && !view) view = ShownOne<FogProgressView>(*views);
    if (!view) return false;
    remove_later(HintArrowView::Over(*view, {.loop = true, .delay = kWindowCloses + kCameraMoves}));
    Tween(view.Get()).Tagged("fog hint").Wait(kWindowCloses).Call([view] {
        QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, view->Owner()->WorldPosition().Flat(),
                                 {.isAllLock = true});
        Tween(view.Get()).Tagged("fog hint").Wait(kCameraMoves).Call([view] { view->Attention(); });
    });
    return true;
}

bool PointAtNextFog() {
    const auto fogs = GameData<FogsDataManager>();
    const auto next = fogs ? fogs->GetNextFog() : nullptr;
    return next && PointAtFog(next->Uid);
}

// Points at the firefly nearest to the middle of the screen, ignoring those that have flown past the island.
bool PointAtFirefly() {
    const auto fireflies = FirstBoard()->BoardLogic()->GetComponent<FireflyLogicComponent>();
    const auto* camera = dynamic_cast<BoardCamera*>(FirstBoard()->BoardDef()->ViewCamera.Get());
    if (!fireflies || !camera) return false;
    const Rect island = camera->Region();
    const Vec2 looks_at = camera->Owner()->Position().Flat();
    auto near = fireflies->Flying();
    std::erase_if(near, [&](auto& view) {
        return view->GetKind() != FireflyView::Kind::Common || view->At().x > island.right ||
               view->At().y < island.bottom;
    });
    const auto nearest =
        std::ranges::min_element(near, {}, [&](auto& view) { return (view->At() - looks_at).Length(); });
    if (nearest == near.end()) return false;
    for (const auto& view : fireflies->Flying()) view->PointAt(view == *nearest);
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, (*nearest)->At());
    return true;
}

bool PointAtButton(HintButton button) {
    constexpr struct {
        const char *window, *part;
    } kButtons[] = {{"MainWindow", "bottomButtonsCanvasGroups/shopBaseButton"},
                    {"MainWindow", "bottomButtonsCanvasGroups/orderBaseButton"},
                    {"ResourcePanelWindow", "resourceContainerDown/#ResourcePanelContainerDownEnergy/panel"}};
    constexpr float kSeconds = 2.5F;
    const auto orders = GameData<OrdersDataManager>();
    if (button == HintButton::Orders && (!orders || orders->Locker()->IsLocked())) return false;
    const auto& [name, path] = kButtons[static_cast<std::size_t>(button)];
    const auto ui = UIService::Current();
    const auto window = ui ? ui->GetShowed(name) : nullptr;
    auto* part = window ? window->Owner()->Find(path) : nullptr;
    if (!part || !part->IsActive()) return false;
    window->Hints().ShowArrow(*part, kSeconds);
    return true;
}

bool ExplainFives() {
    constexpr std::string_view kTitle = "quest.supermatch.title";
    Message{
        .Title = LocalizationService::Get(kTitle, kTitle), .Content = "SuperMatchHint", .OnAccept = Message::Nothing()}
        .Show();
    return true;
}
