// The texts of the game, by key, in the language that the player has chosen.
#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "core/service.h"
#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

class LocalizationManager : public Object {
public:
    static constexpr std::string_view kDefaultLanguage = "English";

    explicit LocalizationManager(std::vector<std::string> supported) : supported_(std::move(supported)) {}

    // Loads the texts of a language. Returns false and changes nothing if the language isn't supported or its texts
    // can't be read.
    bool SwitchLocalization(std::string_view language);
    std::string CurrentLocalization() const;  // Saved on the device. Empty before the first SwitchLocalization.
    Signal<> OnLocalizationChangedEvent;

    bool IsExists(std::string_view key) const;
    std::string GetTextByUid(std::string_view key, std::string_view otherwise) const;

    const std::vector<std::string>& SupportedLanguages() const { return supported_; }
    bool IsLanguageSupported(std::string_view language) const;
    int GetIndexForLocalization(std::string_view language) const;  // 0 if not supported.

private:
    std::vector<std::string> supported_;
    OrderedMap<std::string, std::string> texts_;
};

class LocalizationService : public QvService<LocalizationManager> {
public:
    static std::string Get(std::string_view key, std::string_view otherwise = "no text");
};

// Replaces {0}, {1} ... in `text` with the values. A placeholder without a value stays as it is.
std::string Format(std::string_view text, const std::vector<std::string>& values);
template <class... A>
std::string Format(std::string_view text, const A&... values) {
    [[maybe_unused]] const auto written = [](const auto& v) {
        if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(v)>>) return std::to_string(v);
        else return std::string(v);
    };
    return Format(text, std::vector<std::string>{written(values)...});
}
