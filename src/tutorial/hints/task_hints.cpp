#include "tutorial/hints/task_hints.h"
#include <map>
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/system/random.h"
#include "fields/fog_piece.h"
#include "merge/aim.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "profile/ab_tests.h"
#include "quests/retired_crops.h"
#include "quests/task_kinds.h"
#include "trade/customer.h"
#include "tutorial/hints/hints.h"
#include "tutorial/hints/pointers.h"
#include "ui/hint_line.h"
#include "ui/message.h"
#include "views/hint_arrow.h"
#include "world/mines/mine.h"
#include "world/neighbours/islands_for_sale.h"

namespace {
using enum PieceTypeFilter;
using PieceType::PieceGroup;

struct Wanted {
    const TaskEntity* task;  // Null if the hint isn't for a task.
    int piece;               // -1 or 0: any piece.
    bool out_of_reach_too;
    bool IsAny() const { return piece == PieceType::None || piece == 0; }
};
using Hint = std::function<bool(const Wanted&)>;
struct Option {
    Hint hint;
    bool (*when)(const Wanted&) = nullptr;
    bool second_round_only = false;
};
struct Chain {
    std::vector<Option> options;
    Hint otherwise = nullptr;

    // Shows the first hint that finds something to point at. In the first round, hints look only at pieces within
    // reach; in the second round, at all pieces.
    bool Show(Wanted wanted) const {
        for (const bool second_round : {false, true}) {
            wanted.out_of_reach_too = second_round;
            for (const auto& [hint, when, second_round_only] : options)
                if ((second_round || !second_round_only) && (!when || when(wanted)) && hint(wanted)) return true;
        }
        return otherwise && otherwise(wanted);
    }
};

std::shared_ptr<MatchDefinitionComponent> Chains() { return New<MatchDefinitionComponent>(); }

// ---- pieces

using Pieces = std::vector<Handle<Piece>>;

// All pieces of this type, also those out of reach, but none on islands that are for sale.
Pieces PiecesOf(int type) {
    const auto islands = BoardPart<IslandsForSale>();
    Pieces pieces;
    for (const auto& cell : FirstBoard()->BoardLogic()->PositionsCache()->GetPiecePositionsByType(type))
        if (!islands || !islands->IsForSale(cell))
            if (const auto piece = FirstBoard()->BoardLogic()->GetPieceAt(cell)) pieces.push_back(piece);
    return pieces;
}
bool IsInReach(const Handle<Piece>& piece) {
    return FirstBoard()->PathfindLocker()->HasPath(*piece) &&
           !FirstBoard()->BoardLogic()->IsLockedCell(piece->CachedPosition());
}
bool PointAtOneOf(const Pieces& pieces) {
    if (pieces.empty()) return false;
    const Aim aim(*FirstBoard(), nullptr);
    Pieces in_front;
    std::ranges::copy_if(pieces, std::back_inserter(in_front), [&](auto& piece) { return aim.IsInFront(*piece); });
    FirstBoard()->Events().Raise(ClosePieceUI{});  // An open bubble could hide the piece.
    HintArrowView::Over(*Random::Shared().OneOf(in_front.empty() ? pieces : in_front), {.focus = true, .delay = 0.5});
    return true;
}

// Keeps the pieces with the smallest `key`.
void KeepLeast(Pieces& pieces, const std::function<int(const Piece&)>& key) {
    int least = INT32_MAX;
    for (const auto& piece : pieces) least = std::min(least, key(*piece));
    std::erase_if(pieces, [&](auto& piece) { return key(*piece) != least; });
}

enum class Level { Any, Lowest, Highest };
constexpr int kIgnored = -1;

struct Kind {
    PieceGroup group;
    bool sites = false;  // If true, also finds building sites.
    // Of the found pieces, only those with the lowest rank are used. kIgnored: the piece is never used.
    int (*rank)(const Piece&) = nullptr;
    // If true, first keeps only the pieces of the lowest chain level, then compares ranks.
    bool lowest_first = false;
    int only_level = 0;
};
struct Search {
    Kind kind;
    // If true, finds only pieces for which IsPiecesFromTheSameBranch() is true with the wanted piece.
    bool family = false;
    Level level = Level::Any;
    // If true, finds only pieces that can still be merged or built into the wanted piece.
    bool below = false;

    bool operator()(const Wanted& wanted) const {
        const auto chains = Chains();
        const auto level_of = [&](const Piece& piece) { return chains->GetIndexInChain(piece.PieceType()); };
        Pieces found;
        for (const auto* def : PieceType::GetPiecesDefs(kind.group, kind.sites)) {
            if (family && !wanted.IsAny() && !IsPiecesFromTheSameBranch(wanted.piece, def->Id)) continue;
            if (kind.only_level > 0 && chains->GetIndexInChain(def->Id) != kind.only_level) continue;
            for (const auto& piece : PiecesOf(def->Id))
                if (wanted.out_of_reach_too || IsInReach(piece)) found.push_back(piece);
        }
        if (below && !wanted.IsAny())
            std::erase_if(found, [&, goal = chains->GetIndexInChain(wanted.piece)](auto& piece) {
                const int here = level_of(*piece);
                return here > goal || (here == goal && !PieceType::Is(piece->PieceType(), Fake));
            });
        if (kind.rank) std::erase_if(found, [&](auto& piece) { return kind.rank(*piece) == kIgnored; });
        if (kind.lowest_first) KeepLeast(found, level_of);
        if (kind.rank) KeepLeast(found, kind.rank);
        if (level == Level::Lowest && !kind.lowest_first) KeepLeast(found, level_of);
        if (level == Level::Highest) KeepLeast(found, [&](const Piece& piece) { return -level_of(piece); });
        return PointAtOneOf(found);
    }
};

template <class T>
T* PartOf(const Piece& piece) {
    return dynamic_cast<T*>(piece.GetComponent<typename T::Keyed>().Get());
}
bool IsSite(const Piece& piece) { return PieceType::Is(piece.PieceType(), Fake); }
bool IsBeingBuilt(const Piece& piece) {
    const auto site = piece.GetComponent<PieceStateComponent>();
    return site && site->State() == BuildingState::InProgress;
}
bool IsAtWork(const WorkplaceLifeComponent& work) { return work.TimerMain() && work.TimerMain()->IsStarted; }

int HouseFirst(const Piece& piece) { return IsSite(piece) ? 2 - IsBeingBuilt(piece) : 0; }
int SiteToBuild(const Piece& piece) { return IsSite(piece) && !IsBeingBuilt(piece) ? 0 : kIgnored; }
int SiteAtWork(const Piece& piece) { return IsSite(piece) && IsBeingBuilt(piece) ? 0 : kIgnored; }
int SiteAtWorkFirst(const Piece& piece) { return IsSite(piece) ? (IsBeingBuilt(piece) ? 0 : 2) : 1; }
int ReadyFirst(const Piece& piece) {
    const auto* work = PartOf<WorkplaceLifeComponent>(piece);
    if (!work) return kIgnored;
    return IsAtWork(*work) ? 1 : work->Rewards && work->Rewards->IsComplete() ? 0 : 2;
}
int RipeFirst(const Piece& piece) {
    const auto* work = PartOf<WorkplaceLifeComponent>(piece);
    return work ? IsAtWork(*work) : kIgnored;
}
int MineToWork(const Piece& piece) {
    if (const auto* work = PartOf<WorkplaceLifeComponent>(piece); dynamic_cast<const MineLifeComponent*>(work))
        return !(work->Rewards && work->Rewards->IsComplete());
    const auto site = piece.GetComponent<PieceStateComponent>();
    return dynamic_cast<MinePieceStateComponent*>(site.Get()) ? 3 - IsBeingBuilt(piece) : kIgnored;
}
int MineSite(const Piece& piece) {
    const bool is_site = !PartOf<WorkplaceLifeComponent>(piece) && MineToWork(piece) != kIgnored;
    return is_site ? IsBeingBuilt(piece) : kIgnored;
}
int ChainedMine(const Piece& piece) {
    const auto site = piece.GetComponent<PieceStateComponent>();
    return site && site->State() == BuildingState::LockedWithCondition ? 0 : kIgnored;
}
int Hungry(const Piece& piece) {
    const auto customer = piece.GetComponent<CustomerComponent>();
    if (!customer || !customer->Order) return kIgnored;
    switch (customer->Order->State()) {
        case OrderState::Complete:
            return 0;
        case OrderState::InProgress:
            return 1;
        case OrderState::Waiting:
        case OrderState::Enough:
            return 2;
        case OrderState::Reward:
            break;
    }
    return kIgnored;
}
int Retired(const Piece& piece) { return IsCropRetired(piece.PieceType()) ? 0 : kIgnored; }
int StillGrown(const Piece& piece) { return IsCropRetired(piece.PieceType()) ? kIgnored : 0; }
int BringsSeeds(const Piece& piece) {
    const auto pieces = GameData<PiecesDataManager>();
    const int bed = pieces ? pieces->GetReproductionPieceIdByObstaclePieceId(piece.PieceType()) : -1;
    return bed != -1 && IsCropRetired(bed) ? kIgnored : 0;
}

const Kind kHouse{PieceGroup::Mains, true, HouseFirst, true}, kHouseSite{PieceGroup::Mains, true, SiteToBuild, true},
    kBusySite{PieceGroup::Mains, true, SiteAtWork}, kToy{PieceGroup::Extras, true, SiteAtWorkFirst, true},
    kPortrait{PieceGroup::Artifacts}, kBag{PieceGroup::Bags}, kBoosterPart{PieceGroup::BoosterParts},
    kPortraitChest{PieceGroup::ChestsCharacter}, kFreeChest{PieceGroup::FreeChests},
    kTreasureChest{PieceGroup::ChestTreasures}, kChest{PieceGroup::ChestsMain},
    kBigChest{PieceGroup::ChestsMain, false, nullptr, false, 3}, kTree{PieceGroup::ObstaclesMain, false, ReadyFirst},
    kParcel{PieceGroup::Holders, false, ReadyFirst}, kParcelPart{PieceGroup::HolderParts},
    kFallowBed{PieceGroup::GardensDead, false, BringsSeeds}, kBed{PieceGroup::Gardens, false, RipeFirst},
    kRetiredBed{PieceGroup::Gardens, false, Retired}, kTiredBed{PieceGroup::GardensDead},
    kSeed{PieceGroup::GardenParts, false, StillGrown}, kRetiredSeed{PieceGroup::GardenParts, false, Retired},
    kFruit{PieceGroup::Ingredients}, kMine{PieceGroup::Mines, true, MineToWork},
    kMineSite{PieceGroup::Mines, true, MineSite}, kChainedMine{PieceGroup::Mines, true, ChainedMine},
    kWonder{PieceGroup::Monuments, true}, kIslander{PieceGroup::Characters, false, Hungry}, kDish{PieceGroup::Orders},
    kLamplight{PieceGroup::Mana}, kCoins{PieceGroup::Soft};

Search Family(const Kind& kind, Level level = Level::Any) { return {kind, true, level}; }
Search StepsTo(const Kind& kind) { return {kind, true, Level::Lowest, true}; }

bool PointAtWanted(const Wanted& wanted) {
    if (wanted.IsAny()) return false;
    auto pieces = PiecesOf(wanted.piece);
    if (!wanted.out_of_reach_too) std::erase_if(pieces, std::not_fn(IsInReach));
    KeepLeast(pieces, IsBeingBuilt);
    return PointAtOneOf(pieces);
}

// Points at the building site of the wanted piece: only a builder is missing.
bool PointAtSiteOfWanted(const Wanted& wanted) {
    const int site = wanted.IsAny() ? -1 : Chains()->GetPrevious(wanted.piece, false);
    return site != -1 && PieceType::Is(site, Fake) && PointAtWanted({wanted.task, site, wanted.out_of_reach_too});
}

// Points at pieces that can be merged or built now, those closest to the wanted piece first. Building sites come last
// while no builder is free.
bool PointAtNextStep(const Wanted& wanted) {
    if (wanted.IsAny()) return false;
    const auto chains = Chains();
    const bool builders = CurrencyHelper::Balance(Currency::Worker) > 0;
    Pieces wait;
    for (int type = wanted.piece; (type = chains->GetPrevious(type, false)) != -1;) {
        auto pieces = PiecesOf(type);
        std::erase_if(pieces, [](auto& piece) { return !IsInReach(piece) || IsBeingBuilt(*piece); });
        // Number of pieces that a merge needs: 1 for building sites, -1 if `type` can't be merged.
        const int amount = chains->GetPieceAmountForMatch(type);
        if (amount < 1 || std::ssize(pieces) < amount) continue;
        if (builders || !PieceType::Is(type, Fake)) return PointAtOneOf(pieces);
        if (wait.empty()) wait = pieces;
    }
    return PointAtOneOf(wait);
}

// Points at one of three equal pieces that can be merged.
Hint Three(PieceGroup group) {
    return [group](const Wanted& wanted) {
        if (!wanted.IsAny()) return false;
        const auto chains = Chains();
        for (const auto* def : PieceType::GetPiecesDefs(group)) {
            if (chains->GetNext(def->Id) == -1 || chains->GetPieceAmountForMatch(def->Id) != 3) continue;
            auto pieces = PiecesOf(def->Id);
            Pieces shut;
            std::ranges::copy_if(pieces, std::back_inserter(shut), std::not_fn(IsInReach));
            if (!wanted.out_of_reach_too) std::erase_if(pieces, std::not_fn(IsInReach));
            if (pieces.size() >= 3) return PointAtOneOf(wanted.out_of_reach_too && !shut.empty() ? shut : pieces);
        }
        return false;
    };
}

// ---- fogs, buttons, currencies

bool AFog(const Wanted& wanted) {
    const auto* fog = dynamic_cast<const TaskClearFogEntity*>(wanted.task);
    return fog && !fog->FogId().empty() ? PointAtFog(fog->FogId()) : PointAtNextFog();
}
bool AFogOrABusySite(const Wanted& wanted) { return AFog(wanted) || Search{kBusySite}(wanted); }
bool AMarket(const Wanted&) { return PointAtButton(HintButton::Market); }
bool OrdersButton(const Wanted&) { return PointAtButton(HintButton::Orders); }
bool ToEarn(const Wanted& wanted) {
    const auto* task = dynamic_cast<const TaskCurrencyEntity*>(wanted.task);
    return task && task->CurrencyName == Currency::Coins && Search{kCoins, false, Level::Lowest}(wanted);
}
bool ToSpend(const Wanted& wanted) {
    const auto* task = dynamic_cast<const TaskCurrencyEntity*>(wanted.task);
    if (!task) return false;
    if (task->CurrencyName == Currency::Coins) return PointAtButton(HintButton::Energy);
    return task->CurrencyName == Currency::Crystals && PointAtButton(HintButton::Market);
}
bool FiveMakeTwo(const Wanted&) { return ExplainFives(); }
bool AFirefly(const Wanted&) { return PointAtFirefly(); }
// The message asks the player to merge nothing for a while, because each merge delays the next fireflies.
bool ExplainNoFirefly(const Wanted&) {
    HintLine::AddError("message.error.fireflies");
    return true;
}

// ---- hints for each kind of task

template <PieceTypeFilter flag>
bool ChainHas(const Wanted& wanted) {
    return !wanted.IsAny() &&
           std::ranges::any_of(Chains()->GetChain(wanted.piece), [](int type) { return PieceType::Is(type, flag); });
}
bool IsHouse(const Wanted& wanted) { return !wanted.IsAny() && PieceType::Is(wanted.piece, Normal); }
bool IsCrop(const Wanted& wanted) { return !wanted.IsAny() && PieceType::Parse(wanted.piece).starts_with("PR_"); }
bool IsFruit(const Wanted& wanted) { return !wanted.IsAny() && PieceType::Is(wanted.piece, Ingredient); }
bool IsAnyPiece(const Wanted& wanted) { return wanted.IsAny(); }

// Hints for a player who needs fruit. Seeds come last: there are too few to merge, so sources of more seeds are more
// useful.
std::vector<Option> ToIngredients() {
    return {{Family(kFruit)}, {Family(kBed)},       {PointAtNextStep},   {Three(PieceGroup::GardenParts)},
            {Search{kBag}},   {Search{kFreeChest}}, {Search{kBigChest}}, {Family(kFallowBed)},
            {Family(kSeed)}};
}

Chain ToCreate() {
    std::vector<Option> all{{PointAtSiteOfWanted}, {Family(kBed), IsFruit}, {PointAtNextStep}};
    const auto add = [&](bool (*when)(const Wanted&), std::initializer_list<Hint> hints, const Hint& last) {
        for (const auto& hint : hints) all.push_back({hint, when});
        all.push_back({last, when, true});
    };
    const Search obstacle{kTree}, parcel{kParcel}, part{kParcelPart}, mine{kMine}, bag{kBag}, big_chest{kBigChest};
    add(ChainHas<Booster>, {Search{kFreeChest}, StepsTo(kBoosterPart)}, AMarket);
    add(ChainHas<Character>,
        {Search{kPortraitChest}, Search{kChest}, Search{kTree, false, Level::Highest}, StepsTo(kPortrait)}, AMarket);
    add(ChainHas<Extra>,
        {Search{kBed}, Search{kSeed}, bag, big_chest, Search{kFallowBed}, obstacle, parcel, part, mine, StepsTo(kToy)},
        AMarket);
    add(IsCrop, {bag, Search{kFreeChest}, big_chest, Family(kFallowBed), obstacle, parcel, part, mine, StepsTo(kSeed)},
        AFog);
    add(IsHouse,
        {Family(kChest, Level::Highest), Family(kTree), Family(kParcel), StepsTo(kHouse), Family(kParcelPart),
         Family(kMine)},
        AFog);
    return {all};
}

const Chain& ChainFor(const std::string& kind) {
    static const std::vector<Option> trees{{Family(kTree)}, {Family(kParcel)}};
    static const std::map<std::string, Chain> chains{
        {"TaskClearFogEntity", {{{AFog}}}},
        {"TaskCollectFireflyEntity", {{{AFirefly}}, ExplainNoFirefly}},
        {"TaskCollectIngredientEntity", {ToIngredients(), AMarket}},
        {"TaskCompleteOrderEntity", {{{Search{kIslander}}, {OrdersButton}}}},
        {"TaskConvertProductEntity", {{{Family(kRetiredBed)}, {Family(kRetiredSeed)}}}},
        {"TaskCreatePieceEntity", ToCreate()},
        {"TaskCurrencyCollectEntity", {{{ToEarn}, {Search{kTreasureChest}}, {Search{kFreeChest}}}, OrdersButton}},
        {"TaskCurrencySpendEntity", {{{ToSpend}}}},
        {"TaskHitTreeEntity", {trees, AFog}},
        {"TaskKillFieldEntity", {{{Search{kTiredBed}}, {Search{kBed}}}}},
        {"TaskKillTreeEntity", {trees, AFog}},
        {"TaskMatchEntity",
         {{{Three(PieceGroup::Mains)},
           {Three(PieceGroup::Artifacts)},
           {Three(PieceGroup::GardenParts)},
           {Three(PieceGroup::Soft)},
           {Three(PieceGroup::Hard)},
           {Three(PieceGroup::Mana)},
           {Three(PieceGroup::BoosterParts)},
           {Three(PieceGroup::Extras)},
           {Search{kChest}},
           {Search{kPortraitChest}},
           {Search{kBag}},
           {Search{kTreasureChest}},
           {Search{kFreeChest}},
           {Three(PieceGroup::HolderParts)},
           {Search{kTree}},
           {Search{kParcel}},
           {Search{kFallowBed}},
           {Search{kMine}}},
          AFog}},
        {"TaskOpenChestEntity",
         {{{PointAtWanted},
           {Search{kChest}, IsAnyPiece},
           {Search{kPortraitChest}, IsAnyPiece},
           {Search{kFreeChest}, IsAnyPiece},
           {Search{kTreasureChest}, IsAnyPiece},
           {Search{kTree}, IsAnyPiece},
           {Search{kParcel}, IsAnyPiece}},
          AMarket}},
        {"TaskOpenChestTypeEntity", {{{Family(kChest, Level::Lowest)}, {Family(kTree)}, {Family(kParcel)}}, AMarket}},
        {"TaskPurchaseInMarketEntity", {{{AMarket}}, AFog}},
        {"TaskSuperMatchEntity", {{{FiveMakeTwo}}}},
        {"TaskUseMineEntity", {{{Family(kMine)}, {Family(kChainedMine)}}}},
        {"TaskUseMonumentEntity", {{{Family(kWonder)}}}},
        {"TaskUseWorkerEntity",
         {{{Search{kHouseSite}}, {Search{kTree}}, {Search{kParcel}}, {Search{kFallowBed}}, {Search{kMine}}},
          AFogOrABusySite}}};
    static const Chain none, only_sites{{{Search{kHouseSite}}, {Search{kMineSite}}}, AFogOrABusySite};
    if (WorksWithoutBuilders() && kind == "TaskUseWorkerEntity") return only_sites;
    const auto found = chains.find(kind);
    return found == chains.end() ? none : found->second;
}

class LamplightHint : public Component<LamplightHint> {
public:
    void OnRegisterEntity(ECSEntity& board) override {
        dynamic_cast<BoardController&>(board).Events().On<LamplightMissing>().Connect(
            this, [](const LamplightMissing& missing) {
                if (!TaskHints::ShowLamplight()) Message::TellNeedCurrency(Currency::Mana, missing.Amount);
            });
    }
};
}  // namespace

void TaskHints::Show(TaskEntity& task) {
    if (FirstBoard()) ChainFor(task.Kind()).Show({&task, task.PieceId(), false});
}
bool TaskHints::ShowLamplight() {
    static const Chain chain{{{Search{kLamplight}}, {Search{kDish}}, {OrdersButton}}};
    return FirstBoard() && chain.Show({nullptr, PieceType::None, false});
}
bool TaskHints::ShowIngredient(int piece) {
    static const Chain chain{ToIngredients(), AMarket};
    return FirstBoard() && chain.Show({nullptr, piece, false});
}
bool TaskHints::ShowPiece(int piece, bool itselfToo) {
    static const std::vector<Option> sources{
        {PointAtSiteOfWanted}, {PointAtNextStep},     {Family(kTree)}, {Family(kParcel)},
        {StepsTo(kHouse)},     {Family(kParcelPart)}, {Family(kMine)}, {AFog}};
    Chain chain{sources};
    if (itselfToo) chain.options.insert(chain.options.begin(), {PointAtWanted});
    return FirstBoard() && chain.Show({nullptr, piece, false});
}

std::shared_ptr<IECSComponent> NewLamplightHint() { return New<LamplightHint>(); }
