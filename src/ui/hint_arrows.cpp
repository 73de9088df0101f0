#include "ui/hint_arrows.h"
#include "engine/scene/moves.h"
#include "ui/ui_manager.h"

static const InTemplates<HintArrow> arrow("HintArrow");
static const InTemplates<HintArrows> arrows("HintArrows");

namespace {
constexpr double kFade = 0.35;
}

void HintArrow::Describe(Fields<HintArrow>& f) { f.BindIfAny("#text", &HintArrow::label_); }
// Fits the bubble to its text. Texts wider than `kWidest` are wrapped.
void HintArrow::SetText(std::string text) {
    constexpr float kWidest = 520, kNarrowest = 90;
    if (!label_) return;
    label_->SetText(std::move(text));
    const Vec2 wanted = label_->Preferred(kWidest).size;
    const Rect room = label_->Owner()->box->Insets();
    label_->Owner()->box->Parent()->SetSize(
        {std::max(kNarrowest, wanted.x + 2) + room.left + room.right, wanted.y + room.bottom + room.top});
}
void HintArrow::TurnAs(const SceneObject& part) {
    Owner()->SetTurn(part.Turn());
    if (label_) label_->Owner()->SetTurn(part.Turn() * -1);
}
void HintArrow::Show(float seconds) {
    if (shown_ && endless_) return;
    endless_ = seconds < 0;
    auto* box = Owner()->box;
    if (!std::exchange(shown_, true)) {
        Owner()->SetActive(true);
        box->SetAlpha(0);
    }
    Tween::Kill(this);
    Tween fade(this);
    fade.Append(FadeTo(box, 1, kFade));
    if (!endless_) fade.Wait(seconds).Call([this] { Hide(); });
}
void HintArrow::Hide() {
    if (!std::exchange(shown_, false)) return;
    auto* box = Owner()->box;
    Tween::Kill(this);
    Tween(this).Append(FadeTo(box, 0, box->Alpha() * kFade)).Call([this] { Owner()->SetActive(false); });
}

void HintArrows::Pointing::Place() const {
    arrow->Owner()->SetWorldPosition(anchor->WorldPosition());
    arrow->Owner()->SetPosition(arrow->Owner()->Position() + Vec3{offset.x, offset.y, 0});
}
void HintArrows::LateUpdate() {
    for (const auto& one : all_)
        if (one.arrow && one.anchor && one.arrow->Owner()->IsActive()) one.Place();
}

Handle<HintArrow> HintArrows::Show(SceneObject& part, std::string_view model, std::string text, float seconds,
                                   Vec2 offset, float scale) {
    auto known = all_.end();
    for (auto one = all_.begin(); one != all_.end(); ++one) {
        if (one->at != &part || !one->arrow) continue;
        if (one->model == model) known = one;
        else one->arrow->Hide();
    }
    if (known == all_.end()) {
        const auto made = UIService::Current()->PoolContainer().Create<HintArrow>(model);
        if (!made) return nullptr;
        auto& object = *made->Owner();
        Owner()->AddChild(Share(&object), Keep::Nothing);
        auto* anchor = part.Find("hintAnchor");
        all_.push_back({&part, anchor ? anchor : &part, made, std::string(model), offset});
        all_.back().Place();
        made->TurnAs(*all_.back().anchor);
        object.SetScale({scale, scale, 1});
        object.SetActive(false);
        known = all_.end() - 1;
        auto* window = Owner()->Get<Window>();
        if (window) closed_ = window->OnAfterClosed.Connect(this, &HintArrows::ClearArrows);
        if (window && UIWindowType::IsIgnore(window->Name()))
            covered_ = UIService::Current()->OnShowWindowEvent.Connect(this, [this](const std::string& shown) {
                if (UIWindowType::IsIgnore(shown)) return;
                for (auto& one : all_)
                    if (one.arrow && !one.arrow->IsEndless()) one.arrow->Hide();
            });
    }
    known->arrow->SetText(std::move(text));
    known->arrow->Show(seconds);
    return known->arrow;
}
void HintArrows::HideArrow(const SceneObject& part) {
    for (auto& one : all_)
        if (one.at == &part && one.arrow) one.arrow->Hide();
}
void HintArrows::ClearArrows() {
    for (auto& one : std::exchange(all_, {}))
        if (one.arrow) UIService::Current()->PoolContainer().Return(*one.arrow->Owner());
}
