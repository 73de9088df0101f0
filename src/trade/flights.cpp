#include "trade/flights.h"
#include <algorithm>
#include <cmath>
#include <random>
#include "board/board_definition.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "economy/currency_text.h"
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/scene/moves.h"
#include "engine/ui/fit_screen.h"
#include "engine/ui/graphic.h"
#include "ui/ui_manager.h"
#include "views/reward_label.h"

static const InTemplates<FlightTarget> target("FlightTarget");

namespace {
constexpr int kMaxIcons = 5;          // Per flight.
constexpr int kFront = 31;            // Render layer in front of all windows.
constexpr int kPanels = 29;           // Render layer of panels while icons fly to them.
constexpr double kBeforeLabel = 0.5;  // In seconds.
// Icons start this far below the reward's label, so that they don't hide the amount. Fraction of the screen's height.
constexpr float kBelowLabel = 0.12F;

std::vector<Handle<FlightTarget>>& Targets() {
    static std::vector<Handle<FlightTarget>> all;
    return all;
}
struct Landing {
    std::string_view currency, sound;
} const kLandings[] = {{Currency::Coins, SoundId::GetSoftCurr},     {Currency::Energy, SoundId::GetEnergy},
                       {Currency::EventEnergy, SoundId::GetEnergy}, {Currency::Crystals, SoundId::GetHardCurr},
                       {Currency::Experience, SoundId::GetXp},      {Currency::Mana, SoundId::GetMagic}};

// Pitch of the landing sound. Experience stars land one after another, each with a higher note.
float PitchOf(int icon) {
    constexpr int kHalfTones[kMaxIcons] = {0, 2, 3, 5, 7};
    return std::exp2(static_cast<float>(kHalfTones[icon]) / 12);
}

float Between(float low, float high) {
    static std::minstd_rand draw;
    return std::uniform_real_distribution(low, high)(draw);
}

// A flying icon with its shadow. The icon pops out, then flies to the panel in a curve, and is largest on the way.
class ResourceCarrier : public Behaviour {
public:
    static void Describe(Fields<ResourceCarrier>& f) {
        f.Bind("icon", &ResourceCarrier::icon_).Bind("shadow", &ResourceCarrier::shadow_);
    }
    void Launch(const std::string& picture, Vec2 from, Vec2 to, int place, Hook landed) {
        for (const auto& image : {icon_, shadow_}) image->SetSprite(picture);
        const double later = 0.08 * place, pop = 0.3 + later / 2, swoop = 0.6 * (1 + later);
        const Vec2 out = from + Vec2{Between(-90, 90), Between(20, 110)};
        const Vec2 way = to - out, aside = Vec2{-way.y, way.x} * Between(-0.25F, 0.25F);
        auto& box = *Owner()->box;
        box.SetAt(from);
        Owner()->SetScale({0, 0, 1});
        shadow_->SetAlpha(0);
        const auto fly = [this, out, to, middle = out + way * 0.5F + aside](float k) {
            const float left = 1 - k;
            Owner()->box->SetAt(out * (left * left) + middle * (2 * k * left) + to * (k * k));
        };
        Tween(this)
            .Append(To(&box, &Box::At, &Box::SetAt, out, pop).Ease(Ease::OutBack))
            .Insert(0, ScaleTo(Owner(), 1.1, pop).Ease(Ease::OutBack))
            .Append(::Count(0.F, 1.F, swoop, fly).Ease(Ease::InSine))
            .Insert(pop, ScaleTo(Owner(), 1.6, swoop * 0.6))
            .Insert(pop, FadeTo(&*shadow_, 0.2F, swoop * 0.6))
            .Insert(pop + swoop * 0.6, ScaleTo(Owner(), 1, swoop * 0.4))
            .Insert(pop + swoop * 0.6, FadeTo(&*shadow_, 0, swoop * 0.4))
            .OnEnd([this, landed = std::move(landed)] {
                landed();
                UIService::Current()->PoolContainer().Return(*Owner());
            });
    }

private:
    Handle<Image> icon_, shadow_;
};
const InTemplates<ResourceCarrier> carrier("ResourceCarrier");
}  // namespace

// ---- targets

Handle<FlightTarget> FlightTarget::Of(std::string_view currency) {
    for (const auto& one : Targets())
        if (one && one->currency_ == currency) return one;
    return nullptr;
}
void FlightTarget::OnEnabled() {
    Targets().push_back(this);
    // If the panel was hidden before all its icons had landed, for example when the player left the island, put it back
    // into its normal layer.
    if (std::exchange(awaited_, 0) > 0) Owner()->SetLayer(Owner()->Parent()->Layer());
}
void FlightTarget::OnDisabled() {
    std::erase_if(Targets(), [this](auto& one) { return !one || one == this; });
}
Vec2 FlightTarget::OnScreen() const { return ScreenPoint(at_ ? *at_ : *Owner()->box); }

void FlightTarget::ExpectIcon() {
    if (awaited_++ == 0) Owner()->SetLayer(kPanels);
}
void FlightTarget::Land() {
    constexpr double kSwell = 0.3;  // In seconds.
    if (swells_) {
        Tween::Kill(swells_);
        Tween(this)
            .Tagged(swells_)
            .Append(ScaleTo(swells_->Owner(), 1.2, kSwell))
            .Append(ScaleTo(swells_->Owner(), 1, kSwell));
    }
    OnLanded();
    // Keep the panel in front until it has counted up to the new amount.
    Tween(this).Wait(2 * kSwell).OnEnd([this] {
        if (awaited_ > 0 && --awaited_ == 0) Owner()->SetLayer(Owner()->Parent()->Layer());
    });
}

Vec2 ScreenPoint(const Box& box, Vec2 part) {
    const auto* canvas = box.Owner()->GetAbove<FitScreen>();
    return canvas && canvas->camera ? canvas->camera->ToScreen(box.InWorld(part).Flat()) : Application::Size() * 0.5F;
}

// ---- flights

Flights::Flights() {
    canvas_ = Scene::Add("Flights");
    FitScreen::AddTo(*canvas_, kFront);
    canvas_->SetActive(false);
    panel_camera_ = Scene::Add("FlightTargets");
    auto* camera = panel_camera_->Add<Camera>();
    camera->size = 10;  // The same size as for all windows.
    camera->mask = 1U << kPanels;
    camera->depth = kPanels;
}
Flights::~Flights() {
    for (const auto& object : {canvas_, panel_camera_})
        if (object) object->Destroy();
}

// Ingredients fly to the orders button. On islands of events, no panel shows the main island's energy, so energy flies
// to the button that leads home.
Handle<FlightTarget> Flights::TargetOf(const Flight& flight) const {
    const auto& currency = flight.Reward().Currency;
    const bool fruit = PieceType::Is(PieceType::Parse(currency), PieceTypeFilter::Ingredient);
    const auto panel = FlightTarget::Of(fruit ? Currency::Order : currency);
    return panel || currency != Currency::Energy ? panel : FlightTarget::Of(Currency::Back);
}

void Flights::Fly(Vec2 screen, std::shared_ptr<Flight> flight, double delay) {
    if (!TargetOf(*flight)) return;
    Tween(this).Wait(delay).Call([this, screen, flight] { Launch(screen, flight); });
}
void Flights::Launch(Vec2 from, const std::shared_ptr<Flight>& flight) {
    const auto to = TargetOf(*flight);
    if (!to) return;
    const CurrencyPair reward = flight->Reward();
    const int icons = std::min(reward.Amount, kMaxIcons);
    for (int i = 0; i < icons; ++i) {
        const int share = reward.Amount / icons + (i < reward.Amount % icons ? 1 : 0);
        const bool flies = Send(CurrencyText::Icon(reward.Currency), from, *to, i, [flight, share, i] {
            flight->Land(share);
            for (const auto& [currency, sound] : kLandings)
                if (currency == flight->Reward().Currency && (i == 0 || currency == Currency::Experience))
                    PlaySound(sound, PitchOf(i));
        });
        if (!flies) return;
    }
}
bool Flights::Send(const std::string& picture, Vec2 from, FlightTarget& to, int place, std::function<void()> landed) {
    const auto icon =
        canvas_ ? UIService::Current()->PoolContainer().Create<ResourceCarrier>("ResourceCarrier") : nullptr;
    if (!icon) return false;
    canvas_->SetActive(true);
    auto& canvas = *canvas_->Get<FitScreen>();
    canvas.Fit();
    canvas_->AddChild(Share(icon->Owner()), Keep::Nothing);
    icon->Owner()->SetLayer(kFront);
    to.ExpectIcon();
    ++in_the_air_;
    icon->Launch(picture, canvas.FromScreen(from), canvas.FromScreen(to.OnScreen()), place,
                 [self = Handle(this), panel = Handle(&to), landed = std::move(landed)] {
                     landed();
                     if (panel) panel->Land();
                     if (self && --self->in_the_air_ == 0) self->canvas_->SetActive(false);
                 });
    return true;
}
void Flights::FlyPicture(const std::string& picture, Vec2 screen, std::string_view panel, Later<> landed) {
    const auto to = FlightTarget::Of(panel);
    if (!to || !Send(picture, screen, *to, 0, [landed] { landed(); })) landed();
}

void Flights::Rise(BoardPosition cell, std::shared_ptr<Flight> flight, double delay) {
    const bool flies(TargetOf(*flight));
    Tween(this).Wait(flies ? delay + kBeforeLabel : 0).Call([this, cell, flight, flies] {
        RewardLabel::Show(cell, flight->Reward());
        const auto board = FirstBoard();
        const Vec2 below{0, kBelowLabel * Drawing::screen.y};
        if (flies) Launch(board->BoardDef()->GetScreenPosition(cell.X, cell.Y) - below, flight);
        else Tween(this).Wait(kBeforeLabel).Call([flight] { flight->Land(flight->Reward().Amount); });
    });
}
