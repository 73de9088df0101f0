// Plays the device's rewarded videos, one at a time. The game stands still meanwhile.
#pragma once
#include "core/system_processor.h"
#include "economy/ads.h"

class AdPlayer : public IAds {
public:
    bool Start();  // false: this device has none

    bool IsAvailable(std::string_view place) override;
    void Play(std::string_view place, Later<> on_rewarded, Later<> on_closed) override;
    void SetConsent() override;
    void SetPlayer() override;

private:
    void OnPause(bool paused);
    void OnOpened(const std::string&) { stillness_ = ECSService::StandStill(); }
    void OnRewarded(const std::string&);
    void OnClosed(const std::string&);
    void OnFailed(const std::string&);
    void GiveUp(const std::string& why);
    void WaitForWord();
    void StopWaiting();

    std::string place_;
    Later<> on_rewarded_, on_closed_;
    bool is_closed_ = true, is_rewarded_ = false;  // the device tells of both, in any order
    bool is_waiting_ = false;                      // she is
    std::shared_ptr<void> stillness_;
};
