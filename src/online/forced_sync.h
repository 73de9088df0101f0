// Stands on the board of a player who is signed in. An island that was played elsewhere waits for a calm moment to be
// offered, or, once she was told that a newer game has saved it, for an update of this one; a server that didn't answer
// is asked again, each time a little later.
//
// What she taps meanwhile, and would get only once, waits here for the answer. It ends with the board.
#pragma once
#include "core/entity.h"
#include "core/internet_monitor.h"
#include "online/profile_sync.h"

class ForceProfileSyncComponent : public Component<ForceProfileSyncComponent> {
public:
    static constexpr auto QUEUE_ID = "ForceProfileSync";
    static constexpr int RETRY_DELAY = 30, RETRY_DELAY_MAX = 300;  // seconds; each time RETRY_DELAY longer
    static constexpr int PATIENCE = 5;                             // seconds, while she waits
    void OnRegisterEntity(ECSEntity& board) override;
    void WaitForAnswer(Later<bool> is_only_island);

private:
    void UpdateQueue(ProfileSyncState state);
    void Offer(double after);  // seconds
    void Retry();
    void OnInternet(InternetConnectionState state);
    void EndWaiting();
    int delay_ = 0;
    std::vector<Later<bool>> waiting_;
};
