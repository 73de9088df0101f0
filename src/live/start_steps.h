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
class ServerSideConfigInitComponent : public StepAtOnce {};
class SilentUpdateInitComponent : public StepAtOnce {};
class NotificationServiceInitComponent : public StepAtOnce {
public:
    void Execute() override {
        LocalNotificationsService::SetManager(New<LocalNotifications>());
        Complete();
    }
};
class ForcedUpdateInitComponent : public StepAtOnce {};
