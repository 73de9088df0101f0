// Zip archives in memory: saves on their way to the server, downloaded content packages.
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
    static constexpr std::size_t kMost = 256 << 20;  // bytes of all entries together

    // Stamped with the time of the device, or with `time`: the same entries then always give the same bytes.
    static std::string Pack(const std::vector<Entry>& entries, std::optional<std::int64_t> time = {});
    // All files, in the order of the archive. Fails for what is no whole archive, would inflate to more than `most`
    // bytes, or names a file that would leave the folder it is unpacked into.
    static tl::expected<std::vector<Entry>, std::string> Unpack(std::string_view archive, std::size_t most = kMost);
};
