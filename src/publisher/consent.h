// Whether the player agreed to be followed for advertising. The publisher's screens ask her; the game passes her answer
// on, at the start and whenever those screens are done: without her consent, the least is collected.
#pragma once
#include "engine/scene/scene.h"

class KvoSdkGdprListener : public Behaviour {
public:
    void OnStart() override;
    static void ProcessConsent();

private:
    void OnWillShowPolicies() {}
    void OnPoliciesCompleted() { ProcessConsent(); }
};
