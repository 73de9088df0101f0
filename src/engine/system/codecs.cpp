#include "engine/system/codecs.h"
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <algorithm>
#include <memory>
#include <stdexcept>

namespace {
constexpr std::string_view kSmallHex = "0123456789abcdef", kLargeHex = "0123456789ABCDEF";
constexpr int kNonceSize = 12, kTagSize = 16;  // In bytes, for AES-256-GCM.

const unsigned char* Bytes(std::string_view s) { return reinterpret_cast<const unsigned char*>(s.data()); }
unsigned char* Bytes(std::string& s) { return reinterpret_cast<unsigned char*>(s.data()); }

std::string RandomBytes(int n) {
    std::string bytes(static_cast<std::size_t>(n), '\0');
    if (RAND_bytes(Bytes(bytes), n) != 1) throw std::runtime_error("can't get random bytes from the system");
    return bytes;
}

std::string Hex(std::string_view bytes) {
    std::string text;
    for (const unsigned char c : bytes) {
        text += kSmallHex[c >> 4];
        text += kSmallHex[c & 15];
    }
    return text;
}

std::string Digest(const EVP_MD* kind, std::string_view bytes) {
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned size = 0;
    EVP_Digest(bytes.data(), bytes.size(), Bytes(digest), &size, kind, nullptr);
    digest.resize(size);
    return Hex(digest);
}

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
}  // namespace

std::string Codecs::Md5(std::string_view bytes) { return Digest(EVP_md5(), bytes); }
std::string Codecs::Sha256(std::string_view bytes) { return Digest(EVP_sha256(), bytes); }

std::string Codecs::ToBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()))));
    return text;
}

std::optional<std::string> Codecs::FromBase64(std::string_view text) {
    const auto padding = text.ends_with("==") ? 2u : text.ends_with('=') ? 1u : 0u;
    constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    if (text.size() % 4 != 0 || text.find_first_not_of(kDigits) < text.size() - padding) return {};
    std::string bytes(text.size() / 4 * 3, '\0');
    if (!text.empty() && EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size())) < 0) return {};
    bytes.erase(bytes.size() - std::min<std::size_t>(padding, bytes.size()));
    if (ToBase64(bytes) != text) return {};  // Invalid: the unused bits of the last digit aren't 0.
    return bytes;
}

std::string Codecs::NewGuid() {
    std::string bytes = RandomBytes(16);
    bytes[6] = static_cast<char>((bytes[6] & 0x0F) | 0x40);
    bytes[8] = static_cast<char>((bytes[8] & 0x3F) | 0x80);
    std::string text = Hex(bytes);
    for (const int at : {20, 16, 12, 8}) text.insert(static_cast<std::size_t>(at), 1, '-');
    return text;
}

std::string Codecs::UrlEncode(std::string_view text) {
    std::string form;
    for (const char c : text) {
        const bool plain = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
        if (plain || (c != '\0' && std::string_view("-_.!*()").find(c) != std::string_view::npos)) form += c;
        else if (c == ' ') form += '+';
        else {
            const auto byte = static_cast<unsigned char>(c);
            form += {'%', kLargeHex[byte >> 4], kLargeHex[byte & 15]};
        }
    }
    return form;
}

std::string Codecs::UrlDecode(std::string_view form) {
    std::string text;
    for (std::size_t i = 0; i < form.size(); ++i) {
        const int high = form[i] == '%' && i + 2 < form.size() ? HexDigit(form[i + 1]) : -1;
        const int low = high >= 0 ? HexDigit(form[i + 2]) : -1;
        if (low >= 0) {
            text += static_cast<char>(high * 16 + low);
            i += 2;
        } else text += form[i] == '+' ? ' ' : form[i];
    }
    return text;
}

std::string Codecs::NewKey() { return RandomBytes(kKeySize); }

std::string Codecs::Seal(std::string_view text, std::string_view key) {
    if (key.size() != kKeySize) throw std::invalid_argument("the key must have 32 bytes");
    const std::string nonce = RandomBytes(kNonceSize);
    const Cipher c(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    std::string encrypted(text.size(), '\0'), tag(kTagSize, '\0');
    int n = 0;
    if (EVP_EncryptInit_ex(c.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce)) != 1 ||
        EVP_EncryptUpdate(c.get(), Bytes(encrypted), &n, Bytes(text), static_cast<int>(text.size())) != 1 ||
        EVP_EncryptFinal_ex(c.get(), Bytes(encrypted) + n, &n) != 1 ||
        EVP_CIPHER_CTX_ctrl(c.get(), EVP_CTRL_GCM_GET_TAG, kTagSize, tag.data()) != 1)
        throw std::runtime_error("encryption failed");
    return nonce + tag + encrypted;
}

std::optional<std::string> Codecs::Open(std::string_view sealed, std::string_view key) {
    if (key.size() != kKeySize || sealed.size() < kNonceSize + kTagSize) return {};
    const std::string_view nonce = sealed.substr(0, kNonceSize), encrypted = sealed.substr(kNonceSize + kTagSize);
    std::string tag(sealed.substr(kNonceSize, kTagSize)), text(encrypted.size(), '\0');
    const Cipher c(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int n = 0;
    if (EVP_DecryptInit_ex(c.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce)) != 1 ||
        EVP_DecryptUpdate(c.get(), Bytes(text), &n, Bytes(encrypted), static_cast<int>(encrypted.size())) != 1 ||
        EVP_CIPHER_CTX_ctrl(c.get(), EVP_CTRL_GCM_SET_TAG, kTagSize, tag.data()) != 1 ||
        EVP_DecryptFinal_ex(c.get(), Bytes(text) + n, &n) != 1)
        return {};
    return text;
}
