// Picture books that come and go while the game runs (sprites.h knows the pictures of all that are open).
#pragma once
#include <filesystem>
#include <functional>
#include <string_view>

struct SpriteBooks {
    static bool IsAnyOpen();                                 // else nothing is drawn at all
    static void Close(const std::filesystem::path& folder);  // what is still shown stays until it goes
    static void FreeUnused();                                // as happens by itself where room is needed
    // Somebody asks for a picture that is in no open book: whoever has it may open one now. Once for each name, and
    // again after a book was closed.
    static inline std::function<void(std::string_view name)> bring;
};
