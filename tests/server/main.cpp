// server FOLDER [PORT]: runs the game's small server until the process is ended.
#include <cstdio>
#include <cstdlib>
#include "server/server.h"

int main(int argc, char** argv) {
    if (argc < 2) return std::fprintf(stderr, "usage: server FOLDER [PORT]\n"), 2;
    try {
        const GameServer server(argv[1], argc > 2 ? std::atoi(argv[2]) : 8100, [](const std::string& line) {
            std::printf("%s\n", line.c_str());
            std::fflush(stdout);
        });
        std::printf(
            "To use this server, start ./play --server %s\nIts responses are in %s. You can edit them at any time.\n",
            server.Address().c_str(), argv[1]);
        std::fflush(stdout);
        for (;;) std::this_thread::sleep_for(std::chrono::hours(1));
    } catch (const std::exception& e) {
        std::fprintf(stderr, "%s\n", e.what());
        return 1;
    }
}
