// The first picture of the game: its name, and how far the start is, or the download that it waits for, with a few
// words about that. Stands before everything until the board is ready, then lifts like mist.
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
        Where()->box->catches = true;
        const auto localization = LocalizationService::Current();
        const std::string logo = "logo_" + (localization ? localization->CurrentLocalization() : "");
        logo_->SetSprite(Sprites::Has(logo) ? logo : "logo_English");
        begun_ = -1;
        ShowProgress(0);
    }
    void OnBack() override {}
    void Update() override {
        if (GetState() != State::Open || begun_ == 1) return;
        const auto start = AsyncInitService::Current();
        const float all = start ? std::clamp(start->GetTotalProgress(), 0.0F, 1.0F) : 0;
        if (begun_ < 0) begun_ = all;  // a reload has done a part of it before this window came
        const auto bundles = start ? start->GetComponent<RemoteAssetBundlesCacheInitComponent>() : nullptr;
        const auto download = bundles ? bundles->Downloads() : std::nullopt;
        if (download) return ShowDownload(download->Loaded, download->Total);
        ShowProgress(begun_ < 1 ? (all - begun_) / (1 - begun_) : 1);
        if (all == 1) begun_ = 1;
    }

protected:
    void AnimateShow() override {
        auto* all = Where()->box;
        const bool in_the_game = UIService::Current()->IsShown("MainWindow");
        Tween::Kill(this);
        all->SetAlpha(in_the_game ? 0 : 1);
        if (in_the_game) Tween(this).RealTime().Append(FadeTo(all, 1, 0.2));
    }
    void AnimateClose() override {
        ShowProgress(1);
        Where()->box->catches = false;  // the island can be played already
        Tween::Kill(this);
        Tween(this).RealTime().Append(FadeTo(Where()->box, 0, close_seconds));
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
        constexpr double kTurn = 2.5;  // seconds; the game doesn't wait for long
        constexpr int kLines = 3;
        if (!downloads_since_) downloads_since_ = Clock::RealNow();
        const int line = static_cast<int>((Clock::RealNow() - *downloads_since_) / kTurn) % kLines + 1;
        info_->SetText(LocalizationService::Get("info.message.loading.bundle." + std::to_string(line)));
    }
    Handle<Image> logo_, bar_;
    Handle<Label> percent_, info_;
    std::optional<double> downloads_since_;  // by Clock::RealNow()
    float begun_ = -1;                       // how far the start was when this was shown first; 1: it is over
};
const InTemplates<LauncherWindow, Window> registered("LauncherWindow");
}  // namespace
