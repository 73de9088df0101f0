// Where the game finds servers and pages, and what it shows them to be let in. All is empty in the game as it ships:
// then nothing is asked and nothing waits, and the game plays from what came with it.
#pragma once
#include "core/settings.h"

struct Addresses {
    static constexpr std::string_view kName = "addresses.settings";
    std::string Backend, Time, PromoCodes, Bundles;  // "https://..." without a slash at the end
    std::string Terms, Privacy, Support, Store;      // pages for the browser
    std::string Inbox;                               // letters to players
    std::string Facebook;                            // where players find their friends
    std::string Log;                                 // takes what the game logs
    std::string GameToken, PromoCodesKey;  // under which the service of promo codes knows the game; what signs requests
    std::string LogKey;                    // "name:password" in base64, for Log
    void Describe(Members& m);

    static const Addresses& Get();
    static void UseServer(std::string_view address);  // one server stands in for all
};
