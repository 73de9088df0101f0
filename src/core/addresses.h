// Addresses of servers and web pages, and the keys for them. In the released game, all of them are empty: it sends no
// requests and uses only the content that it was built with.
#pragma once
#include "core/settings.h"

struct Addresses {
    static constexpr std::string_view kName = "addresses.settings";
    std::string Backend, Time, PromoCodes, Bundles;  // Servers, without a slash at the end: "https://example.com".
    std::string Terms, Privacy, Support, Store;      // Web pages, opened in the browser.
    std::string Inbox;                               // The server with letters to players.
    std::string Facebook;                            // Facebook's API: the player's friends and posts.
    std::string Log;                                 // The server that receives the game's log.
    // For the server of promo codes: GameToken identifies the game, PromoCodesKey signs the requests.
    std::string GameToken, PromoCodesKey;
    std::string LogKey;  // Authorization for `Log`: "name:password" in base64.
    void Describe(Members& m);

    static const Addresses& Get();
    // Replaces all addresses by those of this server. If `address` is empty, all of them become empty, and the game
    // runs without a server.
    static void UseServer(std::string_view address);
};
