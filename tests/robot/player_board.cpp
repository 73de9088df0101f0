// The part of Player that plays with the pieces on the board.
#include <fmt/format.h>
#include <algorithm>
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/pathfind_locker.h"
#include "board/piece.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/lessons.h"
#include "economy/currency_helper.h"
#include "fields/fogs_data_manager.h"
#include "merge/broom.h"
#include "merge/drops.h"
#include "pieces/matchable_piece.h"
#include "progress/codex.h"
#include "quests/quests_data_manager.h"
#include "quests/task_kinds.h"
#include "robot/player.h"
#include "support/thumb.h"
#include "trade/customer.h"
#include "trade/flights.h"
#include "ui/ui_manager.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/garden/bed.h"
#include "world/life.h"
#include "world/neighbours/enemy.h"
#include "world/treasures/chest.h"
#include "world/wonders/wonder.h"

namespace {
bool Is(const Piece& piece, PieceTypeFilter filter) { return PieceType::Is(piece.PieceType(), filter); }
std::string NameOf(const Piece& piece) {
    return PieceType::Parse(piece.PieceType()) + " at " + piece.CachedPosition().ToString();
}
}  // namespace

std::vector<Handle<Piece>> Player::Reachable() const {
    std::vector<Handle<Piece>> pieces;
    for (const auto& [type, positions] : Board().BoardLogic()->PositionsCache()->Cache())
        for (const auto& at : positions)
            if (const auto piece = Board().BoardLogic()->GetPieceAt(at);
                piece && Board().PathfindLocker()->HasPath(*piece) && !Board().BoardLogic()->IsLockedCell(at))
                pieces.push_back(piece);
    return pieces;
}
bool Player::IsWorthATry(const Piece& piece, bool works) {
    auto& last = tried_[piece.Id()];
    if (now_ < last.next) return false;
    last.next = now_ + (works ? 4 : last.pause);
    if (!works) last.pause = std::min(last.pause * 2, 120.0);
    return true;
}

std::map<int, std::vector<BoardPosition>> Player::Mergeable() const {
    std::map<int, std::vector<BoardPosition>> like;
    for (const auto& piece : Reachable()) {
        const auto match = piece->GetComponent<MatchablePieceComponent>();
        if (match && match->IsMatchable() && IsDraggable(*piece) && !Is(*piece, PieceTypeFilter::Multicellular))
            like[piece->PieceType()].push_back(piece->CachedPosition());
    }
    return like;
}
bool Player::Merge(int at_least, bool only_new) {
    const auto& logic = *Board().BoardLogic();
    const auto& chains = *logic.GetComponent<MatchDefinitionComponent>();
    const auto& book = *GameData<CodexDataManager>();
    // From this level on, parts of portraits are so rare that the player doesn't wait for five.
    constexpr int kFine = 7;
    const auto is_wanted = [&](int type) {
        return !book.IsPieceUnlocked(chains.GetNext(type)) ||
               (PieceType::Is(type, PieceTypeFilter::Artifact) && chains.GetIndexInChain(type) >= kFine);
    };
    for (const auto& [type, there] : Mergeable())
        if ((!only_new || is_wanted(type)) && chains.GetPieceAmountForMatch(type) > 1 &&
            static_cast<int>(there.size()) >= at_least && now_ >= given_up_[type] &&
            Gather(type, there, static_cast<std::size_t>(at_least)))
            return true;
    return false;
}
// Makes one drag towards a merge of `amount` pieces. `there`: the cells of all pieces of this type. They are brought to
// the largest group. If there is no free cell beside the group, other pieces make room.
bool Player::Gather(int type, std::vector<BoardPosition> there, std::size_t amount) {
    const auto& logic = *Board().BoardLogic();
    const auto makes_way = [&](BoardPosition at) {
        const auto piece = logic.GetPieceAt(at);
        return piece && piece->PieceType() != type && IsDraggable(*piece) && !piece->Multicellular() &&
               Board().PathfindLocker()->HasPath(*piece);
    };
    const auto rooms_beside = [&](const std::vector<BoardPosition>& members) {
        std::vector<BoardPosition> rooms, taken;
        for (const auto& member : members)
            for (const auto& beside : member.Neighbors()) {
                if (!member.IsNeighbor(beside) || !logic.IsPointValid(beside) || logic.IsLockedCell(beside)) continue;
                if (logic.IsEmpty(beside)) rooms.push_back(beside);
                else if (makes_way(beside)) taken.push_back(beside);
            }
        return rooms.empty() ? taken : rooms;
    };
    // Prefers groups that have room to grow, then larger groups.
    const auto worth = [&](const std::vector<BoardPosition>& members) {
        return std::pair(members.size() + 1 >= amount || !rooms_beside(members).empty(), members.size());
    };
    std::vector<BoardPosition> group;
    for (const auto& start : there) {
        std::vector<BoardPosition> found{start};
        for (std::size_t i = 0; i < found.size(); ++i)
            for (const auto& next : there)
                if (found[i].IsNeighbor(next) && std::ranges::find(found, next) == found.end()) found.push_back(next);
        if (worth(found) > worth(group)) group = found;
    }
    std::vector<BoardPosition> others;
    for (const auto& at : there)
        if (std::ranges::find(group, at) == group.end()) others.push_back(at);
    BoardPosition mover, to = group.front();
    // Enough pieces are side by side already: drops one of them on its neighbour.
    if (group.size() >= amount) {
        mover = group.back();
        to = *std::ranges::find_if(group, [&](auto p) { return p.IsNeighbor(mover); });
    } else if (others.empty()) {
        return false;
    } else {
        mover = *std::ranges::min_element(others, {}, [&](auto p) { return BoardPosition::SqrMagnitude(p, to); });
        if (group.size() + 1 < amount) {
            const auto rooms = rooms_beside(group);
            if (!rooms.empty()) {
                to = rooms.back();
            } else {  // The first piece moves to a place with more room.
                const auto free = logic.EmptyCellsFinder()->FindNear(to, 100);
                const auto roomy = std::ranges::find_if(free, [&](auto at) { return !rooms_beside({at}).empty(); });
                if (group.size() > 1 || roomy == free.end()) {
                    given_up_[type] = now_ + 60;
                    return false;
                }
                mover = group.front();
                to = *roomy;
            }
        }
    }
    Say(fmt::format("drags {} from {} to {}", PieceType::Parse(type), mover.ToString(), to.ToString()));
    hand_->Drag(mover, to, 4);
    if (std::exchange(gathers_, type) != type) gathered_ = 0;
    if (++gathered_ > 8) given_up_[type] = now_ + 60;  // There is no room for this merge.
    for (int i = 0; i < 20 && (logic.IsLockedCell(mover) || logic.IsLockedCell(to) || i < 3); ++i) Wait(0.1);
    const auto still = logic.GetPieceAt(mover);
    if (still && still->PieceType() == type) {
        Say("  but the piece didn't move");
        if (const auto free = logic.EmptyCellsFinder()->FindNear(mover, 1); !free.empty())
            hand_->Tap(free.front());  // Closes panels that may cover the piece.
        given_up_[type] = now_ + 30;
    }
    return true;
}

// True for seeds and beds, also fallow ones, if the player has plenty of their fruit.
static bool IsOfPlenty(const Piece& piece) {
    constexpr int kPlenty = 200;
    const auto name = PieceType::Parse(piece.PieceType());  // For example PR_A2 or OB_PR_A.
    const auto crop = name.find("PR_");
    return crop != name.npos && CurrencyHelper::Balance(name.substr(crop, 4) + "5") > kPlenty;
}
// True if the bed needn't be harvested now: there is plenty of its fruit, and no quest asks for a harvest.
static bool CanWait(const Piece& bed) {
    const auto asks = [](const auto& quest) {
        const auto task = quest->FirstTask();
        return task && (task->Kind() == "TaskCollectIngredientEntity" || task->Kind() == "TaskKillFieldEntity");
    };
    return Is(bed, PieceTypeFilter::Garden) && IsOfPlenty(bed) &&
           std::ranges::none_of(GameData<QuestsDataManager>()->ActiveQuests(), asks);
}
bool Player::Collect(bool everything) {
    for (const auto& piece : Reachable()) {
        if (!everything && CanWait(*piece)) continue;
        const auto store = piece->GetComponent<RewardsStoreComponent>();
        const bool waits = store && store->IsComplete() && !store->IsScatter();
        const int type = piece->PieceType();
        // The smallest coins and crystals are merged first, because they are worth so little.
        if (type == PieceType::Soft1 || type == PieceType::Hard1) continue;
        const auto id = piece->Id();
        if ((!waits && !Is(*piece, PieceTypeFilter::Resource) && !Is(*piece, PieceTypeFilter::OrderPiece)) ||
            !IsWorthATry(*piece))
            continue;
        Say("collects " + NameOf(*piece));
        hand_->Tap(piece->CachedPosition());
        Wait(0.5);
        if (!piece || (waits && !store->IsComplete())) tried_.erase(id);
        return true;
    }
    return false;
}
bool Player::TapAndAgree(Piece& piece, const std::string& what, std::string_view wanted) {
    Say(what + " " + NameOf(piece));
    const auto views = piece.GetComponent<ViewDefinitionComponent>();
    hand_->Tap(piece.CachedPosition());
    Wait(0.7);
    if (!views) return true;
    for (const auto& view : views->GetShowedViews())
        for (auto* button : view->Owner()->AllBelow<Button>()) {
            const auto name = button->Owner()->name;
            if ((!wanted.empty() && name != wanted) || !Press(*button)) continue;
            Say("  " + name);
            return true;
        }
    return true;
}
void Player::LookAt(BoardPosition cell) {
    Board().BoardDef()->ViewCamera->SetPosition(Board().BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat());
    Wait(0.1);
}
// Presses the button of the piece's bubble. Taps the piece only if no button is within reach: bubbles of other pieces
// may cover the piece.
bool Player::TapBubble(Piece& piece, const std::string& what) {
    LookAt(piece.CachedPosition());
    if (const auto views = piece.GetComponent<ViewDefinitionComponent>())
        for (const auto& view : views->GetShowedViews())
            for (auto* button : view->Owner()->AllBelow<Button>())
                if (Press(*button)) {
                    Say(what + " " + NameOf(piece));
                    Wait(0.7);
                    return true;
                }
    return TapAndAgree(piece, what);
}
bool Player::Cook() {
    auto customers = CustomerComponent::All();
    std::ranges::stable_partition(
        customers, [](auto& one) { return one->Order && OrderRushService::IsChosenCustomer(one->Order->Customer); });
    for (const auto& customer : customers) {
        if (!customer->Order || !Board().PathfindLocker()->HasPath(*customer->ContextPiece())) continue;
        const auto state = customer->Order->State();
        if (state != OrderState::Enough && (state != OrderState::Complete || !customer->HasRoom())) continue;
        if (IsWorthATry(*customer->ContextPiece(), true))
            return TapBubble(*customer->ContextPiece(), state == OrderState::Enough ? "cooks for" : "serves");
    }
    return false;
}
// Drags the broom onto a useless piece, fallow beds first.
bool Player::Sweep() {
    const auto& broom = *Board().GetComponent<BroomComponent>();
    auto* button =
        UIService::Current()->GetShowed("MainWindow")->Owner()->Find("bottomButtonsCanvasGroups/removeCanvasGroup");
    if (now_ < next_sweep_ || broom.IsOut() || !button || !button->IsActive()) return false;
    Handle<Piece> useless;
    for (const auto& piece : Reachable())
        if (IsOfPlenty(*piece) && !piece->GetComponent<ReproductionLifeComponent>() &&
            broom.CanSweep(piece->CachedPosition()) && (!useless || piece->PieceType() > useless->PieceType()))
            useless = piece;
    if (!useless) return false;
    Say("removes " + NameOf(*useless) + " with the broom");
    const auto at = useless->CachedPosition();
    LookAt(at);
    const Vec2 from = ScreenPoint(*button->box), to = Board().BoardDef()->GetScreenPosition(at.X, at.Y);
    Thumb::Down(0, from);
    for (const float way : {0.3F, 0.7F, 1.0F}) {
        Wait(0.05);
        Thumb::Move(0, from + (to - from) * way);
    }
    Wait(0.05);
    Thumb::Up(0, to);
    Wait(0.5);
    next_sweep_ = now_ + 3;
    return true;
}
// A wishing orb replaces the missing piece of a merge. The player uses it for the pair with the highest level.
bool Player::UseOrb() {
    const auto& logic = *Board().BoardLogic();
    const auto& chains = *logic.GetComponent<MatchDefinitionComponent>();
    std::optional<BoardPosition> orb;
    for (const auto& piece : Reachable())
        if (piece->PieceType() == PieceType::Boost_CR) orb = piece->CachedPosition();
    if (!orb) return false;
    std::vector<BoardPosition> pair;
    int highest = 4;  // Pieces up to this level aren't worth an orb.
    for (const auto& [type, there] : Mergeable()) {
        const int level = chains.GetIndexInChain(type);
        const bool is_for_wonder = PieceType::Is(chains.GetNext(type), PieceTypeFilter::Multicellular);
        if (there.size() < 2 || type == PieceType::Boost_CR || is_for_wonder || level <= highest ||
            now_ < given_up_[type])
            continue;
        pair = there;
        highest = level;
    }
    if (pair.empty() || !IsWorthATry(*logic.GetPieceAt(*orb))) return false;
    const auto lone = [&](BoardPosition at) {
        return std::ranges::none_of(pair, [&](auto other) { return other.IsNeighbor(at); });
    };
    std::ranges::stable_sort(pair, {}, lone);  // Pieces that have a neighbour come first.
    std::ranges::stable_sort(pair.begin() + 1, pair.end(), std::greater(),
                             [&](auto at) { return at.IsNeighbor(pair[0]); });
    const int type = logic.GetPieceAt(pair[0])->PieceType();
    if (!pair[0].IsNeighbor(pair[1])) return Gather(type, pair, 2);
    Say("uses a wishing orb on " + NameOf(*logic.GetPieceAt(pair[0])));
    hand_->Drag(*orb, pair[0], 4);
    given_up_[type] = now_ + 30;
    Wait(2);
    return true;
}
// Taps the last house of a chain, which then goes to the plinth. Four houses finish the wonder.
bool Player::FinishWonder() {
    const auto& chains = *GameData<MatchDefinitionComponent>();
    for (const auto& piece : Reachable()) {
        const int wonder = chains.GetNext(piece->PieceType());
        if (wonder == -1 || chains.GetNext(wonder) != -1) continue;
        const auto plinth = Wonders::FindReachable(Board(), wonder - 1);
        if (!plinth || !Wonders::Takes(*plinth, *piece) || !IsWorthATry(*piece)) continue;
        Say("sends " + NameOf(*piece) + " to the wonder");
        hand_->Tap(piece->CachedPosition());
        Wait(2);
        return true;
    }
    return false;
}
bool Player::LiftFog() {
    const auto fogs = GameData<FogsDataManager>();
    for (const auto& [center, def] : fogs->VisibleFogPositions()) {
        const auto observer = fogs->GetFogObserver(center);
        if (!observer || !observer->CanBeReached() || !observer->CanBeCleared() || observer->IsOpening()) continue;
        if (CurrencyHelper::Balance(Currency::Mana) < def->Price.Amount) continue;
        const auto piece = Board().BoardLogic()->GetPieceAt(center.SetZ(BoardLayer::Piece));
        if (piece && IsWorthATry(*piece)) return TapAndAgree(*piece, "opens " + def->Uid + ",");
    }
    return false;
}
bool Player::Bribe() {
    for (const auto& piece : Reachable()) {
        if (!Is(*piece, PieceTypeFilter::Enemy)) continue;
        const auto* enemy = GameData<EnemiesDataManager>()->GetEnemyDefById(piece->PieceType());
        if (enemy && CurrencyHelper::IsCanPurchase(enemy->Price) && IsWorthATry(*piece))
            return TapAndAgree(*piece, "bribes");
    }
    return false;
}
std::vector<int> Player::WantedPieces() {
    std::vector<int> pieces;
    for (const auto& quest : GameData<QuestsDataManager>()->ActiveQuests())
        if (const auto* task = dynamic_cast<const TaskCreatePieceEntity*>(quest->FirstTask().Get()))
            if (PieceType::Is(task->PieceId(), PieceTypeFilter::Normal)) pieces.push_back(task->PieceId());
    return pieces;
}
// The kinds of pieces that the player must work on for quests.
static std::vector<PieceTypeFilter> AskedFor() {
    using enum PieceTypeFilter;
    static const std::map<std::string, PieceTypeFilter> kWork{{"TaskUseMineEntity", Mine},
                                                              {"TaskHitTreeEntity", Tree},
                                                              {"TaskKillTreeEntity", Tree},
                                                              {"TaskKillFieldEntity", Garden},
                                                              {"TaskUseMonumentEntity", Normal | Multicellular}};
    std::vector<PieceTypeFilter> asked;
    for (const auto& quest : GameData<QuestsDataManager>()->ActiveQuests())
        if (const auto task = quest->FirstTask(); task && kWork.contains(task->Kind()))
            asked.push_back(kWork.at(task->Kind()));
    return asked;
}
// Work of half an hour and more begins at the end of a visit. Until then, the builders are needed for trees.
bool Player::IsForLater(const PieceStateComponent& site) const {
    constexpr int kLong = 1800, kAtTheEnd = 100;  // In seconds.
    return site.Duration() >= kLong && now_ < leaves_ - kAtTheEnd;
}
// Begins with the shortest work, so that builders are soon free again. If no builder is free, uses a red-cap.
bool Player::CatchUpWithSites() {
    constexpr std::size_t kMany = 10;
    std::vector<std::pair<int, Handle<Piece>>> sites;  // With the duration of the work, in seconds.
    for (const auto& piece : Reachable())
        if (const auto site = piece->GetComponent<PieceStateComponent>();
            site && !dynamic_cast<const PaidPieceStateComponent*>(site.Get()) &&
            (site->State() == BuildingState::Waiting || site->State() == BuildingState::Warning))
            sites.emplace_back(site->Duration(), piece);
    if (sites.size() <= kMany) return false;
    std::ranges::stable_sort(sites, {}, [](const auto& site) { return site.first; });
    const bool has_builder = CurrencyHelper::Balance(Currency::Worker) > 0;
    for (const auto& [seconds, piece] : sites)
        if (const auto site = piece->GetComponent<PieceStateComponent>();
            (has_builder ? !IsForLater(*site) : bool(site->FindExtraWorker())) && IsWorthATry(*piece, true))
            return TapAndAgree(*piece, "builds", has_builder ? "" : "buttonBuy");
    return false;
}
bool Player::WorkForQuests() {
    if (now_ < next_work_ || IsCrowded()) return false;
    next_work_ = now_ + 5;
    return Work(true);
}
// The order of work: first chests and building sites; then wonders, fallow beds and, on a crowded board, parcels; then
// trees and mines. Among these, chains that quests ask for come first, then chains whose wonder is still missing.
bool Player::Work(bool only_for_quests) {
    const bool has_builder = CurrencyHelper::Balance(Currency::Worker) > 0;
    using enum PieceTypeFilter;
    // Letters of the chains that quests ask for.
    std::set<char> wanted;
    for (const int piece : WantedPieces()) wanted.insert(PieceType::Parse(piece)[0]);
    const auto asked = AskedFor();
    std::vector<std::pair<std::tuple<bool, bool, bool, char>, Handle<Piece>>> jobs;
    Handle<Piece> lacks_energy;
    for (const auto& piece : Reachable()) {
        if (only_for_quests && std::ranges::none_of(asked, [&](auto filter) { return Is(*piece, filter); })) continue;
        if (piece->GetComponent<ChestPieceComponent>()) {
            if (IsWorthATry(*piece)) return TapAndAgree(*piece, "opens");
        } else if (const auto site = piece->GetComponent<PieceStateComponent>()) {
            const bool waits = site->State() == BuildingState::Waiting || site->State() == BuildingState::Warning;
            const auto* built = GetPieceDef(piece->PieceType() + 1);
            const auto price = built ? built->ExchangePrice : std::nullopt;  // Paid instead of using a builder.
            const bool is_paid = dynamic_cast<const PaidPieceStateComponent*>(site.Get());
            const bool can = is_paid ? !price || CurrencyHelper::IsCanPurchase(*price) : has_builder;
            if (waits && can && !IsForLater(*site) && IsWorthATry(*piece, true)) return TapAndAgree(*piece, "builds");
        } else if (const auto work = piece->GetComponent<WorkplaceLifeComponent>()) {
            const bool rests = work->TimerCooldown && work->TimerCooldown->IsStarted;
            if (piece->GetComponent<ReproductionLifeComponent>() || work->Locker()->IsLocked() || rests ||
                (work->IsUseWorker && !has_builder))
                continue;
            if (CurrencyHelper::Balance(work->Energy().Currency) < work->Energy().Amount) {
                lacks_energy = piece;
                continue;
            }
            const auto name = PieceType::Parse(piece->PieceType());  // For example OB5_B or MN_A2.
            const char chain = name.size() > name.find('_') + 1 ? name[name.find('_') + 1] : 'Z';
            const int wonder = PieceType::Parse(std::string{chain, 'M'});
            const bool makes_room = IsCrowded() && Is(*piece, Holder);
            const bool waits_its_turn = !Is(*piece, Normal | Multicellular) && !Is(*piece, Garden) && !makes_room;
            const bool has_wonder = GameData<CodexDataManager>()->IsPieceUnlocked(wonder);
            jobs.emplace_back(std::tuple(waits_its_turn, !wanted.contains(chain), has_wonder, chain), piece);
        }
    }
    std::ranges::stable_sort(jobs, {}, [](const auto& job) { return job.first; });
    for (const auto& [rank, piece] : jobs)
        if (IsWorthATry(*piece, true)) return TapAndAgree(*piece, "works at");
    // This lesson explains how to get more energy. It begins when the player has none and tries to work.
    constexpr int kLessonOfLottery = 11;
    return lacks_energy && !TutorialProgressService::IsCompeted(kLessonOfLottery) && IsWorthATry(*lacks_energy) &&
           TapAndAgree(*lacks_energy, "has no energy for");
}
