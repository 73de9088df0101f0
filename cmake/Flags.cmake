set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# The same sums everywhere: phones would fuse multiply and add.
add_compile_options(-Wall -Wextra -ffp-contract=off -fno-omit-frame-pointer)
add_compile_definitions(_GLIBCXX_ASSERTIONS)
if(SANITIZERS)
  add_compile_options(-O1 -g1 -fsanitize=address,undefined -fno-sanitize-recover=undefined)
  add_link_options(-fsanitize=address,undefined)
else()
  add_compile_options(-O2 -g1)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # what one checkout compiled serves all others: no precompiled headers, which the cache can't keep
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

find_package(PkgConfig REQUIRED)
pkg_check_modules(LIBRARIES REQUIRED IMPORTED_TARGET
  sdl2 SDL2_image glesv2 freetype2 harfbuzz fribidi openal sndfile libcurl openssl libzip libpng liblz4 libsystemd fmt)
find_package(GTest REQUIRED)
pkg_check_modules(SERVER REQUIRED IMPORTED_TARGET cpp-httplib)
