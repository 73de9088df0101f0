// Zip archives in memory, for saves that are sent to the server and for downloaded content.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <vector>

struct Zip {
    struct Entry {
        std::string name, bytes;
    };
    static constexpr std::size_t kMost = 256 << 20;  // Maximum size of all unpacked files together, in bytes.

    // `time`: Unix time for all files in the archive. Default: now. With a fixed time, the same entries give the same
    // bytes, except in another time zone.
    static std::string Pack(const std::vector<Entry>& entries, std::optional<std::int64_t> time = {});
    // Returns all files, in the order of the archive. Fails if the archive is damaged, if its files have more than
    // `most` bytes in total, or if a file name would lead out of the target folder.
    static tl::expected<std::vector<Entry>, std::string> Unpack(std::string_view archive, std::size_t most = kMost);
};
