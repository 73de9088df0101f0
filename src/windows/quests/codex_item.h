// One piece in a chain of the Book of Things: in colour, as a shadow, or as a question mark.
#pragma once
#include "engine/ui/label.h"
#include "progress/codex_content.h"

class CodexItemView : public Behaviour {
public:
    static void Describe(Fields<CodexItemView>& f);
    void Show(const CodexItemDef& item);

private:
    Handle<Image> disc_;
    Handle<SceneObject> piece_, question_, shine_, arrow_;
    Handle<Label> caption_;
};
