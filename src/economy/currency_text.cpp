#include "economy/currency_text.h"
#include <fmt/format.h>
#include "core/currency.h"

std::string CurrencyText::Icon(std::string_view currency) {
    const auto* def = Currency::GetCurrencyDef(currency);
    return def ? def->Icon() : std::string(currency);
}
std::string CurrencyText::Of(const CurrencyPair& pair) {
    return "<sprite name=" + Icon(pair.Currency) + ">" + std::to_string(pair.Amount);
}
std::string CurrencyText::Of(const std::vector<CurrencyPair>& pairs, std::string_view between) {
    std::string text;
    for (const auto& pair : pairs) {
        if (!text.empty()) text += between;
        text += Of(pair);
    }
    return text;
}
std::string CurrencyText::PartOf(int there, int wanted, bool is_short) {
    constexpr int kMost = 99;
    const bool enough = there >= wanted;
    return fmt::format(R"(<color=#{}><font="POETSENONE-REGULAR SDF" material="POETSENONE-REGULAR Subtitle{}Final">)"
                       "{}</font></color>/{}",
                       enough ? "00D46C" : "EC5928", enough ? "Green" : "",
                       is_short && enough && there > kMost ? std::to_string(kMost) + "+" : std::to_string(there),
                       wanted);
}
std::string CurrencyText::Icons(const std::vector<CurrencyPair>& pairs, std::string_view between) {
    std::string text;
    for (const auto& [currency, amount] : pairs)
        for (int i = 0; i < amount; ++i) {
            if (!text.empty()) text += between;
            text += "<sprite name=" + Icon(currency) + ">";
        }
    return text;
}
