// What chests can give, kind by kind, and how likely each piece is: by the tables as they are for the player now.
#pragma once
#include <string>
#include <vector>
#include "core/currency_pair.h"

struct LootBoxModel {  // the window that tells it: UIService::Current()->ShowWindow(ChancesOf(chest))
    static constexpr auto kWindow = "LootBoxWindow";
    struct Chance {
        int Piece = -1;
        float Percent = 0;
    };
    struct Slot {
        std::string Kind, Label;  // "Production", "2 - 4 seeds"
        std::vector<Chance> Pieces;
    };
    std::string Title, Message;
    std::vector<Slot> Slots;
};

LootBoxModel ChancesOf(int chest);
LootBoxModel ChancesOf(std::string title, const std::vector<int>& chests);  // of several at once, each as often
std::vector<int> ChestsAmong(const std::vector<CurrencyPair>& goods);
