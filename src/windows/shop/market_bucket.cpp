#include "windows/shop/market_bucket.h"
#include <algorithm>
#include "core/audio_service.h"
#include "engine/scene/moves.h"
#include "ui/loose_picture.h"
#include "ui/window.h"

static const InTemplates<MarketBucket> bucket("MarketBucket");

void MarketBucket::Describe(Fields<MarketBucket>& f) {
    f.Bind("airShipContainer", &MarketBucket::ship_).Bind("flying", &MarketBucket::flying_);
    f.Bind("airShipContainer/airShipResourcesContainer", &MarketBucket::landing_);
    f.Bind("airShipContainer/airShipView/body/piece1", &MarketBucket::piece1_);
    f.Bind("airShipContainer/airShipView/body/piece2", &MarketBucket::piece2_);
    f.Bind("airShipContainer/airShipView/body/piece3", &MarketBucket::piece3_);
}

void MarketBucket::Empty() {
    Tween::Kill(this);
    Tween::Kill(ship_);
    while (!flying_->Children().empty()) flying_->Children().back()->Destroy();
    ship_->SetParent(*Owner(), Keep::Nothing);
    ship_->SetSiblingIndex(0);
    ship_->SetPosition({0, 0, 0});
    ship_->SetScale({0, 0, 1});
    cargo_.clear();
    for (const auto& piece : {piece1_, piece2_, piece3_}) piece->Owner()->SetActive(false);
}

// Returns where pieces land: the basket as it is at the balloon's full size, as the balloon may still be growing.
Vec3 MarketBucket::Basket() const {
    const Vec3 size = ship_->Scale();
    ship_->SetScale({1, 1, 1});
    const Vec3 basket = landing_->InWorld({0.5F, 0.5F});
    ship_->SetScale(size);
    return basket;
}
void MarketBucket::Add(const std::string& piece, Vec3 from) {
    constexpr double kSeconds = 0.9, kSparks = 12;
    if (cargo_.empty()) {
        Tween::Kill(ship_);
        Tween(this).Tagged(ship_).Append(ScaleTo(&*ship_, 1, 0.5).Ease(Ease::OutBack));
    }
    cargo_.push_back(piece);
    auto* copy = AddPicture(*flying_, piece, {150, 150}, from);
    Tween fly(this);
    fly.Append(WorldJumpTo(copy, Basket(), 1.5, 1, kSeconds).Ease(Ease::InOutSine))
        .Insert(0, ScaleTo(copy, 1.2, kSeconds / 2))
        .Insert(kSeconds / 2, ScaleTo(copy, 0.5, kSeconds / 2));
    for (int i = 1; i < kSparks; ++i)
        fly.CallAt(kSeconds * i / kSparks, [this, copy = Handle(copy)] { Spark(copy->WorldPosition()); });
    fly.CallAt(kSeconds, [this, copy = Handle(copy), piece] {
        copy->Destroy();
        Land(piece);
    });
}
void MarketBucket::Spark(Vec3 at) {
    auto* spark = AddPicture(*flying_, "icon_Firefly", {34, 34}, at);
    Tween(this).Append(ScaleTo(spark, 0.3, 0.6)).Insert(0, FadeTo(spark->box, 0, 0.6)).Call([spark = Handle(spark)] {
        spark->Destroy();
    });
}
// Called when a piece lands. Shows the last three pieces, the newest in front.
void MarketBucket::Land(const std::string& piece) {
    PlaySound(SoundId::DropObject);
    for (const auto& [place, below] : {std::pair(piece3_, piece2_), std::pair(piece2_, piece1_)}) {
        place->Owner()->SetActive(below->Owner()->IsActive());
        place->SetSprite(below->GetSprite());
    }
    piece1_->Owner()->SetActive(true);
    piece1_->SetSprite(piece);
    const Vec2 beside = piece2_->Owner()->box->At();  // A single piece is in the middle.
    piece1_->Owner()->box->SetAt({piece2_->Owner()->IsActive() ? -beside.x : 0, beside.y});
    Tween::Kill(ship_);
    Tween wobble(this);
    wobble.Tagged(ship_);
    for (const double size : {1.2, 0.95, 1.05, 1.0}) wobble.Append(ScaleTo(&*ship_, size, 0.2).Ease(Ease::InOutSine));
}

void MarketBucket::FlyOff() {
    if (cargo_.empty()) return;
    const auto& window = *Window::Of(*Owner());
    ship_->SetParent(*window.Owner(), Keep::World);  // Otherwise, the balloon would slide down with the panel.
    Tween::Kill(this);
    Tween::Kill(ship_);
    while (!flying_->Children().empty()) flying_->Children().back()->Destroy();
    const double seconds = window.close_seconds;
    Tween(this)
        .Tagged(ship_)
        .Append(WorldJumpTo(&*ship_, window.Owner()->box->InWorld({0.5F, 0.5F}), 3, 1, seconds).Ease(Ease::InOutSine))
        .Insert(0, ScaleTo(&*ship_, 0.8, seconds * 0.7))
        .Insert(seconds * 0.7, ScaleTo(&*ship_, 0, seconds * 0.3));  // The air ship with the pieces appears here.
}
