#include "world/sky/air_ship_view.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "fields/field_data_manager.h"
#include "render/board_renderer.h"
#include "render/queued_camera.h"
#include "views/hint_arrow.h"

static const InTemplates<AirShipView, BoardElementView> registered("AirShipView");
constexpr float kTop = 5.6F;  // Height of the ship's top above its position, in world units.

void AirShipView::Describe(Fields<AirShipView>& f) {
    f.Bind("body", &AirShipView::body_)
        .Bind("body/piece1", &AirShipView::piece1_)
        .Bind("body/piece2", &AirShipView::piece2_)
        .Bind("body/piece3", &AirShipView::piece3_)
        .Bind("body/large", &AirShipView::large_);
}

void AirShipView::PlaceTo(Vec2 point) {
    Owner()->SetPosition(point);
    body_->SetScale({0, 0, 1});
    shown_ = busy_ = false;
    FixZ(false);
}
void AirShipView::UpdatePayload(const OrderedMap<int, int>& payload) {
    std::vector<int> types;
    for (const auto& [type, count] : payload)
        types.insert(types.end(), static_cast<std::size_t>(std::min(count, 3)), type);
    const bool large = !types.empty() && PieceType::Is(types.front(), PieceTypeFilter::Multicellular);
    large_->Owner()->SetActive(large);
    // If only large pieces are left, one of them fills the whole basket.
    if (large) {
        large_->SetSprite(PieceType::Parse(types.front()));
        types.clear();
    }
    std::size_t i = 0;
    for (const auto& piece : {piece1_, piece2_, piece3_}) {
        piece->Owner()->SetActive(i < types.size());
        if (i < types.size()) piece->SetSprite(PieceType::Parse(types[i]));
        ++i;
    }
    // A single piece is shown in the middle.
    const Vec3 beside = piece2_->Owner()->Position();
    piece1_->Owner()->SetPosition({types.size() == 1 ? 0 : -beside.x, beside.y, piece1_->Owner()->Position().z});
}

// Draws the ship in front of all pieces. A dragged ship is in front of other ships, too.
void AirShipView::FixZ(bool held) {
    const auto& definition = *GetBoardRenderer()->Board()->BoardDef();
    const int row = definition.GetSectorPosition(At()).Y;
    SyncRendererLayers({definition.Width, held ? 0 : row, held ? BoardLayer::MAX : BoardLayer::UI});
}

void AirShipView::AnimateIdle() {
    shown_ = true;
    busy_ = false;
    Tween::Kill(body_);
    body_->SetScale({1, 1, 1});
    const double seconds = Random::Shared().Float(1.8F, 2.2F);
    const Vec3 home{0, 0, 0}, up{0, 0.25F, 0};
    Tween(this).Tagged(body_).Append(MoveTo(&*body_, home, 0.3).Ease(Ease::InOutSine)).Call([this, seconds, up] {
        Tween(this).Tagged(body_).Append(MoveTo(&*body_, up, seconds).Ease(Ease::InOutSine).Yoyo());
    });
}
void AirShipView::AnimateSpawn() {
    shown_ = true;
    QueuedCamera::ShowRewards({At(), At() + Vec2{0, kTop}},
                              {.duration = 0.4, .isAllLock = true, .ease = Ease::OutCubic});
    Tween::Kill(body_);
    Tween(this).Tagged(body_).Append(ScaleTo(&*body_, 1, 0.6).Ease(Ease::OutBack)).OnEnd([this] { AnimateIdle(); });
    Play("SpawnAirShipAnimation");
    PlaySound(SoundId::SpawnAirship);
}
void AirShipView::AnimateDeath() {
    busy_ = true;
    Tween::Kill(body_);
    Tween(this).Tagged(body_).Append(ScaleTo(&*body_, 0, 0.6).Ease(Ease::InBack)).Call([this] {
        GetBoardRenderer()->DestroyElement(*this);
    });
    Play("DestroyAirShipAnimation");
    PlaySound(SoundId::HideAirship);
}
void AirShipView::AnimateError() {
    busy_ = true;
    Tween::Kill(body_);
    constexpr float kWay = 0.05F;
    Tween shake(this);
    shake.Tagged(body_);
    for (int i = 0; i < 5; ++i)
        for (const float x : {-kWay, kWay}) shake.Append(MoveTo(&*body_, Vec3{x, 0, 0}, 0.06));
    shake.Call([this] { AnimateIdle(); });
}
void AirShipView::Play(std::string_view effect) {
    const auto view = GetBoardRenderer()->CreateBoardElementAt<BoardElementView>(
        effect, GetBoardRenderer()->Board()->BoardDef()->GetSectorPosition(At()).SetZ(BoardLayer::UI));
    if (!view) return;
    view->Owner()->SetPosition(At());
    view->DestroyOnBoard(1.5F);
}

void AirShipView::OnDragStart() {
    Tween::Kill(body_);
    HideArrow();
    busy_ = false;
    held_ = true;
    FixZ(true);
}
void AirShipView::OnDragEnd() {
    held_ = false;
    const Vec2 inside = WithinReach(At());
    if (inside != At()) Tween(this).Tagged(Owner()).Append(MoveTo(Owner(), inside, 0.5));
    AnimateIdle();
    FixZ(false);
}
Vec2 AirShipView::WithinReach(Vec2 point) {
    constexpr float kRim = 4.5F;
    const auto field = GameData<FieldDataManager>();
    if (!field) return point;
    const auto& island = field->Settings();
    const auto clamp = [](float value, float from, float length) {
        return std::clamp(value, from + kRim, std::max(from + kRim, from + length - kRim));
    };
    return {clamp(point.x, island.CameraClampX, island.CameraClampWidth),
            clamp(point.y, island.CameraClampY, island.CameraClampHeight)};
}

void AirShipView::ShowArrow() {
    HideArrow();
    arrow_ = HintArrowView::At(*Owner(), {.offset = {0, kTop}, .focus = true});
}
void AirShipView::HideArrow() {
    if (const auto arrow = std::exchange(arrow_, nullptr)) arrow->Remove();
}

void AirShipView::ResetViewOnDestroy() {
    Tween::Kill(body_);
    Tween::Kill(Owner());
    HideArrow();
    body_->SetPosition({0, 0, 0});
    shown_ = busy_ = held_ = false;
    BoardElementView::ResetViewOnDestroy();
}
