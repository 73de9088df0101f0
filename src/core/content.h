// Finds the templates of views, windows and effects by name. The table qv/content.data can map a name to another path.
// The file is searched in bundles first, then among the game's own templates.
#pragma once
#include <optional>
#include "core/service.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/fields.h"

class ContentManager : public Object {
public:
    ContentManager();

    // The template with this name. Copy it before you show or change it (Templates::Copy). Null if the file is missing,
    // or invalid (then the log has the error).
    SceneObject* GetObjectByName(std::string_view name);
    bool IsObjectRegistered(std::string_view name) const { return paths_.contains(name); }

    // Adds a bundle in which files are searched. Bundles are searched in the order in which they were added. If a
    // bundle isn't open, the search skips it and all bundles after it.
    void AddBundleToSearch(std::string_view bundle);
    void RemoveBundleFromSearch(std::string_view bundle) { std::erase(bundles_, bundle); }
    bool IsBundleAddedToSearch(std::string_view bundle) const;

    std::optional<std::string> FileOf(std::string_view name) const;

private:
    OrderedMap<std::string, std::string> paths_;
    std::vector<std::string> bundles_{"res"};
    Templates templates_;
};
class ContentService : public QvService<ContentManager> {};

// Icons of currencies, pieces and islanders: finds the name of the picture by the icon's id.
class IconManager : public Object {
public:
    IconManager();
    std::string GetSpriteNameById(std::string_view id) const;  // Empty if `id` is unknown.

private:
    OrderedMap<std::string, std::string> sprites_;
};
class IconService : public QvService<IconManager> {};
