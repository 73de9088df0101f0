// Rows of sheets that are a text and what one may choose for it.
//     rows_->Fill<ChoicesRow>({{"Test: gnomeless", {{"A", true, [] { ... }}, {"B", false, [] { ... }}}}});
#pragma once
#include <functional>
#include "ui/list.h"

class Label;

struct Choice {
    std::string Name;
    bool IsTaken = false;
    std::function<void()> Take;
};
struct Choices {
    std::string Text;
    std::vector<Choice> All;
};

class ChoicesRow : public ListItem<Choices> {
public:
    static void Describe(Fields<ChoicesRow>& f);
    void OnFill() override;
    void OnReturned() override { choices_->Clear(); }

private:
    Handle<Label> text_;
    Handle<List> choices_;
};
