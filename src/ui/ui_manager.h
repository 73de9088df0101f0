// The window manager: opens and closes windows by name, and knows which are open. See window.h to write a window.
//
//     UIService::Current()->ShowWindow(LetterModel{"Dear you"});
//
// The window that was opened last is in front. A window is created when it is first needed, or earlier by Init(). It is
// kept until the game ends, even through a reload.
#pragma once
#include "core/pool_container.h"
#include "ui/window.h"

class Button;

namespace UIWindowType {
// Windows that are parts of the main screen. They don't count when the game checks whether a window is open.
inline const std::vector<std::string> IgnoredWindows{"MainWindow", "ResourcePanelWindow", "MessageSetWindow",
                                                     "TutorialMessageWindow"};
bool IsIgnore(std::string_view name);
}  // namespace UIWindowType

class QvUIManager : public Object {
public:
    QvUIManager();
    ~QvUIManager() override;

    Signal<> OnUIInited;  // Raised when all windows of Init() have been created.
    // Raised for each window of Init(), with its name and the progress from 0 to 1.
    Signal<std::string, float> OnProgressUpdate;
    Signal<std::string> OnShowWindowEvent, OnCloseWindowEvent;  // With the window's name.
    Signal<Button&> OnAnyButtonClickEvent;                      // Raised after a click on a button in any window.
    Later<> OnCloseQuery;                                       // Called for the back key if no window handles the key.

    // Creates windows in advance, a few in each frame. Ignores names without a template.
    void Init(std::vector<std::string> windows);
    bool IsComplete() const { return complete_; }

    // Returns null if there is no such window. If the window is already open, it shows the new model at once, with two
    // exceptions: if the model has `static constexpr bool kQueued = true`, or if the window is just closing, the new
    // model waits until the window has closed. Then the window opens again.
    Handle<Window> ShowWindow(std::string_view name) { return Show(name, {}, false); }
    template <class Model>
        requires requires { Model::kWindow; }
    Handle<Window> ShowWindow(Model model) {
        return Show(Model::kWindow, std::move(model), requires { Model::kQueued; });
    }
    // If the window isn't open, `on_closed` is called at once.
    void CloseWindow(std::string_view name, Later<> on_closed = {});
    // Cancels ShowWindow() calls that wait until the window has closed. Empty `name`: for all windows.
    void CancelWaiting(std::string_view name = {});
    // Closes the other windows without animations. Until this returns, ShowWindow() does nothing, so that the callbacks
    // of the closing windows can't open new ones.
    void CloseAllBut(std::string_view name);

    bool Exists(std::string_view name) const;  // True if ShowWindow() can open this window.
    bool IsShown(std::string_view name) const { return static_cast<bool>(GetShowed(name)); }
    Handle<Window> GetShowed(std::string_view name) const;
    template <class T>
    Handle<T> GetShowed() const {
        for (auto& w : shown_)
            if (auto* t = dynamic_cast<T*>(w.Get())) return t;
        return nullptr;
    }
    template <class Model>
    const Model* GetShowedModel() const {  // Null if no window shows such a model.
        const auto w = GetShowed(Model::kWindow);
        return w ? std::any_cast<Model>(&w->model_) : nullptr;
    }
    Handle<Window> GetTopWindow() const { return shown_.empty() ? Handle<Window>() : shown_.back(); }
    std::vector<std::string> ShowedWindows() const;  // Names, from back to front.
    // True if a window is open. The main screen doesn't count, nor do windows that let touches through.
    bool IsAnyOpen() const;

    // Pools for parts of windows that are reused, such as list items and icons.
    JxPoolContainer& PoolContainer() { return *pool_; }
    void OnBackButtonPress();

private:
    friend class Window;
    Handle<Window> Show(std::string_view name, std::any model, bool waits);
    Handle<Window> Load(std::string_view name);
    SceneObject& Container();
    void TakeAway(Window& window);
    void ShowWaiting();
    void ShadeWindows();  // Shows the shade (dark background) of the frontmost window, and hides the others.
    void HideWindows();   // Hides the other windows if one has `hides_others`.
    void SetLayers();

    Handle<SceneObject> container_;
    OrderedMap<std::string, Handle<Window>> loaded_;
    std::vector<Handle<Window>> shown_;
    Handle<Box> shade_;  // The visible shade.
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
