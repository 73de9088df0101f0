// The button that opens the inbox. A mark shows that there are unread letters. If no letters have been loaded yet, the
// player waits for them, but only a few seconds.
#include "core/internet_monitor.h"
#include "engine/scene/tween.h"
#include "publisher/wickery.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "ui/waiting.h"
#include "ui/warning_mark.h"

namespace {
constexpr double kMaxWaitSeconds = 5;

class InboxButton : public Behaviour {
public:
    static void Describe(Fields<InboxButton>& f) { f.Bind("face/exclamationMark", &InboxButton::mark_); }
    void OnCreated() override {
        Owner()->Get<Button>()->OnClick.Connect(this, [this] {
            if (!UIService::Current()->IsAnyOpen()) OnClick();
        });
    }
    void OnEnabled() override {
        const auto inbox = WickeryService::Current();
        if (!inbox) return;
        updated_ = inbox->OnMessagesListUpdated.Connect(this, [this] { UpdateState(); });
        UpdateState();
    }
    void OnDisabled() override {
        updated_.Stop();
        StopWaiting();
    }

private:
    void UpdateState() { mark_->Show(WickeryService::Current()->GetActualMessagesCount(true) > 0); }
    void OnClick() {
        const auto inbox = WickeryService::Current();
        if (inbox->IsAllProvidersInited()) return ShowInboxWindow();
        if (InternetMonitorService::IsOffline()) return Message::TellNoInternet();
        waits_ = true;
        Waiting{}.Show();
        ready_ = inbox->OnAllProvidersInited.Connect(this, [this] { TryToShowWindow(); });
        inbox->RequestMessages();
        Tween(this).RealTime().Wait(kMaxWaitSeconds).Call([this] { TryToShowWindow(); });
    }
    void TryToShowWindow() {
        StopWaiting();
        if (WickeryService::Current()->IsAllProvidersInited()) ShowInboxWindow();
        else Message::TellNoInternet();
    }
    void StopWaiting() {
        Tween::Kill(this);
        ready_.Stop();
        if (std::exchange(waits_, false)) Waiting::Hide();
    }
    static void ShowInboxWindow() { UIService::Current()->ShowWindow("InboxWindow"); }

    Handle<WarningMark> mark_;
    Connection updated_, ready_;
    bool waits_ = false;
};
const InTemplates<InboxButton> registered("InboxButton");
}  // namespace
