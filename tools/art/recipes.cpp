#include "recipes.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

std::string ReadFile(const std::string& file) {
    std::ifstream in(file, std::ios::binary);
    std::stringstream text;
    text << in.rdbuf();
    if (!in) throw std::runtime_error("cannot read " + file);
    return text.str();
}

Wishes ReadJson(const std::string& file) {
    try {
        return Wishes::parse(ReadFile(file));
    } catch (const Wishes::exception& error) { throw std::runtime_error(file + ": " + error.what()); }
}

std::vector<std::string> Names(const std::string& text) {
    std::vector<std::string> names;
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        const size_t open = word.find('{'), dots = word.find(".."), close = word.find('}');
        if (open == std::string::npos) {
            names.push_back(word);
            continue;
        }
        const int last = std::stoi(word.substr(dots + 2));
        for (int k = std::stoi(word.substr(open + 1)); k <= last; ++k)
            names.push_back(word.substr(0, open) + std::to_string(k) + word.substr(close + 1));
    }
    return names;
}

std::string Recipe::Text() const { return layers.dump() + svg; }

namespace {

// Puts what the line says in place of "$1" (a glyph), "$c" and the like.
Wishes Filled(const Wishes& pattern, const Wishes& line, const Wishes& defaults) {
    if (pattern.is_string()) {
        const std::string& text = pattern.get_ref<const std::string&>();
        if (text.empty() || text[0] != '$') return pattern;
        const std::string name = text.substr(1);
        if (std::isdigit(static_cast<unsigned char>(name[0]))) {  // the last glyph stands for those that the line lacks
            const Wishes& glyphs = line.at("g");
            return glyphs.at(std::min(glyphs.size(), size_t(std::stoi(name))) - 1);
        }
        return line.contains(name) ? line[name] : defaults.at(name);
    }
    if (!pattern.is_structured()) return pattern;
    Wishes filled = pattern;
    for (Wishes& part : filled) part = Filled(part, line, defaults);
    return filled;
}

// Puts in what glyphs.json knows of a glyph: how it is turned and sized to stand upright, or which layers make it.
void Stand(Wishes& layers, const Wishes& glyphs) {
    for (Wishes& layer : layers) {
        const auto found = layer.contains("g") ? glyphs.find(layer["g"].get<std::string>()) : glyphs.end();
        if (found == glyphs.end()) continue;
        const double turn = NumberOf(*found, "rot", 0);
        layer["rot"] = NumberOf(layer, "rot", 0) + (layer.value("flip", false) ? -turn : turn);
        layer["w"] = NumberOf(layer, "w", 64) * NumberOf(*found, "size", 1);
        if (found->contains("look") && !layer.contains("look")) layer["look"] = found->at("look");
        if (found->contains("g")) layer["g"] = found->at("g");
        if (found->contains("layers")) {
            layer["made"] = found->at("layers");
            Stand(layer["made"], glyphs);
        }
    }
}

std::string FilledSvg(std::string svg, const Wishes& line) {
    for (const auto& [key, value] : line.items()) {
        if (!value.is_string()) continue;
        const std::string mark = "{" + key + "}";
        for (size_t at; (at = svg.find(mark)) != std::string::npos;)
            svg.replace(at, mark.size(), value.get<std::string>());
    }
    return svg;
}

// A chain with fewer levels than its pattern takes the first ones and the last, unless the pattern is one of those in
// order; levels of its own hold over both.
Wishes LayersOf(const Wishes& line, size_t level, size_t count, const Wishes& patterns) {
    const std::string number = std::to_string(level + 1);
    if (line.contains("own") && line["own"].contains(number)) return line["own"][number];
    if (line.contains("layers")) return line["layers"];
    const std::string pattern = line.at("pattern");
    const Wishes &levels = patterns.at(pattern), &in_order = patterns.at("in order");
    const bool last =
        count > 1 && level + 1 == count && std::find(in_order.begin(), in_order.end(), pattern) == in_order.end();
    return levels.at(last ? levels.size() - 1 : level);
}

}  // namespace

std::vector<Recipe> ReadRecipes(const std::string& folder) {
    const Wishes patterns = ReadJson(folder + "/patterns.json"), glyphs = ReadJson(folder + "/glyphs.json");
    std::vector<std::filesystem::path> files;
    for (const char* part : {"pieces", "board", "ui"}) {
        if (!std::filesystem::exists(folder + "/" + part)) continue;
        for (const auto& entry : std::filesystem::directory_iterator(folder + "/" + part))
            if (entry.path().extension() == ".json") files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());

    std::vector<Recipe> recipes;
    std::set<std::string> known;
    int row = 0;
    for (const auto& file : files) {
        for (const Wishes& line : ReadJson(file)) {
            const std::string text = line.at("id");
            const auto names = Names(text);
            try {
                for (size_t k = 0; k < names.size(); ++k) {
                    Recipe recipe{
                        names[k], {}, {}, line.value("border", std::vector<double>()), line.value("seamless", false), row};
                    if (line.contains("svg")) {
                        recipe.svg =
                            FilledSvg(ReadFile(file.parent_path() / (line["svg"].get<std::string>() + ".svg")), line);
                    } else {
                        recipe.layers =
                            Filled(LayersOf(line, k, names.size(), patterns), line, patterns.at("defaults"));
                        Stand(recipe.layers, glyphs);
                    }
                    if (!known.insert(recipe.name).second)
                        throw std::runtime_error("there are two pictures " + recipe.name);
                    recipes.push_back(std::move(recipe));
                }
            } catch (const std::exception& error) {
                throw std::runtime_error(file.string() + ", " + text + ": " + error.what());
            }
            ++row;
        }
    }
    return recipes;
}
