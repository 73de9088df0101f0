// Word list of a language without spaces between words, such as Japanese. Lines don't end inside these words if this
// can be avoided.
#pragma once
#include <string>
#include <string_view>
#include <vector>

class Words {
public:
    explicit Words(const std::vector<std::string>& all = {});
    // Length of the longest word at the beginning of `text`. 0 if there is none.
    std::size_t LongestAt(std::u32string_view text) const;
    // False if `text` begins with a Japanese particle or word ending, which stays on one line with the word before.
    bool MayBeginLine(std::u32string_view text) const;
    bool Empty() const { return all_.empty(); }

private:
    std::vector<std::u32string> all_;  // Sorted.
    std::size_t longest_ = 0;
};
