// Content: what the game makes by name while it runs: views, windows, effects. A name is looked up in the table
// qv/content.data, then as a file in the searched bundles, then among the game's own templates.
#pragma once
#include <optional>
#include "core/service.h"
#include "engine/base/ordered_map.h"
#include "engine/scene/fields.h"

class ContentManager : public Object {
public:
    ContentManager();

    // The template of that name; none when there is no such file, an error in the log when it can't be read.
    SceneObject* GetObjectByName(std::string_view name);
    bool IsObjectRegistered(std::string_view name) const { return paths_.contains(name); }

    // Bundles are searched in the order added. One that isn't there ends the search of bundles.
    void AddBundleToSearch(std::string_view bundle);
    void RemoveBundleFromSearch(std::string_view bundle) { std::erase(bundles_, bundle); }
    bool IsBundleAddedToSearch(std::string_view bundle) const;

    std::optional<std::string> FileOf(std::string_view name) const;

private:
    OrderedMap<std::string, std::string> paths_;  // by name
    std::vector<std::string> bundles_{"res"};
    Templates templates_;
};
class ContentService : public QvService<ContentManager> {};

// Pictures of currencies, pieces and characters: which picture an icon's id stands for.
class IconManager : public Object {
public:
    IconManager();
    std::string GetSpriteNameById(std::string_view id) const;  // empty for an unknown one

private:
    OrderedMap<std::string, std::string> sprites_;
};
class IconService : public QvService<IconManager> {};
