// Closes picture books while the game runs, and opens them when they are needed. Sprites (sprites.h) finds the pictures
// of all open books.
#pragma once
#include <filesystem>
#include <functional>
#include <string_view>

struct SpriteBooks {
    static bool IsAnyOpen();                                 // False if there are no pictures, as in many tests.
    static void Close(const std::filesystem::path& folder);  // Pictures in use stay until they are released.
    static void FreeUnused();  // Frees the places of unused pictures. Also called when the texture pages are full.
    // Called when a picture is in none of the open books. The function may open the right book with Sprites::Load(). It
    // is called once per name, and again after a book was closed.
    static inline std::function<void(std::string_view name)> on_missing;
};
