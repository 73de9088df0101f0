#include "world/wonders/upgrade_stars.h"
#include "board/piece.h"
#include "engine/scene/moves.h"
#include "world/wonders/upgradeable.h"

static const InTemplates<UpgradeableProgressView, UIBoardView> registered("UpgradeableProgressView");

void UpgradeableProgressView::Init(Piece& piece) {
    UIBoardView::Init(piece);
    defaultPriority = -2;  // A priority below 0 keeps the panel visible.
    SetPriority(defaultPriority);
    upgrades_ = piece.GetComponent<UpgradeablePieceComponent>();
    GenerateStars();
    if (!upgrades_) return;
    levels_ = upgrades_->OnLevelUp.Connect(this, [this] { OnFed(); });
    points_ = upgrades_->OnUpgrade.Connect(this, [this] { OnFed(); });
}
bool UpgradeableProgressView::IsNewLevel() const {
    const int level = upgrades_ ? upgrades_->Level() : 0;
    return level < std::ssize(stars_) && stars_[static_cast<std::size_t>(level)].fill->FillAmount() < 1;
}
// Called when a piece begins to fly to the wonder. Until the piece arrives, only the pale part of the star shows the
// new points.
void UpgradeableProgressView::OnFed() {
    constexpr double kAlmostThere = 0.48;
    const int star = upgrades_->Level() + (IsNewLevel() ? 0 : 1);
    Enlarge(star);
    if (star < std::ssize(stars_)) stars_[static_cast<std::size_t>(star)].next->SetFillAmount(FillOf(star));
    Tween(this).Wait(kAlmostThere).Call([this] { ToStateUpgrading(0.6); });
}

void UpgradeableProgressView::GenerateStars() {
    constexpr float kSize = 42, kStep = kSize * 0.8F, kBow = 24;
    const int last = upgrades_ ? upgrades_->GetMaxLevel() : -1;
    for (int i = 0; i <= last; ++i) {
        const auto picture = [](SceneObject& below, const char* name, const char* sprite) {
            auto* object = below.AddChild(name);
            object->Add<Box>()->SetSize({kSize, kSize});
            auto* image = object->Add<Image>();
            image->SetSprite(sprite);
            image->SetShape(Image::Shape::Fitted);
            return image;
        };
        auto* star = picture(*GetViewTransform().Owner(), "star", "ui_star_empty");
        // Distance of this star from the middle of the row, in halves of `kStep`.
        const float side = static_cast<float>(2 * i - last);
        star->Owner()->Get<Box>()->SetAt(
            {side * kStep / 2, last > 0 ? std::abs(side / static_cast<float>(last)) * kBow : 0});
        auto* next = picture(*star->Owner(), "next", "Experience");
        auto* fill = picture(*star->Owner(), "fill", "Experience");
        next->SetColor({1, 1, 1, 0.5F});
        for (auto* part : {next, fill}) part->SetFill(Fill::FromLeft, 0);
        stars_.push_back({star->Owner()->Get<Box>(), next, fill});
    }
}

float UpgradeableProgressView::FillOf(int star, int more) const {
    const int level = upgrades_->Level(), needed = upgrades_->GetNextLevelPoints(level);
    if (star <= level) return 1;
    if (star > level + 1 || needed <= 0) return 0;
    return std::min(1.0F, static_cast<float>(upgrades_->Points() + more) / static_cast<float>(needed));
}

void UpgradeableProgressView::ToStateIdle() {
    for (int i = 0; auto& star : stars_) {
        Tween::Kill(star.box);
        Tween(this).Tagged(star.box).Append(ScaleTo(star.box->Owner(), 1, 0.3));
        star.next->SetFillAmount(0);
        star.fill->SetFillAmount(FillOf(i++));
    }
}
void UpgradeableProgressView::ToStateWaitingForUpgrade(int points) {
    ToStateIdle();
    const int next = upgrades_ ? upgrades_->Level() + 1 : 0;
    if (next >= std::ssize(stars_)) return;
    stars_[static_cast<std::size_t>(next)].next->SetFillAmount(FillOf(next, points));
    Enlarge(next);
}
void UpgradeableProgressView::Enlarge(int star) {
    if (star >= std::ssize(stars_)) return;
    for (int i = 0; const auto& each : stars_) {
        const int over_its_neighbours = i++ == star;
        for (auto* part : each.box->Owner()->AllBelow<Image>()) part->SetSortingOrder(over_its_neighbours);
    }
    const auto box = stars_[static_cast<std::size_t>(star)].box;
    Tween::Kill(box);
    Tween(this).Tagged(box).Append(ScaleTo(box->Owner(), 2, 0.5).Ease(Ease::OutBack));
}
void UpgradeableProgressView::ToStateUpgrading(double seconds) {
    const int level = upgrades_ ? upgrades_->Level() : 0;
    const bool is_new_level = IsNewLevel();
    for (int i = 0; auto& star : stars_) {
        Tween::Kill(star.box);
        star.next->SetFillAmount(0);
        Tween change(this);
        change.Tagged(star.box);
        if (is_new_level && i > level) change.Wait(seconds);
        change.Append(To(&*star.fill, &Image::FillAmount, &Image::SetFillAmount, FillOf(i), seconds));
        if (is_new_level && i <= level) change.Append(ScaleTo(star.box->Owner(), 1, seconds));
        change.OnComplete([this] { ToStateIdle(); });
        ++i;
    }
}

bool UpgradeableProgressView::UpdateVisibility(bool isVisible) {
    const bool shown = UIBoardView::UpdateVisibility(isVisible);
    if (shown) ToStateIdle();
    return shown;
}
void UpgradeableProgressView::ResetViewOnDestroy() {
    for (auto& star : std::exchange(stars_, {}))
        if (star.box) star.box->Owner()->Destroy();
    upgrades_ = nullptr;
    levels_ = {}, points_ = {};
    UIBoardView::ResetViewOnDestroy();
}
