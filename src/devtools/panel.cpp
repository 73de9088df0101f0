// The panel of developer tools, at the right edge of the screen. It is in front of all windows, and stays when the game
// reloads.
#include "app/switches.h"
#include "core/settings.h"
#include "devtools/tools.h"
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/ui/fit_screen.h"
#include "engine/ui/text_field.h"
#include "profile/base_information.h"
#include "profile/profile_slots.h"
#include "ui/button_look.h"
#include "ui/list.h"
#include "ui/ui_manager.h"

namespace {
class ToolButton : public ListItem<Tool> {
public:
    static void Describe(Fields<ToolButton>& f) { f.Bind("face/frame", &ToolButton::frame_); }
    void OnCreated() override {
        Owner()->Get<Button>()->OnClick.Connect(this, [this] { Select(); });
    }
    void OnFill() override {
        constexpr const char* kColors[]{"#FFE2A0", "#BFE0F7", "#D5E8B8", "#FFB8A4"};  // One for each Tool::Kind.
        SetText(*Owner()->Get<Button>(), Item().Name);
        frame_->SetColor(*Color::From(kColors[static_cast<int>(Item().What)]));
    }

private:
    Handle<Image> frame_;
};
const InTemplates<ToolButton, AnyListItem> tool_button("ToolButton");

class ToolToggle : public ListItem<ToolSwitch> {
public:
    static void Describe(Fields<ToolToggle>& f) {
        f.Bind("toggle", &ToolToggle::toggle_).Bind("toggle/label", &ToolToggle::name_);
    }
    void OnFill() override {
        changes_.Stop();
        name_->SetText(Item().Name);
        toggle_->SetOn(Item().IsOn());
        changes_ = toggle_->OnChange.Connect(this, [this](bool on) { Item().Set(on); });
    }

private:
    Handle<Toggle> toggle_;
    Handle<Label> name_;
    Connection changes_;
};
const InTemplates<ToolToggle, AnyListItem> toggle("ToolToggle");

class DevTools : public Behaviour {
public:
    static void Describe(Fields<DevTools>& f) {
        f.Bind("#Sheet", &DevTools::sheet_).Bind("#Find", &DevTools::find_).Bind("#session", &DevTools::session_);
        f.Bind("#Switches", &DevTools::switches_).Bind("#Tools", &DevTools::tools_);
        f.Handler("OnClickClose", &DevTools::Close);
    }
    void OnCreated() override {
        find_->OnChange.Connect(this, &DevTools::ShowFound);
        find_->OnEnd.Connect(this, [this] {
            if (Touch::Fingers().empty()) Close();  // If no finger is down, a key such as Return or Escape was pressed.
        });
        find_->OnReturn.Connect(this, [this] {
            const auto first = tools_->At<ToolButton>(0);
            // Return doesn't start a Danger tool: the panel stays open, so that the tool can be tapped.
            if (first && first->Item().What == Tool::Kind::Danger) SetOpen(true);
            else tools_->Select(0);
        });
        tools_->OnSelect.Connect(this, &DevTools::Use);
    }

    void Toggle(bool by_key) {
        if (sheet_->IsOn()) return Close();
        const auto profile = ProfileService::Current();
        const auto ui = UIService::Current();
        if (!profile || !ui->IsShown("MainWindow")) return;  // Do nothing while the game is loading.
        // From now on, reports about this player have the "cheating" flag.
        profile->CurrentProfile()->BaseInformation()->IsCheatMode = true;
        MarkUnsaved();
        opened_by_key_ = by_key;
        sheet_->SetActive(true);
        session_->SetText(UserProfile::GetSessionId() + "\n" + QvVersion::Get().CurrentVersion());
        switches_->Fill<ToolToggle>(ToolSwitches());
        find_->SetText("");
        ShowFound();
        if (opened_by_key_) find_->Focus();
    }

private:
    void Close() { sheet_->SetActive(false); }
    void ShowFound() { tools_->Fill<ToolButton>(FindTools(find_->Text())); }
    void Use(int index) {
        if (!UIService::Current()->IsShown("MainWindow")) return;  // Do nothing if no board is loaded.
        const auto tool = tools_->At<ToolButton>(index)->Item();
        SetOpen(tool.What == Tool::Kind::Board);
        tool.Use();
    }
    void SetOpen(bool open) {
        sheet_->SetActive(open);
        if (open && opened_by_key_) find_->Focus();
    }

    Handle<SceneObject> sheet_;
    Handle<TextField> find_;
    Handle<List> switches_, tools_;
    Handle<Label> session_;
    bool opened_by_key_ = false;
};
const InTemplates<DevTools> panel("DevTools");

// Adds the panel when the game has started. F1 or three fingers then open and close it.
class DevToolsKey : public Behaviour {
public:
    void OnStart() override {
        Application::OnKey.Connect(this, [this](const std::string& key) {
            if (panel_ && key == "F1") panel_->Toggle(true);
        });
        Touch::OnDown.Connect(this, [this] {
            if (panel_ && Touch::Fingers().size() == 3) panel_->Toggle(false);
        });
        StartRoutine(Bring());
    }

private:
    Routine Bring() {
        while (!UIService::Current() || !UIService::Current()->IsShown("MainWindow")) co_await NextFrame();
        constexpr int kLayer = 27;  // The highest layer of windows.
        FitScreen::AddTo(*Owner(), kLayer);
        panel_ = Owner()
                     ->AddChild(Templates::Copy(*ContentService::Current()->GetObjectByName("ui/dev_tools")))
                     ->Get<DevTools>();
    }
    Handle<DevTools> panel_;
};

const AddOn tools("--dev", [] {
    ProfileSlots::has_developer_slots = true;
    auto* object = Scene::Add("DevTools");
    object->stays = true;
    object->Add<DevToolsKey>();
});
}  // namespace
