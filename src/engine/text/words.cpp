#include "engine/text/words.h"
#include <algorithm>
#include "engine/base/utf8.h"

Words::Words(const std::vector<std::string>& all) {
    for (const auto& word : all) longest_ = std::max(longest_, all_.emplace_back(Characters(word)).size());
    std::ranges::sort(all_);
}

std::size_t Words::LongestAt(std::u32string_view text) const {
    std::size_t length = std::min(longest_, text.size());
    while (length > 0 && !std::binary_search(all_.begin(), all_.end(), text.substr(0, length), std::less<>())) --length;
    return length;
}
