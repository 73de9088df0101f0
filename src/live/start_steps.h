// Start-up steps of what the game downloads and schedules.
#pragma once
#include "core/start_steps.h"

class DeepLinkInitComponent : public StepAtOnce {  // links that come early wait for the board (deep_links.h)
public:
    void Execute() override;
};
class LocalAssetBundlesCacheInitComponent : public StepAtOnce {  // knows all bundles, and opens those of the start
public:
    void Execute() override;
};
class RemoteAssetBundlesCacheInitComponent : public StepAtOnce {  // has those that are seen at once
public:
    void Execute() override;
    struct Megabytes {
        double Loaded = 0, Total = 0;
    };
    std::optional<Megabytes> Downloads() const;  // none while it doesn't wait for any

private:
    std::vector<std::string> bundles_;
};
class SilentLoadAssetBundlesInitComponent : public StepAtOnce {  // fetches others during play (bundle_downloads.h)
public:
    void Execute() override;
};
class LocalizationAssetBundlesInitComponent : public StepLater {};  // the letters of all languages came with the game
class ServerSideConfigInitComponent : public StepAtOnce {           // asks the server, and waits for no answer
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
    void Execute() override;
};
class ForcedUpdateInitComponent : public StepAtOnce {
public:
    void Execute() override;
};
