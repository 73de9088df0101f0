// Mutes sound effects while the board is loading.
#pragma once
#include "core/audio_service.h"
#include "core/entity.h"

class LoadSilenceComponent : public Component<LoadSilenceComponent> {
public:
    void OnRegisterEntity(ECSEntity&) override { Mute(true); }
    void OnUnRegisterEntity(ECSEntity&) override { Mute(false); }
    void OnLoadComplete() {
        if (auto* entity = Entity()) entity->UnRegisterComponent(*this);
    }

private:
    static void Mute(bool on) {
        if (auto audio = JxAudioService::Current()) audio->Mute("Sound", on);
    }
};
