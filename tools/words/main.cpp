// words_tool TEXTS LOCALE FILE: writes all words of a language's texts to FILE. For languages without spaces between
// words: the game uses the list to avoid line breaks inside words (src/engine/text/words.h).
#include <unicode/brkiter.h>
#include <fstream>
#include <iostream>
#include <memory>
#include <nlohmann/json.hpp>
#include <set>

int main(int, char** arguments) {
    UErrorCode wrong = U_ZERO_ERROR;
    const std::unique_ptr<icu::BreakIterator> ends(icu::BreakIterator::createWordInstance(arguments[2], wrong));
    if (U_FAILURE(wrong)) {
        std::cerr << "cannot find words in the language " << arguments[2] << ": " << u_errorName(wrong) << "\n";
        return 1;
    }
    std::set<std::string> words;
    const auto add = [&](const icu::UnicodeString& text, int from, int to) {
        std::string word;
        if (to - from > 1) words.insert(text.tempSubStringBetween(from, to).toUTF8String(word));
    };
    for (const auto& entry : nlohmann::json::parse(std::ifstream(arguments[1])))
        for (const auto& [key, value] : entry.items()) {
            const auto text = icu::UnicodeString::fromUTF8(value.get<std::string>());
            ends->setText(text);
            for (int from = 0, to; (to = ends->next()) != icu::BreakIterator::DONE; from = to)
                if (ends->getRuleStatus() >= UBRK_WORD_KANA) add(text, from, to);
            // Words that ICU would split.
            for (const auto* word : {u"おくりもの", u"おつかい", u"ごほうび", u"ねがい", u"ねがいごと"})
                if (const icu::UnicodeString own(word); text.indexOf(own) >= 0) add(own, 0, own.length());
            if (!key.starts_with("conversation.character.")) continue;  // Islanders' names aren't in ICU's dictionary.
            for (int from = 0, to = 0; from < text.length(); from = to + 1) {
                for (to = from; to < text.length() && text[to] != u'·' && text[to] != u'・';) ++to;
                add(text, from, to);
            }
        }
    std::ofstream file(arguments[3]);
    if (file << nlohmann::json(words) << std::flush) return 0;
    std::cerr << "cannot write " << arguments[3] << "\n";
    return 1;
}
