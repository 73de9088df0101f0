// The game's command line, as listed by `./play --help`: switches in any order, and links into the game
// (`scheme://...`), which need no switch.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <tl/expected.hpp>
#include <vector>

struct Switch {
    std::string_view Name, Value, Help;  // `Value`: name of the value that follows the switch; empty if there is none.
};

// One switch per line, and no quotes in the texts: the script ./play reads this table before the game is built.
inline constexpr Switch kSwitches[] = {
    {"--for", "SECONDS", "closes the game after this time"},
    {"--store", "", "simulates the app store: purchases work, and cost nothing"},
    {"--player", "NAME", "lets you sign in as NAME, with the button in the settings"},
    {"--dev", "", "adds developer tools: to open them, press F1 or touch with three fingers"},
    {"--reports", "FILE", "writes the game's analytics events to FILE, one line of JSON each"},
    {"--server", "ADDRESS", "uses this server, for example for events and prices; ./test --server starts one"},
};

class Switches {
public:
    // Returns an error message if the arguments are wrong.
    static tl::expected<Switches, std::string> Read(const std::vector<std::string>& arguments);

    bool Has(std::string_view name) const { return values_.contains(name); }
    std::optional<std::string> Value(std::string_view name) const;
    const std::vector<std::string>& Links() const { return links_; }

private:
    std::map<std::string, std::string, std::less<>> values_;
    std::vector<std::string> links_;
};

// An optional part of the game, started by a switch. Its own file defines it, and no other code refers to it:
//     const AddOn tools("--dev", [] { Scene::Add("tools")->Add<Tools>(); });
class AddOn {
public:
    AddOn(std::string_view its_switch, void (*begin)());
    static void Begin(const Switches& given);  // Starts the add-ons whose switches are given.
};
