#include "world/sky/clone_balloon_view.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/camera_manipulator.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "engine/ui/touch.h"
#include "render/board_renderer.h"
#include "ui/ui_manager.h"

static const InTemplates<CloneBalloonView, AnimatedBoardElementView> in_templates("CloneBalloonView");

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

void CloneBalloonView::Rise() {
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
    climbs_ = false;
    if (floats_) Tween::Kill(Where());
}
// From under the panels at the lower edge of the screen it climbs back into sight, and drifts on from there.
void CloneBalloonView::Update() {
    if (!IsTouchable() || held_ || climbs_ || IsAnyWindowOpen()) return;
    constexpr std::uint32_t kWindows = ~0xFFU;
    constexpr float kLower = 0.25F, kStep = 1;  // of the screen's height; units
    const auto camera = Views()->Board()->BoardDef()->ViewCamera;
    const Vec2 at = camera->ToScreen(Where()->Position());
    if (at.y < 0 || at.y > kLower * camera->ScreenSize().y || !Touch::Hit(at, kWindows)) return;
    Halt();
    climbs_ = true;
    Tween(this).Tagged(Where()).Append(MoveYTo(Where(), At().y + kStep, 0.3).Ease(Ease::Linear)).Call([this] {
        Drift();
    });
}

void CloneBalloonView::Vanish() {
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
    Tween::Kill(Where());
    body_->SetPosition({});
    payload_ = PieceType::None;
    floats_ = asked_ = held_ = climbs_ = false;
    grabbed_.reset();
    AnimatedBoardElementView::ResetViewOnDestroy();
}
