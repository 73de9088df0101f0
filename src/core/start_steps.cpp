#include "core/start_steps.h"
#include "core/audio_service.h"
#include "core/content.h"
#include "core/game_time.h"
#include "core/internet_monitor.h"
#include "core/localization.h"
#include "core/secured_time.h"
#include "core/settings.h"
#include "core/system_processor.h"
#include "engine/base/json.h"
#include "engine/scene/tween.h"
#include "engine/system/culture.h"
#include "engine/system/json_text.h"
#include "engine/system/native.h"
#include "engine/system/resources.h"
#include "engine/text/text_book.h"
#include "live/start_steps.h"
#include "ui/ui_manager.h"

void StepLater::Execute() { Tween(this).Call([this] { Complete(); }); }

void InternetMonitorInitComponent::Execute() {
    InternetMonitorService::SetManager(New<InternetMonitor>([] { return Native::Side().Online(); }));
    Complete();
}
void ContentAndIconManagersInitComponent::Execute() {
    ContentService::SetManager(New<ContentManager>());
    IconService::SetManager(New<IconManager>());
    Complete();
}
void EcsSystemProcessorInitComponent::Execute() {
    ECSService::SystemProcessor();
    Complete();
}
void AudioServiceInitComponent::Execute() {
    JxAudioService::SetManager(New<JxAudioManager>());
    Complete();
}

namespace {
// Fonts and styles, with the faces that the language needs.
void SetTextStyles(const std::string& language) {
    if (Texts().styles.empty()) {
        const auto text = Resources::Read("text.json");
        const auto book = JsonText::Parse(text.value_or(""));
        if (!book) LogBook::Error("text.json: " + book.error());
        else Texts().Load(*book, (Resources::Folder() / "fonts").string());
    }
    Texts().SetLanguage(language);
}
}  // namespace

void LocalizationInitComponent::Execute() {
    // Languages of devices as the game names them.
    static const std::pair<std::string_view, std::string_view> names[] = {
        {"be", "Russian"},  {"de", "German"},  {"en", "English"},  {"es", "Spanish"},    {"fr", "French"},
        {"it", "Italian"},  {"ja", "Japanese"}, {"ko", "Korean"},  {"nl", "Dutch"},      {"pt", "Portuguese"},
        {"ru", "Russian"},  {"tr", "Turkish"}, {"zh-TW", "ChineseTraditional"}, {"zh-HK", "ChineseTraditional"},
        {"zh", "ChineseSimplified"}};
    if (!LocalizationService::Current())  // labels listen to it, also those of windows that outlive a reload
        LocalizationService::SetManager(New<LocalizationManager>(JxLocalizationSettings::Instance().SupportedLanguages));
    const auto texts = LocalizationService::Current();
    const std::string device = Culture::Language();
    std::string chosen = texts->CurrentLocalization();
    if (!texts->IsLanguageSupported(chosen))
        for (auto& [code, name] : names)
            if (device.starts_with(code)) { chosen = name; break; }
    if (!texts->SwitchLocalization(chosen)) texts->SwitchLocalization(LocalizationManager::kDefaultLanguage);
    SetTextStyles(texts->CurrentLocalization());
    DateTimeExtension::InitLocalization();
    Complete();
}

namespace { constexpr double kRetryDelay = 5; }

void SecuredTimeServiceInitComponent::Execute() {
    clock_ = New<SecuredTimeManager>();
    SecuredTimeService::SetManager(clock_);
    for (auto& provider : providers_) clock_->AddServerTimeProvider(provider);
    if (!clock_->IsSyncedWithServer()) return SyncWithServer(0);
    OnSuccess();
    Complete();
}
void SecuredTimeServiceInitComponent::SyncWithServer(double delay) {
    OnRetryScheduled(delay);
    Tween(this).RealTime().Wait(delay).Call([this] {
        OnRetry();
        clock_->SyncWithServer({this, [this](bool ok) {
            if (ok) {
                OnSuccess();
                return Complete();
            }
            ShowWindow();
            SyncWithServer(kRetryDelay);
        }});
    });
}
void SecuredTimeServiceInitComponent::ShowWindow() {
    const auto start = AsyncInitService::Current();
    if (window_shown_ || !start || !start->IsCompleted<LocalizationInitComponent>() ||
        !start->IsCompleted<LocalAssetBundlesCacheInitComponent>()) return;
    window_shown_ = true;
    if (const auto ui = UIService::Current()) ui->ShowWindow("TimeSyncWindow");
}
