#include "profile/user_settings.h"
#include "core/audio_service.h"
#include "engine/system/preferences.h"

namespace {
const InRecords<UserSettingsComponent> registered("UserSettingsComponent");
}

float UserSettingsComponent::GetVolume(std::string_view tag) {
    return Preferences::Float(JxAudioManager::SettingKey(tag), 1);
}
void UserSettingsComponent::SetVolume(std::string_view tag, float volume) {
    Preferences::Set(JxAudioManager::SettingKey(tag), volume);
    Preferences::Flush();
    if (const auto audio = JxAudioService::Current()) audio->UpdateVolumes();
}
