#include "core/localization.h"
#include <algorithm>
#include "core/data_mapper.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"

namespace {
constexpr std::string_view kSaveKey = "CurrentLocalization";
}

bool LocalizationManager::SwitchLocalization(std::string_view language) {
    if (!IsLanguageSupported(language)) return false;
    const HybridConfigDataMapper file("configs/localization." + std::string(language) + ".data");
    // Each row is one text with its key.
    auto rows = file.LoadData<std::vector<OrderedMap<std::string, std::string>>>();
    if (!rows) {
        LogBook::Error(rows.error());
        return false;
    }
    texts_.clear();
    for (auto& row : *rows)
        for (auto& [key, text] : row) {
            for (std::size_t at = 0; (at = text.find("\\n", at)) != std::string::npos;) text.replace(at, 2, "\n");
            texts_.emplace(key, std::move(text));
        }
    Preferences::Set(kSaveKey, language);
    OnLocalizationChangedEvent();
    return true;
}
std::string LocalizationManager::CurrentLocalization() const { return Preferences::Text(kSaveKey, ""); }

bool LocalizationManager::IsExists(std::string_view key) const { return texts_.contains(key); }
std::string LocalizationManager::GetTextByUid(std::string_view key, std::string_view otherwise) const {
    const auto text = key.empty() ? texts_.end() : texts_.find(key);
    return std::string(text == texts_.end() ? otherwise : text->second);
}

bool LocalizationManager::IsLanguageSupported(std::string_view language) const { return Holds(supported_, language); }
int LocalizationManager::GetIndexForLocalization(std::string_view language) const {
    const auto found = std::ranges::find(supported_, language);
    return found == supported_.end() ? 0 : static_cast<int>(found - supported_.begin());
}

std::string LocalizationService::Get(std::string_view key, std::string_view otherwise) {
    const auto texts = Current();
    return texts ? texts->GetTextByUid(key, otherwise) : std::string(otherwise);
}

std::string Format(std::string_view text, const std::vector<std::string>& values) {
    std::string filled;
    while (!text.empty()) {
        const std::size_t open = text.find('{'), close = text.find('}', open == text.npos ? 0 : open);
        if (open == text.npos || close == text.npos) break;
        const auto place = ReadInt(text.substr(open + 1, close - open - 1));
        const bool known = place && *place >= 0 && static_cast<std::size_t>(*place) < values.size();
        filled += text.substr(0, open);
        if (known) filled += values[*place];
        else filled += '{';
        text.remove_prefix(known ? close + 1 : open + 1);
    }
    return filled.append(text);
}
