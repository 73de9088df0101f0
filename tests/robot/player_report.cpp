// The part of Player that reports the progress, as rows of tables.
#include <fmt/format.h>
#include <algorithm>
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "events/event_manager.h"
#include "fields/fogs_data_manager.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "quests/quests_data_manager.h"
#include "robot/player.h"
#include "trade/orders.h"

// The column "expected" has the steps that a player with three visits a day should reach, from docs/events.md.
std::string Player::Events() const {
    const std::map<EventGameType, const char*> expected{{EventGameType::GnomeRush, "7 to 9"},
                                                        {EventGameType::GnomeRush4, "8 or 9"},
                                                        {EventGameType::ChestRush, "8, at first 10"},
                                                        {EventGameType::ChestRush4, "9"},
                                                        {EventGameType::OrderRush, "6"},
                                                        {EventGameType::UnicornIsland, "10"},
                                                        {EventGameType::FluffyIsland, "10"},
                                                        {EventGameType::PhoenixIsland, "10"},
                                                        {EventGameType::SeasonalSpring, "9"},
                                                        {EventGameType::SeasonalSummer, "9"}};
    std::string table = "  event           steps  of  expected\n";
    const auto running = EventGamesLogicComponent::Current()->EventGames();
    for (const auto& [id, event] : events_) {
        const auto found = std::ranges::find(running, id, [](auto& one) { return one->Id; });
        const auto usual = expected.find(event.event);
        const bool runs = found != running.end() && (*found)->State() < EventGameState::Complete;
        table += fmt::format("  {:<16}{:>5}{:>4}  {}{}\n",
                             kEnumNames<EventGameType>[static_cast<std::size_t>(event.event)], event.steps, event.of,
                             usual == expected.end() ? "" : usual->second, runs ? ", still running" : "");
    }
    return table;
}

std::string Player::Uninvited() const {
    std::string table = "  day  time      calm s  window\n";
    for (const auto& [at, calm, window, brought_by] : unasked_windows_) {
        const int seconds = 8 * 3600 + static_cast<int>(at);
        table += fmt::format("{:>5}  {:02}:{:02}:{:02}{:>8.0f}  {}{}\n", seconds / 86400 + 1, seconds / 3600 % 24,
                             seconds / 60 % 60, seconds % 60, calm, window,
                             brought_by.starts_with(window) ? brought_by.substr(window.size()) : ", " + brought_by);
    }
    return table;
}
std::string Player::Columns() { return "  day  time  level  fogs  quests  coins  crystals  mana  energy  still  new"; }
std::string Player::Owns() const {
    const auto balance = [](std::string_view currency) { return CurrencyHelper::Balance(currency); };
    return fmt::format("{:>7}{:>6}{:>8}{:>7}{:>10}{:>6}", GameData<LevelsDataManager>()->Level(),
                       GameData<FogsDataManager>()->ClearedFogPositions().size(), QuestsDone(),
                       balance(Currency::Coins), balance(Currency::Crystals), balance(Currency::Mana));
}
std::string Player::Standing() const {
    const int minutes = 8 * 60 + static_cast<int>(now_ / 60);  // The first visit begins at eight.
    return fmt::format("{:>5}{:>6}", minutes / 1440 + 1, fmt::format("{}:{:02}", minutes / 60 % 24, minutes % 60)) +
           Owns() + fmt::format("{:>8}", CurrencyHelper::Balance(Currency::Energy));
}
std::set<std::string> Player::Found() const {
    std::set<std::string> found{"level " + std::to_string(GameData<LevelsDataManager>()->Level())};
    for (const auto& [at, fog] : GameData<FogsDataManager>()->ClearedFogPositions()) found.insert(fog->Uid);
    for (const auto& [first, chain] : GameData<CodexDataManager>()->Items())
        for (const int piece : chain.Unlocked)
            if (piece > 0) found.insert(PieceType::Parse(piece));
    return found;
}
int Player::QuestsDone() const { return static_cast<int>(GameData<QuestsDataManager>()->FinishedQuests().size()); }
std::string Player::Worries() const {
    // FindNear() skips locked cells, such as those of islands for sale.
    const auto room = Board().BoardLogic()->EmptyCellsFinder()->FindNear({}, 1000);
    std::string text = fmt::format("    {} cells free; open quests:", room.size());
    for (const auto& quest : GameData<QuestsDataManager>()->ActiveQuests()) text += " " + quest->Id;
    for (const auto& order : GameData<OrdersDataManager>()->Orders()) {
        text += fmt::format("; {} asks for {}", PieceType::Parse(order->Customer), order->Def.Uid);
        for (const auto& lacks : order->Def.Missing())
            text += fmt::format(", lacks {} {}", lacks.Amount, lacks.Currency);
    }
    if (const auto fog = GameData<FogsDataManager>()->GetNextFog())
        text += fmt::format("; {} costs {}", fog->Uid, fog->Price.Amount);
    return text;
}
