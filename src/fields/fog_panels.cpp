#include "fields/fog_panels.h"
#include <cmath>
#include "board/board_definition.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "engine/system/plain_text.h"

namespace {
const InTemplates<LockView, BoardElementView> lock("LockView");
const InTemplates<FogProgressView, UIBoardView> progress("FogProgressView");
constexpr double kFillSeconds = 0.5;  // Time in which the bar grows from empty to full.
}  // namespace

void LockView::Describe(Fields<LockView>& f) {
    f.Bind("canvas/levelLock", &LockView::level_lock_).Bind("canvas/pieceLock", &LockView::piece_lock_);
    f.Bind("canvas/levelLock/levelCheck", &LockView::level_check_)
        .Bind("canvas/pieceLock/pieceCheck", &LockView::piece_check_);
    f.Bind("canvas/levelLock/label", &LockView::label_).Bind("canvas/pieceLock/icon", &LockView::icon_);
}

void LockView::SetCondition(const std::string& level, const std::string& piece, bool isLevelUnlock,
                            bool isPieceUnlock) {
    const bool shows_level = !level.empty() && ReadInt(level).value_or(1) > 0, shows_piece = !piece.empty();
    label_->SetText(level);
    if (shows_piece)  // For an islander, show the face.
        icon_->SetSprite(PieceType::Is(PieceType::Parse(piece), PieceTypeFilter::Character) ? piece + "_Icon" : piece);
    level_lock_->Owner()->SetActive(shows_level);
    piece_lock_->Owner()->SetActive(shows_piece);
    const auto open = [](const Handle<Box>& lock, const Handle<Box>& tick, bool is_open) {
        lock->Owner()->Get<Image>()->SetSprite(is_open ? "ui_padlock_open" : "ui_padlock");
        tick->Owner()->SetActive(is_open);
    };
    open(level_lock_, level_check_, isLevelUnlock);
    open(piece_lock_, piece_check_, isPieceUnlock);
    constexpr float kApart = 52;
    const float apart = shows_level && shows_piece ? kApart : 0;
    level_lock_->SetAt({-apart, 0});
    piece_lock_->SetAt({apart, 0});
}
void LockView::SyncRendererLayers(BoardPosition position) {
    BoardElementView::SyncRendererLayers(position.Down().SetZ(BoardLayer::PieceUP1));
}
void FogProgressView::Describe(Fields<FogProgressView>& f) {
    f.Bind("canvas/#panel/label", &FogProgressView::label_).Bind("canvas/#panel/line", &FogProgressView::line_);
    f.Bind("canvas/#panel/lineFake", &FogProgressView::line_fake_).Field("barWidth", &FogProgressView::bar_width_);
}

void FogProgressView::Init(Piece& piece) {
    UIBoardView::Init(piece);
    const auto paid = piece.GetComponentsBy<IPaidInParts>();
    paid_for_ = paid.empty() ? nullptr : paid.front();
    light_ = line_fake_->Owner()->Get<Image>();
    const int amount = paid_for_ ? paid_for_->AlreadyPaid() : 0;
    for (const auto& bar : {line_, line_fake_}) bar->SetSize({WidthFor(amount), bar->Size().y});
    SetText(amount);
}

float FogProgressView::WidthFor(int amount) const {
    const int price = paid_for_ ? paid_for_->Price() : 0;
    return price <= 0 ? bar_width_ : bar_width_ * std::clamp(static_cast<float>(amount) / price, 0.0F, 1.0F);
}
void FogProgressView::SetText(int amount) {
    label_->SetText(std::to_string(amount) + "/" + std::to_string(paid_for_ ? paid_for_->Price() : 0));
}

void FogProgressView::Grow(Box& bar, int to, double seconds, Hook onComplete) {
    Tween::Kill(&bar);
    const float width = WidthFor(to), now = bar.Size().x;
    const auto set = [](Box* of, float w) { of->SetSize({w, of->Size().y}); };
    Tween(this)
        .Tagged(&bar)
        .Append(
            To(
                &bar, [](Box* of) { return of->Size().x; }, set, width, seconds * std::abs(width - now) / bar_width_)
                .Ease(Ease::Linear)
                .OnStep([this] {  // The text shows the amount of the longer bar.
                    const float most = std::max(line_->Size().x, line_fake_->Size().x);
                    SetText(static_cast<int>(most / bar_width_ * (paid_for_ ? paid_for_->Price() : 0)));
                }))
        .Call([this, to, onComplete = std::move(onComplete)] {
            SetText(to);
            if (onComplete) onComplete();
        });
}
void FogProgressView::UpdateProgress(Hook onComplete) {
    Grow(*line_, paid_for_ ? paid_for_->AlreadyPaid() : 0, kFillSeconds, std::move(onComplete));
}
void FogProgressView::UpdateFakeProgress(int balance) {
    if (!paid_for_) return;
    const int paid = paid_for_->AlreadyPaid();
    Blink(balance > 0);
    Grow(*line_fake_, std::clamp(paid + balance, paid, std::max(paid, paid_for_->Price())), kFillSeconds / 2, {});
}

void FogProgressView::Blink(bool on) {
    Tween::Kill(light_);
    light_->SetAlpha(1);
    if (on)
        Tween(this)
            .Tagged(light_)
            .Append(FadeTo(&*light_, 0.5F, 0.3).Ease(Ease::InOutSine))
            .Append(FadeTo(&*light_, 1, 0.4).Ease(Ease::InOutSine))
            .Loop();
}
void FogProgressView::ResetViewOnDestroy() {
    for (const auto& bar : {line_, line_fake_}) Tween::Kill(bar);
    Blink(false);
    paid_for_ = nullptr;
    UIBoardView::ResetViewOnDestroy();
}
