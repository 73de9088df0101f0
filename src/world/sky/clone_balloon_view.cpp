#include "world/sky/clone_balloon_view.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "ui/screen_panels.h"
#include "ui/ui_manager.h"
#include "world/sky/clone_balloons.h"

static const InTemplates<CloneBalloonView, AnimatedBoardElementView> registered("CloneBalloonView");

namespace {
constexpr double kHangs = 4;         // Seconds before the balloon drifts off.
constexpr double kSecondsAUnit = 2;  // Speed of drifting: seconds per world unit.
constexpr int kBeyond = 15;          // Columns past the edge of the board where the balloon disappears.
constexpr float kHideSeconds = 1.1F;

bool IsAnyWindowOpen() {
    const auto ui = UIService::Current();
    return ui && ui->IsAnyOpen();
}
}  // namespace

void CloneBalloonView::Describe(Fields<CloneBalloonView>& f) {
    f.Bind("body", &CloneBalloonView::body_).Bind("body/hull/piece", &CloneBalloonView::piece_);
}

void CloneBalloonView::Carry(int piece, bool isSale, Vec2 at) {
    payload_ = piece;
    is_sale_ = isSale;
    piece_->SetSprite(PieceType::Parse(piece));
    piece_->Owner()->SetActive(true);
    Owner()->SetPosition(at);
    FixZ(false);
}

// Draws the balloon in front of all pieces. A dragged balloon is in front of other balloons, too.
void CloneBalloonView::FixZ(bool held) {
    const auto& definition = *GetBoardRenderer()->Board()->BoardDef();
    const int row = definition.GetSectorPosition(At()).Y;
    SyncRendererLayers({definition.Width, held ? 0 : row, held ? BoardLayer::MAX : BoardLayer::UI});
}

void CloneBalloonView::Rise(const Piece* made) {
    auto taken = ScreenPanels();
    std::ranges::copy(Others(), std::back_inserter(taken));
    if (const auto piece = made ? made->ActorView() : nullptr) {
        const auto& camera = *GetBoardRenderer()->Board()->BoardDef()->ViewCamera;
        const Vec2 foot = piece->Owner()->WorldPosition().Flat();
        const Rect picture = piece->Outline();
        taken.push_back(Rect::Of(camera.ToScreen(foot + picture.Low()), camera.ToScreen(foot + picture.High())));
    }
    if (const auto aside = WayOut(taken, false)) Owner()->SetPosition(Owner()->Position() + Vec3(*aside));
    FixZ(false);
    PlayShow();
    Tween(this).Tagged(Owner()).Wait(kHangs).Call([this] {
        floats_ = true;
        if (!IsAnyWindowOpen()) Drift();
    });
}
void CloneBalloonView::Float() {
    floats_ = true;
    PlayIdle();
}

void CloneBalloonView::Drift() {
    if (!IsTouchable()) return;
    Halt();
    const auto& definition = *GetBoardRenderer()->Board()->BoardDef();
    const int row = definition.GetSectorPosition(At()).Y;
    const Vec2 end = definition.GetPiecePosition(definition.Width + kBeyond, row).Flat();
    const Vec3 to{end.x, end.y, Owner()->Position().z};
    Tween(this)
        .Tagged(Owner())
        .Append(MoveTo(Owner(), to, kSecondsAUnit * (end - At()).Length()).Ease(Ease::Linear))
        .Call([this] { GetBoardRenderer()->DestroyElement(*this); });
}
void CloneBalloonView::Halt() {
    yields_ = false;
    Tween::Kill(body_);
    if (floats_) Tween::Kill(Owner());
}

Rect CloneBalloonView::PictureAt(Vec2 at) const {
    constexpr Rect kWhole{-1.8F, -0.9F, 1.8F, 4.4F};  // Area that the animated picture covers, in world units.
    const auto& camera = *GetBoardRenderer()->Board()->BoardDef()->ViewCamera;
    return Rect::Of(camera.ToScreen(at + kWhole.Low()), camera.ToScreen(at + kWhole.High()));
}
std::vector<Rect> CloneBalloonView::Others() const {
    std::vector<Rect> others;
    const auto all = GetBoardRenderer()->Board()->BoardLogic()->GetComponent<CloneBalloonsComponent>();
    for (const auto& balloon : all ? all->Balloons() : std::vector<Handle<CloneBalloonView>>()) {
        if (balloon.Get() == this) break;
        if (!balloon->held_) others.push_back(PictureAt(balloon->At()));
    }
    return others;
}
std::optional<Vec2> CloneBalloonView::WayOut(const std::vector<Rect>& taken, bool only_up) const {
    constexpr float kStep = 0.5F;  // In world units.
    constexpr int kFarthest = 20;  // In steps of `kStep`.
    const Rect screen = Rect::Of({}, GetBoardRenderer()->Board()->BoardDef()->ViewCamera->ScreenSize());
    std::optional<Vec2> nearest;
    for (int x = only_up ? -1 : -kFarthest; x <= (only_up ? 0 : kFarthest); ++x)
        for (int y = only_up ? 1 : -kFarthest; y <= kFarthest; ++y) {
            const Vec2 aside = Vec2(x, y) * kStep;
            if (nearest && aside.Length() >= nearest->Length()) continue;
            const Rect place = PictureAt(At() + aside);
            const bool clear = std::ranges::none_of(taken, [&](const Rect& one) { return one.Overlaps(place); });
            if (clear && (only_up || screen.Holds(place))) nearest = aside;
        }
    return nearest;
}

// Moves the balloon out from under panels and older balloons by the shortest way, and lets it drift on from there. If
// there is no free place, the balloon passes behind the panels.
void CloneBalloonView::Update() {
    if (payload_ == PieceType::None || asked_ || held_ || yields_ || IsAnyWindowOpen()) return;
    constexpr float kLower = 0.25F;  // Events may show panels in the lowest quarter of the screen.
    const auto& camera = *GetBoardRenderer()->Board()->BoardDef()->ViewCamera;
    const Vec2 size = camera.ScreenSize();
    const Rect now = PictureAt(At()).Intersection(Rect::Of({}, size));
    Rect middle = camera.UncoveredArea();
    middle.bottom = std::max(middle.bottom, kLower * size.y);
    auto taken = Others();
    if (!middle.Holds(now)) std::ranges::copy(ScreenPanels(), std::back_inserter(taken));
    const Rect view = Rect::Of(camera.ToWorld({}), camera.ToWorld(size));
    if (std::ranges::none_of(taken, [&](const Rect& one) { return one.Overlaps(now); })) {
        clear_in_ = view;
        return;
    }
    // If the camera hasn't moved since the balloon was last uncovered, the balloon itself has drifted into a panel or
    // another balloon. In this case it only moves up to get past.
    const bool only_up = view == clear_in_;
    if (const auto aside = WayOut(taken, only_up)) Yield(*aside);
}
void CloneBalloonView::Yield(Vec2 aside) {
    constexpr float kSecondsAUnit = 0.3F;
    Halt();
    yields_ = true;
    const Vec3 to = Owner()->Position() + Vec3(aside);
    Tween(this)
        .Tagged(body_)
        .Append(MoveTo(Owner(), to, kSecondsAUnit * aside.Length()).Ease(Ease::InOutSine))
        .Call([this] {
            yields_ = false;
            Drift();
        });
}

void CloneBalloonView::Vanish() {
    Halt();
    floats_ = false;
    payload_ = PieceType::None;
    piece_->Owner()->SetActive(false);
    Tween::Kill(Owner());
    PlayHide(kHideSeconds);
}

// When a drag begins, the view's position jumps to the finger. LateUpdate() moves the picture back by the same
// distance, once, so that the player sees no jump.
void CloneBalloonView::OnDragStart() {
    Halt();
    FixZ(true);
    held_ = true;
    grabbed_ = At();
}
void CloneBalloonView::LateUpdate() {
    if (grabbed_) body_->SetPosition(*std::exchange(grabbed_, std::nullopt) - At());
}
void CloneBalloonView::OnDragEnd() {
    LateUpdate();
    Owner()->SetPosition(At() + body_->Position().Flat());
    body_->SetPosition({});
    FixZ(false);
    held_ = false;
    if (!IsAnyWindowOpen()) Drift();
}

void CloneBalloonView::ResetViewOnDestroy() {
    Halt();
    Tween::Kill(Owner());
    body_->SetPosition({});
    payload_ = PieceType::None;
    floats_ = asked_ = held_ = false;
    clear_in_ = {};
    grabbed_.reset();
    AnimatedBoardElementView::ResetViewOnDestroy();
}
