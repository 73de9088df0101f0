// Start-up steps of this module, see core/async_init.h.
#pragma once
#include "core/start_steps.h"

// Starts to listen for deep links. Links that arrive early wait until the board is shown (deep_links.h).
class DeepLinkInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
// Creates the bundle service, and loads the bundles that are needed from the start.
class LocalAssetBundlesCacheInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
// Loads the pictures of islanders who may appear soon, and downloads missing ones. Waits only a few seconds for them.
class RemoteAssetBundlesCacheInitComponent : public StepAtOnce {
public:
    void Execute() override;
    struct Megabytes {
        double Loaded = 0, Total = 0;
    };
    // Null if nothing is being downloaded, or if the size is unknown.
    std::optional<Megabytes> Downloads() const;

private:
    std::vector<std::string> bundles_;
};
// Starts the downloads that run while the player plays (bundle_downloads.h).
class SilentLoadAssetBundlesInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
// Does nothing: the game comes with the texts and fonts of all languages.
class LocalizationAssetBundlesInitComponent : public StepLater {};
// Requests the server's configurations, but doesn't wait for them.
class ServerSideConfigInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
// Installs the content packages that were downloaded earlier. The first start of a new version also waits for the
// packages on the server, but at most TIMEOUT seconds.
class SilentUpdateInitComponent : public AsyncInitComponentBase {
public:
    static constexpr double TIMEOUT = 5;
    void Execute() override;

private:
    void OnInit(bool ok);
};
class NotificationServiceInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
class ForcedUpdateInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
