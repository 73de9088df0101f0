// The views of wonders, their plinths and their houses (see wonder.h).
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/camera_manipulator.h"
#include "board/piece_type.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "engine/ui/touch.h"
#include "pieces/touch_reaction.h"
#include "render/board_materials.h"
#include "render/board_renderer.h"
#include "views/animations/piece_moves.h"
#include "views/guiding_view.h"
#include "views/open_question.h"
#include "views/state_effect.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/wonders/making_life.h"
#include "world/wonders/upgrade_stars.h"
#include "world/wonders/upgradeable.h"
#include "world/wonders/wonder.h"
#include "world/worked_piece_view.h"

namespace {
using Wonders::kFlight;

// True while the player reads a question above a piece.
bool IsQuestionOpen(const Piece& near) {
    const auto question = near.Board()->GetComponent<OpenQuestion>();
    return question && question->IsThere();
}

// ---- wonders

// During the pause between two steps of work, a wonder is sepia. Effects show when the next step can begin, and when
// the wonder's gifts are ready.
class WonderPieceView : public WorkedPieceView {
public:
    static void Describe(Fields<WonderPieceView>&) {}
    using WorkedPieceView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        WorkedPieceView::Init(renderer, piece);
        const auto life = piece.GetComponent<MakingLifeComponent>();
        const auto upgrades = piece.GetComponent<UpgradeablePieceComponent>();
        if (!life || !upgrades) return;
        rest_ = life->TimerCooldown;
        gifts_ = life->Rewards;
        changes_.push_back(life->TimerWork->OnComplete.Connect(this, &WonderPieceView::UpdateView));
        changes_.push_back(rest_->OnStart.Connect(this, &WonderPieceView::UpdateView));
        changes_.push_back(rest_->OnComplete.Connect(this, &WonderPieceView::OnRested));
        changes_.push_back(upgrades->OnLevelUp.Connect(this, &WonderPieceView::Grow));
        changes_.push_back(upgrades->OnUpgrade.Connect(this, [this] { Grow(); }));
        UpdateView();
    }
    void UpdateView() override {
        const bool rests = rest_ && rest_->IsStarted;
        SetLook(rests ? BoardElementMaterialType::PiecesSepiaDefaultMaterial : "");
        effect_.Show(*this, !rest_ || IsLockVisual() ? ""
                            : is_awaited_            ? "MonumentWaitingForUpgradeParticles"
                            : rests                  ? "MonumentBuildingFX"
                            : gifts_->IsComplete()   ? "MonumentReadyParticle"
                                                     : "GodRayView2");
    }
    // Shows an effect while the player drags a house that would give points to the wonder.
    void Await(bool on) {
        is_awaited_ = on;
        UpdateView();
    }
    void ToggleLockView(bool enabled) override {
        WorkedPieceView::ToggleLockView(enabled);
        UpdateView();
    }

protected:
    void ResetViewOnDestroy() override {
        changes_.clear();
        rest_ = nullptr;
        gifts_ = nullptr;
        Await(false);
        WorkedPieceView::ResetViewOnDestroy();
    }

private:
    // When the next step of work can begin, the wonder's bubble opens as if the player had tapped the wonder. This only
    // happens if the wonder is visible, and the player neither touches the screen nor reads another question.
    void OnRested() {
        UpdateView();
        ParticleView::Show("MonumentCooldownEndParticle", ShownPiece()->CachedPosition());
        if (!Touch::Fingers().empty() || IsQuestionOpen(*ShownPiece())) return;
        const auto& camera = *ShownPiece()->Board()->BoardDef()->ViewCamera;
        const Rect seen = camera.UncoveredArea();
        const auto tap = ShownPiece()->GetComponent<TouchReactionComponent>();
        if (tap && seen.Has(camera.ToScreen(PieceMoves::MiddleOf(*ShownPiece()).Flat())))
            tap->Touch(ShownPiece()->CachedPosition());
    }
    void Grow() {
        Tween(this).Wait(kFlight).Call(
            [this] { ParticleView::Show("MonumentUpgradingParticles", ShownPiece()->CachedPosition()); });
    }
    Handle<TimerComponent> rest_;
    Handle<RewardsStoreComponent> gifts_;
    std::vector<Connection> changes_;
    StateEffect effect_;
    bool is_awaited_ = false;
};
const InTemplates<WonderPieceView, WorkedPieceView> wonder_view("WonderPieceView");

// ---- plinths

// A place on a plinth: shows the missing house, or the house that has arrived. `Next`: the place is free, and the
// player has a house for it.
class PlinthSlot : public Behaviour {
public:
    enum class State { Missing, Next, Taken };
    static void Describe(Fields<PlinthSlot>& f) {
        f.Bind("light", &PlinthSlot::light_).Bind("missing", &PlinthSlot::missing_).Bind("taken", &PlinthSlot::taken_);
    }
    void Hold(const std::string& house) {
        for (const auto& part : {missing_, taken_}) part->Get<SpriteRenderer>()->SetSprite(house);
        light_->SetScale({0, 0, 1});
        Show(State::Missing);
    }
    void Show(State state) {
        missing_->SetActive(state != State::Taken);
        taken_->SetActive(state == State::Taken);
        if (std::exchange(state_, state) == state) return;
        Tween::Kill(light_);
        const bool next = state == State::Next;
        Tween(this).Tagged(light_).Append(
            ScaleTo(&*light_, next ? 1 : 0, next ? 0.35 : 0.25).Ease(next ? Ease::OutBack : Ease::InOutSine));
        if (state == State::Taken)
            Tween(this).Append(ScaleTo(&*taken_, 1.3, 0.1)).Append(ScaleTo(&*taken_, 1, 0.25).Ease(Ease::OutBack));
    }
    void OnReturned() override {
        Tween::Kill(light_);
        Tween::Kill(this);
        taken_->SetScale({1, 1, 1});
    }

private:
    Handle<SceneObject> light_, missing_, taken_;
    State state_ = State::Missing;
};
const InTemplates<PlinthSlot> slot("PlinthSlot");

// Shows a pale picture of the future wonder. The plinth appears instead as soon as the player has a house for it.
class PlinthPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<PlinthPieceView>& f) {
        f.Bind("View/body", &PlinthPieceView::wonder_).Bind("View/plinth", &PlinthPieceView::plinth_);
        f.Bind("View/site", &PlinthPieceView::site_).Bind("View/help", &PlinthPieceView::help_);
    }
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        PieceBoardElementView::Init(renderer, piece);
        state_ = piece.GetComponent<PieceStateComponent>();
        levels_ = piece.GetComponent<UpgradeablePieceComponent>();
        if (!state_ || !levels_) return;
        house_ = Wonders::HouseOf(piece);
        LaySlots();
        const auto look_again = [this](const auto& event) {
            if (event.PieceType == house_) UpdateView();
        };
        auto& events = piece.Board()->Events();
        changes_.push_back(events.On<PieceAdded>().Connect(this, look_again));
        changes_.push_back(events.On<PieceRemoved>().Connect(this, look_again));
        changes_.push_back(state_->OnChangeState.Connect(this, &PlinthPieceView::UpdateView));
        changes_.push_back(levels_->OnLevelUp.Connect(
            this, [this] { Tween(this).Wait(kFlight).Call([this, houses = levels_->Level()] { OnFed(houses); }); }));
        arrived_houses_ = levels_->Level();
        UpdateView();
    }
    void UpdateView() override {
        if (!state_) return;
        using enum BuildingState;
        const bool is_built = state_->State() == InProgress || state_->State() == Complete;
        const bool has_next = static_cast<bool>(Wonders::FindReachable(*ShownPiece()->Board(), house_));
        const bool open = !is_built && (levels_->Level() > 0 || has_next);
        plinth_->SetActive(open);
        wonder_->SetActive(!open);
        site_->SetActive(is_built);
        // The question mark invites the player to tap the plinth for help.
        help_->SetActive(!is_built && !IsLockVisual());
        effect_.Show(*this, state_->State() == InProgress && !IsLockVisual() ? "MonumentBuildingFX" : "");
        for (int i = 0; auto* place : plinth_->AllBelow<PlinthSlot>(true)) {
            using enum PlinthSlot::State;
            place->Show(i < arrived_houses_ ? Taken : i == arrived_houses_ && has_next ? Next : Missing);
            ++i;
        }
    }
    void ToggleLockView(bool enabled) override {
        PieceBoardElementView::ToggleLockView(enabled);
        UpdateView();
    }

protected:
    void ResetViewOnDestroy() override {
        changes_.clear();
        effect_.Show(*this, "");
        state_ = nullptr, levels_ = nullptr;
        PieceBoardElementView::ResetViewOnDestroy();
    }

private:
    // Called when a house has arrived. After the last house, a bubble asks for a builder, unless the player reads
    // another question.
    void OnFed(int houses) {
        arrived_houses_ = houses;
        UpdateView();
        const bool waits = houses == levels_->GetMaxLevel() && state_->State() == BuildingState::Warning;
        if (waits && !IsQuestionOpen(*ShownPiece())) state_->OnChange();
    }
    // Puts a place on each cell of the plinth, in the order of Footprint().
    void LaySlots() {
        // Adjusted to the plinth's picture: a factor for the distances, and an offset in world units.
        constexpr float kApart = 1.1F, kTop = 0.2F;
        const auto cells = ShownPiece()->Footprint();
        const Vec3 middle = PieceMoves::MiddleOf(*ShownPiece());
        for (std::size_t i = 0; auto* place : plinth_->AllBelow<PlinthSlot>(true)) {
            place->Hold(PieceType::Parse(house_));
            if (i < cells.size())
                place->Owner()->SetPosition((PieceMoves::PlaceOf(*GetBoardRenderer(), cells[i]) - middle) * kApart +
                                            Vec3{0, kTop});
            ++i;
        }
    }
    Handle<SceneObject> wonder_, plinth_, site_, help_;
    Handle<PieceStateComponent> state_;
    Handle<UpgradeablePieceComponent> levels_;
    int house_ = PieceType::None;
    int arrived_houses_ = 0;
    std::vector<Connection> changes_;
    StateEffect effect_;
};
const InTemplates<PlinthPieceView, PieceBoardElementView> plinth_view("PlinthPieceView");

// ---- houses

// While the player drags a house, the stars of the wonder show what the house would add. Top houses glow and pulse,
// unless their plinth or wonder is full.
class HousePieceView : public GuidingPieceView {
public:
    static void Describe(Fields<HousePieceView>& f) { f.Bind("View/body", &HousePieceView::body_); }
    using PieceBoardElementView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        PieceBoardElementView::Init(renderer, piece);
        Glow();
    }
    void ToggleLockView(bool enabled) override {
        GuidingPieceView::ToggleLockView(enabled);
        Beat();
    }

protected:
    std::vector<Handle<Piece>> FindTargets() const override {
        const auto wonder = Wonders::FindWonderOf(*ShownPiece());
        return wonder && Wonders::Takes(*wonder, *ShownPiece()) ? std::vector{wonder} : std::vector<Handle<Piece>>();
    }
    void OnLifted() override {
        Beat();
        if (auto* wonder = Wonder(); wonder && !Wonders::IsFull(*Targets()[0])) wonder->Await(true);
        if (const auto stars = Stars())
            stars->ToStateWaitingForUpgrade(UpgradesOf(*ShownPiece()).at(Targets()[0]->PieceType()));
    }
    void OnRest() override {
        if (const auto stars = Stars()) stars->ToStateIdle();
        if (auto* wonder = Wonder()) wonder->Await(false);
        Beat();
    }
    void ResetViewOnDestroy() override {
        GuidingPieceView::ResetViewOnDestroy();
        glows_ = false;
        Beat();
    }

private:
    // Only top houses have this component, because only they react to taps.
    bool IsTopHouse() const { return ShownPiece() && ShownPiece()->GetComponent<TouchReactionComponent>(); }
    WonderPieceView* Wonder() const {
        const auto view = Targets().empty() || !Targets()[0] ? nullptr : Targets()[0]->ActorView();
        return dynamic_cast<WonderPieceView*>(view.Get());
    }
    Handle<UpgradeableProgressView> Stars() const {
        const auto wonder = Targets().empty() ? nullptr : Targets()[0];
        const auto views = wonder ? wonder->GetComponent<ViewDefinitionComponent>() : nullptr;
        return views ? views->GetView<UpgradeableProgressView>(ViewType::UpgradeableProgress) : nullptr;
    }
    void Glow() {
        const auto goal = IsTopHouse() ? Wonders::FindGoalOf(*ShownPiece()) : nullptr;
        glows_ = IsTopHouse() && !(goal && Wonders::IsFull(*goal));
        SetLook(glows_ ? BoardElementMaterialType::PiecesLowHighlightMaterial : "");
        Beat();
    }
    void Beat() {
        Tween::Kill(body_);
        body_->SetScale({1, 1, 1});
        if (!IsTopHouse() || IsLockVisual() || IsLifted()) return;
        Tween beat(this);
        beat.Tagged(body_).Wait(Random::Shared().Float(1, 2));
        if (glows_) beat.Append(ScaleTo(&*body_, 1.08, 0.55)).Append(ScaleTo(&*body_, 1, 0.4));
        beat.Call([this] { Glow(); });
    }
    Handle<SceneObject> body_;
    bool glows_ = false;
};
const InTemplates<HousePieceView, PieceBoardElementView> house_view("HousePieceView");
}  // namespace
