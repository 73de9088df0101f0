// The panel of tools at the right edge, over whatever the game shows. It stays when the game is loaded anew.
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
        Where()->Get<Button>()->OnClick.Connect(this, [this] { Select(); });
    }
    void OnFill() override {
        constexpr const char* kColors[]{"#FFE2A0", "#BFE0F7", "#D5E8B8", "#FFB8A4"};  // by kind
        SetText(*Where()->Get<Button>(), Item().Name);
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
            if (Touch::Fingers().empty()) Close();  // by the back key, or Return
        });
        find_->OnReturn.Connect(this, [this] {
            const auto first = tools_->At<ToolButton>(0);
            if (first && first->Item().What == Tool::Kind::Danger) Stay(true);  // for a tap
            else tools_->Select(0);
        });
        tools_->OnSelect.Connect(this, &DevTools::Use);
    }

    void Toggle(bool by_key) {
        if (sheet_->IsOn()) return Close();
        const auto profile = ProfileService::Current();
        const auto ui = UIService::Current();
        if (!profile || !ui->IsShown("MainWindow")) return;  // it is still loading
        // Reports about this player say so from now on.
        profile->CurrentProfile()->BaseInformation()->IsCheatMode = true;
        SomethingToSave();
        types_ = by_key;
        sheet_->SetActive(true);
        session_->SetText(UserProfile::GetSessionId() + "\n" + QvVersion::Get().CurrentVersion());
        switches_->Fill<ToolToggle>(ToolSwitches());
        find_->SetText("");
        ShowFound();
        if (types_) find_->Focus();
    }

private:
    void Close() { sheet_->SetActive(false); }
    void ShowFound() { tools_->Fill<ToolButton>(FindTools(find_->Text())); }
    void Use(int index) {
        if (!UIService::Current()->IsShown("MainWindow")) return;  // there is no board
        const auto tool = tools_->At<ToolButton>(index)->Item();
        Stay(tool.What == Tool::Kind::Board);
        tool.Use();
    }
    void Stay(bool open) {
        sheet_->SetActive(open);
        if (open && types_) find_->Focus();
    }

    Handle<SceneObject> sheet_;
    Handle<TextField> find_;
    Handle<List> switches_, tools_;
    Handle<Label> session_;
    bool types_ = false;
};
const InTemplates<DevTools> panel("DevTools");

// Waits for the game to open, and brings the panel.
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
        constexpr int kLayer = 27;  // over all windows
        FitScreen::AddTo(*Where(), kLayer);
        panel_ = Where()
                     ->AddChild(Templates::Copy(*ContentService::Current()->GetObjectByName("ui/dev_tools")))
                     ->Get<DevTools>();
    }
    Handle<DevTools> panel_;
};

const AddOn tools("--dev", [] {
    ProfileSlots::has_makers_slots = true;
    auto* object = Scene::Add("DevTools");
    object->stays = true;
    object->Add<DevToolsKey>();
});
}  // namespace
