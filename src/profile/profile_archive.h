// Profiles on their way to and from a server: one file in a zip archive, whose name tells its form.
#pragma once
#include <string>
#include <tl/expected.hpp>

struct ProfileZipHelper {
    struct Data {
        std::string bytes;
        bool isBinary = false;  // BSON, else JSON
    };
    static std::string Archive(const Data& profile);
    static tl::expected<Data, std::string> ExtractZipFileAsRawData(std::string_view archive);
};
