#include "merge/merge_rule.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/codex.h"
#include "core/currency.h"
#include "core/haptic_feedback.h"
#include "economy/currency_helper.h"
#include "merge/modification_pieces_action.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "profile/matches_counter.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "views/effects.h"

std::vector<CurrencyPair> DefaultMatchActionBuilder::GetCreateRewards(int piece) const {
    const auto* def = GetPieceDef(piece);
    auto rewards = def ? def->CreateRewards : std::vector<CurrencyPair>();
    const auto profiles = ProfileService::Current();
    const auto island = profiles ? profiles->CurrentProfile()->Field() : nullptr;
    std::erase_if(rewards, [&](auto& reward) {
        const auto* currency = Currency::GetCurrencyDef(reward.Currency);
        return !currency || (island && !currency->CountsOn(island->Name()));
    });
    return rewards;
}

std::shared_ptr<ModificationPiecesAction> DefaultMatchActionBuilder::CreateAction(
    const MatchDefinitionComponent& chains, std::vector<int> pieces, const Cells& positions, BoardPosition to,
    int ignoreType, bool ignoreBoost, Announcer announcer) {
    // The player gets no reward for a returned orb or a piece left over, because they had these before.
    const auto returned = ignoreBoost ? std::find(pieces.rbegin(), pieces.rend(), PieceType::Boost_CR) : pieces.rend();
    std::vector<std::vector<CurrencyPair>> rewards;
    std::vector<PieceMade> made;
    for (auto piece = pieces.begin(); piece != pieces.end(); ++piece) {
        const bool is_new = *piece != ignoreType && (returned == pieces.rend() || &*piece != &*returned);
        rewards.push_back(is_new ? GetCreateRewards(*piece) : std::vector<CurrencyPair>());
        made.push_back({is_new ? *piece : int{PieceType::None}, {}, !CodexService::IsPieceUnlocked(*piece)});
    }
    auto action = New<ModificationPiecesAction>();
    action->NextPieces = std::move(pieces);
    action->To = to;
    action->Positions = positions;
    // Rewards are granted when the new pieces are on the board, and shown when the merged pieces have flown together.
    const auto earned = std::make_shared<std::vector<std::shared_ptr<EarnedRewards>>>();
    action->OnCreatePiece = [rewards, earned](const ModificationPiecesAction::Pieces& created) {
        for (std::size_t i = 0; i < std::min(created.size(), rewards.size()); ++i)
            earned->push_back(CurrencyHelper::Grant(rewards[i]));
    };
    action->OnSuccess = [earned, made, announcer = std::move(announcer),
                         board = chains.Logic()->Board()](const Cells& where) {
        for (std::size_t i = 0; i < std::min(where.size(), earned->size()); ++i) (*earned)[i]->Rise(where[i]);
        if (!board) return;
        if (announcer) announcer(*board, where);
        for (std::size_t i = 0; i < std::min(where.size(), made.size()); ++i)
            if (made[i].PieceType != PieceType::None)
                board->Events().Raise(PieceMade{made[i].PieceType, where[i], made[i].IsFirst});
    };
    return action;
}

void DefaultMatchActionBuilder::Report(const MatchDefinitionComponent& chains, const PiecesMatched& match) {
    chains.Logic()->Board()->Events().Raise(match);
    const auto counter = MatchesCounterService::Current();
    if (counter && !PieceType::Is(match.SourcePieceType, PieceTypeFilter::Fake))
        counter->AddMatch(match.SourcePiecesCount);
}

bool SimpleMatchActionBuilder::UseBoost(const MatchDefinitionComponent& chains, const Cells& matchField) {
    return std::any_of(matchField.begin(), matchField.end(), [&](BoardPosition p) {
        const auto* piece = chains.Logic()->PieceAt(p);
        return piece && piece->PieceType() == PieceType::Boost_CR;
    });
}

SimpleMatchActionBuilder::Result SimpleMatchActionBuilder::Calculation(int currentType, int nextType, int amountDefault,
                                                                       int amountCurrent, bool useBoost) {
    Result result;
    if (amountDefault == -1 || amountCurrent < amountDefault) return result;
    const int fives = amountCurrent / AMOUNT_BONUS, rest = amountCurrent % AMOUNT_BONUS;
    const int made = fives == 0 ? 1 : 2 * fives + (rest > 2 ? 1 : 0);
    const bool one_left = fives == 0 ? rest == 4 : rest == 2;
    result.pieces.assign(static_cast<std::size_t>(made), nextType);
    if (one_left) result.pieces.push_back(useBoost ? PieceType::Boost_CR : currentType);
    result.ignoreBoost = one_left && useBoost;
    result.showAnnouncer = fives > 0 && rest == 0;
    return result;
}

MatchCheck SimpleMatchActionBuilder::Check(const MatchDefinitionComponent& chains, const Cells& matchField,
                                           int pieceType, BoardPosition) {
    MatchCheck check{chains.GetNext(pieceType, false), 0, false};
    const bool boost = UseBoost(chains, matchField);
    if (check.next == -1 || (boost && chains.GetLast(pieceType) == PieceType::Boost_CR)) return check;
    const int needed = chains.GetPieceAmountForMatch(pieceType), there = static_cast<int>(matchField.size());
    check.result = static_cast<int>(Calculation(pieceType, check.next, needed, there, boost).pieces.size());
    check.merges = needed != -1 && there >= needed;
    return check;
}

namespace {
void SendAnalytics(int next, int made, bool orb_used) {
    const bool booster = next == PieceType::Boost_CR || next == PieceType::Boost_WR;
    if (!booster && !orb_used) return;
    std::vector<CurrencyPair> spent, collected;
    if (orb_used) spent.push_back({PieceType::Parse(PieceType::Boost_CR), 1});
    if (booster) collected.push_back({PieceType::Parse(next), made});
    AnalyticsService::Current()->SendPurchase("board_merge", PieceType::Parse(next), spent, collected);
}
}  // namespace

std::shared_ptr<IBoardAction> SimpleMatchActionBuilder::Build(const MatchDefinitionComponent& chains,
                                                              const Cells& matchField, int pieceType,
                                                              BoardPosition position) {
    const int next = chains.GetNext(pieceType, false), count = static_cast<int>(matchField.size());
    const bool boost = UseBoost(chains, matchField);
    if (next == -1 || (boost && chains.GetLast(pieceType) == PieceType::Boost_CR)) return nullptr;
    auto result = Calculation(pieceType, next, chains.GetPieceAmountForMatch(pieceType), count, boost);
    if (result.pieces.empty()) return nullptr;
    // Pieces left over come first, since the last piece of the list goes to the target cell.
    std::stable_partition(result.pieces.begin(), result.pieces.end(), [&](int piece) { return piece != next; });

    if (boost && !result.ignoreBoost) HapticFeedback::UseCrystal();
    else if (next == PieceType::Boost_CR) HapticFeedback::MergeCrystal();
    else HapticFeedback::Merge(result.showAnnouncer);
    SendAnalytics(next, static_cast<int>(std::count(result.pieces.begin(), result.pieces.end(), next)),
                  boost && !result.ignoreBoost);
    const int made = static_cast<int>(result.pieces.size());
    const int left = made - static_cast<int>(std::ranges::count(result.pieces, next));
    Report(chains, {pieceType, count, next, made, matchField, position, left});
    Announcer announcer;
    if (result.showAnnouncer)
        announcer = [next, count](BoardController& board, const Cells& where) {
            Effects::Announce(board, where, next, count);
        };
    return CreateAction(chains, std::move(result.pieces), matchField, position, pieceType, result.ignoreBoost,
                        std::move(announcer));
}
