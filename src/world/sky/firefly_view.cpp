#include "world/sky/firefly_view.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/empty_cells_finder.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/haptic_feedback.h"
#include "core/internet_monitor.h"
#include "economy/ads.h"
#include "economy/currency_text.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "fields/mist.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"
#include "views/animations/piece_moves.h"
#include "world/sky/fireflies.h"
#include "world/sky/firefly_gifts.h"

static const InTemplates<FireflyView, BoardElementView> registered("FireflyView");

namespace {
constexpr float kSecondsPerUnit = 2;

// The firefly flies into the cell, and the piece appears there.
class LandingAnimation : public BoardAnimation {
public:
    LandingAnimation(std::shared_ptr<Piece> piece, Handle<FireflyView> firefly)
        : piece_(std::move(piece)), firefly_(firefly) {}
    void Animate(BoardRenderer& context) override {
        const auto at = piece_->CachedPosition();
        const auto view = context.CreatePieceAt(*piece_, at);
        if (view) PieceMoves::ScaleView(*view, 0);
        Tween landing(this);
        if (firefly_) {
            const auto place = PieceMoves::PlaceOf(context, at);
            auto* firefly = firefly_->Owner();
            landing.Insert(0, ScaleTo(firefly, 0.5, 0.3))
                .Insert(0, MoveTo(firefly, {place.x, place.y, firefly->Position().z}, 0.3))
                .Insert(0.3, ScaleTo(firefly, 0, 0.3));
        }
        landing.CallAt(0.25, [at] { ParticleView::Show("FireflyExplosion", at.SetZ(BoardLayer::PieceUP1)); });
        landing.CallAt(0.3, [] { PlaySound(SoundId::FireflyFall); });
        if (view) landing.Insert(0.3, PieceMoves::ScaleViewTo(*view, 1, 0.4).Ease(Ease::OutBack));
        landing.OnEnd([this, board = Handle(&context)] {
            if (firefly_) board->DestroyElement(*firefly_);
            CompleteAnimation(*board);
        });
    }

private:
    std::shared_ptr<Piece> piece_;
    Handle<FireflyView> firefly_;
};

// Puts the piece into the cell. If the cell was filled meanwhile, puts the piece into the nearest free cell. If no cell
// is free, the piece goes into an air ship.
class GivePieceAction : public IBoardAction {
public:
    GivePieceAction(int type, BoardPosition at, Handle<FireflyView> firefly)
        : type_(type), at_(at), firefly_(firefly) {}
    bool PerformAction(BoardController& board) override {
        auto& logic = *board.BoardLogic();
        const auto piece = board.CreatePieceFromType(type_);
        std::vector<BoardPosition> cells{at_};
        if (!logic.IsEmpty(at_) || logic.IsLockedCell(at_)) cells = logic.EmptyCellsFinder()->FindNear(at_, 1);
        if (!piece || cells.empty() || !logic.AddPieceToBoard(cells[0].X, cells[0].Y, piece)) {
            if (const auto ships = PieceRewardsService::Current()) ships->Keep({{PieceType::Parse(type_), 1}});
            if (firefly_) board.GetComponent<BoardRenderer>()->DestroyElement(*firefly_);
            return false;
        }
        at_ = piece->CachedPosition();
        logic.LockCell(at_, *this);
        const auto landing = New<LandingAnimation>(piece, firefly_);
        landing->OnComplete.Connect(
            Always{[self = std::static_pointer_cast<GivePieceAction>(Share(this)), board = Handle(&board)] {
                if (board) board->BoardLogic()->UnlockCell(self->at_, *self);
            }});
        board.GetComponent<BoardRenderer>()->AddAnimationToQueue(landing);
        return true;
    }

private:
    int type_;
    BoardPosition at_;
    Handle<FireflyView> firefly_;
};
}  // namespace

void FireflyView::Describe(Fields<FireflyView>& f) {
    f.Bind("body", &FireflyView::body_).Bind("arrow", &FireflyView::arrow_).Bind("plume", &FireflyView::plume_);
    f.BindIfAny("body/gift", &FireflyView::gift_);
}

// ---- motion

void FireflyView::Begin(FireflyLogicComponent& logic, Kind kind, Vec2 at) {
    logic_ = &logic;
    kind_ = kind;
    busy_ = false;
    home_ = stopped_ = at;
    Tween::Kill(Owner());
    Owner()->SetPosition(at);
    Owner()->SetScale({1, 1, 1});
    // In front of pieces but behind bubbles, because bubbles get the taps first.
    SyncRendererLayers({GetBoardRenderer()->Board()->BoardDef()->Width, 0, BoardLayer::FX});
    plume_->SetEmitting(false);
    if (gift_ && kind == Kind::Event) gift_->SetSprite(CurrencyText::Icon(Reward.Currency));
}
void FireflyView::Fly(FireflyLogicComponent& logic, Kind kind, Vec2 from, Vec2 through) {
    is_static_ = false;
    Begin(logic, kind, from);
    to_ = logic.EndOfFlight(from, through);
    Move();
}
void FireflyView::Rest(FireflyLogicComponent& logic, Vec2 at, double delay) {
    is_static_ = true;
    Begin(logic, Kind::Event, at);
    Owner()->SetPosition({at.x, at.y - 1, Owner()->Position().z});
    Owner()->SetScale({0, 0, 1});
    Tween(this)
        .Tagged(Owner())
        .Insert(delay, MoveYTo(Owner(), at.y, 0.6).Ease(Ease::OutBack))
        .Insert(delay, ScaleTo(Owner(), 1, 0.6).Ease(Ease::OutBack))
        .Call([this] { Move(); });
}

void FireflyView::Move() {
    Tween::Kill(Owner());
    const float z = Owner()->Position().z;
    if (is_static_) {
        Owner()->SetPosition({home_.x, home_.y, z});
        const double seconds = Random::Shared().Float(1.8F, 2.2F);
        Tween(this).Tagged(Owner()).Append(MoveYTo(Owner(), home_.y + 0.3F, seconds).Ease(Ease::InOutSine)).Yoyo();
        return;
    }
    const double seconds = (to_ - At()).Length() * kSecondsPerUnit;
    Tween(this).Tagged(Owner()).Append(MoveTo(Owner(), {to_.x, to_.y, z}, seconds).Ease(Ease::Linear)).Call([this] {
        GetBoardRenderer()->DestroyElement(*this);
    });
}
void FireflyView::Stop() {
    Tween::Kill(Owner());
    Owner()->SetScale({1, 1, 1});
    stopped_ = At();
}
void FireflyView::GoOn() {
    if (busy_) return;
    if (is_static_) home_ = home_ + At() - stopped_;
    else to_ = logic_->EndOfFlight(At(), to_ + At() - stopped_);
    stopped_ = At();
    Move();
}
void FireflyView::PointAt(bool on) { arrow_->SetActive(on); }

// ---- gifts

BoardPosition FireflyView::Below() const {
    return GetBoardRenderer()->Board()->BoardDef()->GetSectorPosition(At()).SetZ(BoardLayer::Piece);
}
bool FireflyView::HasRoom(int amount) {
    if (GetBoardRenderer()
            ->Board()
            ->BoardLogic()
            ->EmptyCellsFinder()
            ->FindNear(Below(), static_cast<std::size_t>(amount))
            .size() >= static_cast<std::size_t>(amount))
        return true;
    HintLine::AddNoFreeSpaceError();
    Tween shake(this);
    shake.Tagged(Owner());
    for (int i = 0; i < 6; ++i)
        for (const float y : {-0.07F, 0.0F}) shake.Append(MoveTo(&*body_, Vec3{0, y, 0}, 0.06));
    shake.Call([this] { Move(); }).OnEnd([this] {
        body_->SetPosition({});
        busy_ = false;
    });
    return false;
}

void FireflyView::OnTap(Later<> done) {
    if (std::exchange(busy_, true)) return;
    Tween::Kill(Owner());
    Owner()->SetScale({1, 1, 1});
    PlaySound(SoundId::FireflyTap);
    PointAt(false);
    switch (kind_) {
        case Kind::Common:
            return GivePiece();
        case Kind::Event:
            return GiveReward(std::move(done));
        case Kind::Ad:
            return ShowOffer();
    }
}

void FireflyView::Leave() {
    plume_->SetEmitting(true);
    if (kind_ != Kind::Ad) AnalyticsService::Current()->SendFirefly(ReportedAs, false);
    if (logic_) logic_->Forget(*this);
}

void FireflyView::GivePiece() {
    const bool room = HasRoom(1);
    HapticFeedback::TapToFirefly(!room);
    if (!room) return;
    const int type = logic_->GetPiece();
    const auto finder = GetBoardRenderer()->Board()->BoardLogic()->EmptyCellsFinder();
    auto cells = finder->FindRandomNearestSimilar(Below(), {{type, 1}});
    if (cells.empty()) cells = finder->FindNear(Below(), 1);
    GetBoardRenderer()->Board()->ActionExecutor()->AddAction(New<GivePieceAction>(type, cells.front(), this));
    CurrencyHelper::Grant({{Currency::Firefly, 1}});
    Leave();
}

// A firefly with silver light flies to the silver mist on which the light is spent.
void FireflyView::GiveReward(Later<> done) {
    const auto mists = GameData<MistsDataManager>();
    if (mists) Reward = mists->ConvertIfUseless(Reward);
    const auto mist = Reward.Currency == Currency::MistMana && mists ? mists->GetCurrent() : nullptr;
    const auto* piece = mist ? dynamic_cast<Piece*>(mist->Entity()) : nullptr;
    if (piece) {
        const auto place = PieceMoves::PlaceOf(*GetBoardRenderer(), piece->CachedPosition());
        Tween(this).Append(MoveTo(Owner(), {place.x, place.y, Owner()->Position().z}, 0.5));
    }
    if (Reward.Currency == Currency::MistMana)
        AnalyticsService::Current()->SendPurchase("board_main", "seasonal", {Reward}, {});
    CurrencyHelper::Grant({Reward})->Fly(
        GetBoardRenderer()->Board()->BoardDef()->ViewCamera->ToScreen(Owner()->Position()), std::move(done));
    Leave();
    Burst("EventFireflyExplosion", piece ? 0.4 : 0);
}

void FireflyView::ShowOffer() {
    const auto gifts = FireflyGiftsService::Current();
    const auto offered = gifts ? gifts->Current() : std::vector<FireflyGift>();
    if (offered.empty() || !AdsService::IsAvailable(AdPlace::FlyingReward)) {
        Leave();
        Burst("AdFireflyExplosion", 0);
        return HintLine::AddError(InternetMonitorService::IsOffline() ? "window.flyingAd.error.no.internet"
                                                                      : "window.flyingAd.error.no.videos");
    }
    int cells_needed = 0;  // Gifts that are currencies need no cell.
    for (const auto& gift : offered)
        if (PieceType::Parse(gift.Reward.Currency) != PieceType::None)
            cells_needed = std::max(cells_needed, gift.Reward.Amount);
    if (!HasRoom(cells_needed)) return;
    HapticFeedback::OpenFirefly();
    UIService::Current()->ShowWindow(FireflyOffer{offered,
                                                  {this,
                                                   [this] {
                                                       busy_ = true;
                                                       Leave();
                                                       Burst("AdFireflyExplosion", 0);
                                                   }},
                                                  {this, [this] {
                                                       busy_ = false;
                                                       Move();
                                                   }}});
}

void FireflyView::Burst(std::string_view effect, double after) {
    Tween::Kill(Owner());
    Tween(this)
        .Tagged(body_)
        .Insert(0, ScaleTo(Owner(), 0.5, after + 0.3))
        .CallAt(after,
                [this, name = std::string(effect)] {
                    if (const auto burst = ParticleView::Show(name, Below().SetZ(BoardLayer::MAX)))
                        burst->Owner()->SetPosition({At().x, At().y, burst->Owner()->Position().z});
                })
        .CallAt(after + 0.3, [] { PlaySound(SoundId::FireflyFall); })
        .Insert(after + 0.3, ScaleTo(Owner(), 0, 0.3))
        .CallAt(after + 0.7, [this] { GetBoardRenderer()->DestroyElement(*this); });
}

void FireflyView::ResetViewOnDestroy() {
    Tween::Kill(Owner());
    Tween::Kill(body_);
    body_->SetPosition({});
    PointAt(false);
    if (const auto logic = std::exchange(logic_, nullptr)) logic->Forget(*this);
    Reward = {};
    ReportedAs.clear();
    is_static_ = busy_ = false;
    BoardElementView::ResetViewOnDestroy();
}
