// Data mappers read a table (JSON) and convert it to records.
//
//     auto pieces = HybridConfigDataMapper("configs/pieces.data").LoadData<std::vector<PieceDef>>();
//     if (!pieces) LogBook::Error(pieces.error());
//
// If a table is missing or invalid, the result is an error message. Nothing is thrown.
#pragma once
#include "core/record.h"

template <class T>
using Loaded = tl::expected<T, std::string>;  // The records, or an error message.

class IDataMapper {
public:
    virtual ~IDataMapper() = default;
    virtual bool IsDataExists() const = 0;
    virtual tl::expected<std::string, std::string> GetJsonData() const = 0;

    template <class T>
    Loaded<T> LoadData() const {
        const auto json = GetJsonData();
        if (!json) return tl::unexpected(json.error());
        T data{};
        if (auto done = ParseRecord(*json, data); !done) return tl::unexpected(Named(done.error()));
        return data;
    }

protected:
    virtual std::string Named(const std::string& error) const { return error; }
};

// Reads a table that came with the game.
class ResourceConfigDataMapper : public IDataMapper {
public:
    explicit ResourceConfigDataMapper(std::string path) : path_(std::move(path)) {}
    bool IsDataExists() const override;
    tl::expected<std::string, std::string> GetJsonData() const override;

protected:
    std::string Named(const std::string& error) const override { return path_ + ": " + error; }

private:
    std::string path_;
};

// Reads JSON text from memory.
class JsonStringDataMapper : public IDataMapper {
public:
    explicit JsonStringDataMapper(std::string json) : json_(std::move(json)) {}
    bool IsDataExists() const override { return !json_.empty(); }
    tl::expected<std::string, std::string> GetJsonData() const override;

private:
    std::string json_;
};

// Reads the downloaded version of a table. If there is none, or if it is invalid, reads the one that came with the
// game. Used by the data managers.
class HybridConfigDataMapper {
public:
    explicit HybridConfigDataMapper(const std::string& path) : path_(path), shipped_(path) {
        if (Updated) updated_ = Updated(path);
    }
    bool IsDataExists() const { return updated_ || shipped_.IsDataExists(); }

    template <class T>
    Loaded<T> LoadData() const {
        if (!updated_) return shipped_.LoadData<T>();
        auto data = updated_->LoadData<T>();
        if (data) return data;
        LogBook::Warning("The downloaded " + path_ +
                         " is invalid, so the one that came with the game is used: " + data.error());
        return shipped_.LoadData<T>();
    }

    // Returns the downloaded version of a table, or null if there is none. Set by live/silent_updates.cpp.
    static inline std::unique_ptr<IDataMapper> (*Updated)(const std::string& path) = nullptr;

private:
    std::string path_;
    ResourceConfigDataMapper shipped_;
    std::unique_ptr<IDataMapper> updated_;
};
