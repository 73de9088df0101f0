// The shop that sells crystals for real money.
#pragma once

struct CrystalShop {
    static constexpr auto kWindow = "HardShopWindow";
    // True: closes after the first purchase, because the player only lacked crystals for something else.
    bool IsSingle = false;
};
