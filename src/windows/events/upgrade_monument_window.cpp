// Window of a wonder that has given its gifts and needs time until the next ones. Shows its level as stars, the gifts
// of the next level, and the time left. The player can pay to skip the wait.
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "economy/timer_price.h"
#include "events/event_windows.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/progress_bar.h"
#include "ui/ui_manager.h"
#include "windows/events/hint_picture.h"
#include "world/wonders/making_life.h"
#include "world/wonders/upgradeable.h"
#include "world/wonders/wonder.h"

namespace {
struct Star {
    float Fill = 0, Height = 0;
};
class WonderStar : public ListItem<Star> {
public:
    static void Describe(Fields<WonderStar>& f) {
        f.Bind("face", &WonderStar::face_).Bind("face/fill", &WonderStar::fill_);
    }
    void OnFill() override {
        face_->SetAt({0, Item().Height});
        fill_->SetFillAmount(Item().Fill);
    }

private:
    Handle<Box> face_;
    Handle<Image> fill_;
};
const InTemplates<WonderStar, AnyListItem> star("WonderStar");

struct Gift {
    std::string Piece;
    // True if the wonder gives this piece already, and will give no fewer of them at the next level. An arrow marks
    // these pieces.
    bool IsMore = false;
};
class WonderGift : public ListItem<Gift> {
public:
    static void Describe(Fields<WonderGift>& f) {
        f.Bind("piece", &WonderGift::piece_).Bind("#Arrow", &WonderGift::arrow_);
    }
    void OnFill() override {
        piece_->Show(Item().Piece);
        arrow_->SetActive(Item().IsMore);
    }
    void OnReturned() override { piece_->Show(""); }

private:
    Handle<Icon> piece_;
    Handle<SceneObject> arrow_;
};
const InTemplates<WonderGift, AnyListItem> wonder_gift("WonderGift");

// Returns how many pieces of this type the wonder gives each time, on average.
float AverageCount(const PieceMakingDef& making, int piece) {
    float all = 0, own = 0;
    for (const auto& [type, weight] : MakingLifeComponent::PossibleRewards(making)) {
        all += static_cast<float>(weight);
        if (type == piece) own = static_cast<float>(weight);
    }
    return all > 0 ? static_cast<float>(making.PieceAmount) * own / all : 0;
}
std::vector<Gift> GiftsOf(const PieceMakingDef& now, const PieceMakingDef& next) {
    std::vector<Gift> gifts;
    const auto known = MakingLifeComponent::PossibleRewards(now);
    for (const auto& [piece, weight] : MakingLifeComponent::PossibleRewards(next))
        gifts.push_back(
            {PieceType::Parse(piece), known.contains(piece) && AverageCount(next, piece) >= AverageCount(now, piece)});
    return gifts;
}

// Explains how to upgrade a wonder: shows pieces of its chain that the player can drop on it.
class MonumentUpgradeHint : public HintPicture {
public:
    static void Describe(Fields<MonumentUpgradeHint>& f) {
        f.Bind("#PieceAnchor1", &MonumentUpgradeHint::first_).Bind("#PieceAnchor2", &MonumentUpgradeHint::second_);
        f.Bind("#PieceAnchor3", &MonumentUpgradeHint::third_).Bind("#MonumentAnchor1", &MonumentUpgradeHint::wonder_);
    }
    void ShowAbout(int piece) override {
        const auto chain = GameData<MatchDefinitionComponent>()->GetChain(piece);
        std::size_t next = 0;
        for (const auto& icon : {first_, second_, third_}) {
            icon->Show(next < chain.size() ? PieceType::Parse(chain[next]) : "");
            ++next;
        }
        wonder_->Show(PieceType::Parse(piece));
    }

private:
    Handle<Icon> first_, second_, third_, wonder_;
};
const InTemplates<MonumentUpgradeHint> how("MonumentUpgradeHint");

class UpgradeMonumentWindow : public Showing<UpgradeMonument, Popup> {
public:
    static void Describe(Fields<UpgradeMonumentWindow>& f) {
        f.Bind("#MessageSlot", &UpgradeMonumentWindow::message_)
            .Bind("#WonderAnchor1", &UpgradeMonumentWindow::wonder_)
            .Bind("#PieceForUpgradeAnchor1", &UpgradeMonumentWindow::upgrade_piece_)
            .Bind("#Stars", &UpgradeMonumentWindow::stars_)
            .Bind("#Progress", &UpgradeMonumentWindow::progress_)
            .Bind("#ProgressLabel", &UpgradeMonumentWindow::points_)
            .Bind("panel/content/#Content/content", &UpgradeMonumentWindow::gifts_)
            .Bind("#TimerLabel", &UpgradeMonumentWindow::caption_)
            .Bind("#TimerPriceLabel", &UpgradeMonumentWindow::time_)
            .Bind("#ButtonBuy", &UpgradeMonumentWindow::buy_)
            .Bind("#ButtonHelp", &UpgradeMonumentWindow::help_)
            .Handler("OnClickHelp", &UpgradeMonumentWindow::OnClickHelp)
            .Handler("OnClickBuy", &UpgradeMonumentWindow::OnClickBuy);
    }
    void OnShow() override {
        skips_ = false;
        const auto wonder = Model().Monument;
        const auto upgrades = wonder ? wonder->GetComponent<UpgradeablePieceComponent>() : nullptr;
        const auto* def = wonder ? GetPieceDef(wonder->PieceType()) : nullptr;
        life_ = wonder ? wonder->GetComponent<MakingLifeComponent>() : nullptr;
        if (!upgrades || !life_ || !def || def->MakingDef.empty()) return;

        const bool complete = upgrades->IsReachedMaxLevel();
        const auto text = [](const char* key) { return LocalizationService::Get(key, key); };
        SetTitle(text("title.MonumentUpgrade"));
        help_->Owner()->SetActive(!complete);
        caption_->SetText(text("title.RewardsSpawnIn"));
        message_->SetText(text(complete ? "window.chest.chance" : "title.MessageSlot"));
        wonder_->Show(PieceType::Parse(wonder->PieceType()));
        const auto chain = GameData<MatchDefinitionComponent>()->GetChain(wonder->PieceType());
        upgrade_piece_->Show(
            complete || chain.empty() ? "" : PieceType::Parse(chain[std::min<std::size_t>(1, chain.size() - 1)]));
        ShowStars(*upgrades);
        const int needed = upgrades->GetNextLevelPoints(upgrades->Level());
        progress_->Show(complete ? 1 : upgrades->GetNextLevelPercent(), false);
        points_->SetText(complete ? text("label.MaximumLevel")
                                  : std::to_string(upgrades->Points()) + "/" + std::to_string(needed));
        const auto making = [&](int level) -> const PieceMakingDef& {
            return def->MakingDef[static_cast<std::size_t>(
                std::clamp(level, 0, static_cast<int>(def->MakingDef.size()) - 1))];
        };
        auto gifts = GiftsOf(making(upgrades->Level()), making(upgrades->Level() + 1));
        for (auto& one : gifts) one.IsMore = one.IsMore && !complete;
        gifts_->Fill<WonderGift>(gifts);
        ticks_ = life_->TimerCooldown->OnTimeChanged.Connect(this, &UpgradeMonumentWindow::ShowTime);
        ends_ = life_->TimerCooldown->OnComplete.Connect(this, [this] { Close(); });
        ShowTime();
    }
    void OnClickHelp() {
        if (const auto wonder = Model().Monument)
            UIService::Current()->ShowWindow(EventHint{LocalizationService::Get("title.HowToUpgrade"),
                                                       LocalizationService::Get("message.HowToUpgradeMonument"),
                                                       "MonumentUpgrade", wonder->PieceType()});
    }
    void OnClickBuy() {
        skips_ = true;
        Close();
    }
    void OnClose() override {
        ticks_.Stop();
        ends_.Stop();
    }
    void OnClosed() override {
        const auto life = std::exchange(life_, nullptr);
        // The timer may have ended while the window was closing. Then there is no wait left to pay for.
        if (std::exchange(skips_, false) && life && life->TimerCooldown->IsStarted)
            TimerPrice::FastComplete(*life->TimerCooldown, life->AnalyticsLocation(),
                                     PieceType::Parse(life->GetPiece()->PieceType()));
    }

private:
    // Shows a star for each level, in an arc. The star of the next level is filled in proportion to the wonder's
    // points.
    void ShowStars(const UpgradeablePieceComponent& upgrades) {
        const int last = upgrades.GetMaxLevel();
        std::vector<Star> stars;
        for (int i = 0; i <= last; ++i) {
            const float side = last > 0 ? 2.F * static_cast<float>(i) / static_cast<float>(last) - 1 : 0;
            const float fill = i <= upgrades.Level()       ? 1
                               : i == upgrades.Level() + 1 ? upgrades.GetNextLevelPercent()
                                                           : 0;
            stars.push_back({fill, std::abs(side) * 40});
        }
        stars_->Fill<WonderStar>(stars);
    }
    void ShowTime() {
        const auto timer = life_ ? life_->TimerCooldown : nullptr;
        if (!timer) return;
        time_->SetText(DateTimeExtension::GetTimeLeftText(timer->CompleteTime));
        const bool free = TimerPrice::IsFree(*timer);
        SetText(*buy_,
                free ? LocalizationService::Get("common.button.free") : CurrencyText::Of(TimerPrice::Get(*timer)));
        SetColor(*buy_, free ? ButtonColor::Green : ButtonColor::Blue);
    }

    Handle<Label> message_, points_, caption_, time_;
    Handle<Icon> wonder_, upgrade_piece_;
    Handle<List> stars_, gifts_;
    Handle<ProgressBar> progress_;
    Handle<Button> buy_, help_;
    Handle<MakingLifeComponent> life_;
    Connection ticks_, ends_;
    bool skips_ = false;
};
const InTemplates<UpgradeMonumentWindow, Popup> registered("UpgradeMonumentWindow");
}  // namespace
