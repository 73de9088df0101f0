# The rooms, lowest first: every folder of src/ is one, and none includes anything of a later one. Their .cpp files become
# object libraries, so that classes which only register themselves are never dropped by the linker. A room may be named
# before it exists. The game is whole without devtools: nobody includes it, and the robot is linked without it.
set(ROOMS engine core bridge ui profile economy board pieces render views merge progress fields world trade quests
  old_saves tutorial events monetization online live publisher windows/hud windows/shop windows/quests windows/events
  app devtools)

file(GLOB_RECURSE all CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/*.h ${CMAKE_SOURCE_DIR}/src/*.cpp)
find_package(Python3 REQUIRED COMPONENTS Interpreter)
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/rooms.stamp
  COMMAND ${Python3_EXECUTABLE} ${CMAKE_SOURCE_DIR}/cmake/check_rooms.py ${CMAKE_BINARY_DIR}/rooms.stamp ${ROOMS}
  DEPENDS ${all} ${CMAKE_SOURCE_DIR}/cmake/check_rooms.py ${CMAKE_SOURCE_DIR}/cmake/Rooms.cmake
  COMMENT "Looking for includes that go up" VERBATIM)

# board/piece_ids.h, from the table of pieces; it changes only with the ids that the code names.
set(MADE ${CMAKE_BINARY_DIR}/made)
file(GLOB scripts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/content/*.py)
set(CODE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/tests ${CMAKE_SOURCE_DIR}/bench)
list(TRANSFORM CODE APPEND /*.h OUTPUT_VARIABLE headers)
list(TRANSFORM CODE APPEND /*.cpp OUTPUT_VARIABLE sources)
file(GLOB_RECURSE code CONFIGURE_DEPENDS ${headers} ${sources})
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/piece_ids.stamp
  BYPRODUCTS ${MADE}/board/piece_ids.h
  COMMAND ${Python3_EXECUTABLE} ${CMAKE_SOURCE_DIR}/tools/content/piece_ids.py ${CMAKE_SOURCE_DIR}/content
    ${MADE}/board/piece_ids.h ${CODE}
  COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/piece_ids.stamp
  DEPENDS ${CMAKE_SOURCE_DIR}/content/chains.tsv ${scripts} ${code}
  COMMENT "Writing the ids of pieces" VERBATIM)

file(CONFIGURE OUTPUT ${MADE}/core/measurements.h CONTENT "#cmakedefine01 MEASUREMENTS\n")  # only performance.cpp asks
add_custom_target(rooms ALL DEPENDS ${CMAKE_BINARY_DIR}/rooms.stamp ${CMAKE_BINARY_DIR}/piece_ids.stamp)

file(WRITE ${CMAKE_BINARY_DIR}/common.cpp "")
add_library(common OBJECT ${CMAKE_BINARY_DIR}/common.cpp)
target_link_libraries(common PUBLIC PkgConfig::LIBRARIES)
target_precompile_headers(common PRIVATE ${COMMON_HEADERS})

# together(TARGET): its files are compiled a dozen at once, and see each other's names; `registered` is another in each.
function(together target)
  set_target_properties(${target} PROPERTIES
    UNITY_BUILD ${TOGETHER} UNITY_BUILD_BATCH_SIZE 12 UNITY_BUILD_UNIQUE_ID registered)
endfunction()

set(LIBRARIES "")
foreach(room ${ROOMS})
  string(REPLACE / _ name ${room})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${room}/*.cpp)
  list(REMOVE_ITEM sources ${CMAKE_SOURCE_DIR}/src/app/main.cpp)
  if(sources)
    list(APPEND LIBRARIES ${name})
    add_library(${name} OBJECT ${sources})
    together(${name})
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src ${MADE})
    target_link_libraries(${name} PUBLIC PkgConfig::LIBRARIES)
    target_precompile_headers(${name} REUSE_FROM common)
    add_dependencies(${name} rooms)
  endif()
endforeach()

# program(NAME SOURCES... [UP_TO ROOM]): with all rooms, or no later ones than that.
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

# extra_program(NAME SOURCES... [UP_TO ROOM]): one for who works on the game, built only when it is asked for.
function(extra_program name)
  program(${name} EXCLUDE_FROM_ALL ${ARGN})
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  target_precompile_headers(${name} REUSE_FROM common)
endfunction()

# The tests of each room (tests/ROOM) as a program of their own, and the robot that plays the game. The lowest rooms are
# tried alone, the others with the whole board.
function(add_room_tests)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/support/*.cpp ${CMAKE_SOURCE_DIR}/tests/server/*.cpp)
  list(REMOVE_ITEM sources ${CMAKE_SOURCE_DIR}/tests/server/main.cpp)
  add_library(tests_support OBJECT ${sources})
  together(tests_support)
  target_include_directories(tests_support PUBLIC ${CMAKE_SOURCE_DIR}/src ${MADE} ${CMAKE_SOURCE_DIR}/tests)
  target_link_libraries(tests_support PUBLIC PkgConfig::LIBRARIES PkgConfig::SERVER GTest::gtest GTest::gmock)
  target_precompile_headers(tests_support PRIVATE ${COMMON_HEADERS} <gmock/gmock.h> <gtest/gtest.h>)
  foreach(room ${ROOMS} robot)
    string(REPLACE / _ name ${room})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${room}/*.cpp)
    if(sources)
      set(up_to "")
      if(room MATCHES "^(engine|core|bridge|ui)$")
        set(up_to UP_TO ${room})
      elseif(room STREQUAL robot)
        set(up_to UP_TO app)  # who plays needs no tools
      endif()
      program(${name}_tests ${sources} ${up_to})
      together(${name}_tests)
      target_link_libraries(${name}_tests PRIVATE tests_support)
      target_precompile_headers(${name}_tests REUSE_FROM tests_support)
      add_dependencies(${name}_tests resources)
      if(room MATCHES "^(online|app|robot|monetization)$")  # these take longest: they begin first, in twelve shares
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
