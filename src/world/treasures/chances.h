// The contents of chests, by kind, with the chance of each piece. Seeds, fruit and parts of portraits are listed only
// if the chest always contains some. The chances can change with the player's level and with each islander who wakes.
#pragma once
#include <string>
#include <vector>
#include "core/currency_pair.h"

// Content of the window that lists the chances: UIService::Current()->ShowWindow(ChancesOf(chest)).
struct LootBoxModel {
    static constexpr auto kWindow = "LootBoxWindow";
    struct Chance {
        int Piece = -1;
        float Percent = 0;
    };
    struct Slot {
        // `Kind` selects the icon, for example "Production". `Label` is the text, for example "Seeds: 2 - 4".
        std::string Kind, Label;
        std::vector<Chance> Pieces;
    };
    std::string Title, Message;
    std::vector<Slot> Slots;
};

LootBoxModel ChancesOf(int chest);
// For several chests together. `chests` contains a type once for each chest of this type.
LootBoxModel ChancesOf(std::string title, const std::vector<int>& chests);
std::vector<int> ChestsAmong(const std::vector<CurrencyPair>& goods);
