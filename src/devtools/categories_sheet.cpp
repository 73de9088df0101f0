// Tool window that lists the piece types of a group (PieceType::PieceGroup), such as "Mains" or "Holders". The list can
// be limited to some branches, such as "A, C".
#include "board/piece_type.h"
#include "core/localization.h"
#include "engine/system/plain_text.h"
#include "engine/ui/text_field.h"
#include "ui/button_look.h"
#include "ui/list.h"
#include "ui/window.h"

namespace {
using PieceType::PieceGroup;
struct Category {
    const char* Name = "";
    PieceGroup Of = {};
    bool HasFake = false, HasBranches = false;
};
constexpr Category kCategories[]{
    {"Mains", PieceGroup::Mains, true, true},
    {"Seasonals", PieceGroup::Seasonals, true, true},
    {"Islands", PieceGroup::Islands, true, true},
    {"Extras", PieceGroup::Extras, true},
    {"Monuments", PieceGroup::Monuments, true, true},
    {"Mines", PieceGroup::Mines, true, true},
    {"Spawns", PieceGroup::Spawns},
    {"Orders", PieceGroup::Orders},
    {"Currencies", PieceGroup::Currencies},
    {"Ingredients", PieceGroup::Ingredients},
    {"Bags", PieceGroup::Bags},
    {"Treasures", PieceGroup::ChestTreasures},
    {"ChestsMain", PieceGroup::ChestsMain, false, true},
    {"ChestsSeasonal", PieceGroup::ChestsSeasonal, false, true},
    {"ChestsIsland", PieceGroup::ChestsIsland, false, true},
    {"Characters", PieceGroup::Characters},
    {"Artifacts", PieceGroup::Artifacts},
    {"Holders", PieceGroup::Holders, false, true},
    {"HolderParts", PieceGroup::HolderParts, false, true},
    {"Boosters", PieceGroup::Boosters},
    {"BoosterParts", PieceGroup::BoosterParts},
    {"Gardens", PieceGroup::Gardens},
    {"GardenParts", PieceGroup::GardenParts},
    {"GardensDead", PieceGroup::GardensDead},
    {"ObstaclesMain", PieceGroup::ObstaclesMain, false, true},
    {"ObstaclesIsland", PieceGroup::ObstaclesIsland, false, true},
};

// Reads branches from a text such as "A, c". Null if one of them doesn't exist.
std::optional<PieceTypeBranch> ReadBranches(std::string_view text) {
    using enum PieceTypeBranch;
    constexpr std::pair<std::string_view, PieceTypeBranch> kLong[]{
        {"SN_A", SN_A}, {"SN_B", SN_B}, {"E1", E1}, {"E2", E2}, {"E3", E3}, {"E4", E4}, {"E5", E5}, {"E6", E6}};
    auto all = Default;
    for (const auto part : Split(text, ',', Empty::Drop)) {
        const auto name = Trimmed(part);
        const int letter = name.size() == 1 ? std::toupper(static_cast<unsigned char>(name[0])) - 'A' : -1;
        const auto* known = std::ranges::find_if(kLong, [&](auto& one) { return EqualIgnoringCase(one.first, name); });
        if (letter >= 0 && letter < 26) all = all | static_cast<PieceTypeBranch>(Bits(A) << letter);
        else if (known != std::end(kLong)) all = all | known->second;
        else if (!name.empty()) return {};
    }
    return all;
}

class CategoryRow : public ListItem<Category> {
public:
    static void Describe(Fields<CategoryRow>& f) {
        f.Bind("#Button", &CategoryRow::button_)
            .Bind("#Fake", &CategoryRow::fake_)
            .Bind("#Branch", &CategoryRow::branch_);
        f.Bind("#BranchDefault", &CategoryRow::about_).Bind("#Include", &CategoryRow::only_);
        f.Bind("#Exclude", &CategoryRow::without_).Handler("OnClickFind", &CategoryRow::Select);
    }
    void OnCreated() override {  // Only one filter at a time: typing in one field clears the other.
        only_->OnChange.Connect(this, [this] { without_->SetText(""); });
        without_->OnChange.Connect(this, [this] { only_->SetText(""); });
    }
    void OnFill() override {
        const std::string name = Item().Name;
        const auto name_has = [&](const char* part) { return name.find(part) != name.npos; };
        SetText(*button_, Item().Name);
        fake_->Owner()->SetActive(Item().HasFake);
        branch_->SetActive(Item().HasBranches);
        about_->SetText(name_has("Seasonal") ? "SN_A, SN_B" : name_has("Island") ? "E1, E2, E3" : "A to M");
        only_->SetText("");
        without_->SetText("");
    }
    std::string Find() const {
        const auto only = ReadBranches(only_->Text()), without = ReadBranches(without_->Text());
        if (!only || !without) return "There is no such branch";
        const auto found = PieceType::GetPiecesDefs(Item().Of, Item().HasFake && fake_->IsOn(), {*only, *without});
        std::string text = Format("{0} (total {1}):\n", Item().Name, found.size());
        for (const auto* type : found) text += type->Abbreviations.front() + "  ";
        return text;
    }

private:
    Handle<Button> button_;
    Handle<Toggle> fake_;
    Handle<SceneObject> branch_;
    Handle<Label> about_;
    Handle<TextField> only_, without_;
};
const InTemplates<CategoryRow, AnyListItem> category_row("CategoryRow");

class FilterCheatSheetWindow : public Popup {
public:
    static void Describe(Fields<FilterCheatSheetWindow>& f) {
        f.Bind("#Content", &FilterCheatSheetWindow::rows_).Bind("#Found", &FilterCheatSheetWindow::found_);
    }
    void OnCreated() override {
        rows_->OnSelect.Connect(this, [this](int row) { found_->SetText(rows_->At<CategoryRow>(row)->Find()); });
    }
    void OnShow() override {
        SetTitle("Cheat Sheet");
        found_->SetText("");
        rows_->Fill<CategoryRow>({std::begin(kCategories), std::end(kCategories)});
    }

private:
    Handle<List> rows_;
    Handle<Label> found_;
};
const InTemplates<FilterCheatSheetWindow, Popup> registered("FilterCheatSheetWindow");
}  // namespace
