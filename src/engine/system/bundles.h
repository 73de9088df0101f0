// Bundles: packages of pictures, sounds, fonts and templates. Most of them aren't installed with the game, but
// downloaded later, as zip archives. Keep() unpacks an archive and stores its files on the device, by name and version.
// While a bundle is open, its files are resources named "bundles/NAME/...". Objects made from these files stay valid
// after Close().
//
// Bundles that are installed with the game are folders of the resources, and are always open.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include "engine/base/later.h"
#include "engine/system/files.h"

// Names and versions consist of letters, digits, "_" and "-". Keep() fails if they contain anything else.
struct Bundles {
    static bool Has(std::string_view name, std::string_view version);  // True if Keep() has stored this version.
    // Unpacks and stores the archive, on another thread. On failure, for example if the disk is full, no incomplete
    // bundle is left.
    static void Keep(const std::string& name, const std::string& version, std::string archive, Later<const Done&> done);
    // Deletes all stored versions of a bundle, except the version `but`.
    static void Drop(std::string_view name, std::string_view but = {});
    static void DropAll();
    static std::uint64_t FreeSpace();  // Free space on the disk, in bytes. 0 if unknown.

    // Opens a stored version of a bundle, and closes any other version of it. Returns false if this version isn't
    // stored.
    static bool Open(const std::string& name, std::string_view version);
    static void Close(const std::string& name);
    static bool IsOpen(const std::string& name);
};
