// Words of a language that puts no blanks between them: no line ends inside one while there is another way.
#pragma once
#include <string>
#include <string_view>
#include <vector>

class Words {
public:
    explicit Words(const std::vector<std::string>& all = {});
    std::size_t LongestAt(std::u32string_view text) const;  // characters of the longest that the text begins with, or 0
    // Whether a line may begin there: in Japanese the little words of a phrase hang on those before them.
    bool MayBeginLine(std::u32string_view text) const;
    bool Empty() const { return all_.empty(); }

private:
    std::vector<std::u32string> all_;  // sorted
    std::size_t longest_ = 0;
};
