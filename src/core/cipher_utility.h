// The cipher of tables that are shipped unreadable: enough to keep curious players from spoilers, no more.
#pragma once
#include <string>
#include <string_view>
#include "core/settings.h"

struct JxConfigsSettings : QvEditorSettings<JxConfigsSettings> {
    static constexpr std::string_view kName = "configs.settings";
    bool IsUseEncryption = false;  // the tables in configs/ are enciphered
    std::string Key;               // ASCII
    void Describe(Members& m) { m("isUseEncryption", IsUseEncryption)("key", Key); }
};

struct CipherUtility {
    // Twice gives the text back, so this enciphers and deciphers. Without a key nothing changes.
    static std::string XOR(std::string_view text, std::string_view key = JxConfigsSettings::Instance().Key);
};
