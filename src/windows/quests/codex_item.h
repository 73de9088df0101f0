// One piece in a chain of the Book of Things: in colour, as a shadow, as a question mark, or as a gift that waits for a
// tap.
#pragma once
#include "engine/ui/label.h"
#include "progress/codex_content.h"
#include "ui/list.h"

class CodexItemView : public ListItem<CodexItemDef> {
public:
    // Shows a chain in a list of them: pieces grow along it, and no arrow leads out of a line of so many.
    static void Fill(List& list, std::vector<CodexItemDef> chain, int columns = kWholeChain);

    static void Describe(Fields<CodexItemView>& f);
    void OnCreated() override;
    void OnFill() override;
    void OnReturned() override;

protected:
    virtual std::string Picture() const;
    virtual void OnClick() { ClaimReward(); }
    void ClaimReward();
    Handle<SceneObject> piece_;

private:
    void ShowPiece();
    void StopGift();
    void OpenGift();
    Handle<SceneObject> question_, shine_, gift_, hand_, axe_, arrow_, basket_, premium_;
    Handle<Image> disc_;
    Handle<Label> caption_;
};
