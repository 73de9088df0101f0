#include "engine/system/zip.h"
#include <zip.h>
#include <memory>
#include <stdexcept>
#include "engine/system/files.h"
#include "engine/system/time.h"

namespace {
struct Error : zip_error_t {
    Error() { zip_error_init(this); }
    ~Error() { zip_error_fini(this); }
    Error(const Error&) = delete;
    std::string Text() { return zip_error_strerror(this); }
};
using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;
using Source = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;
using ZippedFile = std::unique_ptr<zip_file_t, decltype(&zip_fclose)>;

std::string ReadAll(zip_source_t* source) {
    if (zip_source_open(source) != 0) throw std::runtime_error("can't read the new archive");
    std::string bytes;
    char part[16384];
    for (zip_int64_t n; (n = zip_source_read(source, part, sizeof part)) > 0;)
        bytes.append(part, static_cast<std::size_t>(n));
    zip_source_close(source);
    return bytes;
}
}  // namespace

std::string Zip::Pack(const std::vector<Entry>& entries, std::optional<std::int64_t> time) {
    Error error;
    const Source made(zip_source_buffer_create(nullptr, 0, 0, &error), &zip_source_free);
    if (!made) throw std::runtime_error(error.Text());
    zip_source_keep(made.get());  // Closing the archive releases the source, but ReadAll() still needs it.
    Archive archive(zip_open_from_source(made.get(), ZIP_TRUNCATE, &error), &zip_discard);
    if (!archive) throw std::runtime_error(error.Text());
    for (const Entry& e : entries) {
        zip_source_t* bytes = zip_source_buffer(archive.get(), e.bytes.data(), e.bytes.size(), 0);
        const auto at = zip_file_add(archive.get(), e.name.c_str(), bytes, ZIP_FL_ENC_UTF_8);
        if (at < 0) {
            zip_source_free(bytes);
            throw std::runtime_error(zip_strerror(archive.get()));
        }
        const auto index = static_cast<zip_uint64_t>(at);
        zip_set_file_compression(archive.get(), index, ZIP_CM_DEFLATE, 9);
        zip_file_set_mtime(archive.get(), index, time.value_or(DeviceClock::Unix()), 0);  // Stored as local time.
    }
    if (zip_close(archive.get()) != 0) throw std::runtime_error(zip_strerror(archive.get()));
    archive.release();
    return ReadAll(made.get());
}

tl::expected<std::vector<Zip::Entry>, std::string> Zip::Unpack(std::string_view bytes, std::size_t most) {
    if (bytes.empty()) return tl::make_unexpected(std::string("not a valid archive: it is empty"));
    Error error;
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, &error);
    const Archive archive(source ? zip_open_from_source(source, ZIP_RDONLY | ZIP_CHECKCONS, &error) : nullptr,
                          &zip_discard);
    if (!archive) {
        zip_source_free(source);
        return tl::make_unexpected("not a valid archive: " + error.Text());
    }
    std::vector<Entry> entries;
    const auto count = zip_get_num_entries(archive.get(), 0);
    for (zip_int64_t i = 0; i < count; ++i) {
        const char* name = zip_get_name(archive.get(), static_cast<zip_uint64_t>(i), 0);
        if (!name) return tl::make_unexpected(std::string("a file in the archive has no name"));
        if (std::string_view(name).ends_with('/')) continue;  // Skips folders.
        if (!Files::Below(".", name))
            return tl::make_unexpected(std::string(name) + " would be unpacked outside its folder");
        const ZippedFile file(zip_fopen_index(archive.get(), static_cast<zip_uint64_t>(i), 0), &zip_fclose);
        if (!file) return tl::make_unexpected(std::string(name) + ": " + zip_strerror(archive.get()));
        Entry entry{name, {}};
        char part[16384];
        zip_int64_t n;
        while ((n = zip_fread(file.get(), part, sizeof part)) > 0) {
            if (static_cast<std::size_t>(n) > most) return tl::make_unexpected(std::string(name) + " is too large");
            most -= static_cast<std::size_t>(n);
            entry.bytes.append(part, static_cast<std::size_t>(n));
        }
        if (n < 0)
            return tl::make_unexpected(std::string(name) + ": " + zip_error_strerror(zip_file_get_error(file.get())));
        entries.push_back(std::move(entry));
    }
    return entries;
}
