// The shop that sells crystals for real money.
#pragma once

struct CrystalShop {
    static constexpr auto kWindow = "HardShopWindow";
    bool IsSingle = false;  // closes once something was bought: the player came for what she lacked
};
