#include "world/neighbours/islands_for_sale.h"
#include "board/area_access_controller.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/pathfind_locker.h"
#include "board/pending_changes.h"
#include "board/piece_flyer.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "economy/store.h"
#include "engine/base/holds.h"
#include "engine/draw/renderers.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "engine/ui/label.h"
#include "fields/covered_cells.h"
#include "fields/dusk.h"
#include "fields/field_data_manager.h"
#include "merge/basic_actions.h"
#include "profile/profile_service.h"
#include "render/board_renderer.h"
#include "render/board_tiles.h"
#include "render/piece_board_element_view.h"
#include "render/queued_camera.h"
#include "render/touch_region.h"
#include "ui/message.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "views/animations/piece_moves.h"
#include "views/still_fog.h"

static const InTemplates<IslandBalloonView, BoardElementView> registered("IslandBalloonView");

namespace {
std::vector<BoardPosition> OnPieceLayer(std::vector<BoardPosition> cells) {
    for (auto& cell : cells) cell.Z = BoardLayer::Piece;
    return cells;
}

// The price as text. Empty if the store doesn't sell the island.
std::string PriceOf(const IslandDef& island) {
    return island.Price.Currency == Currency::Cash ? StoreService::PriceText(island.PurchaseKey)
                                                   : CurrencyText::Of(island.Price);
}

// The cells of the bridge: the shortest straight way over water from the island to the ground around it.
struct Gap {
    std::vector<BoardPosition> cells;
    bool along_y = false;
};
Gap FindGap(const std::vector<BoardPosition>& island, const FieldDataManager& field) {
    constexpr std::size_t kLongest = 5;
    Gap best;
    for (const auto& start : island)
        for (const auto way : {BoardPosition{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
            std::vector<BoardPosition> water;
            auto at = (start + way).SetZ(0);
            for (; field.GetTileId(at.X, at.Y) == BoardTiles::WATER_TILE_ID && water.size() <= kLongest; at = at + way)
                water.push_back(at);
            if (water.empty() || water.size() > kLongest || field.GetTileId(at.X, at.Y) < 0) continue;
            if (best.cells.empty() || water.size() < best.cells.size()) best = {std::move(water), way.X == 0};
        }
    return best;
}
Gap BridgeOf(const IslandDef& island) {
    const auto field = GameData<FieldDataManager>();
    return field && island.IsBridgeOn ? FindGap(island.Positions, *field) : Gap();
}
}  // namespace

// ---- the balloon

void IslandBalloonView::Describe(Fields<IslandBalloonView>& f) {
    f.Bind("body", &IslandBalloonView::body_).Bind("body/sign/price", &IslandBalloonView::price_);
}
void IslandBalloonView::Hang(const std::vector<BoardPosition>& cells, const std::string& price, bool appears) {
    const auto definition = GetBoardRenderer()->Board()->BoardDef();
    auto* region = Owner()->Find("ground")->GetOrAdd<TouchRegion>();
    region->ClearTouchRegion();
    for (const auto& cell : cells)
        region->AddTouchRegion(
            {definition->GetPiecePosition(cell.X, cell.Y).Flat() - Owner()->Position().Flat(), {1.8F, 1.1F}});
    price_->SetText(price.empty() ? LocalizationService::Get("common.message.comingSoon") : price);
    body_->SetScale(appears ? Vec3{0, 0, 1} : Vec3{1, 1, 1});
    Tween::Kill(body_);
    if (price.empty()) SetGrayscale();
    if (!appears) return Bob();
    Tween(this).Tagged(body_).Append(ScaleTo(&*body_, 1, 0.6).Ease(Ease::OutBack)).Call([this] { Bob(); });
}
void IslandBalloonView::Bob() {
    const double seconds = Random::Shared().Float(1.8F, 2.2F);
    Tween(this).Tagged(body_).Append(MoveYTo(&*body_, 0.25F, seconds).Ease(Ease::InOutSine)).Yoyo();
}
void IslandBalloonView::FlyAway() {
    Tween::Kill(body_);
    Tween(this)
        .Tagged(body_)
        .Insert(0, MoveTo(&*body_, {5, 12}, 2).Ease(Ease::InSine))
        .Insert(1.2, ScaleTo(&*body_, 0.3, 0.8))
        .Call([this] { GetBoardRenderer()->DestroyElement(*this); });
}
void IslandBalloonView::ResetViewOnDestroy() {
    Tween::Kill(body_);
    body_->SetPosition({});
    body_->SetScale({1, 1, 1});
    OnTapped.Clear();
    BoardElementView::ResetViewOnDestroy();
}

// ---- the islands

void IslandsForSale::OnSetUp(SetUpStage stage, BoardController& board, bool) {
    const auto table = GameData<IslandsDataManager>();
    if (!table) return;
    if (stage == SetUpStage::Placed) {
        board_ = &board;
        board.Events().On<PieceViewAdded>().Connect(
            this, [this](const PieceViewAdded& event) { HideUnderFog(event.Position); });
        for (const auto& def : table->Islands()) islands_.push_back({def});
        for (const auto& island : islands_)
            if (table->GetState(island.def) == IslandState::Offered) Lock(island);
    }
    // Locked ground covers all free cells that the player can't reach. Remove it from an offered island, so that the
    // player sees how the island looks.
    if (stage == SetUpStage::Covered)
        for (const auto& island : islands_)
            if (table->GetState(island.def) == IslandState::Offered)
                for (const auto& cell : OnPieceLayer(island.def.Positions))
                    if (board.BoardLogic()->GetElementTypeAt(cell) == PieceType::LockedEmpty)
                        board.BoardLogic()->RemovePieceAt(cell);
    if (stage == SetUpStage::Ready)
        for (auto& island : islands_) Show(island, false);
}

IslandState IslandsForSale::GetState(std::size_t island) const {
    const auto table = GameData<IslandsDataManager>();
    return table && island < islands_.size() ? table->GetState(islands_[island].def) : IslandState::Fog;
}
void IslandsForSale::Lock(const Island& island) {
    const auto cells = OnPieceLayer(island.def.Positions);
    board_->BoardLogic()->LockCells(cells, *this);
    board_->PathfindLocker()->Close(cells);
}
void IslandsForSale::Reach(const Island& island) const {
    const auto cells = OnPieceLayer(island.def.Positions);
    board_->AreaAccessController()->FullRecalculate();
    board_->PathfindLocker()->OnAddComplete(cells);
    board_->PathfindLocker()->RecalcCacheOnPieceRemoved(PieceType::Fog, cells);
}
// Uses the table, because `islands_` is empty until all pieces are loaded.
bool IslandsForSale::IsForSale(BoardPosition cell) const {
    const auto table = GameData<IslandsDataManager>();
    return table && std::ranges::any_of(table->Islands(), [&](const IslandDef& island) {
               return table->GetState(island) == IslandState::Offered && Holds(island.Positions, cell.SetZ(0));
           });
}
const IslandsForSale::Island* IslandsForSale::OfferedAt(BoardPosition cell) const {
    const auto table = GameData<IslandsDataManager>();
    const auto found = std::ranges::find_if(islands_, [&](const Island& island) {
        return Holds(island.def.Positions, cell.SetZ(0)) && table->GetState(island.def) == IslandState::Offered;
    });
    return found == islands_.end() ? nullptr : &*found;
}
void IslandsForSale::HideUnderFog(BoardPosition at) const {
    const auto* island = OfferedAt(at);
    const auto* piece = island && island->fog ? board_->BoardLogic()->PieceAt(at.SetZ(BoardLayer::Piece)) : nullptr;
    if (const auto view = piece ? piece->ActorView() : nullptr) view->Owner()->SetActive(false);
}
void IslandsForSale::SpringUp(const Island& island) const {
    double delay = 0;
    for (const auto& cell : OnPieceLayer(island.def.Positions)) {
        const auto* piece = board_->BoardLogic()->PieceAt(cell);
        const auto view = piece && piece->CachedPosition() == cell ? piece->ActorView() : nullptr;
        if (!view) continue;
        view->Owner()->SetActive(true);
        PieceMoves::ScaleView(*view, 0);
        Tween(view.Get()).Wait(delay += 0.02).Append(PieceMoves::ScaleViewTo(*view, 1, 0.4).Ease(Ease::OutBack));
    }
}

void IslandsForSale::Show(Island& island, bool appears) {
    const auto& def = island.def;
    const auto definition = board_->BoardDef();
    auto& renderer = *board_->GetComponent<BoardRenderer>();
    const auto state = GameData<IslandsDataManager>()->GetState(def);
    if (state == IslandState::Fog) {
        auto covered = CoveredCells(definition->Width, definition->Height);
        auto cells = def.Positions;
        for (const auto& cell : BridgeOf(def).cells) {
            covered.Add(cell);
            cells.push_back(cell);
        }
        island.fog = ShowStillFog(renderer, cells, covered);
        return;
    }
    if (def.IsBridgeOn) ShowBridge(island, state == IslandState::Offered);
    if (state != IslandState::Offered) return;
    const auto index = static_cast<std::size_t>(&island - islands_.data());
    island.balloon =
        renderer.CreateBoardElementAt<IslandBalloonView>("IslandBalloonView", def.GetCenter().SetZ(BoardLayer::UI));
    if (!island.balloon) return;
    island.balloon->Hang(def.Positions, PriceOf(def), appears);
    island.balloon->OnTapped.Connect(this, [this, index] { Ask(index); });
    board_->BoardLogic()->GetComponent<CustomTouchableBoardObjectLogicComponent>()->AddView(island.balloon);
}

void IslandsForSale::ShowBridge(Island& island, bool broken) {
    if (island.bridge) island.bridge->Destroy();
    const auto gap = BridgeOf(island.def);
    island.bridge = Scene::Add("bridge");
    const auto definition = board_->BoardDef();
    for (const auto& cell : gap.cells) {
        auto* part = island.bridge->AddChild("part")->Add<SpriteRenderer>();
        part->SetSprite(broken ? "bridge_broken" : "bridge");
        part->SetFlip(gap.along_y);
        part->Owner()->SetPosition(definition->GetPiecePosition(cell.X, cell.Y).Flat());
        part->SetSortingOrder(
            BoardLayer::GetDefaultLayerIndexBy(cell.SetZ(BoardLayer::Default), definition->Width, definition->Height));
    }
}

void IslandsForSale::SpawnPieces(std::size_t index) {
    if (index >= islands_.size()) return;
    auto& island = islands_[index];
    const auto table = GameData<IslandsDataManager>();
    if (!island.def.IsActive || table->GetState(island.def) != IslandState::Fog) return;
    table->SetState(island.def, IslandState::Offered);
    auto& logic = *board_->BoardLogic();
    for (const auto& cell : OnPieceLayer(island.def.Positions))
        if (const auto* piece = logic.PieceAt(cell); piece && piece->PieceType() == PieceType::Empty) {
            logic.RemovePieceAt(cell);
            logic.EmptyCellsFinder()->AddEmpty(cell);
        }
    Lock(island);
    // Pieces that are still for sale must not count for quests or the Book of Things. Other pieces must count, so lock
    // the flyer only during the board step that places the island's pieces.
    board_->ActionExecutor()->AddAction(New<CallbackAction>(
        Later<BoardController&>(this, [this](auto& board) { board.BoardLogic()->PieceFlyer()->Locker.Lock(*this); })));
    for (const auto& [name, cells] : island.def.Pieces)
        board_->ActionExecutor()->AddAction(New<FillBoardAction>(PieceType::Parse(name), cells));
    board_->ActionExecutor()->AddAction(
        New<CallbackAction>(Later<BoardController&>(this, [this, index](BoardController& board) {
            board.PathfindLocker()->Close(OnPieceLayer(islands_[index].def.Positions));
            board.BoardLogic()->PieceFlyer()->Locker.Unlock(*this);
        })));

    constexpr double kCameraSeconds = 1;
    if (island.def.IsBridgeOn)
        QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_ISLAND, island.def.GetCenter(), {.isAllLock = true});
    Tween(this).Wait(kCameraSeconds).Call([this, index] { LiftFog(index); });
}

void IslandsForSale::LiftFog(std::size_t index) {
    auto& island = islands_[index];
    constexpr double kFade = 0.5;
    if (const auto fog = std::exchange(island.fog, nullptr)) {
        for (const auto& puff : fog->Children())
            Tween(fog.Get()).Append(ScaleTo(puff.get(), 0, kFade).Ease(Ease::InSine));
        Tween(fog.Get()).Wait(kFade).Call([fog] { fog->Destroy(); });
    }
    Tween(this).Wait(kFade).Call([this, index] { SpringUp(islands_[index]); });
    constexpr double kDusk = 0.25;
    // Only islands with a bridge get the sound and the light effect, because the camera shows them now. Other islands
    // may be out of sight.
    if (island.def.IsBridgeOn) {
        PlaySound(SoundId::IslandUnlock);
        Dusk::Fall(*board_->BoardDef(), island.def.Positions, [](Vec2) { return kDusk; });
    }
    ParticleView::Show("FogLight", BoardPosition::GetCenter(island.def.Positions).SetZ(BoardLayer::FX));
    Show(island, true);
}

// ---- the purchase

void IslandsForSale::Ask(std::size_t index) {
    auto& island = islands_[index];
    if (std::exchange(island.is_window_open, true)) return;
    const Later<> closed{this, [this, index] { islands_[index].is_window_open = false; }};
    if (ProfileService::Current()->ReadOnly())
        return Message{.Title = LocalizationService::Get("common.title.forbidden"),
                       .Text = LocalizationService::Get("common.message.forbidden"),
                       .OnAccept = Message::Nothing(),
                       .OnClosePermanent = closed}
            .Show();
    std::string key = "window." + island.def.Uid;
    std::ranges::transform(key, key.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    std::vector<CurrencyPair> pieces;
    std::vector<int> chests;
    for (const auto& [name, cells] : island.def.Pieces) {
        pieces.push_back({name, static_cast<int>(cells.size())});
        const int type = PieceType::Parse(name);
        if (PieceType::Is(type, PieceTypeFilter::Chest)) chests.insert(chests.end(), cells.size(), type);
    }
    UIService::Current()->ShowWindow(IslandOffer{LocalizationService::Get(key + ".title"),
                                                 LocalizationService::Get(key + ".message"),
                                                 PriceOf(island.def),
                                                 pieces,
                                                 chests,
                                                 {this, [this, index] { Buy(index); }},
                                                 closed});
}

void IslandsForSale::Buy(std::size_t index) {
    const auto& def = islands_.at(index).def;
    if (GetState(index) != IslandState::Offered) return;
    if (def.Price.Currency == Currency::Cash) {
        if (const auto store = StoreService::Current()) store->Buy(def.PurchaseKey, {}, {});
        return;
    }
    if (!CurrencyHelper::Purchase(Currency::Island, 1, def.Price)) return;
    Open(index);
    PendingChanges::Finish();
    ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::SafeUpload);
}

void IslandsForSale::Open(std::size_t index) {
    auto& island = islands_.at(index);
    if (GetState(index) != IslandState::Offered) return;
    GameData<IslandsDataManager>()->SetState(island.def, IslandState::Paid);
    board_->BoardLogic()->UnlockCells(OnPieceLayer(island.def.Positions), *this);
    Reach(island);
    board_->Events().Raise(RegionsChanged{});
    if (island.def.IsBridgeOn) ShowBridge(island, false);
    if (const auto balloon = std::exchange(island.balloon, nullptr)) {
        board_->BoardLogic()->GetComponent<CustomTouchableBoardObjectLogicComponent>()->RemoveView(balloon);
        balloon->FlyAway();
    }
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_ISLAND, island.def.GetCenter());
    PlaySound(SoundId::IslandPurchased);
    ParticleView::Show("IslandPurchasedParticle", BoardPosition::GetCenter(island.def.Positions).SetZ(BoardLayer::FX));
    std::vector<CurrencyPair> boosters;
    for (const char* booster : {"Boost_CR", "Boost_WR"})
        if (const auto found = island.def.Pieces.find(booster); found != island.def.Pieces.end())
            boosters.push_back({booster, static_cast<int>(found->second.size())});
    AnalyticsService::Current()->SendPurchase("screen_island", island.def.Uid, {island.def.Price}, boosters);
}
