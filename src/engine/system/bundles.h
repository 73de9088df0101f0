// Bundles: packages of content that come apart from the game: pictures, sounds, fonts, templates. On its way a bundle
// is a zip archive; on the device its files are kept from run to run, by name and version. Those of an open bundle are
// resources like all others, "bundles/NAME/..."; what was made of them lives on after it is closed.
// A bundle that the game came with is a folder of the resources and always open.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include "engine/base/later.h"
#include "engine/system/files.h"

// Names and versions are letters, digits, "_" and "-"; others are never kept.
struct Bundles {
    static bool Has(std::string_view name, std::string_view version);  // is it kept on this device?
    // Unpacks it beside the game. A broken archive, or one without room on the disk, leaves nothing behind.
    static void Keep(const std::string& name, const std::string& version, std::string archive, Later<const Done&> done);
    static void Drop(std::string_view name, std::string_view but = {});  // all its versions, or all but one
    static void DropAll();
    static std::uint64_t FreeSpace();  // for more, in bytes

    static bool Open(const std::string& name, std::string_view version);  // in place of another version
    static void Close(const std::string& name);
    static bool IsOpen(const std::string& name);
};
