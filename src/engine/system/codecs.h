// Hashes, base64, GUIDs, URL encoding and encryption. Binary data is also passed as std::string.
#pragma once
#include <optional>
#include <string>
#include <string_view>

struct Codecs {
    static std::string Md5(std::string_view bytes);     // 32 hex digits, lower case.
    static std::string Sha256(std::string_view bytes);  // 64 hex digits, lower case.

    static std::string ToBase64(std::string_view bytes);
    static std::optional<std::string> FromBase64(std::string_view text);  // Null if `text` isn't valid base64.

    static std::string NewGuid();  // Random, in lower case: "2f1d6c9a-...".

    // URL encoding, as in HTML forms: a space becomes "+"; letters, digits and -_.!*() stay; all other bytes become
    // %XX.
    static std::string UrlEncode(std::string_view text);
    // Reverses UrlEncode(). A "%" that isn't followed by two hex digits is kept.
    static std::string UrlDecode(std::string_view text);

    // Encrypts and decrypts with a secret key. Open() returns null if the key is wrong or the sealed text was changed.
    static constexpr std::size_t kKeySize = 32;
    static std::string NewKey();
    static std::string Seal(std::string_view text, std::string_view key);
    static std::optional<std::string> Open(std::string_view sealed, std::string_view key);
};
