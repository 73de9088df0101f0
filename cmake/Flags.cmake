set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# The same sums everywhere: phones would fuse multiply and add.
add_compile_options(-Wall -Wextra -ffp-contract=off -fno-omit-frame-pointer)
add_compile_options(-fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=)  # the compiler cache serves other checkouts, too
add_compile_options($<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>)  # means nothing where files are compiled together
add_compile_definitions(_GLIBCXX_ASSERTIONS)
add_compile_options(-O1 -g1)  # -O2 takes a fifth longer, and no frame is shorter for it
if(SANITIZERS)
  # What the address sanitizer finds anyway is not looked for twice: that takes a quarter longer to compile.
  add_compile_options(-fsanitize=address,undefined -fno-sanitize=null,alignment,object-size
    -fno-sanitize-recover=undefined)
  add_link_options(-fsanitize=address,undefined -no-pie)  # starts a third faster, which tests do hundreds of times
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # what one checkout compiled serves all others, precompiled headers too
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
    CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
  add_compile_options(-fpch-preprocess)
endif()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold -Wl,-z,norelro)  # mold misplaces that part now and then, and nothing starts
endif()

find_package(PkgConfig REQUIRED)
pkg_check_modules(LIBRARIES REQUIRED IMPORTED_TARGET
  sdl2 SDL2_image glesv2 freetype2 harfbuzz fribidi openal sndfile libcurl openssl libzip libpng liblz4 libsystemd fmt)
include(CheckIncludeFileCXX)
check_include_file_cxx(backtrace.h TELLS_CALLS)  # of g++: errors say where
if(TELLS_CALLS)
  link_libraries(backtrace)
endif()
find_package(GTest REQUIRED)
pkg_check_modules(SERVER REQUIRED IMPORTED_TARGET cpp-httplib)

# What nearly every file reads, read once. Only headers of others: ours change too often.
set(COMMON_HEADERS <algorithm> <array> <charconv> <chrono> <cmath> <cstdint> <cstdlib> <filesystem> <fstream> <functional>
  <limits> <map> <memory> <numeric> <optional> <random> <set> <span> <stdexcept> <string> <string_view> <typeindex>
  <unordered_map> <unordered_set> <utility> <variant> <vector> <fmt/format.h> <tl/expected.hpp>)
