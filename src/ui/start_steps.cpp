#include "ui/start_steps.h"
#include "ui/ui_manager.h"

void UIInitProgressListenerComponent::Execute() {
    const auto ui = UIService::Current();
    ui->OnProgressUpdate.Connect(this, [this](const std::string&, float made) { made_ = made; });
    ui->OnUIInited.Connect(this, [this] { Complete(); });
}
void ShowLoadingWindowInitComponent::Execute() {
    UIService::Current()->ShowWindow("LauncherWindow");
    Complete();
}
