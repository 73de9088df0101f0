#include "ui/start_steps.h"
#include "engine/scene/tween.h"
#include "ui/ui_manager.h"

void UIInitProgressListenerComponent::Execute() {
    const auto ui = UIService::Current();
    ui->OnProgressUpdate.Connect(this, [this](const std::string&, float made) { made_ = made; });
    ui->OnUIInited.Connect(this, [this] { Complete(); });
}
void ShowLoadingWindowInitComponent::Execute() {
    const auto ui = UIService::Current();
    const bool in_the_game = ui->IsShown("MainWindow");
    const auto launcher = ui->ShowWindow("LauncherWindow");
    if (launcher && in_the_game) Tween(this).RealTime().Wait(0.2).Call([this] { Complete(); });
    else Complete();
}
