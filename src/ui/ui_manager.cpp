#include "ui/ui_manager.h"
#include <algorithm>
#include "core/content.h"
#include "engine/app/application.h"
#include "engine/draw/camera.h"
#include "engine/draw/order.h"
#include "engine/scene/moves.h"
#include "engine/ui/fit_screen.h"

bool UIWindowType::IsIgnore(std::string_view name) {
    return std::ranges::find(IgnoredWindows, name) != IgnoredWindows.end();
}

namespace {
constexpr int kBack = 8, kFront = 31;  // render layers of windows: the game has those below

// Carries a window: a picture of the screen's size, seen by a camera of its own.
class WindowCanvas : public Behaviour {
public:
    static void Describe(Fields<WindowCanvas>&) {}
    Handle<Window> window;
    Handle<Camera> camera;

    void LateUpdate() override {
        const Vec2 screen = Drawing::screen;
        if (screen == screen_ || !window) return;
        screen_ = screen;
        const Vec2 wide = window->wide, square = window->square;
        const float part = std::clamp((wide.x - screen.x / screen.y) / (wide.x - square.x), 0.0F, 1.0F);
        Where()->Get<FitScreen>()->match = wide.y + (square.y - wide.y) * part;
    }

private:
    Vec2 screen_;
};

class Preload : public Behaviour {
public:
    Routine Run(std::vector<std::string> names, Later<std::string> load, Later<> done) {
        for (auto& name : names) {
            load(name);
            co_await NextFrame();
        }
        done();
    }
};
}  // namespace

QvUIManager::QvUIManager() { Application::OnBack.Connect(this, &QvUIManager::OnBackButtonPress); }
QvUIManager::~QvUIManager() {
    if (container_) container_->Destroy();
}

SceneObject& QvUIManager::Container() {
    if (!container_) {
        container_ = Scene::Add("UIContainer");
        container_->stays = true;
    }
    return *container_;
}

void QvUIManager::Init(std::vector<std::string> windows) {
    auto* preload = Container().GetOrAdd<Preload>();
    const auto count = static_cast<float>(windows.size());
    const auto made = std::make_shared<float>(0);
    preload->StartRoutine(preload->Run(std::move(windows),
                                       {this,
                                        [this, made, count](const std::string& name) {
                                            Load(name);
                                            OnProgressUpdate(name, ++*made / count);
                                        }},
                                       {this, [this] {
                                            complete_ = true;
                                            OnUIInited();
                                        }}));
}

namespace {
// Some have a look already, but nobody yet who fills it.
SceneObject* ModelOf(std::string_view window) {
    const auto content = ContentService::Current();
    auto* model = content ? content->GetObjectByName("windows/" + std::string(window)) : nullptr;
    return model && model->Get<Window>() ? model : nullptr;
}
}  // namespace
bool QvUIManager::Exists(std::string_view name) const { return loaded_.contains(name) || ModelOf(name); }

Handle<Window> QvUIManager::Load(std::string_view name) {
    if (const auto known = loaded_.find(name); known != loaded_.end() && known->second) return known->second;
    std::shared_ptr<SceneObject> object;
    if (auto* model = ModelOf(name)) object = Templates::Copy(*model);
    else if (UIWindowType::IsIgnore(name) || name == "LauncherWindow") {  // the start waits for these; nothing is seen
        object = New<SceneObject>();
        object->Add<Box>()->SetAnchors({0, 0}, {1, 1});
        object->box->SetInsets({});
        auto* bare = object->Add<Window>();
        bare->show_seconds = bare->close_seconds = 0;
    } else return nullptr;

    auto canvas = New<SceneObject>(std::string(name));
    canvas->SetActive(false);
    canvas->Add<Box>();
    canvas->Add<Canvas>();
    auto* camera = canvas->AddChild("camera")->Add<Camera>();
    camera->size = 10;
    canvas->Add<FitScreen>()->camera = camera;
    auto* frame = canvas->Add<WindowCanvas>();
    auto* window = object->Get<Window>();
    window->Made(std::string(name));
    frame->window = window;
    frame->camera = camera;
    canvas->AddChild(std::move(object));
    Container().AddChild(std::move(canvas));
    loaded_[std::string(name)] = window;
    return window;
}

// ---- opening and closing

Handle<Window> QvUIManager::Show(std::string_view name, std::any model, bool waits) {
    const auto window = Load(name);
    if (!window) {
        LogBook::Info("There is no " + std::string(name) + " yet");
        return nullptr;
    }
    using enum Window::State;
    if (window->state_ == Closing || (window->state_ != Hidden && waits)) {
        waiting_.push_back({std::string(name), std::move(model)});
        return window;
    }
    if (model.has_value()) window->model_ = std::move(model);
    if (window->state_ != Hidden) {
        Guarded([&] { window->OnRefresh(); });
        return window;
    }
    shown_.push_back(window);
    SetLayers();
    window->Where()->Parent()->SetActive(true);
    window->Begin();
    ShadeWindows();
    OnShowWindowEvent(std::string(name));
    return window;
}

void QvUIManager::CloseWindow(std::string_view name, Later<> on_closed) {
    if (const auto window = GetShowed(name)) window->Close(std::move(on_closed));
    else on_closed();
}

void QvUIManager::TakeAway(Window& window) {
    std::erase(shown_, Handle<Window>(&window));
    window.Where()->Parent()->SetActive(false);
    ShadeWindows();
}

void QvUIManager::ShowWaiting() {
    for (std::size_t i = 0; i < waiting_.size(); ++i)
        if (const auto window = Load(waiting_[i].window); window && window->state_ == Window::State::Hidden) {
            auto request = std::move(waiting_[i]);
            waiting_.erase(waiting_.begin() + static_cast<std::ptrdiff_t>(i));
            Show(request.window, std::move(request.model), false);
            return;
        }
}

void QvUIManager::OnBackButtonPress() {
    for (auto i = shown_.rbegin(); i != shown_.rend(); ++i) {
        const auto window = *i;
        if (!window || window->passes_back) continue;
        if (window->IsOpen()) window->OnBack();
        return;
    }
    OnCloseQuery();
}

// ---- in front of each other

void QvUIManager::SetLayers() {
    int layer = kBack;
    for (auto& window : shown_) {
        auto* canvas = window->Where()->Parent();
        auto* camera = canvas->Get<WindowCanvas>()->camera.Get();
        canvas->SetLayer(layer);
        camera->mask = 1U << layer;
        camera->depth = layer++;
    }
}

void QvUIManager::ShadeWindows() {
    constexpr double kSeconds = 0.5;
    Handle<Box> front;
    for (auto& window : shown_)
        if (window->shade && window->state_ != Window::State::Closing) front = window->shade;
    const auto last = std::exchange(shade_, front);
    if (last == front) return;
    if (last) Tween::Kill(last);
    if (front) {
        Tween::Kill(front);
        front->Where()->SetActive(true);
        front->SetAlpha(last ? 1.0F : 0.0F);
        if (last) last->Where()->SetActive(false);
        else Tween(this).RealTime().Tagged(front).Append(FadeTo(&*front, 1, kSeconds));
    } else Tween(this).RealTime().Tagged(last).Append(FadeTo(&*last, 0, kSeconds));
}

// ---- questions

Handle<Window> QvUIManager::GetShowed(std::string_view name) const {
    for (auto& window : shown_)
        if (window && window->Name() == name) return window;
    return nullptr;
}
std::vector<std::string> QvUIManager::ShowedWindows() const {
    std::vector<std::string> names;
    for (auto& window : shown_)
        if (window) names.push_back(window->Name());
    return names;
}
bool QvUIManager::IsAnyOpen() const {
    return std::ranges::any_of(shown_, [](auto& w) { return w && !UIWindowType::IsIgnore(w->Name()); });
}
