#include "trade/market_choice.h"
#include <algorithm>
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "engine/base/holds.h"
#include "engine/system/random.h"
#include "pieces/event_settings.h"
#include "pieces/match_definition.h"
#include "progress/characters.h"
#include "progress/levels.h"
#include "world/wonders/upgradeable.h"

using enum MarketRandomType;

namespace {
using enum PieceTypeFilter;
constexpr auto kNoBranch = PieceTypeBranch::Default;

const MatchDefinitionComponent& Chains() { return *GameData<MatchDefinitionComponent>(); }
bool IsKnown(int type) { return type != PieceType::None && CodexService::IsPieceUnlocked(type); }
std::vector<int> Wonders() { return PieceType::GetIdsByFilter(Normal | Multicellular, Fake); }

// Returns the chains whose wonder the player has built. The market doesn't offer their pieces, because the player no
// longer needs them. If all chains that the player has begun are finished, returns no chain: otherwise, the market
// would have nothing to offer.
PieceTypeBranch Finished() {
    auto begun = kNoBranch, built = kNoBranch;
    for (const int wonder : Wonders()) {
        if (const int first = Chains().GetFirst(wonder); IsKnown(first))
            begun = begun | PieceType::GetDefById(first).Branch;
        if (IsKnown(wonder)) built = built | PieceType::GetDefById(wonder).Branch;
    }
    return begun == built ? kNoBranch : built;
}
// Returns the chains of the wonders on the board that haven't reached their highest level.
PieceTypeBranch Growing() {
    auto growing = kNoBranch;
    const auto board = FirstBoard();
    if (!board) return growing;
    const auto& logic = *board->BoardLogic();
    for (const int wonder : Wonders()) {
        const auto where = logic.PositionsCache()->GetPiecePositionsByType(wonder);
        const auto piece = where.empty() || !IsKnown(wonder) ? nullptr : logic.GetPieceAt(where.front());
        const auto grows = piece ? piece->GetComponent<UpgradeablePieceComponent>() : nullptr;
        if (grows && !grows->IsReachedMaxLevel()) growing = growing | PieceType::GetDefById(wonder).Branch;
    }
    return growing;
}

template <class Test>
std::vector<int> Only(std::vector<int> types, Test test) {
    std::erase_if(types, [&](int type) { return !test(type); });
    return types;
}
std::vector<int> Pieces(int low, int high) {
    return Only(PieceType::GetIdsByFilterAndExcludeBranch(Normal, Multicellular | Fake, Finished()), [&](int type) {
        const int place = Chains().GetIndexInChain(type);
        return place >= low && place <= high && IsKnown(Chains().GetNext(type));
    });
}
std::vector<int> WonderPieces() {
    constexpr int kLast = 6;
    const auto growing = Growing();
    if (growing == kNoBranch) return {};
    return Only(PieceType::GetIdsByFilterAndBranch(Normal, Multicellular | Fake, growing),
                [](int type) { return Chains().GetIndexInChain(type) == kLast; });
}
std::vector<int> Chests(MarketGameType island, int place) {
    std::vector<int> all;
    if (const auto* event = EventSettings::OfField(FieldOf(island))) {
        const auto branch = PieceType::GetDefById(event->Chain).Branch;
        all = PieceType::GetIdsByFilterAndBranch(Chest | Event, Ignore | Bag, branch);
    } else if (island == MarketGameType::Main)
        all = PieceType::GetIdsByFilterAndExcludeBranch(Chest, Ignore | Event | Bag, Finished());
    return Only(all, [&](int type) { return Chains().GetIndexInChain(type) == place && IsKnown(type); });
}

template <class Test>
std::vector<int> OfferedBy(Test test) {
    std::vector<int> offered;
    if (const auto market = GameData<MarketDataManager>())
        for (const auto& item : market->Items())
            if (const auto* def = item->Offer(); def && test(*def))
                offered.push_back(PieceType::Parse(item->Reward().Currency));
    return offered;
}

std::string Draw(std::vector<int> types, const std::vector<int>& offered) {
    if (types.size() >= offered.size()) std::erase_if(types, [&](int type) { return Holds(offered, type); });
    if (types.empty()) return "";
    return PieceType::Parse(Random::Shared().OneOf(types));
}

// The first slot offers the first fruit of the level's list that the player can grow, the next slot the next fruit.
std::string Fruit(MarketItemBundle bundle) {
    const auto levels = GameData<LevelsDataManager>();
    if (!levels) return "";
    auto fruit = levels->Current().ResourcesWeights;
    std::erase_if(fruit, [](const ItemWeight& one) { return !IsKnown(Chains().GetPrevious(one.Piece())); });
    const auto place = OfferedBy([&](const MarketDef& def) { return def.Bundle == bundle; }).size();
    return place < fruit.size() ? fruit[place].Uid : "";
}
std::string SeasonalPiece(int of) {
    constexpr int kAbove = 3, kLast = 6;
    const auto known = Only(Chains().GetChain(of), [](int type) {
        const int place = Chains().GetIndexInChain(type);
        return place > kAbove && place <= kLast && IsKnown(type);
    });
    const int drawn = PieceType::Parse(Draw(known, {}));
    return drawn == PieceType::None ? "" : PieceType::Parse(Chains().GetPrevious(drawn));
}
// Returns the part of the next islander's portrait that has the same position in its chain as `like`. Empty if there is
// none, or if the player doesn't know this part yet.
std::string PortraitPart(int like) {
    const auto characters = GameData<CharactersDataManager>();
    const int next = characters ? characters->GetNextLockedCharacter(1) : +PieceType::None;
    if (next == PieceType::None || IsKnown(next)) return "";
    const auto chain = Chains().GetChain(next);
    const auto place = static_cast<std::size_t>(Chains().GetIndexInChain(like));
    return place >= 1 && place <= chain.size() && IsKnown(chain[place - 1]) ? PieceType::Parse(chain[place - 1]) : "";
}
}  // namespace

std::string ChooseGoods(const MarketDef& def) {
    if (!GameData<MatchDefinitionComponent>()) return "";
    const auto draw = [&](const std::vector<int>& types) {
        return Draw(types, OfferedBy([&](const MarketDef& other) {
                        return other.Bundle == def.Bundle && other.RandomType == def.RandomType;
                    }));
    };
    const auto characters = GameData<CharactersDataManager>();
    switch (def.RandomType) {
        case BasePiecesEasy:
            return draw(Pieces(2, 2));
        case BasePiecesNormal:
            return draw(Pieces(3, 4));
        case BasePiecesHard:
            return draw(Pieces(5, 6));
        case BasePiecesUnreal:
            return draw(WonderPieces());
        case Ingredients:
            return Fruit(def.Bundle);
        case BaseChestsFirst:
            return draw(Chests(def.GameType, 1));
        case BaseChestsSecond:
            return draw(Chests(def.GameType, 2));
        case BaseChestsLast:
            return draw(Chests(def.GameType, 3));
        case NPCChests:
            return characters && !characters->GetLockedCharacters().empty() ? def.Weight.Uid : "";
        case Worker:
            return CharactersDataManager::AreRedCapsKnown() ? def.Weight.Uid : "";
        case SeasonalPieces:
            return SeasonalPiece(def.Weight.Piece());
        case NPCPieces:
            return PortraitPart(def.Weight.Piece());
        default:
            return CurrencyHelper::CanGrant({{def.Weight.Uid, 1}}) ? def.Weight.Uid : "";
    }
}
