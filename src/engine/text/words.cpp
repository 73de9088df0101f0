#include "engine/text/words.h"
#include <algorithm>
#include "engine/base/holds.h"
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

bool Words::MayBeginLine(std::u32string_view text) const {
    static constexpr std::u32string_view kSuffixes[] = {
        U"から", U"さん", U"そう", U"たち",   U"だけ", U"てる", U"です",   U"でも", U"では", U"ない",
        U"なら", U"ので", U"まで", U"なので", U"ます", U"まし", U"みたい", U"より", U"よう", U"ろう"};
    const bool kana = !text.empty() && text[0] >= 0x3041 && text[0] < 0x3097;
    if (!kana || text[0] == U'お' || text[0] == U'ご') return true;
    const auto word = text.substr(0, LongestAt(text));
    return word.size() > 1 && !Holds(kSuffixes, word);
}
