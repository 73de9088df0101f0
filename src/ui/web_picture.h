// Shows a picture from the web in the image beside it. Until it has come, and if it doesn't, the image keeps its own.
#pragma once
#include "engine/system/http.h"
#include "engine/ui/graphic.h"

class WebPicture : public Behaviour {
public:
    static void Describe(Fields<WebPicture>&) {}
    void Show(const std::string& url, Later<bool> on_done = {});  // in place of the one before
    void OnCreated() override;
    void OnDestroyed() override { call_.Abort(); }

private:
    std::shared_ptr<const Sprite> own_;
    HttpCall call_;
    int asked_ = 0;
};
