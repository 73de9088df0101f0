// All windows by name: how the game opens one, closes it, and asks what is open. window.h says how one is written.
//
//     UIService::Current()->ShowWindow(LetterModel{"Dear you"});
//
// Who is shown later stands in front. A window is made when it is first asked for, unless Init made it ahead, and kept:
// also through a reload of the game.
#pragma once
#include "core/pool_container.h"
#include "ui/window.h"

class Button;

namespace UIWindowType {
// Parts of the main screen rather than windows over it.
inline const std::vector<std::string> IgnoredWindows{"MainWindow", "ResourcePanelWindow", "MessageSetWindow",
                                                     "TutorialMessageWindow"};
bool IsIgnore(std::string_view name);
}  // namespace UIWindowType

class QvUIManager : public Object {
public:
    QvUIManager();
    ~QvUIManager() override;

    Signal<> OnUIInited;                                        // the windows of the start are made
    Signal<std::string, float> OnProgressUpdate;                // one of them is; 0 to 1
    Signal<std::string> OnShowWindowEvent, OnCloseWindowEvent;  // by name
    Signal<Button&> OnAnyButtonClickEvent;                      // of any window
    Later<> OnCloseQuery;                                       // the back key, where no window takes it

    // Makes them ahead, a few each frame; those that don't exist are left out.
    void Init(std::vector<std::string> windows);
    bool IsComplete() const { return complete_; }

    // None for one that doesn't exist. One on the screen stays where it is, and shows its new model; where the model
    // says `static constexpr bool kWaits = true`, the newcomer waits until the window has closed. So does what is shown
    // while it closes.
    Handle<Window> ShowWindow(std::string_view name) { return Show(name, {}, false); }
    template <class Model>
    requires requires { Model::kWindow; }
    Handle<Window> ShowWindow(Model model) {
        return Show(
            Model::kWindow, std::move(model), requires { Model::kWaits; });
    }
    void CloseWindow(std::string_view name, Later<> on_closed = {});  // not shown: it is closed already
    void ForgetWaiting(std::string_view name = {});                   // what would be shown next; of all, or of one
    void CloseAllBut(std::string_view name);  // at once; whatever they would open as they go stays closed

    bool Exists(std::string_view name) const;  // whether ShowWindow has something to show
    bool IsShown(std::string_view name) const { return static_cast<bool>(GetShowed(name)); }
    Handle<Window> GetShowed(std::string_view name) const;
    template <class T>
    Handle<T> GetShowed() const {
        for (auto& w : shown_)
            if (auto* t = dynamic_cast<T*>(w.Get())) return t;
        return nullptr;
    }
    template <class Model>
    const Model* GetShowedModel() const {  // of a window that shows one
        const auto w = GetShowed(Model::kWindow);
        return w ? std::any_cast<Model>(&w->model_) : nullptr;
    }
    Handle<Window> GetTopWindow() const { return shown_.empty() ? Handle<Window>() : shown_.back(); }
    std::vector<std::string> ShowedWindows() const;  // the front one last
    bool IsAnyOpen() const;                          // besides those of the main screen, and what lets fingers through

    JxPoolContainer& PoolContainer() { return *pool_; }  // for what comes and goes in windows: rows, icons
    void OnBackButtonPress();

private:
    friend class Window;
    Handle<Window> Show(std::string_view name, std::any model, bool waits);
    Handle<Window> Load(std::string_view name);
    SceneObject& Container();
    void TakeAway(Window& window);
    void ShowWaiting();
    void ShadeWindows();  // only behind the front one that has a shade
    void HideWindows();   // behind one that wants to be alone
    void SetLayers();

    Handle<SceneObject> container_;
    OrderedMap<std::string, Handle<Window>> loaded_;
    std::vector<Handle<Window>> shown_;
    Handle<Box> shade_;  // the one that is seen
    struct Request {
        std::string window;
        std::any model;
    };
    std::vector<Request> waiting_;
    std::shared_ptr<JxPoolContainer> pool_ = New<JxPoolContainer>();
    bool complete_ = false;
    bool closes_all_ = false;
};

class UIService : public QvService<QvUIManager> {};
