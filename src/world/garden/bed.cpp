#include "world/garden/bed.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/audio_service.h"
#include "core/event_games.h"
#include "core/lessons.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/timer_price.h"
#include "render/piece_board_element_view.h"
#include "views/state_effect.h"
#include "views/view_definition.h"
#include "world/garden/fading.h"
#include "world/garden/obstacles.h"
#include "world/taps.h"
#include "world/treasures/toys.h"

void ReproductionLifeComponent::OnRegisterEntity(ECSEntity& entity) {
    WorkplaceLifeComponent::OnRegisterEntity(entity);
    IsUseWorker = false;
    if (const auto* def = GetPieceDef(GetPiece()->PieceType()); def && def->ReproductionDef)
        def_ = *def->ReproductionDef;
    HP = def_.Limit;
    TimerCooldown = Add<TimerComponent>();
    TimerCooldown->OnComplete.Connect(this, [this] {
        PlaySound(SoundId::WorkerFinish);
        Grow();
    });
    const auto set_delay = [this] {
        auto& rest = *TimerCooldown;
        const int delay = EventRules::ShortenTime(def_.Delay, EventGamesService::Rules().HarvestTimeCut);
        const int longer = rest.IsStarted ? std::max(0, delay - rest.Delay) : 0;
        // If an event ends while the next harvest grows, the delay gets longer again. The start is moved back by the
        // same time, so that the harvest is still ripe when it was promised.
        rest.StartTime = rest.StartTime - TimeSpan::Of(longer);
        rest.ForceUpdateDelay(delay);
    };
    set_delay();
    if (const auto events = EventGamesService::Current()) events->OnRulesChanged.Connect(this, set_delay);
}

std::string ReproductionLifeComponent::Message() const {
    return LocalizationService::Get("piece.name." + def_.ReproductionId, def_.ReproductionId);
}
std::string ReproductionLifeComponent::Price() const {
    return TimerPrice::IsFree(*TimerCooldown) ? LocalizationService::Get("common.button.free")
                                              : CurrencyText::Of(TimerPrice::Get(*TimerCooldown));
}
DateTime ReproductionLifeComponent::UsualEnd() const { return TimerCooldown->StartTime + TimeSpan::Of(def_.Delay); }
std::string ReproductionLifeComponent::AnalyticsLocation() const {
    return TimerCooldown->IsStarted ? "skip_product_cooldown" : "skip_product";
}

void ReproductionLifeComponent::Grow() {
    if (IsDead()) return;
    CompleteSteps(1);
    GetPiece()->Board()->Events().Raise(WorkStepDone{GetPiece()});
    Ripen();
}
void ReproductionLifeComponent::Ripen() {
    Rewards->IsTargetReplace = IsDead();
    Locker()->Lock(*this, false);
    if (!IsTooEarly()) return Rewards->ShowBubble();
    TutorialProgressService::Current()->OnCompleted.Connect(this, [this](int lesson) {
        if (lesson != Lesson::Orders) return;
        Rewards->ShowBubble();
        if (const auto view = GetPiece()->ActorView()) view->UpdateView();
    });
}
bool ReproductionLifeComponent::IsTooEarly() const {
    return !TimerCooldown->IsStarted && !TutorialProgressService::IsCompeted(Lesson::Orders);
}

IRewardsSource::Pieces ReproductionLifeComponent::GetRewards() {
    Pieces harvest;
    if (IsDead()) harvest[def_.ObstacleType()] = 1;
    // During the first lessons, a harvest always has the largest amount: the first dish must not need a second harvest.
    auto& amount = def_.ReproductionRange;
    harvest[PieceType::Parse(def_.ReproductionId)] =
        TutorialProgressService::IsCompeted(Lesson::FirstOrder) ? amount.Range() : amount.Max;
    if (const int toys = def_.ExtraRange.Range(); toys > 0)
        if (const int toy = Toys::Hidden(); toy != PieceType::None) harvest[toy] = toys;
    return harvest;
}
void ReproductionLifeComponent::OnRewardsDropped(bool all) {
    if (all) {
        CurrencyHelper::Grant({def_.StepReward})->Rise(StartPosition());
        if (!IsDead()) TimerCooldown->Start();
    }
    WorkplaceLifeComponent::OnRewardsDropped(all);
}

bool ReproductionLifeComponent::Work(bool) {
    TimerPrice::FastComplete(*TimerCooldown, AnalyticsLocation(), PieceType::Parse(GetPiece()->PieceType()));
    return false;
}

void ReproductionLifeComponent::Restore(const std::optional<LifeSaveItem>& saved) {
    if (!saved) return Grow();
    SetCurrent(std::min(saved->Step, saved->IsStartCooldown ? HP - 1 : HP));
    if (IsDead()) Rewards->AddUnique(def_.ObstacleType());
    else Rewards->RemoveByType(def_.ObstacleType());
    if (saved->IsStartCooldown) TimerCooldown->Start(saved->StartTimeCooldown);
    else Ripen();
}
std::optional<LifeSaveItem> ReproductionLifeComponent::Save() const {
    if (Current() == 0) return std::nullopt;
    return LifeSaveItem{{}, Cell(), Current(), false, 0, TimerCooldown->IsStarted, TimerCooldown->StartTimeLong()};
}

namespace {
bool IsReadyToPick(Piece& piece) {
    if (!piece.GetComponent<ReproductionLifeComponent>()->IsTooEarly()) return Taps::IsReadyToWork(piece);
    Taps::Say(piece, LocalizationService::Get("common.message.unavailable.candy"));
    return false;
}

class ReproductionPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        if (ObstaclesDataManager::CheckProductionDead(type)) return BuildRetired(type, board);
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<ReproductionLifeComponent>());
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(
            std::vector{Taps::OpenBubble(ViewType::HarvestBubble), Taps::SpawnRewards()}, 0, IsReadyToPick));
        return piece;
    }
};

// A ripe bed glows. While the next harvest grows, the bed shows only sprouts.
class BedPieceView : public FadingPieceView {
public:
    static void Describe(Fields<BedPieceView>& f) {
        f.Bind("View/body", &BedPieceView::grown_).Bind("View/resting", &BedPieceView::resting_);
    }
    using FadingPieceView::Init;
    void Init(BoardRenderer& renderer, Piece& piece) override {
        FadingPieceView::Init(renderer, piece);
        const auto life = piece.GetComponent<ReproductionLifeComponent>();
        if (!life) return;
        rest_ = life->TimerCooldown;
        begins_ = rest_->OnStart.Connect(this, &BedPieceView::UpdateView);
        ends_ = rest_->OnComplete.Connect(this, [this] {
            UpdateView();
            ParticleView::Show("ProductionEndParticle", ShownPiece()->CachedPosition().SetZ(BoardLayer::PieceUP1));
        });
        UpdateView();
    }
    void UpdateView() override {
        FadingPieceView::UpdateView();
        const auto life = rest_ && ShownPiece() ? ShownPiece()->GetComponent<ReproductionLifeComponent>() : nullptr;
        const bool ripe = life && !rest_->IsStarted && !life->IsTooEarly() && !IsLockVisual();
        const bool rests = rest_ && rest_->IsStarted;
        grown_->SetActive(!rests);
        resting_->SetActive(rests);
        effect_.Show(*this, ripe                       ? "ProductionReadyParticle"
                            : rests && !IsLockVisual() ? "ProductionProcessParticle"
                                                       : "");
    }
    void ToggleLockView(bool enabled) override {
        FadingPieceView::ToggleLockView(enabled);
        UpdateView();
    }

protected:
    void ResetViewOnDestroy() override {
        rest_ = nullptr;
        begins_ = {}, ends_ = {};
        UpdateView();
        FadingPieceView::ResetViewOnDestroy();
    }

private:
    Handle<TimerComponent> rest_;
    Connection begins_, ends_;
    Handle<SceneObject> grown_, resting_;
    StateEffect effect_;
};
const InTemplates<BedPieceView, FadingPieceView> bed_view("BedPieceView");
}  // namespace

void AddBeds(PieceBuilders& builders) {
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Garden, PieceTypeFilter::Obstacle))
        builders[type] = std::make_shared<ReproductionPieceBuilder>();
}
