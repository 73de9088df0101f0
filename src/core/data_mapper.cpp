#include "core/data_mapper.h"
#include "core/cipher_utility.h"
#include "engine/system/resources.h"

bool ResourceConfigDataMapper::IsDataExists() const { return Resources::Find(path_).has_value(); }
tl::expected<std::string, std::string> ResourceConfigDataMapper::GetJsonData() const {
    if (auto text = Resources::Read(path_)) {
        const bool enciphered = path_.starts_with("configs/") && JxConfigsSettings::Instance().IsUseEncryption;
        return enciphered ? CipherUtility::XOR(*text) : *std::move(text);
    }
    return tl::unexpected("resource not founded: " + path_);
}

tl::expected<std::string, std::string> JsonStringDataMapper::GetJsonData() const {
    if (json_.empty()) return tl::unexpected(std::string("jsonData is null or empty"));
    return json_;
}
