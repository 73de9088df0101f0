// What ./play understands, told by ./play --help. Switches go together in any order; a link is an argument without one.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <vector>

struct Switch {
    std::string_view Name, Value, Help;  // Value: what follows it, empty where nothing does
};

// One a line, in words without quotes: ./play reads this table before anything is built.
inline constexpr Switch kSwitches[] = {
    {"--for", "SECONDS", "closes the game after so long"},
    {"--store", "", "opens a store that charges nothing"},
    {"--player", "NAME", "signs in by that name once the settings are told to"},
    {"--dev", "", "has tools for who makes the game: F1 or three fingers open them"},
    {"--reports", "FILE", "writes there what the game reports about how it is played"},
    {"--server", "ADDRESS", "takes events, prices and versions from there"},
};

class Switches {
public:
    // What is wrong with them, where something is.
    static tl::expected<Switches, std::string> Read(const std::vector<std::string>& arguments);

    bool Has(std::string_view name) const { return values_.contains(name); }
    std::optional<std::string> Value(std::string_view name) const;
    const std::vector<std::string>& Links() const { return links_; }

private:
    std::map<std::string, std::string, std::less<>> values_;
    std::vector<std::string> links_;
};

// A part that the game is whole without. It names the switch that brings it in, and nobody else knows of it:
//     const AddOn tools("--dev", [] { Scene::Add("tools")->Add<Tools>(); });
class AddOn {
public:
    AddOn(std::string_view its_switch, void (*begin)());
    static void Begin(const Switches& given);  // as the game is launched
};
