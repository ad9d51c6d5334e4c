# A room is a static library made of a folder. Rooms do not link each other: a program or test links all rooms
# up to the highest that it needs, as one group, since lower rooms call functions that higher ones define.

set(ROOMS "")

# room(name folder [ONLY_TOP] [EXTRA libraries...])
macro(room name folder)
  cmake_parse_arguments(ROOM "ONLY_TOP" "" "EXTRA" ${ARGN})
  if(ROOM_ONLY_TOP)
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  else()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  endif()
  if(sources)
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PRIVATE ${ROOM_EXTRA})
    if(NOT "${name}" STREQUAL "desk_qt") # Qt asks for options of its own
      precompiled(${name})
    endif()
    if(TARGET language)
      add_dependencies(${name} language)
    endif()
    list(APPEND ROOMS ${name})
  endif()
  set(${name}_ROOMS ${ROOMS}) # this room and all before it
endmacro()

# link_rooms(target [highest room]): links every room, or those up to the one named.
function(link_rooms target)
  set(rooms ${ROOMS})
  if(ARGC GREATER 1)
    set(rooms ${${ARGV1}_ROOMS})
  endif()
  list(JOIN rooms "," group)
  target_link_libraries(${target} PRIVATE "$<LINK_GROUP:RESCAN,${group}>" crypt)
endfunction()

file(GLOB_RECURSE APP_SOURCES CONFIGURE_DEPENDS src/app/*.cpp)

# What tests share. The stand-ins for rooms that are not linked come after all rooms, so that they are taken only for
# what no room defines.
function(support_for_tests)
  file(GLOB support CONFIGURE_DEPENDS tests/support/*.cpp)
  list(FILTER support EXCLUDE REGEX "/needs.cpp$")
  add_library(test_support STATIC EXCLUDE_FROM_ALL ${support})
  add_library(test_needs STATIC EXCLUDE_FROM_ALL tests/support/needs.cpp)
  foreach(library test_support test_needs)
    target_include_directories(${library} PRIVATE tests)
    add_dependencies(${library} language)
  endforeach()
  target_link_libraries(test_support INTERFACE GTest::gtest) # a journey is a test, also in a program without any
  precompiled(test_support)
  set_source_files_properties(tests/support/paths.cpp PROPERTIES COMPILE_DEFINITIONS
                              "OVRIN_SOURCE=\"${CMAKE_SOURCE_DIR}\";OVRIN_BUILD=\"${CMAKE_BINARY_DIR}\"")
endfunction()

# The tests in tests/<name>/, one program, with the rooms up to the one named. OPTIMISED is for those that do much
# work of their own, or look at the clock.
function(room_tests name highest)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS tests/${name}/*.cpp)
  if(NOT sources)
    return()
  endif()
  add_executable(test_${name} ${sources})
  target_include_directories(test_${name} PRIVATE tests)
  if(ARGV2 STREQUAL "OPTIMISED")
    precompiled(test_${name})
  else()
    precompiled_for_tests(test_${name})
  endif()
  target_link_libraries(test_${name} PRIVATE test_support)
  link_rooms(test_${name} ${highest})
  target_link_libraries(test_${name} PRIVATE test_needs GTest::gtest GTest::gmock GTest::gtest_main)
  if(TARGET language)
    add_dependencies(test_${name} language)
  endif()
  gtest_discover_tests(test_${name} DISCOVERY_MODE PRE_TEST TEST_PREFIX "${name}." PROPERTIES TIMEOUT 900
                       ENVIRONMENT "QT_QPA_PLATFORM=offscreen")
endfunction()

# benches/<name>.cpp, with what a folder of that name holds, becomes build/bench_<name>; they are built only by ./bench.
function(room_benches)
  file(GLOB benches CONFIGURE_DEPENDS benches/*.cpp)
  add_custom_target(benches)
  foreach(source ${benches})
    get_filename_component(name ${source} NAME_WE)
    file(GLOB more CONFIGURE_DEPENDS benches/${name}/*.cpp)
    add_executable(bench_${name} EXCLUDE_FROM_ALL ${source} ${more})
    target_include_directories(bench_${name} PRIVATE tests)
    target_link_libraries(bench_${name} PRIVATE test_support)
    link_rooms(bench_${name})
    target_link_libraries(bench_${name} PRIVATE test_needs sqlite3)
    add_dependencies(benches bench_${name})
  endforeach()
endfunction()
