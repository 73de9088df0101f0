// The player's consent to targeted advertising. The publisher's screens ask for the consent. At the start, and whenever
// these screens are done, the game passes the result to the publisher's services and to the ads. Without consent, they
// collect as little data as possible.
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
