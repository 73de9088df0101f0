// Packs profiles for the server, and unpacks them: a zip archive with one file, "data.bin" or "data.json".
#pragma once
#include <string>
#include <tl/expected.hpp>

struct ProfileZipHelper {
    struct Data {
        std::string bytes;
        bool isBinary = false;  // True: BSON. False: JSON.
    };
    static std::string Archive(const Data& profile);
    static tl::expected<Data, std::string> ExtractZipFileAsRawData(std::string_view archive);
};
