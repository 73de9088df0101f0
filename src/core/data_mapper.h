// Data mappers: where the text of a design table comes from, and how it becomes records.
//
//     auto pieces = HybridConfigDataMapper("configs/pieces.data").LoadData<std::vector<PieceDef>>();
//     if (!pieces) LogBook::Error(pieces.error());
//
// A missing table, broken JSON and a record of the wrong form are errors with their reason, never exceptions.
#pragma once
#include "core/record.h"

template <class T>
using Loaded = tl::expected<T, std::string>;  // the records, or why there are none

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

// A table that the game came with.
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

// A text in memory.
class JsonStringDataMapper : public IDataMapper {
public:
    explicit JsonStringDataMapper(std::string json) : json_(std::move(json)) {}
    bool IsDataExists() const override { return !json_.empty(); }
    tl::expected<std::string, std::string> GetJsonData() const override;

private:
    std::string json_;
};

// What the data managers use: the copy of a table that was downloaded since, else the one that the game came with,
// which also serves when the copy is no good.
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
        LogBook::Warning("The downloaded " + path_ + " is no good: " + data.error());
        return shipped_.LoadData<T>();
    }

    // Answers the downloaded copy of a table, or none. Set by whoever downloads.
    static inline std::unique_ptr<IDataMapper> (*Updated)(const std::string& path) = nullptr;

private:
    std::string path_;
    ResourceConfigDataMapper shipped_;
    std::unique_ptr<IDataMapper> updated_;
};
