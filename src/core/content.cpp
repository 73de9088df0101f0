#include "core/content.h"
#include <algorithm>
#include "core/data_mapper.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/bundles.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "engine/system/resources.h"
#include "engine/text/text_book.h"

namespace {
struct ContentData {
    std::string Uid, ResourcePath;
    void Describe(Members& m) { m("Uid", Uid)("ResourcePath", ResourcePath); }
};
struct IconData {
    struct Offset {
        float X = 0, Y = 0;
        void Describe(Members& m) { m("x", X)("y", Y); }
    };
    std::string Uid, SpriteName;
    bool IsUseCustomTextAssetSettings = false;  // If true, the members below place the icon in texts.
    Offset TextIconOffset;
    float TextIconScale = 1, TextIconScaleXAdvance = 0;
    void Describe(Members& m) {
        m("Uid", Uid)("SpriteName", SpriteName)("IsUseCustomTextAssetSettings", IsUseCustomTextAssetSettings);
        m("TextIconOffset", TextIconOffset)("TextIconScale", TextIconScale);
        m("TextIconScaleXAdvance", TextIconScaleXAdvance);
    }
};

// Returns no rows if the table is missing or invalid.
template <class Row>
std::vector<Row> ReadRows(const char* path) {
    const ResourceConfigDataMapper table(path);
    if (!table.IsDataExists()) return {};
    auto rows = table.LoadData<std::vector<Row>>();
    if (!rows) LogBook::Error(rows.error());
    return rows ? *std::move(rows) : std::vector<Row>();
}
}  // namespace

ContentManager::ContentManager() {
    for (auto& row : ReadRows<ContentData>("qv/content.data")) paths_.emplace(row.Uid, std::move(row.ResourcePath));
    templates_.read = [this](const std::string& name) {
        const auto file = FileOf(name);
        const auto text = file ? Resources::Read(*file) : std::nullopt;
        if (!text) throw TemplateError("there is no template " + name);
        auto json = JsonText::Parse(*text);
        if (!json) throw TemplateError(*file + ": " + json.error());
        return *std::move(json);
    };
}

SceneObject* ContentManager::GetObjectByName(std::string_view name) {
    return FileOf(name) ? templates_.Get(std::string(name)) : nullptr;
}

std::optional<std::string> ContentManager::FileOf(std::string_view name) const {
    const auto registered = paths_.find(name);
    const std::string path = registered == paths_.end() ? std::string(name) : registered->second;
    const auto parts = Split(path, '/', Empty::Drop);
    if (parts.empty()) return std::nullopt;
    for (auto& bundle : bundles_) {
        if (!Bundles::IsOpen(bundle)) break;
        std::string file = "bundles/" + bundle + "/" + std::string(parts.back()) + ".json";
        if (Resources::Find(file)) return file;
    }
    for (const char* folder : {"templates/", "templates/board/", "templates/effects/"}) {
        std::string file = folder + path + ".json";
        if (Resources::Find(file)) return file;
    }
    return std::nullopt;
}

bool ContentManager::IsBundleAddedToSearch(std::string_view bundle) const { return Holds(bundles_, bundle); }
void ContentManager::AddBundleToSearch(std::string_view bundle) {
    if (!IsBundleAddedToSearch(bundle)) bundles_.emplace_back(bundle);
}

IconManager::IconManager() {
    for (auto& row : ReadRows<IconData>("qv/icons.data")) {
        if (row.IsUseCustomTextAssetSettings)
            Texts().icon_places[row.Uid] = {
                {row.TextIconOffset.X, row.TextIconOffset.Y}, row.TextIconScale, row.TextIconScaleXAdvance};
        sprites_.emplace(row.Uid, std::move(row.SpriteName));
    }
}
std::string IconManager::GetSpriteNameById(std::string_view id) const {
    const auto found = sprites_.find(id);
    return found == sprites_.end() ? std::string() : found->second;
}
