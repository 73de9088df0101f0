// Shows a picture from the web, or an icon, in the Image on the same object. While the picture is loading, and if it
// can't be loaded, the Image shows the sprite from its template.
#pragma once
#include <map>
#include "engine/system/http.h"
#include "engine/ui/graphic.h"

class WebPicture : public Behaviour {
public:
    // Downloaded pictures by address. Several WebPictures can share them.
    using Fetched = std::map<std::string, std::shared_ptr<const Sprite>>;

    static void Describe(Fields<WebPicture>&) {}
    // `source`: a web address, or the id of an icon. `on_done`: called with true if the picture is visible now, with
    // false if there is none. Not called if Show() is called again before the picture is loaded.
    void Show(const std::string& source, Later<bool> on_done = {}, std::shared_ptr<Fetched> fetched = {});
    void OnCreated() override;
    void OnDestroyed() override { call_.Abort(); }

private:
    std::shared_ptr<const Sprite> own_;
    HttpCall call_;
    int asked_ = 0;
};
