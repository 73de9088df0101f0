#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "publisher/wickery_provider.h"
#include "publisher/wickery_service.h"

using KVOSDK::Wickery;

namespace {
class WickeryDataProviderKvo : public WickeryDataProvider {
public:
    WickeryDataProviderKvo() : WickeryDataProvider(1) {
        Native::Receive(Wickery::kReceiver, Wickery::kReceived, {this, &WickeryDataProviderKvo::OnMessagesReceived});
        Native::Receive(Wickery::kReceiver, Wickery::kFailed,
                        {this, [this](const std::string& error) { OnRequestFailed(error); }});
        Native::Receive(Wickery::kReceiver, Wickery::kReported, {this, [](const std::string&) {}});
        Native::Receive(Wickery::kReceiver, Wickery::kNotReported,
                        {this, [this](const std::string& error) { OnReportFailed(error); }});
    }
    void RequestData() override { Wickery::requestMessages(); }
    void ReportMessageAction(const WickeryMessageDef& letter, const std::string& action) override {
        Wickery::reportMessageAction(letter.rawjson, action);
    }

private:
    void OnMessagesReceived(const std::string& text) {
        const auto json = JsonText::Parse(text);
        if (!json || !json->is_array() || !std::ranges::all_of(*json, [](auto& one) { return one.is_object(); }))
            return OnRequestFailed(json ? "that is no list of them" : json.error());
        Letters letters;
        for (const auto& message : *json) {
            const std::string id = Loose::Text(Loose::Member(message, "id"));
            if (letters.contains(id)) continue;
            const auto letter = WickeryMessageDef::Create(message);
            if (!letter) LogBook::Info("The letter " + id + " can't be shown: " + letter.error());
            letters[id] = letter.value_or(nullptr);
        }
        OnReceived(letters);
    }
};
}  // namespace

std::shared_ptr<WickeryDataProvider> LettersOfPublisher() { return New<WickeryDataProviderKvo>(); }
