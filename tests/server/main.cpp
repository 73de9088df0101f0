// server FOLDER [PORT]: answers the game until it is ended.
#include <cstdio>
#include <cstdlib>
#include "server/server.h"

int main(int argc, char** argv) {
    if (argc < 2) return std::fprintf(stderr, "server FOLDER [PORT]\n"), 2;
    try {
        const GameServer server(argv[1], argc > 2 ? std::atoi(argv[2]) : 8100, [](const std::string& line) {
            std::printf("%s\n", line.c_str());
            std::fflush(stdout);
        });
        std::printf("Play against it with ./play --server %s\nIt answers from %s, where you may change any file now.\n",
                    server.Address().c_str(), argv[1]);
        std::fflush(stdout);
        for (;;) std::this_thread::sleep_for(std::chrono::hours(1));
    } catch (const std::exception& e) {
        std::fprintf(stderr, "%s\n", e.what());
        return 1;
    }
}
