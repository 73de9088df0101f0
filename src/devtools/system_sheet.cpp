// Tool window with facts about the device. Developers can also change how far a finger must move before a drag begins,
// and the size of the island's tiles. The first change lasts until the program ends, the second until the player leaves
// the island.
#include "core/localization.h"
#include "devtools/ground_tuner.h"
#include "devtools/values.h"
#include "engine/app/application.h"
#include "engine/app/display_limits.h"
#include "engine/system/native.h"
#include "engine/ui/fit_screen.h"
#include "merge/board_manipulator.h"
#include "ui/window.h"

namespace {
std::string DeviceText() {
    const auto device = Native::Side().Facts();
    const auto display = Application::GetDisplay();
    const Vec2 size = Application::Size();
    const auto safe = SafeArea::Get();
    const auto whole = [](float value) { return std::lround(value); };
    return Format("{0}, {1}, {2}\nid {3}\n{4} processors, {5} MB of memory, {6} in use\n", device.name, device.model,
                  device.system, device.id, device.processors, device.memory_mb, device.used_mb) +
           Format("{0} x {1} on a display of {2} x {3} at {4} Hz, {5} dots an inch\n", whole(size.x), whole(size.y),
                  display.width, display.height, display.rate, whole(display.dots_per_inch)) +
           Format("textures up to {0} x {0}; the screen {1}\n", DisplayLimits::LargestTexture(),
                  DisplayLimits::MaySleep() ? "goes dark when it isn't touched" : "never goes dark") +
           Format("safe from {0}, {1} to {2}, {3}", whole(safe.left), whole(safe.bottom), whole(safe.right),
                  whole(safe.top));
}

class SystemDevParamsWindowWindow : public Popup {
public:
    static void Describe(Fields<SystemDevParamsWindowWindow>& f) {
        f.Bind("#TopLabel", &SystemDevParamsWindowWindow::device_);
        f.Bind("#Content", &SystemDevParamsWindowWindow::rows_);
    }
    void OnShow() override {
        SetTitle("System Info");
        device_->SetText(DeviceText());
        const auto value = [](const char* name, float& number, bool whole) {
            return Value{"", name, "", number, [&number](float now) { number = now; }, whole};
        };
        std::vector<Value> values{value("Field Drag Threshold", BoardManipulatorComponent::DragTreshold, false),
                                  value("UI Drag Threshold", Touch::drag_threshold, true)};
        if (const auto ground = CellsMeshDebuger::Here()) {
            const auto scale = [ground](float now) { ground->look.tile_scale = now; };
            values.push_back({"", "Tile Scale", "", ground->look.tile_scale, scale, false});
        }
        rows_->Fill<ValueRow>(values);
    }
    void OnClosed() override { ValueRow::SetAll(*rows_); }

private:
    Handle<Label> device_;
    Handle<List> rows_;
};
const InTemplates<SystemDevParamsWindowWindow, Popup> registered("SystemDevParamsWindowWindow");
}  // namespace
