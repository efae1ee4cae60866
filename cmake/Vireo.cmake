# Everything that is built here is built by the functions of this file. They carry every flag; no other build file sets one.
#
#   vireo_module(<name> USES <modules> PRIVATE <libraries>)      host/<name>: include/, src/, tests/
#   vireo_library(<name> TEXTS <prefix> <id> LIBS <libraries>)   libs/<name>: static, linked into each app that names it
#   vireo_app(<name> <prefix> ID <ids> GROUP <group> LIBS <libraries> TEST)   apps/...: one app library, its texts, its test
#   vireo_test(<name> SOURCES <files> LIBS <libraries>)          a test program; the three above call it for their tests/

option(VIREO_SANITIZE "Build with the address and undefined-behaviour sanitizers, as the tests do" OFF)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_COMPILE_OPTIONS_PIE -fPIC)  # tests too, so that one precompiled header serves all
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/lib)
set(VIREO_SHARE ${CMAKE_BINARY_DIR}/share)

if(VIREO_SANITIZE)
  add_compile_options(-Og -g1 -fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
  add_compile_definitions(VIREO_SANITIZE)
else()  # an overflow in a damaged file ends the program instead of running what stands in the file; it costs 1 %
  add_compile_options(-O2 -g1 -fstack-protector-strong -fstack-clash-protection -D_FORTIFY_SOURCE=2)
  add_link_options(-Wl,-z,relro,-z,now)
endif()
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)  # the program finds its libraries beside it, wherever the folder is moved to
# Records are set by the names of their members, the rest keeps its defaults: that is no missing initializer.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers)

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()
find_program(CCACHE ccache)
if(CCACHE)  # a second work tree builds almost wholly from the cache of the first
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
    CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_PCH_EXTSUM=1 ${CCACHE})
endif()

# Files with Boost.Geometry or Eigen take more than a gigabyte each: set_source_files_properties(... JOB_POOL_COMPILE heavy)
# is a target's matter in CMake, so a module with such files names them HEAVY and gets them in a target of their own.
set_property(GLOBAL PROPERTY JOB_POOLS heavy=3 link=3)
set(CMAKE_JOB_POOL_LINK link)

set(CMAKE_FIND_PACKAGE_TARGETS_GLOBAL ON)
find_package(PkgConfig REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark QUIET)
find_package(Threads REQUIRED)

# One precompiled header of std headers, which all targets reuse.
file(WRITE ${CMAKE_BINARY_DIR}/Std.cpp "")
add_library(vireo_std OBJECT ${CMAKE_BINARY_DIR}/Std.cpp)
target_precompile_headers(vireo_std PRIVATE ${CMAKE_SOURCE_DIR}/host/base/include/base/Std.h)
# What stands for its 95 MB in the cache's keys: reading them for each file took a second each time.
file(SHA256 ${CMAKE_SOURCE_DIR}/host/base/include/base/Std.h std)
foreach(kind gch pch)
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/CMakeFiles/vireo_std.dir/cmake_pch.hxx.${kind}.sum
    CONTENT "${std} ${CMAKE_CXX_COMPILER_VERSION}\n")
endforeach()

if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)  # or the compiler cache never finds a file that uses a precompiled header
  add_compile_options("$<$<COMPILE_LANGUAGE:CXX>:SHELL:-Xclang -fno-pch-timestamp>")
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)  # no path of this tree in the cache's keys
endif()

set(VIREO_HIDDEN -fvisibility=hidden -fvisibility-inlines-hidden)  # classes of libraries and apps: a name may stand in two
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  list(APPEND VIREO_HIDDEN -fno-gnu-unique)
endif()

# The rows of a catalogue that have a name, each as a line of C++ with its words behind it. Pattern: \\2 is the name, \\1 the
# number.
function(vireo_read_texts catalogue pattern texts messages)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${catalogue})
  file(READ ${catalogue} rows)
  string(REGEX REPLACE "\n#[^\n]*" "" rows "\n${rows}")
  string(REGEX REPLACE "\n([0-9]+) +([A-Za-z][A-Za-z0-9_]*) *= *([^\n]*)" "\n${pattern}  // \"\\3\"" rows "${rows}")
  string(REGEX REPLACE "\n[0-9][^\n]*" "" rows "${rows}")
  string(FIND "${rows}" "\n[messages]" end)
  string(SUBSTRING "${rows}" 0 ${end} first)
  string(REGEX REPLACE "^.*\n.messages." "" second "${rows}")
  string(REGEX REPLACE "\n+$" "" first "${first}")
  string(REGEX REPLACE "\n+$" "" second "${second}")
  set(${texts} "${first}" PARENT_SCOPE)
  set(${messages} "${second}" PARENT_SCOPE)
endfunction()

# <prefix>_Texts.h from texts.en.txt: an enumerator for each name, with its words. A row without a name gives own words to a
# text of the host. Written while configuring, so that editors find it before the first build. The prefix is the namespace, too,
# unless one is named behind the id.
function(vireo_texts target prefix id)
  set(namespace ${prefix} ${ARGN})
  list(GET namespace -1 namespace)
  set(catalogue ${CMAKE_CURRENT_SOURCE_DIR}/texts.en.txt)
  vireo_read_texts(${catalogue} "  \\2 = \\1," rows messages)
  file(RELATIVE_PATH catalogue ${CMAKE_SOURCE_DIR} ${catalogue})
  file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/texts/${prefix}_Texts.h @ONLY CONTENT [[
// Written by the build from @catalogue@: change the texts there.
#pragma once
#include "base/HostTexts.h"

namespace @namespace@ {
constexpr int @prefix@_APP_ID = @id@;

enum TextTokenT : unsigned {@rows@
};

template <class... A>
StringC Text(TextTokenT token, const A&... args) {
  return CatalogueText(@prefix@_APP_ID, token, args...);
}
}
]])
  target_include_directories(${target} PUBLIC ${CMAKE_CURRENT_BINARY_DIR}/texts)
endfunction()

# base/HostTexts.h: the same for the texts that all apps share, and for the messages that have a number
function(vireo_host_texts target catalogue)
  vireo_read_texts(${catalogue} "constexpr unsigned \\2 = \\1;" rows messages)
  string(REPLACE "\nconstexpr unsigned" "\nconstexpr int" messages "${messages}")
  file(RELATIVE_PATH catalogue ${CMAKE_SOURCE_DIR} ${catalogue})
  file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/texts/base/HostTexts.h @ONLY CONTENT [[
// Written by the build from @catalogue@: change the texts there.
#pragma once
#include "base/StringC.h"

// For HostText().@rows@

// For GUI::ShowHostMessage().@messages@
]])
  target_include_directories(${target} PUBLIC ${CMAKE_CURRENT_BINARY_DIR}/texts)
  set_property(GLOBAL APPEND PROPERTY VIREO_INCLUDES ${CMAKE_CURRENT_BINARY_DIR}/texts)
endfunction()

function(vireo_module name)
  cmake_parse_arguments(A "" "" "USES;PRIVATE;HEAVY" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS src/*.cpp src/*/*.cpp)
  set(heavy ${A_HEAVY})
  list(TRANSFORM heavy PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/)
  if(heavy)
    list(REMOVE_ITEM sources ${heavy})
  endif()
  if(NOT sources)  # nothing is built of it yet
    set(sources ${CMAKE_BINARY_DIR}/Std.cpp)
  endif()
  add_library(vireo_${name} OBJECT ${sources})
  set(targets vireo_${name})
  if(heavy)
    add_library(vireo_${name}_heavy OBJECT ${heavy})
    set_target_properties(vireo_${name}_heavy PROPERTIES JOB_POOL_COMPILE heavy)
    list(APPEND targets vireo_${name}_heavy)
  endif()
  foreach(target ${targets})
    target_precompile_headers(${target} REUSE_FROM vireo_std)
    target_include_directories(${target} PUBLIC include PRIVATE src)
    foreach(used ${A_USES})
      target_link_libraries(${target} PUBLIC vireo_${used})
    endforeach()
    target_link_libraries(${target} PRIVATE ${A_PRIVATE})
  endforeach()
  set_property(GLOBAL APPEND PROPERTY VIREO_OBJECTS ${targets})
  set_property(GLOBAL APPEND PROPERTY VIREO_INCLUDES ${CMAKE_CURRENT_SOURCE_DIR}/include)
  set_property(GLOBAL APPEND PROPERTY VIREO_LIBRARIES ${A_PRIVATE})
  file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp)
  if(tests)
    vireo_test(test_${name} SOURCES ${tests})
    target_include_directories(test_${name} PRIVATE src)
  endif()
  vireo_bench(${name} vireo ${A_PRIVATE})
endfunction()

# bench/*.cpp: a program of its own, built and run by hand, from a build without sanitizers
function(vireo_bench name)
  file(GLOB benchmarks CONFIGURE_DEPENDS bench/*.cpp)
  if(benchmarks AND benchmark_FOUND)
    add_executable(bench_${name} EXCLUDE_FROM_ALL ${benchmarks})
    target_precompile_headers(bench_${name} REUSE_FROM vireo_std)
    target_include_directories(bench_${name} PRIVATE src)
    target_link_libraries(bench_${name} PRIVATE ${ARGN} benchmark::benchmark)
  endif()
endfunction()

# libvireo.so: the objects of all modules
function(vireo_host)
  get_property(objects GLOBAL PROPERTY VIREO_OBJECTS)
  get_property(includes GLOBAL PROPERTY VIREO_INCLUDES)
  get_property(libraries GLOBAL PROPERTY VIREO_LIBRARIES)
  list(REMOVE_DUPLICATES libraries)
  list(TRANSFORM objects REPLACE "(.+)" "$<TARGET_OBJECTS:\\1>")
  add_library(vireo SHARED ${objects})
  target_include_directories(vireo PUBLIC ${includes})
  target_link_libraries(vireo PRIVATE ${libraries} Threads::Threads)
  set_target_properties(vireo PROPERTIES LINKER_LANGUAGE CXX)

  # What nearly every source of the apps and libraries includes: read once.
  add_library(vireo_common OBJECT ${CMAKE_BINARY_DIR}/Std.cpp)
  target_precompile_headers(vireo_common PRIVATE ${CMAKE_SOURCE_DIR}/host/Common.h)
  target_include_directories(vireo_common PRIVATE ${includes})
  target_compile_options(vireo_common PRIVATE ${VIREO_HIDDEN})
  list(TRANSFORM includes PREPEND -I)
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 -x c++ ${includes} -MM ${CMAKE_SOURCE_DIR}/host/Common.h
    OUTPUT_VARIABLE headers COMMAND_ERROR_IS_FATAL ANY)
  string(REGEX MATCHALL "(\\\\ |[^ \n])+\\.h" headers "${headers}")  # a change of another header leaves the cache as it is
  string(REPLACE "\\ " " " headers "${headers}")
  set(sums ${CMAKE_CXX_COMPILER_VERSION})
  foreach(header ${headers})
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${header})
    file(SHA256 ${header} sum)
    string(APPEND sums ${sum})
  endforeach()
  string(SHA256 sums "${sums}")
  foreach(kind gch pch)
    file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/vireo_common.dir/cmake_pch.hxx.${kind}.sum CONTENT "${sums}\n")
  endforeach()
endfunction()

# TEXTS: the library has texts of its own, which an app may take as its own ones too.
function(vireo_library name)
  cmake_parse_arguments(A "" "" "TEXTS;LIBS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  list(FILTER sources EXCLUDE REGEX "/(tests|bench)/")
  add_library(${name} STATIC ${sources})
  target_precompile_headers(${name} REUSE_FROM vireo_common)
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/libs)
  target_compile_options(${name} PRIVATE ${VIREO_HIDDEN})
  target_link_libraries(${name} PUBLIC vireo ${A_LIBS})
  file(GLOB res CONFIGURE_DEPENDS LIST_DIRECTORIES true res)
  foreach(library ${A_LIBS})
    get_target_property(inherited ${library} VIREO_RES)
    if(inherited)
      list(PREPEND res ${inherited})
    endif()
  endforeach()
  set_property(TARGET ${name} PROPERTY VIREO_RES ${res})
  if(A_TEXTS)
    list(GET A_TEXTS 1 id)
    vireo_texts(${name} ${A_TEXTS})
    vireo_resources(${name} ${id} ${CMAKE_CURRENT_SOURCE_DIR})
  endif()
  file(GLOB_RECURSE tests CONFIGURE_DEPENDS tests/*.cpp)
  if(tests)
    vireo_test(test_${name} SOURCES ${tests} LIBS ${name})
  endif()
endfunction()

add_custom_target(apps)  # every app library, without the tests

# Where an app stands in the main menu. Three of them say more: Exports stand in the list of exports, too, Imports start without a
# job, since they bring one, both within Exchange; from the app in Codes, within Collection, surveys get the code of a point.
set(VIREO_GROUPS StakeOut Inspection Stations Collection Codes Exchange Exports Imports)
file(GLOB groups ${VIREO_SHARE}/*/group.txt)
if(groups)  # an app may have lost its group since
  file(REMOVE ${groups})
endif()

# An app library. Its objects serve its test too, since its classes are hidden. The prefix is the namespace of the app's
# sources; one whose texts stand in a library names none. ID: the first one owns texts.en.txt and res/Icon.svg; a further one,
# which the same library offers, has its name in texts.<id>.en.txt and its picture in res/Icon.<id>.svg. GROUP: one of
# VIREO_GROUPS. TEST: an app for developers; vireo-field --app test_apps/<name>.so has it.
function(vireo_app name)
  cmake_parse_arguments(A "TEST" "GROUP" "ID;LIBS" ${ARGN})
  if(A_GROUP AND NOT A_GROUP IN_LIST VIREO_GROUPS)
    list(JOIN VIREO_GROUPS ", " groups)
    message(FATAL_ERROR "${name}: there is no group ${A_GROUP}, but ${groups}")
  endif()
  if(A_GROUP)
    foreach(id ${A_ID})
      get_property(owner GLOBAL PROPERTY VIREO_APP_${id})
      if(owner)
        message(FATAL_ERROR "${name}: ${owner} has the number ${id} already, see ./run --list")
      endif()
      set_property(GLOBAL PROPERTY VIREO_APP_${id} ${name})
      file(WRITE ${VIREO_SHARE}/${id}/group.txt ${A_GROUP})
    endforeach()
  endif()
  string(TOLOWER ${name} lower)
  file(GLOB_RECURSE sources RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS *.cpp)
  list(FILTER sources EXCLUDE REGEX "(^|/)(tests|bench)/")
  set(folder ${CMAKE_BINARY_DIR}/apps)
  set(option "")
  if(A_TEST)
    set(folder ${CMAKE_BINARY_DIR}/test_apps)
    set(option --app $<TARGET_FILE:${name}>)
  endif()
  add_library(${name}_objects OBJECT ${sources})
  target_precompile_headers(${name}_objects REUSE_FROM vireo_common)
  target_include_directories(${name}_objects PUBLIC ${CMAKE_CURRENT_SOURCE_DIR})
  target_compile_options(${name}_objects PRIVATE ${VIREO_HIDDEN})
  target_link_libraries(${name}_objects PUBLIC vireo ${A_LIBS})
  add_library(${name} SHARED $<TARGET_OBJECTS:${name}_objects>)
  set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${folder})
  target_link_libraries(${name} PRIVATE vireo ${A_LIBS})
  target_link_options(${name} PRIVATE -Wl,-Bsymbolic)
  if(A_GROUP)  # a number in BRANN_APP that isn't one of these would give an entry without a name
    list(TRANSFORM A_ID PREPEND -Wl,--require-defined=Start OUTPUT_VARIABLE starts)
    target_link_options(${name} PRIVATE ${starts})
  endif()
  list(POP_FRONT A_ID id)
  if(A_UNPARSED_ARGUMENTS)
    vireo_texts(${name}_objects ${A_UNPARSED_ARGUMENTS} ${id})
    target_include_directories(${name} INTERFACE ${CMAKE_CURRENT_BINARY_DIR}/texts)
  endif()
  vireo_resources(${name} ${id} ${CMAKE_CURRENT_SOURCE_DIR} ${A_LIBS})
  if(NOT A_TEST)
    add_dependencies(apps ${name})
  endif()
  foreach(further ${A_ID})
    configure_file(texts.${further}.en.txt ${VIREO_SHARE}/${further}/texts.en.txt COPYONLY)
    configure_file(res/Icon.${further}.svg ${VIREO_SHARE}/${further}/Icon.svg COPYONLY)
  endforeach()
  file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp)
  if(tests)
    vireo_test(test_${lower} SOURCES ${tests} $<TARGET_OBJECTS:${name}_objects> LIBS ${name}_objects)
    add_dependencies(test_${lower} ${name})
  endif()
  vireo_bench(${lower} ${name}_objects)
  file(GLOB scripts CONFIGURE_DEPENDS tests/*.script)
  set(with_script "")
  set(with_above --above ${CMAKE_SOURCE_DIR}/cmake/above.script)  # the user looks elsewhere before each line
  foreach(script ${scripts})  # the app as its users drive it, in the field software's own program
    get_filename_component(title ${script} NAME_WE)
    foreach(kind script above)
      set(test ${kind}_${lower}_${title})
      set(data ${CMAKE_CURRENT_BINARY_DIR}/${kind}_${title})
      add_test(NAME ${test} COMMAND vireo-field --script ${script} ${with_${kind}} --data ${data} ${option})
      add_test(NAME fresh_${test} COMMAND ${CMAKE_COMMAND} -E rm -rf ${data})
      set_tests_properties(fresh_${test} PROPERTIES FIXTURES_SETUP ${test})
      set_tests_properties(${test} PROPERTIES FIXTURES_REQUIRED ${test} TIMEOUT 600)
    endforeach()
  endforeach()
endfunction()

# <share>/<id>/: the texts beside the build file, everything in the res/ beside it, and the res/ of the libraries
function(vireo_resources target id folder)
  set(commands COMMAND ${CMAKE_COMMAND} -E make_directory ${VIREO_SHARE}/${id})
  foreach(library ${ARGN})
    get_target_property(res ${library} VIREO_RES)
    if(res)
      list(APPEND commands COMMAND ${CMAKE_COMMAND} -E copy_directory ${res} ${VIREO_SHARE}/${id})
    endif()
  endforeach()
  if(IS_DIRECTORY ${folder}/res)
    list(APPEND commands COMMAND ${CMAKE_COMMAND} -E copy_directory ${folder}/res ${VIREO_SHARE}/${id})
  endif()
  file(GLOB texts CONFIGURE_DEPENDS ${folder}/texts.??.txt)
  if(texts)
    list(APPEND commands COMMAND ${CMAKE_COMMAND} -E copy_if_different ${texts} ${VIREO_SHARE}/${id})
  endif()
  add_custom_target(${target}_resources ALL ${commands} COMMENT "Texts and pictures of ${id}" VERBATIM)
  add_dependencies(${target} ${target}_resources)
  get_property(former GLOBAL PROPERTY VIREO_RESOURCES_${id})  # one after the other: both may write the same files
  if(former)
    add_dependencies(${target}_resources ${former})
  endif()
  set_property(GLOBAL PROPERTY VIREO_RESOURCES_${id} ${target}_resources)
endfunction()

function(vireo_test name)
  cmake_parse_arguments(A "" "" "SOURCES;LIBS" ${ARGN})
  add_executable(${name} ${A_SOURCES})
  target_precompile_headers(${name} REUSE_FROM vireo_std)
  target_link_libraries(${name} PRIVATE ${A_LIBS} vireo GTest::gtest GTest::gtest_main)
  add_test(NAME ${name} COMMAND ${name})
  set_tests_properties(${name} PROPERTIES TIMEOUT 1800)  # where others fill the disk, a minute becomes ten
endfunction()
