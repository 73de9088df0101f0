// Tool window to edit the player's balances. It shows only currencies that count on the current island.
#include "core/currency.h"
#include "devtools/values.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "engine/base/holds.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "ui/button_look.h"
#include "ui/window.h"

namespace {
constexpr std::string_view kCurrencies[]{
    "Coins",  "Crystals",    "Mana",  "Energy",     "EnergyLimit", "EventEnergy", "EventEnergyLimit",
    "Worker", "WorkerLimit", "Level", "Experience", "Token",       "EventToken",  "PR_A5",
    "PR_B5",  "PR_C5",       "PR_D5", "PR_E5",      "PR_F5",       "PR_G5",       "PR_H5",
    "PR_I5",  "PR_J5",       "PR_K5"};
// One button sets all of these to 999999, another one to 0.
constexpr std::string_view kMain[]{"Coins", "Crystals", "Energy", "EventEnergy"};

void SetBalance(const std::string& currency, int amount) {
    const int more = amount - CurrencyHelper::Balance(currency);
    if (more > 0) CurrencyHelper::Grant({{currency, more}});
    if (more < 0) CurrencyHelper::Spend({currency, -more});
}

class CurrencyCheatSheetWindow : public Popup {
public:
    static void Describe(Fields<CurrencyCheatSheetWindow>& f) {
        f.Bind("#Content", &CurrencyCheatSheetWindow::rows_).Bind("#ButtonAdd", &CurrencyCheatSheetWindow::rich_);
        f.Bind("#ButtonRemove", &CurrencyCheatSheetWindow::poor_);
        f.Handler("OnClickSet", &CurrencyCheatSheetWindow::OnClickSet);
    }
    void OnShow() override {
        SetTitle("Cheat Sheet");
        const auto here = ProfileService::Current()->CurrentProfile()->PlayedFieldName();
        std::vector<Value> values;
        std::string icons;
        for (const auto name : kCurrencies) {
            const auto* def = Currency::GetCurrencyDef(name);
            if (!def->CountsOn(here)) continue;
            const std::string currency(name);
            const auto now = static_cast<float>(CurrencyHelper::Balance(name));
            values.push_back({CurrencyText::Icon(name), currency, std::to_string(def->Id), now,
                              [currency](float value) { SetBalance(currency, static_cast<int>(value)); }, true,
                              name == Currency::Level ? now : 0});
            if (IsMain(name)) icons += (icons.empty() ? "" : ", ") + ("<sprite name=" + CurrencyText::Icon(name) + ">");
        }
        rows_->Fill<ValueRow>(values);
        SetText(*rich_, icons + " = 999999");
        SetText(*poor_, icons + " = 0");
    }
    void OnClosed() override {
        ValueRow::SetAll(*rows_);
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    }

private:
    static bool IsMain(std::string_view currency) { return Holds(kMain, currency); }
    void OnClickSet(int amount) {
        for (int i = 0; i < rows_->Size(); ++i)
            if (const auto row = rows_->At<ValueRow>(i); IsMain(row->Item().Name))
                row->Write(static_cast<float>(amount));
    }

    Handle<List> rows_;
    Handle<Button> rich_, poor_;
};
const InTemplates<CurrencyCheatSheetWindow, Popup> registered("CurrencyCheatSheetWindow");
}  // namespace
