#include "engine/app/display_limits.h"
#include <GLES3/gl3.h>
#include <SDL.h>

int DisplayLimits::LargestTexture() {
    GLint side = 0;
    if (SDL_GL_GetCurrentContext()) glGetIntegerv(GL_MAX_TEXTURE_SIZE, &side);
    return side;
}
bool DisplayLimits::MaySleep() { return SDL_IsScreenSaverEnabled() == SDL_TRUE; }
