// Renders a named moment to a PNG: pictures MOMENT FILE [WIDTH HEIGHT]
#include <sys/resource.h>
#include <cstdio>
#include <cstdlib>
#include "core/service.h"
#include "engine/app/application.h"
#include "engine/app/moment.h"
#include "engine/draw/drawing.h"
#include "engine/system/resources.h"
#include "engine/system/time.h"
#include "support/game_end.h"
#include "support/hard_to_read.h"

int main(int argc, char** argv) {
    if (argc < 3) {
        std::printf("usage: ./test --picture MOMENT FILE [WIDTH HEIGHT]\nmoments: %s\n", Moment::Names().c_str());
        return 2;
    }
    const int width = argc > 4 ? std::atoi(argv[3]) : 1920, height = argc > 4 ? std::atoi(argv[4]) : 1080;
    if (!Application::Open({"pictures", width, height, Resources::Folder() / "pictures"})) return 1;
    // Stops the clock, so that the picture doesn't depend on this machine's speed.
    DeviceClock::Hold(DeviceClock::UtcNow());
    std::string wrong;
    if (!Moment::Show(argv[1])) {
        const auto like = Moment::Names(argv[1]);
        wrong = "no moment named " + std::string(argv[1]) + "; there are: " + (like.empty() ? Moment::Names() : like);
    } else {
        Drawing::device->counts = {};
        Application::Frame(1.0 / 60);
        wrong = Application::SavePicture(argv[2]);
        for (const auto& text : HardToRead(Scene::Root())) std::printf("hard to read: %s\n", text.c_str());
        rusage used{};
        getrusage(RUSAGE_SELF, &used);
        std::printf("%s: %d draw calls, %ld MB of memory at most\n", argv[2], Drawing::device->counts.draws,
                    used.ru_maxrss / 1024);
    }
    EndGame();
    Application::Close();
    if (!wrong.empty()) std::fprintf(stderr, "%s\n", wrong.c_str());
    return wrong.empty() ? 0 : 1;
}
