// What the player shows at Facebook. The device opens Facebook's own window, in which she agrees or doesn't.
#include "bridge/quor_replies.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "online/fb_token.h"
#include "online/social.h"

namespace {
// {"error", "cancelled", "raw": as Facebook wrote it}, in base64: it may hold anything.
using DialogClosed = QUORSDK::Reply<"ParseFacebookDialogCallback", std::string>;
constexpr QUORSDK::Ask<DialogClosed(std::string settings)> kOpen{"OpenFacebookDialog", QUORSDK::kAskerLast,
                                                                 "com.ostrivane.vospreygoog.QuorHelper"};

SpamSocialResponse ReadClosed(const std::string& text) {
    const auto closed = JsonText::Parse(Codecs::FromBase64(text).value_or(""));
    if (!closed || !closed->is_object()) return {{SocialCode::ExceptionError, -1, "no answer that is one"}};
    const auto raw = Loose::Text(Loose::Member(*closed, "raw"));
    const auto reply = raw.empty() ? Json() : JsonText::Parse(raw).value_or(Json::object());
    SpamSocialResponse response{SocialResponse::ParseDialog(Loose::Text(Loose::Member(*closed, "error")),
                                                            Loose::Truth(Loose::Member(*closed, "cancelled")), reply)};
    for (const auto* id : {"id", "request"})
        if (const Json& value = Loose::Member(reply, id); !value.is_null()) response.RequestId = Loose::Text(value);
    for (const auto& one : Loose::Member(reply, "to")) response.AffectedUserIds.push_back(Loose::Text(one));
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
