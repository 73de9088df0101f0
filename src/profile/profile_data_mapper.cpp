#include "profile/profile_data_mapper.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"

Done StorageBinaryFileDataMapper::Save(std::string_view bson) {
    if (copy_aside_first_)
        if (auto kept = CopyAside(); !kept) return kept;
    copy_aside_first_ = false;
    return File().Write(bson);
}
Done StorageBinaryFileDataMapper::KeepReplaced() const {
    for (const auto& copy : Copies())
        if (copy.sum != SafeFile::Sum::Wrong && Bson::Read(copy.bytes)) return Files::Write(ReplacedPath(), copy.bytes);
    return CopyAside();
}

std::vector<SafeFile::Copy> BsonStringDataMapper::Copies() const {
    if (bson_.empty()) return {};
    return {SafeFile::Copy{bson_}};
}
Done BsonStringDataMapper::Save(std::string_view bson) {
    bson_ = bson;
    return {};
}
