// Shows in the image beside it a picture that is named from outside: an address on the web, or an icon's id. Until it
// has come, and if it doesn't, the image keeps its own.
#pragma once
#include <map>
#include "engine/system/http.h"
#include "engine/ui/graphic.h"

class WebPicture : public Behaviour {
public:
    // What came from the web, by address: fetched once for all who share it.
    using Fetched = std::map<std::string, std::shared_ptr<const Sprite>>;

    static void Describe(Fields<WebPicture>&) {}
    // In place of the one before, of which nobody hears any more.
    void Show(const std::string& source, Later<bool> on_done = {}, std::shared_ptr<Fetched> fetched = {});
    void OnCreated() override;
    void OnDestroyed() override { call_.Abort(); }

private:
    std::shared_ptr<const Sprite> own_;
    HttpCall call_;
    int asked_ = 0;
};
