// Tool window that shows the running A/B tests, and changes the player's group in each.
#include "devtools/choices.h"
#include "profile/ab_tests.h"
#include "ui/window.h"

namespace {
class AbTestCheatSheetWindow : public Popup {
public:
    static void Describe(Fields<AbTestCheatSheetWindow>& f) { f.Bind("#TestsList", &AbTestCheatSheetWindow::tests_); }
    void OnShow() override {
        SetTitle("AB Tests");
        const auto manager = GameData<AbTestDataManager>();
        std::vector<Choices> rows;
        for (const auto& [test, mine] : manager->Tests()) {
            auto& row = rows.emplace_back(Choices{"Test: " + test, {}});
            for (const auto& group : AbTestDataManager::GroupsOf(test))
                row.All.push_back({group.empty() ? "N/A" : std::string(1, static_cast<char>(std::toupper(group[0]))),
                                   group == mine, [this, test, group] {
                                       GameData<AbTestDataManager>()->ForceSetGroup(test, group);
                                       MarkUnsaved();
                                       OnShow();
                                   }});
        }
        if (rows.empty()) rows.push_back({"A/B tests need a server: start ./play --server ADDRESS", {}});
        tests_->Fill<ChoicesRow>(rows);
    }

private:
    Handle<List> tests_;
};
const InTemplates<AbTestCheatSheetWindow, Popup> tests("AbTestCheatSheetWindow");
}  // namespace
