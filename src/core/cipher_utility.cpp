#include "core/cipher_utility.h"
#include "engine/system/plain_text.h"

std::string CipherUtility::XOR(std::string_view text, std::string_view key) {
    if (key.empty()) return std::string(text);
    auto units = ToUtf16(text);
    for (std::size_t i = 0; i < units.size(); ++i)
        // Changes only the lower 7 bits, so that no character becomes a surrogate.
        units[i] = static_cast<char16_t>(units[i] ^ (key[i % key.size()] & 0x7F));
    return ToUtf8(units);
}
