// Icons on the main screen for active offers with a time limit, at most three: the newest offer; of the others, the one
// with the shortest duration; and of the rest, the one that ends first.
#include <algorithm>
#include "core/game_time.h"
#include "engine/base/holds.h"
#include "engine/scene/animator.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "engine/ui/label.h"
#include "monetization/offer_data_manager.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"

namespace {
class OfferIcon : public Behaviour {
public:
    static void Describe(Fields<OfferIcon>& f) {
        f.Bind("#specialOfferIconAnchor", &OfferIcon::icon_).Bind("#specialOfferTimerLabel", &OfferIcon::time_);
        f.Handler("OnClickEvent", &OfferIcon::OnClickEvent).Handler("OnClickOffer", &OfferIcon::OnClickOffer);
    }
    const std::string& Uid() const { return uid_; }
    void Show(const OfferDef& def, bool is_new) {
        uid_ = def.Uid;
        icon_->Show(def.OfferIcon);
        ShowTime();
        Owner()->SetActive(true);
        Tween::Kill(this);
        Owner()->box->SetAlpha(is_new ? 0 : 1);
        if (is_new) Tween(this).Append(FadeTo(Owner()->box, 1, 0.5));
        // Plays the icon's animation once. The random delay keeps the icons from moving together.
        Tween(this).Wait(Random::Shared().Float(0, 10)).Call([this] {
            Owner()->Get<Animator>()->SetTrigger("Animate");
        });
    }
    void Hide() {
        uid_.clear();
        Tween::Kill(this);
        Owner()->SetActive(false);
    }
    void ShowTime() {
        const auto offers = GameData<OfferDataManager>();
        if (const auto end = offers ? offers->EndOf(uid_) : std::nullopt)
            time_->SetText(
                DateTimeExtension::GetTimeLeftText(*end, true, {.colon = false, .days = true, .two_numbers = true}));
    }
    void OnClickEvent() {
        if (const auto offers = GameData<OfferDataManager>()) offers->Open(uid_);
    }
    void OnClickOffer() { UIService::Current()->ShowWindow(PlainOffer{uid_}); }

private:
    Handle<Icon> icon_;
    Handle<Label> time_;
    std::string uid_;
};
const InTemplates<OfferIcon> icon("OfferIcon");

class OfferIcons : public Behaviour {
public:
    static void Describe(Fields<OfferIcons>& f) {
        f.Bind("offer1", &OfferIcons::first_).Bind("offer2", &OfferIcons::second_).Bind("more", &OfferIcons::more_);
    }
    void OnEnabled() override {
        if (const auto offers = GameData<OfferDataManager>()) {
            changes_ = offers->OnChanged.Connect(this, &OfferIcons::Refresh);
            seconds_ = offers->OnSecond.Connect(this, [this] {
                for (const auto& slot : {first_, second_, more_}) slot->ShowTime();
            });
        }
        Refresh();
    }
    void OnDisabled() override {
        changes_.Stop();
        seconds_.Stop();
    }

private:
    static std::vector<const OfferDef*> Chosen() {
        const auto offers = GameData<OfferDataManager>();
        auto all = offers ? offers->GetCurrentFieldActiveOffers() : std::vector<const OfferDef*>();
        std::erase_if(all, [](const auto* def) { return def->Duration <= 0; });
        if (all.size() < 2) return all;
        const auto* latest = all.back();
        const auto* shortest = *std::ranges::min_element(all.begin(), all.end() - 1, {}, &OfferDef::Duration);
        std::vector<const OfferDef*> chosen{latest, shortest};
        if (shortest->Duration > latest->Duration) std::swap(chosen[0], chosen[1]);
        std::erase_if(all, [&](const auto* def) { return def == latest || def == shortest; });
        const auto first = std::ranges::min_element(all, {}, [&](const auto* def) { return *offers->EndOf(def->Uid); });
        if (first != all.end()) chosen.push_back(*first);
        return chosen;
    }
    void Refresh() {
        std::vector<std::string> before;
        for (const auto& slot : {first_, second_, more_}) before.push_back(slot->Uid());
        const auto chosen = Chosen();
        std::size_t next = 0;
        for (const auto& slot : {first_, second_, more_}) {
            const auto* def = next < chosen.size() ? chosen[next++] : nullptr;
            if (def) slot->Show(*def, !Holds(before, def->Uid));
            else slot->Hide();
        }
    }
    Handle<OfferIcon> first_, second_, more_;
    Connection changes_, seconds_;
};
const InTemplates<OfferIcons> icons("OfferIcons");
}  // namespace
