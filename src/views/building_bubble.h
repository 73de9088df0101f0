// Asks for a builder, and says how long the work will take: the usual time, struck out while an event shortens it.
// It follows events that begin or end meanwhile.
#pragma once
#include "views/bubble_view.h"

class BuildingBubbleView : public BubbleView {
public:
    static void Describe(Fields<BuildingBubbleView>& f);
    void SetData(const std::string& message, const std::string& button, int delay, Later<Piece&> onClick,
                 bool isIgnoreHide = false);

protected:
    void ResetViewOnDestroy() override;

private:
    Handle<Label> usual_, shortened_;
    Handle<Box> reduced_;
    Connection rules_;
};
