// Digests, base64, ids and the forms of web addresses. Bytes are std::string.
#pragma once
#include <optional>
#include <string>
#include <string_view>

struct Codecs {
    static std::string Md5(std::string_view bytes);     // 32 digits, lower case
    static std::string Sha256(std::string_view bytes);  // 64 digits, lower case

    static std::string ToBase64(std::string_view bytes);
    static std::optional<std::string> FromBase64(std::string_view text);  // none unless it is exactly base64

    static std::string NewGuid();  // "2f1d6c9a-..." in lower case, random

    // As a form sends it: a blank is "+", letters, digits and -_.!*() stay, all else is %XX.
    static std::string ToForm(std::string_view text);
    static std::string FromForm(std::string_view text);  // "+" is a blank; a % that leads nowhere stays

    // Enciphered so that only who has the key reads it, and a changed or cut text reads as none.
    static constexpr std::size_t kKeySize = 32;
    static std::string NewKey();
    static std::string Seal(std::string_view text, std::string_view key);
    static std::optional<std::string> Open(std::string_view sealed, std::string_view key);
};
