// Shows one piece of a merge chain: as a picture, as a shadow, as a question mark, or as an unclaimed gift. A tap
// claims the gift. Used in the Book of Things, and in the windows of quests and seasons.
#pragma once
#include "engine/ui/label.h"
#include "progress/codex_content.h"
#include "ui/list.h"

class CodexItemView : public ListItem<CodexItemDef> {
public:
    // Shows a chain in `list`. Later pieces are larger. `columns`: pieces in a row; the last piece of a row has no
    // arrow.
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
