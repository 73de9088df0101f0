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
constexpr double kHangs = 4;         // seconds before it drifts off
constexpr double kSecondsAUnit = 2;  // and how slowly
constexpr int kBeyond = 15;          // columns behind the island where it is lost
constexpr float kGoes = 1.1F;        // seconds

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
    piece_->Where()->SetActive(true);
    Where()->SetPosition(at);
    FixZ(false);
}

// In front of all pieces, and in the hand in front of all balloons.
void CloneBalloonView::FixZ(bool held) {
    const auto& definition = *Views()->Board()->BoardDef();
    const int row = definition.GetSectorPosition(At()).Y;
    SyncRendererLayers({definition.Width, held ? 0 : row, held ? BoardLayer::MAX : BoardLayer::UI});
}

void CloneBalloonView::Rise(const Piece* made) {
    auto taken = ScreenPanels();
    std::ranges::copy(Others(), std::back_inserter(taken));
    if (const auto piece = made ? made->ActorView() : nullptr) {
        const auto& camera = *Views()->Board()->BoardDef()->ViewCamera;
        const Vec2 foot = piece->Where()->WorldPosition().Flat();
        const Rect picture = piece->Outline();
        taken.push_back(Rect::Of(camera.ToScreen(foot + picture.Low()), camera.ToScreen(foot + picture.High())));
    }
    if (const auto aside = WayOut(taken, false)) Where()->SetPosition(Where()->Position() + Vec3(*aside));
    FixZ(false);
    PlayShow();
    Tween(this).Tagged(Where()).Wait(kHangs).Call([this] {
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
    const auto& definition = *Views()->Board()->BoardDef();
    const int row = definition.GetSectorPosition(At()).Y;
    const Vec2 end = definition.GetPiecePosition(definition.Width + kBeyond, row).Flat();
    const Vec3 to{end.x, end.y, Where()->Position().z};
    Tween(this)
        .Tagged(Where())
        .Append(MoveTo(Where(), to, kSecondsAUnit * (end - At()).Length()).Ease(Ease::Linear))
        .Call([this] { Views()->DestroyElement(*this); });
}
void CloneBalloonView::Halt() {
    yields_ = false;
    Tween::Kill(body_);
    if (floats_) Tween::Kill(Where());
}

Rect CloneBalloonView::PictureAt(Vec2 at) const {
    constexpr Rect kWhole{-1.8F, -0.9F, 1.8F, 4.4F};  // as it bobs; units
    const auto& camera = *Views()->Board()->BoardDef()->ViewCamera;
    return Rect::Of(camera.ToScreen(at + kWhole.Low()), camera.ToScreen(at + kWhole.High()));
}
std::vector<Rect> CloneBalloonView::Others() const {
    std::vector<Rect> others;
    const auto all = Views()->Board()->BoardLogic()->GetComponent<CloneBalloonsComponent>();
    for (const auto& balloon : all ? all->Balloons() : std::vector<Handle<CloneBalloonView>>()) {
        if (balloon.Get() == this) break;
        if (!balloon->held_) others.push_back(PictureAt(balloon->At()));
    }
    return others;
}
std::optional<Vec2> CloneBalloonView::WayOut(const std::vector<Rect>& taken, bool drifted) const {
    constexpr float kStep = 0.5F;  // units
    constexpr int kFarthest = 20;  // steps
    const Rect screen = Rect::Of({}, Views()->Board()->BoardDef()->ViewCamera->ScreenSize());
    std::optional<Vec2> nearest;
    for (int x = drifted ? -1 : -kFarthest; x <= (drifted ? 0 : kFarthest); ++x)
        for (int y = drifted ? 1 : -kFarthest; y <= kFarthest; ++y) {
            const Vec2 aside = Vec2(x, y) * kStep;
            if (nearest && aside.Length() >= nearest->Length()) continue;
            const Rect place = PictureAt(At() + aside);
            const bool clear = std::ranges::none_of(taken, [&](const Rect& one) { return one.Meets(place); });
            if (clear && (drifted || screen.Holds(place))) nearest = aside;
        }
    return nearest;
}

// Out from under the panels of the screen it goes the shortest way that brings all of it into sight, and drifts on from
// there. Where there is no such place it passes behind them.
void CloneBalloonView::Update() {
    if (payload_ == PieceType::None || asked_ || held_ || yields_ || IsAnyWindowOpen()) return;
    constexpr float kLower = 0.25F;  // of the screen's height: what events show there
    const auto& camera = *Views()->Board()->BoardDef()->ViewCamera;
    const Vec2 size = camera.ScreenSize();
    const Rect now = PictureAt(At()).Common(Rect::Of({}, size));
    Rect middle = camera.Uncovered();
    middle.bottom = std::max(middle.bottom, kLower * size.y);
    auto taken = Others();
    if (!middle.Holds(now)) std::ranges::copy(ScreenPanels(), std::back_inserter(taken));
    const Rect view = Rect::Of(camera.ToWorld({}), camera.ToWorld(size));
    if (std::ranges::none_of(taken, [&](const Rect& one) { return one.Meets(now); })) {
        clear_in_ = view;
        return;
    }
    const bool drifted = view == clear_in_;  // nobody but itself has moved: it slides upwards along them
    if (const auto aside = WayOut(taken, drifted)) Yield(*aside);
}
void CloneBalloonView::Yield(Vec2 aside) {
    constexpr float kSecondsAUnit = 0.3F;
    Halt();
    yields_ = true;
    const Vec3 to = Where()->Position() + Vec3(aside);
    Tween(this)
        .Tagged(body_)
        .Append(MoveTo(Where(), to, kSecondsAUnit * aside.Length()).Ease(Ease::InOutSine))
        .Call([this] {
            yields_ = false;
            Drift();
        });
}

void CloneBalloonView::Vanish() {
    Halt();
    floats_ = false;
    payload_ = PieceType::None;
    piece_->Where()->SetActive(false);
    Tween::Kill(Where());
    PlayHide(kGoes);
}

// The finger takes it where it was touched: only its body stays behind.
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
    Where()->SetPosition(At() + body_->Position().Flat());
    body_->SetPosition({});
    FixZ(false);
    held_ = false;
    if (!IsAnyWindowOpen()) Drift();
}

void CloneBalloonView::ResetViewOnDestroy() {
    Halt();
    Tween::Kill(Where());
    body_->SetPosition({});
    payload_ = PieceType::None;
    floats_ = asked_ = held_ = false;
    clear_in_ = {};
    grabbed_.reset();
    AnimatedBoardElementView::ResetViewOnDestroy();
}
