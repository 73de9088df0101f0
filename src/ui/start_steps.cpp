#include "ui/start_steps.h"
#include "ui/ui_manager.h"

void UIInitProgressListenerComponent::Execute() {
    UIService::Current()->OnUIInited.Connect(this, [this] { Complete(); });
}
void ShowLoadingWindowInitComponent::Execute() {
    UIService::Current()->ShowWindow("LauncherWindow");
    Complete();
}
