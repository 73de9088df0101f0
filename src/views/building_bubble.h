// Asks whether to send a builder, and shows how long the work takes. If an event shortens the work, the usual time is
// struck out and the shorter time is added. Updated when such an event begins or ends.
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
