#include "quests/islander_view.h"
#include "engine/base/enum_names.h"
#include "engine/scene/moves.h"

namespace {
const InTemplates<IslanderView> registered("IslanderView");
constexpr double kChange = 0.25, kComeNearer = 25, kStepBack = 0.5;  // In seconds.
constexpr float kShade = 0.5F;
}  // namespace

void IslanderView::Describe(Fields<IslanderView>& f) {
    f.Bind("near", &IslanderView::near_);
    f.Bind("near/before", &IslanderView::old_picture_).Bind("near/picture", &IslanderView::picture_);
}

void IslanderView::Show(std::string_view id, CharacterSide side, CharacterEmotion mood) {
    id_ = id;
    side_ = side;
    mood_ = CharacterEmotion::Unknown;
    lit_ = true;
    Tween::Kill(this);
    near_->SetPosition({});
    near_->SetScale({1, 1, 1});
    SetLight(1);
    Owner()->box->SetAlpha(1);
    SetMood(mood, false);
}

void IslanderView::Draw(Image& image) const {
    const std::string bust = "bust_" + id_ + "_";
    const std::string mood = bust + std::string(kEnumNames<CharacterEmotion>[static_cast<std::size_t>(mood_)]);
    image.SetSprite(Sprites::Has(mood) ? mood : bust + "Normal");
    image.UseNativeSize();
    image.Owner()->SetScale({side_ == CharacterSide::Right ? -1.F : 1.F, 1, 1});
}
void IslanderView::SetMood(CharacterEmotion mood, bool animated) {
    if (mood == mood_) return;
    if (animated) Draw(*old_picture_);
    mood_ = mood;
    Draw(*picture_);
    old_picture_->Owner()->SetActive(animated);
    picture_->Owner()->box->SetAlpha(animated ? 0 : 1);
    if (!animated) return;
    old_picture_->Owner()->box->SetAlpha(1);
    Tween(this)
        .Append(FadeTo(picture_->Owner()->box, 1, kChange))
        .Append(FadeTo(old_picture_->Owner()->box, 0, kChange / 2))
        .Call([this] { old_picture_->Owner()->SetActive(false); });
}

void IslanderView::SetLight(float light) {
    light_ = light;
    for (const auto& image : {picture_, old_picture_}) image->SetColor({light, light, light, 1});
}
void IslanderView::SetLit(bool lit, bool animated) {
    if (lit == lit_) return;
    lit_ = lit;
    const float light = lit ? 1 : kShade;
    if (animated)
        Tween(this).Append(::Count(light_, light, kChange, [this](float k) { SetLight(k); }).Ease(Ease::OutSine));
    else SetLight(light);
    const float inwards = side_ == CharacterSide::Right ? -15.F : 15.F;
    const double time = lit ? kComeNearer : kStepBack;
    Tween::Kill(near_);
    Tween(this)
        .Tagged(near_)
        .Append(MoveTo(near_.Get(), {lit ? inwards : 0, 0, 0}, time))
        .Insert(0, ScaleTo(near_.Get(), lit ? 1.1 : 1, time));
}
