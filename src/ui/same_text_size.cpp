#include "ui/same_text_size.h"
#include "engine/scene/frame.h"
#include "engine/ui/label.h"

static const InTemplates<SameTextSize> registered("SameTextSize");

void SameTextSize::OnEnabled() {
    Frame::AtEnd({this, [this] {
                      const auto labels = Where()->AllBelow<Label>();
                      float size = size_;
                      for (auto* label : labels) {
                          label->SetSize(size_);
                          label->SetLeastSize(0);  // it doesn't shrink by itself
                          size = std::min(size, label->FittingSize(least_));
                      }
                      for (auto* label : labels) label->SetSize(size);
                  }});
}
