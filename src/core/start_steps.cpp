#include "core/start_steps.h"
#include "core/audio_service.h"
#include "core/content.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "core/secured_time.h"
#include "core/settings.h"
#include "core/system_processor.h"
#include "engine/scene/tween.h"
#include "engine/system/culture.h"
#include "engine/system/resources.h"
#include "engine/text/text_book.h"

void StepLater::Execute() {
    Tween(this).Call([this] { Complete(); });
}

void ContentAndIconManagersInitComponent::Execute() {
    ContentService::SetManager(New<ContentManager>());
    IconService::SetManager(New<IconManager>());
    Texts().sprite_of = [](std::string_view id) {  // Finds the picture for <sprite name=ID> in texts.
        const auto icons = IconService::Current();
        return icons ? icons->GetSpriteNameById(id) : std::string();
    };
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

void LocalizationInitComponent::Execute() {
    // Language codes of devices, and the game's names for these languages. The first supported match counts.
    static const std::pair<std::string_view, std::string_view> names[] = {
        {"be", "Russian"},
        {"de", "German"},
        {"en", "English"},
        {"es", "Spanish"},
        {"fr", "French"},
        {"it", "Italian"},
        {"ja", "Japanese"},
        {"ko", "Korean"},
        {"nl", "Dutch"},
        {"pt", "Portuguese"},
        {"ru", "Russian"},
        {"tr", "Turkish"},
        {"zh-TW", "ChineseTraditional"},
        {"zh-HK", "ChineseTraditional"},
        {"zh", "ChineseSimplified"},
    };
    // Keep the same object when the game is reloaded: labels in open windows are connected to it.
    if (!LocalizationService::Current()) {
        auto written = JxLocalizationSettings::Instance().SupportedLanguages;
        std::erase_if(written, [](auto& name) { return !Resources::Find("configs/localization." + name + ".data"); });
        LocalizationService::SetManager(New<LocalizationManager>(std::move(written)));
    }
    const auto texts = LocalizationService::Current();
    std::string chosen = texts->CurrentLocalization();
    for (const std::string& language : Culture::Languages())
        for (auto& [code, name] : names)
            if (!texts->IsLanguageSupported(chosen) && language.starts_with(code)) chosen = name;
    if (!texts->SwitchLocalization(chosen)) texts->SwitchLocalization(LocalizationManager::kDefaultLanguage);
    Texts().SetLanguage(texts->CurrentLocalization());
    DateTimeExtension::InitLocalization();
    Complete();
}

namespace {
constexpr double kRetryDelay = 5;
}

void SecuredTimeServiceInitComponent::Execute() {
    clock_ = New<SecuredTimeManager>();
    SecuredTimeService::SetManager(clock_);
    if (providers_.empty()) clock_->UseDeviceClock();
    for (auto& provider : providers_) clock_->AddServerTimeProvider(provider);
    if (!clock_->IsSyncedWithServer()) return SyncWithServer(0);
    OnSuccess();
    Complete();
}
void SecuredTimeServiceInitComponent::SyncWithServer(double delay) {
    OnRetryScheduled(delay);
    Tween(this).RealTime().Wait(delay).Call([this] {
        OnRetry();
        clock_->SyncWithServer({this, &SecuredTimeServiceInitComponent::OnSynced});
    });
}
void SecuredTimeServiceInitComponent::OnSynced(bool ok) {
    if (ok) {
        OnSuccess();
        return Complete();
    }
    OnFailure();
    SyncWithServer(kRetryDelay);
}
