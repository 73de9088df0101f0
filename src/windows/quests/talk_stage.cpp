#include "windows/quests/talk_stage.h"
#include "core/localization.h"
#include "engine/base/clock.h"
#include "engine/base/enum_names.h"
#include "engine/scene/moves.h"
#include "quests/islanders.h"
#include "ui/ui_manager.h"
#include "windows/quests/quest_picture.h"

namespace {
const InTemplates<TalkBubble> bubble("TalkBubble");
const InTemplates<TalkStage> stage("TalkStage");

constexpr double kLetter = 0.01, kAppear = 0.5, kReady = 0.1, kVanish = 0.3, kGone = 0.2;  // In seconds.
constexpr float kRear = 0.85F;  // Scale of an islander behind another one.
constexpr float kSlide = 170;

JxPoolContainer& Pools() { return UIService::Current()->PoolContainer(); }
}  // namespace

// ---- speech bubbles

void TalkBubble::Describe(Fields<TalkBubble>& f) {
    f.Bind("back", &TalkBubble::back_).Bind("back/message", &TalkBubble::message_);
    f.Bind("back/tail_inner", &TalkBubble::inner_tail_).Bind("back/tail_outer", &TalkBubble::outer_tail_);
    f.Bind("back/header/name", &TalkBubble::name_).Bind("back/header/back", &TalkBubble::plate_);
}

void TalkBubble::Show(const ConversationAction& action, bool from_behind) {
    const auto* speaker = Islander::ById(action.CharacterId);
    name_->SetText(speaker ? speaker->Name() : action.CharacterId);
    plate_->SetColor(Color::From(speaker ? speaker->Color : "").value_or(Color()));
    message_->SetText(LocalizationService::Get(action.Message, action.Message));
    inner_tail_->SetActive(!from_behind);
    outer_tail_->SetActive(from_behind);
    // On the right side, the bubble is mirrored, but its texts aren't.
    const float way = action.Side == CharacterSide::Left ? 1.F : -1.F;
    back_->SetScale({way, 1, 1});
    for (const auto& part : back_->Children())
        if (part != inner_tail_ && part != outer_tail_) part->SetScale({way, 1, 1});
    message_->Show(-1);
    is_typing_ = action.AllowTeleType;
    if (is_typing_) typing_ = StartRoutine(Type(static_cast<int>(message_->Placed().Characters().size())));
    Tween::Kill(this);
    Owner()->box->SetAlpha(0);
    Tween(this).Append(FadeTo(Owner()->box, 1, kAppear));
}

Routine TalkBubble::Type(int letters) {
    const double began = Clock::RealNow();
    for (int seen = 0; seen < letters; seen = static_cast<int>((Clock::RealNow() - began) / kLetter)) {
        message_->Show(seen);
        co_await NextFrame();
    }
    FinishTyping();
}
bool TalkBubble::FinishTyping() {
    if (!std::exchange(is_typing_, false)) return false;
    StopRoutine(typing_);
    message_->Show(-1);
    return true;
}
void TalkBubble::Hide() {
    Tween::Kill(this);
    Tween(this).Append(FadeTo(Owner()->box, 0, kVanish)).Call([this] { Pools().Return(*Owner()); });
}

// ---- islanders on the stage

void TalkStage::Describe(Fields<TalkStage>& f) {
    f.Bind("bubbleAnchorLeft", &TalkStage::bubbles_left_).Bind("bubbleAnchorRight", &TalkStage::bubbles_right_);
    f.Bind("tapToContinueAnchor/tap", &TalkStage::tap_).Bind("leftInner/light", &TalkStage::light_);
}
void TalkStage::OnCreated() {
    const char* names[] = {"leftOuter", "leftInner", "rightInner", "rightOuter"};
    for (int i = 0; i < 4; ++i) places_[i] = {Owner()->Find(names[i]), nullptr, i < 2, i == 1 || i == 2};
    bubbles_at_ = bubbles_left_->box->At().y;
}

TalkStage::Place* TalkStage::PlaceOf(std::string_view islander) {
    for (auto& place : places_)
        if (place.who && place.who->Who() == islander) return &place;
    return nullptr;
}
TalkStage::Place& TalkStage::Beside(const Place& place) { return places_[(&place - places_) ^ 1]; }
TalkStage::Place* TalkStage::FreePlace(CharacterPosition wanted) {
    auto& first = places_[std::clamp(static_cast<int>(wanted), 1, 4) - 1];
    if (!first.who) return &first;
    if (!Beside(first).who) return &Beside(first);
    const auto free = std::ranges::find_if(places_, [](auto& place) { return !place.who; });
    return free == std::end(places_) ? nullptr : free;
}

void TalkStage::Leave(Place& place) {
    if (place.who) Pools().Return(*place.who->Owner());
    place.who = nullptr;
    place.anchor->SetActive(true);
}
void TalkStage::Clear() {
    Tween::Kill(this);
    for (auto& place : places_) Leave(place);
    if (bubble_) Pools().Return(*bubble_->Owner());
    bubble_ = nullptr;
    tap_->Owner()->SetActive(false);
}

void TalkStage::Play(std::shared_ptr<const ConversationScenario> talk, bool goes_on) {
    if (!goes_on) Clear();
    Tween::Kill(this);
    talk_ = std::move(talk);
    next_ = 0;
    const auto stays = [this](const Place& place) {
        return std::ranges::any_of(talk_->ConversationCharacters,
                                   [&](auto& entry) { return entry.second == place.who->Who(); });
    };
    for (auto& place : places_)
        if (place.who && !stays(place)) Leave(place);
    Next();
}

// Brings a speaking islander onto the stage, unless they are there already.
void TalkStage::Enter(std::string_view islander) {
    constexpr auto& names = kEnumNames<CharacterPosition>;
    const auto& stands = talk_->ConversationCharacters;
    const auto at = std::ranges::find_if(stands, [&](auto& entry) { return entry.second == islander; });
    if (at == stands.end() || PlaceOf(islander)) return;
    const auto position = std::ranges::find(names, at->first) - std::begin(names);
    auto* place = FreePlace(static_cast<CharacterPosition>(position));
    const auto view = place ? Pools().Create<IslanderView>("ui/islander") : nullptr;
    if (!view) return;
    place->anchor->AddChild(Share(view->Owner()), Keep::Nothing);
    place->who = view;
    view->Show(at->second, place->left ? CharacterSide::Left : CharacterSide::Right);
    view->SetLit(false, false);
    view->Owner()->SetPosition({place->left ? -kSlide : kSlide, 0, 0});
    view->Owner()->box->SetAlpha(0);
    Tween(this)
        .Append(FadeTo(view->Owner()->box, 1, 0.25))
        .Insert(0, MoveTo(view->Owner(), {}, 0.35).Ease(Ease::OutBack));
}

void TalkStage::StepForward(std::string_view islander, CharacterEmotion mood, bool animated) {
    for (auto& place : places_)
        if (place.who && place.who->Who() != islander) place.who->SetLit(false, animated);
    auto* place = PlaceOf(islander);
    if (!place) return;
    place->who->SetMood(mood, animated);
    place->who->SetLit(true, animated);
    place->anchor->AddChild(Share(light_.Get()));
    light_->SetSiblingIndex(0);
    auto& other = Beside(*place);
    const auto resize = [&](const Place& one, double size) {
        if (one.who) Tween(this).Append(ScaleTo(one.who->Owner(), size, animated ? 0.25 : 0).Ease(Ease::OutSine));
    };
    const bool before = place->inner || other.who;
    resize(*place, place->inner ? 1 : before ? 1 / kRear : 1);
    resize(other, other.inner ? kRear : 1);
    place->anchor->SetSiblingIndex(
        static_cast<std::ptrdiff_t>(std::max(place->anchor->SiblingIndex(), other.anchor->SiblingIndex())));
}

// ---- the conversation

void TalkStage::Next() {
    tap_->Owner()->SetActive(false);
    if (next_ >= talk_->Actions.size()) return HideBubble([this] { OnFinished(); });
    const auto& action = talk_->Actions[next_++];
    HideBubble([this, &action] {
        if (action.What == ConversationAction::Kind::Bubble) return ShowBubble(action);
        OnStarted(action);
        OnShown(action);
    });
}

void TalkStage::HideBubble(Hook then) {
    if (!bubble_) {
        if (then) then();
        return;
    }
    std::exchange(bubble_, nullptr)->Hide();
    if (then) Tween(this).Wait(kGone).Call(std::move(then));
}
void TalkStage::ShowBubble(const ConversationAction& spoken) {
    auto action = spoken;
    Enter(action.CharacterId);
    const auto* place = PlaceOf(action.CharacterId);
    if (action.Side == CharacterSide::Unknown && place) action.Side = place->who->Side();
    StepForward(action.CharacterId, action.Emotion, true);
    bubble_ = Pools().Create<TalkBubble>(action.BubbleView);
    const auto& side = action.Side == CharacterSide::Left ? bubbles_left_ : bubbles_right_;
    side->AddChild(Share(bubble_->Owner()), Keep::Local);
    bubble_->Show(action, place && !place->inner);
    OnStarted(spoken);
    Tween(this).Wait(kReady).Call([this, &spoken] {
        InviteTap();
        OnShown(spoken);
    });
}

void TalkStage::Tap() {
    if (bubble_ && !bubble_->FinishTyping()) Next();  // Without a bubble, the next action begins by itself.
}
void TalkStage::InviteTap() {
    tap_->Owner()->SetActive(true);
    tap_->Owner()->box->SetAlpha(0);
    Tween::Kill(tap_);
    Tween(this).Tagged(tap_).Wait(1).Append(FadeTo(tap_->Owner()->box, 1, 0.4));
}
void TalkStage::RaiseBubbles(float by) {
    for (const auto& side : {bubbles_left_, bubbles_right_}) side->box->SetAt({side->box->At().x, bubbles_at_ + by});
}
Vec2 TalkStage::BubbleOnScreen() const { return ScreenPoint(*bubbles_left_->box, {0.1F, 0.5F}); }
