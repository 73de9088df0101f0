// SocialManager's posts on Facebook. The device opens Facebook's own window, where the player can confirm or cancel.
#include "bridge/quor_replies.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "online/fb_token.h"
#include "online/social.h"

namespace {
// Response when Facebook's window has closed: {"error", "cancelled", "raw": Facebook's own response}. In base64, as
// "raw" may contain any characters.
using DialogClosed = QUORSDK::Reply<"ParseFacebookDialogCallback", std::string>;
constexpr QUORSDK::Ask<DialogClosed(std::string settings)> kOpen{"OpenFacebookDialog", QUORSDK::kAskerLast,
                                                                 "com.ostrivane.vospreygoog.QuorHelper"};

SpamSocialResponse ReadClosed(const std::string& text) {
    const auto closed = JsonText::Parse(Codecs::FromBase64(text).value_or(""));
    if (!closed || !closed->is_object()) return {{SocialCode::ExceptionError, -1, "invalid response"}};
    const auto raw = LooseJson::Text(LooseJson::Member(*closed, "raw"));
    const auto reply = raw.empty() ? Json() : JsonText::Parse(raw).value_or(Json::object());
    SpamSocialResponse response{SocialResponse::ParseDialog(LooseJson::Text(LooseJson::Member(*closed, "error")),
                                                            LooseJson::Truth(LooseJson::Member(*closed, "cancelled")),
                                                            reply)};
    for (const auto* id : {"id", "request"})
        if (const Json& value = LooseJson::Member(reply, id); !value.is_null())
            response.RequestId = LooseJson::Text(value);
    for (const auto& one : LooseJson::Member(reply, "to")) response.AffectedUserIds.push_back(LooseJson::Text(one));
    return response;
}

void Add(Json& settings, const char* name, const std::string& text) {
    if (!text.empty()) settings[name] = text;
}
void Add(Json& settings, const char* name, const std::vector<std::string>& texts) {
    if (!texts.empty()) settings[name] = texts;
}
}  // namespace

void SocialManager::PostAsync(const FeedPost& post, Later<const SpamSocialResponse&> done) {
    Json settings{{"posttype", "feed"}};
    Add(settings, "feedlinkurl", post.Link);
    Add(settings, "feedlinktitle", post.Title);
    Add(settings, "feedlinkdescription", post.Description);
    Add(settings, "feedpictureurl", post.Picture);
    OpenDialog(settings, std::move(done));
}
void SocialManager::PostAsync(const AppRequest& request, Later<const SpamSocialResponse&> done) {
    Json settings{{"posttype", "apprequest"}};
    Add(settings, "apprequestmessage", request.Message);
    Add(settings, "apprequestdialogtitle", request.Title);
    Add(settings, "apprequestdata", request.Data);
    Add(settings, "apprequesttoids", request.To);
    Add(settings, "apprequestfilterids", request.Filters);
    Add(settings, "apprequestexcludeids", request.Exclude);
    if (request.Most >= 0) settings["apprequestmaxids"] = request.Most;
    OpenDialog(settings, std::move(done));
}
void SocialManager::OpenDialog(const Json& settings, Later<const SpamSocialResponse&> done) {
    if (!FbTokenHelper::SyncTolmFbWithNative())
        return done({{SocialCode::AuthError, SocialResponseCodes::FBAccessTokenExpired}});
    try {
        kOpen(JsonText::Write(settings), {this, [done](const std::string& closed) { done(ReadClosed(closed)); }});
    } catch (const NativeError& error) { done({{SocialCode::ExceptionError, -1, error.what()}}); }
}
