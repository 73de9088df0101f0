// Plays the device's rewarded video ads, one at a time. The game is paused meanwhile, and its music is muted.
#pragma once
#include "economy/ads.h"

class AdPlayer : public IAds {
public:
    bool Start();  // Returns false if the device can't play video ads.

    bool IsAvailable(std::string_view place) override;
    void Play(std::string_view place, Later<> on_rewarded, Later<> on_closed) override;
    bool IsPlaying() const override { return is_waiting_ || pause_; }
    void SetConsent() override;
    void SetPlayer() override;

private:
    void OnPause(bool paused);
    void OnOpened(const std::string&);
    void OnRewarded(const std::string&);
    void OnClosed(const std::string&);
    void OnFailed(const std::string&);
    void GiveUp(const std::string& why);
    void StartTimeout();
    void StopWaiting();

    std::string place_;
    Later<> on_rewarded_, on_closed_;
    // `on_rewarded_` is called when both are true. The device may report them in either order.
    bool is_closed_ = true, is_rewarded_ = false;
    bool is_waiting_ = false;  // True while the waiting window is open.
    // The game is paused and its music is muted while this exists.
    std::shared_ptr<void> pause_;
};
