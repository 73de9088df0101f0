// Preferences: small values the device remembers between runs, by key. Missing and empty differ.
// A change counts at once and is written when the game is paused or ends, or by Flush() for what can't wait so long.
// Texts may be large (whole configurations) and hold any character.
#pragma once
#include <optional>
#include <string>
#include <string_view>

struct Preferences {
    static constexpr std::size_t kMost = 64 << 20;  // bytes of all together, as they are written

    static bool Has(std::string_view key);
    // A value of another kind reads as missing.
    static std::optional<std::string> Text(std::string_view key);
    static std::string Text(std::string_view key, std::string_view otherwise);
    static int Int(std::string_view key, int otherwise = 0);
    static float Float(std::string_view key, float otherwise = 0);
    static bool Bool(std::string_view key, bool otherwise = false);

    static void Set(std::string_view key, std::string_view text);
    static void Set(std::string_view key, const char* text) { Set(key, std::string_view(text)); }
    static void Set(std::string_view key, int value);
    static void Set(std::string_view key, float value);
    static void Set(std::string_view key, bool value);
    static void Delete(std::string_view key);
    static void Flush();

    // For credentials: enciphered, with a key that is not kept in the same place. Has and Delete serve them too.
    // None also when the device lost its key: the player then signs in again.
    static std::optional<std::string> Secret(std::string_view key);
    static void SetSecret(std::string_view key, std::string_view text);
    // Secrets that this device can't open: it lost its key, or they came here with a copy of another device's data.
    static bool HasForeignSecrets();
    static void ForgetForeignSecrets();

    static void Reload();  // forgets what was not flushed and reads the file again
};
