// Start-up steps of what the game downloads and schedules. Stand-ins until these features are built: everything the
// game needs has come with it.
#pragma once
#include "core/local_notifications.h"
#include "core/start_steps.h"

class DeepLinkInitComponent : public StepAtOnce {};
class LocalAssetBundlesCacheInitComponent : public StepLater {};
class RemoteAssetBundlesCacheInitComponent : public StepLater {};
class SilentLoadAssetBundlesInitComponent : public StepAtOnce {};
class LocalizationAssetBundlesInitComponent : public StepLater {};
class ServerSideConfigInitComponent : public StepAtOnce {  // asks the server, and waits for no answer
public:
    void Execute() override;
};
// Takes the content packages that wait. Once for each new build the start also waits for those that the server has, but
// not for long.
class SilentUpdateInitComponent : public AsyncInitComponentBase {
public:
    static constexpr double TIMEOUT = 5;
    void Execute() override;

private:
    void OnInit(bool ok);
};
class NotificationServiceInitComponent : public StepAtOnce {
public:
    void Execute() override {
        LocalNotificationsService::SetManager(New<LocalNotifications>());
        Complete();
    }
};
class ForcedUpdateInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
