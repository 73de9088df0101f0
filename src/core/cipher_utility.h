// A simple cipher for the game's tables: it keeps curious players from reading spoilers, but isn't secure.
#pragma once
#include <string>
#include <string_view>
#include "core/settings.h"

struct JxConfigsSettings : QvEditorSettings<JxConfigsSettings> {
    static constexpr std::string_view kName = "configs.settings";
    bool IsUseEncryption = false;  // True if the tables in configs/ are encrypted.
    std::string Key;               // ASCII only.
    void Describe(Members& m) { m("isUseEncryption", IsUseEncryption)("key", Key); }
};

struct CipherUtility {
    // Encrypts and decrypts: applied twice, it returns the original text. Without a key, the text stays as it is.
    static std::string XOR(std::string_view text, std::string_view key = JxConfigsSettings::Instance().Key);
};
