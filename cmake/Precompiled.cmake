# Most of the time that a source file takes goes into the headers of the standard library and of GoogleTest. They are
# compiled once for the program and once for the tests. Our own headers are not among them: a change to one of those
# compiles only what includes it.
set(standard_headers algorithm array charconv cmath cstdint cstring filesystem fstream functional map memory numeric
                     optional ranges set span sstream string string_view unordered_map utility variant vector)
list(TRANSFORM standard_headers REPLACE ".+" "<\\0>")
file(CONFIGURE OUTPUT precompiled.cpp CONTENT "")
add_compile_options(-fpch-preprocess) # without it the compiler cache passes such files by

add_library(standard_headers OBJECT ${CMAKE_BINARY_DIR}/precompiled.cpp)
target_precompile_headers(standard_headers PRIVATE ${standard_headers})

function(precompiled target)
  target_precompile_headers(${target} REUSE_FROM standard_headers)
endfunction()

if(NOT GTest_FOUND)
  return()
endif()

# Optimising the macros of tests takes far longer than running them as they are.
add_library(test_headers OBJECT EXCLUDE_FROM_ALL ${CMAKE_BINARY_DIR}/precompiled.cpp)
target_precompile_headers(test_headers PRIVATE ${standard_headers} <gmock/gmock.h> <gtest/gtest.h>)
target_compile_options(test_headers PRIVATE -O0)
target_link_libraries(test_headers PRIVATE GTest::gtest GTest::gmock)

function(precompiled_for_tests target)
  target_compile_options(${target} PRIVATE -O0)
  target_precompile_headers(${target} REUSE_FROM test_headers)
endfunction()
