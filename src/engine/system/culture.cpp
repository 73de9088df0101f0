#include "engine/system/culture.h"
#include <SDL_locale.h>
#include <SDL_stdinc.h>
#include <langinfo.h>
#include <algorithm>
#include <array>
#include <clocale>
#include <cstdlib>
#include <ctime>
#include <cwctype>
#include <memory>
#include <sstream>
#include "engine/base/utf8.h"
#include "engine/system/plain_text.h"

namespace {
// The device's locale. Only Culture uses it: the program itself stays in the "C" locale, so that no library writes
// "1,5" into a file.
class Locale {
public:
    Locale() : locale_(newlocale(LC_ALL_MASK, "", nullptr)) {
        // If the device's locale isn't installed, uses the "C" locale.
        if (!locale_) locale_ = newlocale(LC_ALL_MASK, "C", nullptr);
    }
    ~Locale() { freelocale(locale_); }
    Locale(const Locale&) = delete;
    operator locale_t() const { return locale_; }

private:
    locale_t locale_;
};
std::unique_ptr<Locale> current;

locale_t Current() {
    if (!current) current = std::make_unique<Locale>();
    return *current;
}

// The device's date format, but always with four digits for the year: two could be mistaken for a day or month. Formats
// with words, as in 2026年12月24日, are replaced by the shorter 2026/12/24.
std::string DatePattern() {
    std::string pattern = nl_langinfo_l(D_FMT, Current());
    if (std::ranges::any_of(pattern, [](unsigned char c) { return c >= 0x80; })) return "%Y/%m/%d";
    if (const auto year = pattern.find("%y"); year != pattern.npos) pattern[year + 1] = 'Y';
    return pattern;
}

std::string Written(DateTime date, const std::string& pattern) {
    const auto p = date.Split();
    std::tm t{};
    t.tm_year = p.year - 1900;
    t.tm_mon = p.month - 1;
    t.tm_mday = p.day;
    t.tm_hour = p.hour;
    t.tm_min = p.minute;
    t.tm_sec = p.second;
    t.tm_wday = date.DayOfWeek();
    std::array<char, 128> text;
    return {text.data(), strftime_l(text.data(), text.size(), pattern.c_str(), &t, Current())};
}
}  // namespace

std::vector<std::string> Culture::Languages() {
    std::vector<std::string> languages;
    const auto add = [&](std::string name) {  // `name`: for example "pt_BR.UTF-8".
        name.resize(std::min(name.size(), name.find_first_of(".@")));
        std::ranges::replace(name, '_', '-');
        if (!name.empty()) languages.push_back(std::move(name));
    };
    // Desktop programs read the player's languages from these environment variables. If none is set, as on phones, SDL
    // is asked. SDL alone isn't enough, as it ignores LC_ALL.
    std::istringstream wanted(std::getenv("LANGUAGE") ?: "");
    for (std::string name; std::getline(wanted, name, ':');) add(name);
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const std::string name = std::getenv(variable) ?: ""; !name.empty()) {
            add(name);
            break;
        }
    if (!languages.empty()) return languages;
    const std::unique_ptr<SDL_Locale, void (*)(void*)> preferred(SDL_GetPreferredLocales(), SDL_free);
    for (const SDL_Locale* one = preferred.get(); one && one->language; ++one)
        add(one->country ? std::string(one->language) + '_' + one->country : one->language);
    return languages;
}
std::string Culture::ShortDate(DateTime date) { return Written(date, DatePattern()); }
std::string Culture::DateAndTime(DateTime date) { return Written(date, DatePattern() + " %X"); }
std::string Culture::DecimalSign() { return nl_langinfo_l(RADIXCHAR, Current()); }

std::string Culture::Number(float value) {
    std::string text = FloatText(value);
    if (const auto point = text.find('.'); point != text.npos) text.replace(point, 1, DecimalSign());
    return text;
}

std::optional<float> Culture::ReadNumber(std::string_view text) {
    std::string plain(text);
    const auto replace_all = [&](std::string_view sign, std::string_view by) {
        for (auto at = sign.empty() ? plain.npos : plain.find(sign); at != plain.npos; at = plain.find(sign, at))
            plain.replace(at, sign.size(), by);
    };
    replace_all(nl_langinfo_l(THOUSEP, Current()), "");
    if (const auto sign = DecimalSign(); sign != ".") replace_all(sign, ".");
    return ReadFloat(plain);
}

std::string Culture::Lower(std::string_view text) {
    std::u32string lower = Characters(text);
    for (char32_t& c : lower) c = towlower_l(static_cast<wint_t>(c), Current());
    return Utf8(lower);
}

void Culture::Reread() { current.reset(); }
