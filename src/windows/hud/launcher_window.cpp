// The loading screen: the game's logo and a progress bar. If the game waits for a download, the bar shows the progress
// of the download, with a few short texts for the player. Covers everything until the board is ready, then fades out.
#include <fmt/format.h>
#include <algorithm>
#include "core/async_init.h"
#include "core/localization.h"
#include "engine/base/clock.h"
#include "engine/draw/sprites.h"
#include "engine/scene/moves.h"
#include "live/start_steps.h"
#include "ui/ui_manager.h"

namespace {
class LauncherWindow : public Window {
public:
    static void Describe(Fields<LauncherWindow>& f) {
        f.Bind("#logo", &LauncherWindow::logo_)
            .Bind("bar/fill", &LauncherWindow::bar_)
            .Bind("bar/label", &LauncherWindow::percent_)
            .Bind("#info", &LauncherWindow::info_);
    }

    void OnShow() override {
        Owner()->box->catches = true;
        const auto localization = LocalizationService::Current();
        const std::string logo = "logo_" + (localization ? localization->CurrentLocalization() : "");
        logo_->SetSprite(Sprites::Has(logo) ? logo : "logo_English");
        initial_progress_ = -1;
        ShowProgress(0);
    }
    void OnBack() override {}
    void Update() override {
        if (GetState() != State::Open || initial_progress_ == 1) return;
        const auto start = AsyncInitService::Current();
        const float all = start ? std::clamp(start->GetTotalProgress(), 0.0F, 1.0F) : 0;
        // The bar starts at 0, even if some steps are complete already, as in a reload.
        if (initial_progress_ < 0) initial_progress_ = all;
        const auto bundles = start ? start->GetComponent<RemoteAssetBundlesCacheInitComponent>() : nullptr;
        const auto download = bundles ? bundles->Downloads() : std::nullopt;
        if (download) return ShowDownload(download->Loaded, download->Total);
        ShowProgress(initial_progress_ < 1 ? (all - initial_progress_) / (1 - initial_progress_) : 1);
        if (all == 1) initial_progress_ = 1;
    }

protected:
    void AnimateShow() override {
        auto* all = Owner()->box;
        const bool in_the_game = UIService::Current()->IsShown("MainWindow");
        Tween::Kill(this);
        all->SetAlpha(in_the_game ? 0 : 1);
        if (in_the_game) Tween(this).RealTime().Append(FadeTo(all, 1, 0.2));
    }
    void AnimateClose() override {
        ShowProgress(1);
        Owner()->box->catches = false;  // The player can already touch the island.
        Tween::Kill(this);
        Tween(this).RealTime().Append(FadeTo(Owner()->box, 0, close_seconds));
    }

private:
    void ShowProgress(float part) {
        bar_->SetFillAmount(part);
        percent_->SetText(std::to_string(std::max(1, static_cast<int>(part * 100))) + "%");
        info_->SetText("");
        downloads_since_.reset();
    }
    void ShowDownload(double loaded, double total) {
        bar_->SetFillAmount(static_cast<float>(loaded / total));
        percent_->SetText(
            fmt::format("{} {:.2f}/{:.2f} Mb", LocalizationService::Get("label.download"), loaded, total));
        constexpr double kTurn = 2.5;  // Seconds per text. Short, as the game waits only a few seconds for downloads.
        constexpr int kLines = 3;
        if (!downloads_since_) downloads_since_ = Clock::RealNow();
        const int line = static_cast<int>((Clock::RealNow() - *downloads_since_) / kTurn) % kLines + 1;
        info_->SetText(LocalizationService::Get("info.message.loading.bundle." + std::to_string(line)));
    }
    Handle<Image> logo_, bar_;
    Handle<Label> percent_, info_;
    std::optional<double> downloads_since_;  // When the download was first shown, by Clock::RealNow().
    // Total progress when the window opened. -1: not known yet. 1: loading is complete.
    float initial_progress_ = -1;
};
const InTemplates<LauncherWindow, Window> registered("LauncherWindow");
}  // namespace
