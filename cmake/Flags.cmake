set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# With -ffp-contract=off, phones get the same floating-point results as other devices: by default, compilers for phones
# fuse multiply and add.
add_compile_options(-Wall -Wextra -ffp-contract=off -fno-omit-frame-pointer)
# Lets all checkouts share the compiler cache: __FILE__ is never a full path, but a path such as src/ui/window.h.
file(REAL_PATH ${CMAKE_BINARY_DIR} folder)  # build/ may be a symbolic link.
cmake_path(RELATIVE_PATH CMAKE_SOURCE_DIR BASE_DIRECTORY ${folder} OUTPUT_VARIABLE up)
add_compile_options(-fmacro-prefix-map=${CMAKE_SOURCE_DIR}/= -fmacro-prefix-map=${up}/=)
# Two warnings are false alarms here: GCC's about unity builds, and Clang's about `typeid` of what a pointer points to.
add_compile_options($<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>
  $<$<CXX_COMPILER_ID:Clang>:-Wno-potentially-evaluated-expression>)
add_compile_definitions(_GLIBCXX_ASSERTIONS)
if(NOT CMAKE_BUILD_TYPE)
  add_compile_options(-O1 -g1)  # -O2 takes 20% longer to compile, and frames get no faster.
  set(SHARE_CACHE CCACHE_NOHASHDIR=1)  # Not for debuggers: they need the folder of this checkout.
  # The cache may return what another checkout has compiled. So sanitizers and call stacks must not show full paths,
  # either.
  add_compile_options(-fdebug-prefix-map=${up}/= -fdebug-prefix-map=${CMAKE_BINARY_DIR}=.)
endif()
if(SANITIZERS)
  # Leaves out checks for errors that the address sanitizer finds anyway: they would take 25% more compile time.
  add_compile_options(-fsanitize=address,undefined -fno-sanitize=null,alignment,object-size
    -fno-sanitize-recover=undefined)
  add_link_options(-fsanitize=address,undefined -no-pie)  # Programs start a third faster. Tests start hundreds.
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # Lets all checkouts share the compiler cache, also for precompiled headers. Compiler errors still show full paths.
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} ${SHARE_CACHE}
    CCACHE_ABSSTDERR=1 CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
  add_compile_options(-fpch-preprocess)
endif()
find_program(LLD ld.lld)
if(LLD)
  add_link_options(-fuse-ld=lld)  # Not mold: some links never end, and some programs don't start.
endif()

find_package(PkgConfig REQUIRED)
pkg_check_modules(LIBRARIES REQUIRED IMPORTED_TARGET
  sdl2 SDL2_image glesv2 freetype2 harfbuzz fribidi openal sndfile libcurl openssl libzip libpng liblz4 libsystemd fmt)
include(CheckIncludeFileCXX)
check_include_file_cxx(backtrace.h HAS_BACKTRACE)  # Comes with GCC. Adds call stacks to error logs.
if(HAS_BACKTRACE)
  link_libraries(backtrace)
endif()
find_package(GTest REQUIRED)
pkg_check_modules(SERVER REQUIRED IMPORTED_TARGET cpp-httplib)

# Precompiled headers: those that nearly every file includes. None of the game's own, because they change too often.
set(COMMON_HEADERS <algorithm> <array> <charconv> <chrono> <cmath> <cstdint> <cstdlib> <filesystem> <fstream> <functional>
  <limits> <map> <memory> <numeric> <optional> <random> <set> <span> <stdexcept> <string> <string_view> <typeindex>
  <unordered_map> <unordered_set> <utility> <variant> <vector> <fmt/format.h> <tl/expected.hpp>)
