// Board component that asks which save to keep if the server has one from another device. The question appears at a
// calm moment. If the server doesn't respond, checks again after longer and longer delays.
//
// Also holds back what the player can get only once, until the server has responded (see ILogin::ChooseFirst()).
#pragma once
#include "core/entity.h"
#include "core/internet_monitor.h"
#include "online/profile_sync.h"

class ForceProfileSyncComponent : public Component<ForceProfileSyncComponent> {
public:
    static constexpr auto QUEUE_ID = "ForceProfileSync";
    // In seconds, from a failed check of the server to the next one. Grows by RETRY_DELAY each time.
    static constexpr int RETRY_DELAY = 30, RETRY_DELAY_MAX = 300;
    static constexpr int PATIENCE = 5;  // In seconds. How long WaitForAnswer() waits at most.
    void OnRegisterEntity(ECSEntity& board) override;
    // Keeps the player waiting until the server has responded. `done` gets true if the player needn't choose a save
    // first.
    void WaitForAnswer(Later<bool> done);

private:
    void UpdateQueue(ProfileSyncState state);
    void Offer(double delay);  // Asks which save to keep, after `delay` seconds at the earliest.
    void Retry();
    void OnInternet(InternetConnectionState state);
    void EndWaiting();
    int delay_ = 0;
    std::vector<Later<bool>> waiting_;
};
