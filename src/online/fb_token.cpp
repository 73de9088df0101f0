#include "online/fb_token.h"
#include "bridge/facades.h"
#include "engine/system/plain_text.h"

namespace {
constexpr auto kHelper = "com.ostrivane.vospreygoog.QuorHelper";

std::string Ask(const char* method) { return Native::Call<KVOSDK::Text>(kHelper, method).value_or(""); }
}  // namespace

std::optional<FbTokenHelper::AccessToken> FbTokenHelper::SyncTolmFbWithNative() try {
    AccessToken token{.TokenString = Ask("GetFBAccessTokenTokenString"), .UserId = Ask("GetFBAccessTokenUserId")};
    const auto expires = ReadLong(Ask("GetFBAccessTokenExpireDate"));
    const std::string refreshed = Ask("GetFBAccessTokenLastRefreshDate");
    if (token.TokenString.empty() || token.UserId.empty() || !expires) return {};
    token.ExpireDate = DateTime::OfUnix(*expires);
    if (token.ExpireDate == DateTime::Min()) return {};
    if (!refreshed.empty()) {
        const auto seconds = ReadLong(refreshed);
        if (!seconds) return {};
        token.LastRefreshDate = DateTime::OfUnix(*seconds);
    }
    return token;
} catch (const NativeError&) { return {}; }
