#include "engine/system/bson.h"
#include <bit>
#include <cstring>
#include <limits>
#include <stdexcept>
#include "engine/base/json.h"

static_assert(std::endian::native == std::endian::little, "BSON is little-endian, and numbers are copied from memory");

namespace {
enum Kind : char {
    kDouble = 0x01,
    kText = 0x02,
    kObject = 0x03,
    kList = 0x04,
    kUndefined = 0x06,
    kBool = 0x08,
    kNull = 0x0A,
    kInt = 0x10,
    kLong = 0x12
};

class Writer {
public:
    explicit Writer(const Bson::Names& longs) : longs_(longs) {}
    std::string out;

    void Document(const Json& value, bool wide) {
        const std::size_t start = out.size();
        Put<std::int32_t>(0);
        if (value.is_object()) {
            for (const auto& [name, member] : value.items()) Element(name, member, longs_.contains(name));
        } else {
            std::size_t i = 0;
            for (const auto& item : value) Element(std::to_string(i++), item, wide);
        }
        out += '\0';
        const std::size_t size = out.size() - start;
        if (size > static_cast<std::size_t>(std::numeric_limits<std::int32_t>::max()))
            throw std::length_error("too large for BSON");
        const auto length = static_cast<std::int32_t>(size);
        std::memcpy(out.data() + start, &length, sizeof length);
    }

private:
    template <class N>
    void Put(N n) {
        const auto at = out.size();
        out.resize(at + sizeof n);
        std::memcpy(out.data() + at, &n, sizeof n);
    }
    void Head(Kind kind, std::string_view name) {
        if (name.find('\0') != name.npos) throw std::invalid_argument("a BSON name can't hold U+0000");
        out += kind;
        out += name;
        out += '\0';
    }
    void Element(std::string_view name, const Json& value, bool wide) {
        switch (value.type()) {
            case Json::value_t::null:
                return Head(kNull, name);
            case Json::value_t::boolean:
                Head(kBool, name);
                out += value.get<bool>() ? '\1' : '\0';
                return;
            case Json::value_t::number_float:
                Head(kDouble, name);
                return Put(value.get<double>());
            case Json::value_t::object:
                Head(kObject, name);
                return Document(value, false);
            case Json::value_t::array:
                Head(kList, name);
                return Document(value, wide);
            case Json::value_t::string: {
                const auto& text = value.get_ref<const std::string&>();
                Head(kText, name);
                Put(static_cast<std::int32_t>(text.size() + 1));
                out += text;
                out += '\0';
                return;
            }
            case Json::value_t::number_integer:
            case Json::value_t::number_unsigned: {
                const auto n = value.get<std::int64_t>();
                if (value.is_number_unsigned() && n < 0) throw std::out_of_range("a number is too large for BSON");
                if (!wide && n == static_cast<std::int32_t>(n)) {
                    Head(kInt, name);
                    return Put(static_cast<std::int32_t>(n));
                }
                Head(kLong, name);
                return Put(n);
            }
            default:
                throw std::invalid_argument("BSON can't store this type of value");
        }
    }
    const Bson::Names& longs_;
};

class BsonReader {
public:
    BsonReader(std::string_view bytes, int depth) : bytes_(bytes), max_depth_(depth) {}

    Json Document(bool list, int depth) {
        if (depth > max_depth_) Fail("nested too deep");
        const std::size_t start = at_;
        const auto length = Take<std::int32_t>();
        if (length < 5 || static_cast<std::size_t>(length) > bytes_.size() - start)
            Fail("a document has a wrong length");
        const std::size_t end = start + static_cast<std::size_t>(length);
        Json value = list ? Json::array() : Json::object();
        while (const char kind = Take<char>()) {
            std::string name(Name(end));
            Json member = Element(kind, depth);
            if (at_ >= end) Fail("an element is longer than its document");
            if (list) value.push_back(std::move(member));
            else value[std::move(name)] = std::move(member);
        }
        if (at_ != end) Fail("a document has a wrong length");
        return value;
    }
    bool AtEnd() const { return at_ == bytes_.size(); }
    [[noreturn]] void Fail(const char* what) const {
        throw std::runtime_error(std::string(what) + " at byte " + std::to_string(at_));
    }

private:
    template <class N>
    N Take() {
        if (bytes_.size() - at_ < sizeof(N)) Fail("unexpected end");
        N n;
        std::memcpy(&n, bytes_.data() + at_, sizeof n);
        at_ += sizeof n;
        return n;
    }
    std::string_view Name(std::size_t end) {
        const auto stop = bytes_.find('\0', at_);
        if (stop >= end) Fail("a name has no end");
        const auto name = bytes_.substr(at_, stop - at_);
        at_ = stop + 1;
        return name;
    }
    Json Element(char kind, int depth) {
        switch (kind) {
            case kDouble:
                return Take<double>();
            case kObject:
            case kList:
                return Document(kind == kList, depth + 1);
            case kUndefined:
            case kNull:
                return nullptr;
            case kBool:
                return Take<char>() != 0;
            case kInt:
                return Take<std::int32_t>();
            case kLong:
                return Take<std::int64_t>();
            case kText: {
                const auto size = Take<std::int32_t>();
                if (size < 1 || static_cast<std::size_t>(size) > bytes_.size() - at_)
                    Fail("a string has a wrong length");
                const auto text = bytes_.substr(at_, static_cast<std::size_t>(size));
                if (text.back() != '\0') Fail("a string has no end");
                at_ += text.size();
                return std::string(text.substr(0, text.size() - 1));
            }
            default:
                Fail("a value has an unknown type");
        }
    }
    std::string_view bytes_;
    std::size_t at_ = 0;
    int max_depth_;
};
}  // namespace

std::string Bson::Write(const Json& document, const Names& longs) {
    if (!document.is_object()) throw std::invalid_argument("a BSON document must be an object");
    Writer writer(longs);
    writer.Document(document, false);
    return std::move(writer.out);
}

tl::expected<Json, std::string> Bson::Read(std::string_view bytes, JsonLimits limits) {
    if (bytes.size() > limits.bytes)
        return tl::make_unexpected("too large: " + std::to_string(bytes.size()) + " bytes");
    try {
        BsonReader reader(bytes, limits.depth);
        Json document = reader.Document(false, 1);
        if (!reader.AtEnd()) reader.Fail("more than one document");
        return document;
    } catch (const std::exception& e) { return tl::make_unexpected(std::string(e.what())); }
}
