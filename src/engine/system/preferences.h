// Preferences: values that this device keeps between runs, by key. A missing text isn't the same as an empty one.
// Changes are written to the disk when the game is paused or ends; call Flush() to write them at once. Texts may be
// large (whole configurations) and contain any character.
#pragma once
#include <optional>
#include <string>
#include <string_view>

struct Preferences {
    static constexpr std::size_t kMost = 64 << 20;  // Maximum size of the whole file, in bytes.

    static bool Has(std::string_view key);
    // If the value is missing or has another type, these functions return null or `otherwise`.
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

    // For access tokens and other secrets: stored encrypted. The key is in a file outside the data folder. Has() and
    // Delete() also work for secrets. Null if the secret is missing or the key is lost: the player must then sign in
    // again.
    static std::optional<std::string> Secret(std::string_view key);
    static void SetSecret(std::string_view key, std::string_view text);
    // True if there are secrets that this device can't decrypt: the key is lost, or the data was copied from another
    // device.
    static bool HasForeignSecrets();
    static void ForgetForeignSecrets();

    static void Reload();  // Drops unsaved changes and reads the file again.
};
