# The modules: the folders of src/, and those of src/windows/. A module can include only modules that come before it in
# this list. Each module is an object library: from a static one, the linker would drop classes that only register
# themselves. The list may contain modules that have no folder yet. No module includes devtools, and the tests with
# robots are linked without it.
set(MODULES engine core bridge ui profile economy board pieces render views merge progress fields world trade quests
  old_saves tutorial events monetization online live publisher windows/hud windows/shop windows/quests windows/events
  app devtools)

# All patterns of the build begin with [!.]: editors keep hidden files next to those that are open.
file(GLOB_RECURSE all CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/[!.]*.h ${CMAKE_SOURCE_DIR}/src/[!.]*.cpp)
find_package(Python3 3.9 REQUIRED COMPONENTS Interpreter)
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/modules.stamp
  COMMAND ${Python3_EXECUTABLE} ${CMAKE_SOURCE_DIR}/cmake/check_modules.py ${CMAKE_BINARY_DIR}/modules.stamp ${MODULES}
  DEPENDS ${all} ${CMAKE_SOURCE_DIR}/cmake/check_modules.py ${CMAKE_SOURCE_DIR}/cmake/Modules.cmake
  COMMENT "Checking which modules include each other" VERBATIM)

# Writes board/piece_ids.h from the table of pieces. The header changes only if the code uses an id that has changed.
set(MADE ${CMAKE_BINARY_DIR}/made)
file(GLOB scripts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/content/[!.]*.py)
set(CODE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/tests ${CMAKE_SOURCE_DIR}/bench)
list(TRANSFORM CODE APPEND /[!.]*.h OUTPUT_VARIABLE headers)
list(TRANSFORM CODE APPEND /[!.]*.cpp OUTPUT_VARIABLE sources)
file(GLOB_RECURSE code CONFIGURE_DEPENDS ${headers} ${sources})
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/piece_ids.stamp
  BYPRODUCTS ${MADE}/board/piece_ids.h
  COMMAND ${Python3_EXECUTABLE} ${CMAKE_SOURCE_DIR}/tools/content/piece_ids.py ${CMAKE_SOURCE_DIR}/content
    ${MADE}/board/piece_ids.h ${CODE}
  COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/piece_ids.stamp
  DEPENDS ${CMAKE_SOURCE_DIR}/content/chains.tsv ${scripts} ${code}
  COMMENT "Writing the ids of pieces" VERBATIM)

# Writes core/sound_ids.h: SoundId has a constant for each sound in art/sounds.json.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/art/sounds.json)
file(READ ${CMAKE_SOURCE_DIR}/art/sounds.json sounds)
string(JSON count LENGTH "${sounds}")
math(EXPR last "${count} - 1")
foreach(index RANGE ${last})
  string(JSON name MEMBER "${sounds}" ${index})
  string(APPEND sound_ids "inline constexpr std::string_view ${name} = \"${name}\";\n")
endforeach()
file(CONFIGURE OUTPUT ${MADE}/core/sound_ids.h CONTENT
"// The ids of all sounds. The build writes this file from art/sounds.json.
#pragma once
#include <string_view>

namespace SoundId {
${sound_ids}}  // namespace SoundId
")

file(CONFIGURE OUTPUT ${MADE}/core/measurements.h CONTENT "#cmakedefine01 MEASUREMENTS\n")  # Only for performance.cpp.
add_custom_target(modules ALL DEPENDS ${CMAKE_BINARY_DIR}/modules.stamp ${CMAKE_BINARY_DIR}/piece_ids.stamp)

file(WRITE ${CMAKE_BINARY_DIR}/common.cpp "")
add_library(common OBJECT ${CMAKE_BINARY_DIR}/common.cpp)
target_link_libraries(common PUBLIC PkgConfig::LIBRARIES)
target_precompile_headers(common PRIVATE ${COMMON_HEADERS})

# together(TARGET): if TOGETHER is on, compiles the files of the target in groups of 12. The files of a group share
# their unnamed namespaces, so all names must differ. Only `registered` may be in every file: it gets a unique name.
#
# CMake's UNITY_BUILD would include the files by their full paths. The undefined-behaviour sanitizer shows these paths,
# and they could be those of another checkout: all checkouts share the compiler cache.
function(together target)
  if(NOT TOGETHER)
    return()
  endif()
  get_target_property(files ${target} SOURCES)
  set(groups "")
  while(files)
    list(SUBLIST files 0 12 group)
    list(REMOVE_ITEM files ${group})
    set(code "")
    foreach(file ${group})
      file(RELATIVE_PATH file ${CMAKE_SOURCE_DIR} ${file})
      string(MAKE_C_IDENTIFIER ${file} name)
      string(APPEND code "#undef registered\n#define registered ${name}\n#include \"${file}\"\n")
    endforeach()
    list(LENGTH groups number)
    set(source ${CMAKE_BINARY_DIR}/together/${target}_${number}.cpp)
    file(CONFIGURE OUTPUT ${source} CONTENT "${code}")
    list(APPEND groups ${source})
  endwhile()
  set_target_properties(${target} PROPERTIES SOURCES "${groups}")
  target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR})
endfunction()

set(LIBRARIES "")
foreach(module ${MODULES})
  string(REPLACE / _ name ${module})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${module}/[!.]*.cpp)
  list(REMOVE_ITEM sources ${CMAKE_SOURCE_DIR}/src/app/main.cpp)
  if(sources)
    list(APPEND LIBRARIES ${name})
    add_library(${name} OBJECT ${sources})
    together(${name})
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src ${MADE})
    target_link_libraries(${name} PUBLIC PkgConfig::LIBRARIES)
    target_precompile_headers(${name} REUSE_FROM common)
    add_dependencies(${name} modules)
  endif()
endforeach()

# program(NAME SOURCES... [UP_TO MODULE]): a program with all modules, or only with those up to MODULE.
function(program name)
  cmake_parse_arguments(arg "" "UP_TO" "" ${ARGN})
  add_executable(${name} ${arg_UNPARSED_ARGUMENTS})
  foreach(library ${LIBRARIES})
    target_link_libraries(${name} PRIVATE ${library})
    if(library STREQUAL "${arg_UP_TO}")
      break()
    endif()
  endforeach()
endfunction()

# extra_program(NAME SOURCES... [UP_TO MODULE]): a program for developers. The default build leaves it out.
function(extra_program name)
  program(${name} EXCLUDE_FROM_ALL ${ARGN})
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  target_precompile_headers(${name} REUSE_FROM common)
endfunction()

# Adds a test program for each module (tests/MODULE), and one for the robots that play the game. The lowest modules are
# tested without the modules above them, all others with the whole game.
function(add_module_tests)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/support/[!.]*.cpp
    ${CMAKE_SOURCE_DIR}/tests/server/[!.]*.cpp)
  list(REMOVE_ITEM sources ${CMAKE_SOURCE_DIR}/tests/server/main.cpp)
  add_library(tests_support OBJECT ${sources})
  together(tests_support)
  target_include_directories(tests_support PUBLIC ${CMAKE_SOURCE_DIR}/src ${MADE} ${CMAKE_SOURCE_DIR}/tests)
  target_link_libraries(tests_support PUBLIC PkgConfig::LIBRARIES PkgConfig::SERVER GTest::gtest GTest::gmock)
  target_precompile_headers(tests_support PRIVATE ${COMMON_HEADERS} <gmock/gmock.h> <gtest/gtest.h>)
  foreach(module ${MODULES} robot)
    string(REPLACE / _ name ${module})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${module}/[!.]*.cpp)
    if(sources)
      set(up_to "")
      if(module MATCHES "^(engine|core|bridge|ui)$")
        set(up_to UP_TO ${module})
      elseif(module STREQUAL robot)
        set(up_to UP_TO app)  # The robots don't use devtools.
      endif()
      program(${name}_tests ${sources} ${up_to})
      together(${name}_tests)
      target_link_libraries(${name}_tests PRIVATE tests_support)
      target_precompile_headers(${name}_tests REUSE_FROM tests_support)
      add_dependencies(${name}_tests resources)
      if(module MATCHES "^(online|app|robot|monetization)$")  # The slowest tests: they start first, in 12 parts.
        foreach(share RANGE 11)
          add_test(NAME ${name}_${share} COMMAND ${name}_tests WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
          set_tests_properties(${name}_${share} PROPERTIES COST 1000
            ENVIRONMENT "GTEST_TOTAL_SHARDS=12;GTEST_SHARD_INDEX=${share}")
        endforeach()
      else()
        add_test(NAME ${name} COMMAND ${name}_tests WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
      endif()
    endif()
  endforeach()
endfunction()
