#include "engine/base/json.h"
#include "engine/scene/tween.h"
#include "engine/system/files.h"
#include "engine/system/json_text.h"
#include "engine/system/random.h"
#include "publisher/wickery_provider.h"
#include "publisher/wickery_service.h"

using KVOSDK::Wickery;

namespace {
class WickeryDataProviderKvo : public WickeryDataProvider {
public:
    WickeryDataProviderKvo() : WickeryDataProvider(1) {
        Native::Receive(Wickery::kReceiver, Wickery::kReceived,
                        {this, [this](const std::string& text) { Receive(text); }});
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
};

class WickeryDataProviderFile : public WickeryDataProvider {
public:
    explicit WickeryDataProviderFile(std::filesystem::path file) : WickeryDataProvider(3), file_(std::move(file)) {}
    void RequestData() override {
        // Responds after 0.1 to 1 second, like a real service.
        Tween(this).RealTime().Wait(Random::Shared().Range(100, 1001) / 1000.0).Call([this] {
            const auto text = Files::Read(file_);
            text ? Receive(*text) : OnRequestFailed("there is no " + file_.string());
        });
    }
    void ReportMessageAction(const WickeryMessageDef&, const std::string&) override {}

private:
    std::filesystem::path file_;
};
}  // namespace

void WickeryDataProvider::Receive(const std::string& text) {
    const auto json = JsonText::Parse(text);
    if (!json || !json->is_array() || !std::ranges::all_of(*json, [](auto& one) { return one.is_object(); }))
        return OnRequestFailed(json ? "the response isn't a list of letters" : json.error());
    Letters letters;
    for (const auto& message : *json) {
        const std::string id = LooseJson::Text(LooseJson::Member(message, "id"));
        if (letters.contains(id)) continue;
        const auto letter = WickeryMessageDef::Create(message);
        if (letter) (*letter)->ProviderId = ProviderId;
        else LogBook::Info("The letter " + id + " can't be shown: " + letter.error());
        letters[id] = letter.value_or(nullptr);
    }
    OnReceived(letters);
}

std::shared_ptr<WickeryDataProvider> LettersOfPublisher() { return New<WickeryDataProviderKvo>(); }
std::shared_ptr<WickeryDataProvider> LettersOfFile(std::filesystem::path file) {
    return New<WickeryDataProviderFile>(std::move(file));
}
