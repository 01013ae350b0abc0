# Creates a target for each folder in levels.txt. Source files are found automatically. A folder can contain
# two additional files:
#   libraries.cmake   links libraries that are not in a lower level
#   CMakeLists.txt    adds other targets, e.g. a program, a plug-in or generated data

# Lists the sources in `folder`, except tests and sources of other folders in levels.txt.
function(ambrel_sources result folder others)
    file(GLOB_RECURSE sources RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS ${folder}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/(tests|fuzz|bench)/")
    foreach(other ${others})
        if(NOT other STREQUAL folder AND other MATCHES "^${folder}/")
            list(FILTER sources EXCLUDE REGEX "^${other}/")
        endif()
    endforeach()
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

# Links a target to packages found by pkg-config.
function(ambrel_packages target)
    foreach(package ${ARGN})
        string(MAKE_C_IDENTIFIER pkg_${package} id)
        pkg_check_modules(${id} REQUIRED IMPORTED_TARGET GLOBAL ${package})
        target_link_libraries(${target} PUBLIC PkgConfig::${id})
    endforeach()
endfunction()

# Does the same, but builds the libraries into the program, because published programs also run on computers
# with other versions of them.
function(ambrel_archives target)
    ambrel_packages(${target} ${ARGN})
    foreach(package ${ARGN})
        string(MAKE_C_IDENTIFIER pkg_${package} id)
        find_library(${id}_ARCHIVE lib${${id}_LIBRARIES}.a)
        if(${id}_ARCHIVE)
            set_target_properties(PkgConfig::${id} PROPERTIES INTERFACE_LINK_LIBRARIES "${${id}_ARCHIVE}")
        endif()
    endforeach()
endfunction()

# Adds a program of the suite and places it where an installation has it.
function(ambrel_program name)
    add_executable(${name} ${ARGN})
    target_link_libraries(${name} PRIVATE ambrel_engine)
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${SUITE})
endfunction()

# Builds files into a program. Each file has a number: "::RESOURCE:167" opens the file given after 167. The
# program must call AddProgramResources once.
function(ambrel_resources target)
    set(code ${CMAKE_CURRENT_BINARY_DIR}/${target}Resources.cpp)
    # The labels are declared as hidden, because they are local. Otherwise, compilers for ARM would use the global offset
    # table, which gives wrong addresses for local labels.
    set(data "")
    set(calls "")
    set(files)
    while(ARGN)
        list(POP_FRONT ARGN number file)
        cmake_path(GET file FILENAME name)
        string(APPEND data "[[gnu::visibility(\"hidden\")]] extern const uint8_t "
            "resource${number}[], resource${number}End[];\n"
            "asm(R\"(.section .rodata\nresource${number}: .incbin \"${file}\"\nresource${number}End:\n.previous)\");\n")
        string(APPEND calls "    ambrel::AddResource(${number}, {resource${number}, resource${number}End});\n"
            "    ambrel::SetResourceFileName(${number}, \"${name}\");\n")
        list(APPEND files ${file})
    endwhile()
    file(CONFIGURE OUTPUT ${code} CONTENT "#include \"engine/host/files/ResourceNames.h\"
#include \"engine/host/files/VeltroFile.h\"\n
extern \"C\" {\n${data}}\n
void AddProgramResources() {\n${calls}}\n")
    set_source_files_properties(${code} PROPERTIES OBJECT_DEPENDS "${files}")
    target_sources(${target} PRIVATE ${code})
endfunction()

# Adds one test program for all tests in a folder.
function(ambrel_tests name folder)
    file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(tests AND GTest_FOUND)
        list(APPEND tests ${CMAKE_SOURCE_DIR}/tests/support/main.cpp)
        list(REMOVE_DUPLICATES tests)
        add_executable(test_${name} ${tests})
        target_link_libraries(test_${name} PRIVATE ${ARGN} GTest::gmock)
        set_target_properties(test_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})
        target_compile_definitions(test_${name} PRIVATE AMBREL_SOURCE="${CMAKE_SOURCE_DIR}"
            AMBREL_SUITE="${SUITE}")
        # Do not optimise, because compiling tests takes longer than running them.
        target_compile_options(test_${name} PRIVATE -O0)
        target_precompile_headers(test_${name} REUSE_FROM test_headers)
        # Run the tests of the editor in several parts at the same time, because they take longest.
        set(parts 1)
        if(name STREQUAL editor)
            set(parts 4)
        endif()
        foreach(part RANGE 1 ${parts})
            math(EXPR index "${part} - 1")
            set(test ${name})
            if(parts GREATER 1)
                string(APPEND test _${part})
            endif()
            add_test(NAME ${test} COMMAND test_${name})
            set_tests_properties(${test} PROPERTIES TIMEOUT 1800
                ENVIRONMENT "GTEST_TOTAL_SHARDS=${parts};GTEST_SHARD_INDEX=${index}")
        endforeach()
    endif()
endfunction()

# Precompiles headers that almost all source files include.
function(ambrel_headers name)
    file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
    add_library(${name} OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
    target_compile_definitions(${name} PRIVATE _REENTRANT) # same flags as for SDL 2
    target_precompile_headers(${name} PRIVATE ${ARGN})
endfunction()

function(ambrel_folders)
    set(AMBREL_HEADERS <algorithm> <functional> <map> <memory> <optional> <span> <string> <vector>)
    ambrel_headers(standard_headers ${AMBREL_HEADERS})
    if(GTest_FOUND)
        ambrel_headers(test_headers <gtest/gtest.h>)
        target_compile_options(test_headers PRIVATE -O0 -fPIE) # same options as for programs
        target_link_libraries(test_headers PRIVATE GTest::gtest)
    endif()
    file(STRINGS ${CMAKE_SOURCE_DIR}/cmake/levels.txt lines REGEX "^[0-9]")
    set(folders ${lines})
    list(TRANSFORM folders REPLACE "^[0-9]+ " "")

    add_library(ambrel_engine INTERFACE)
    set(below) # libraries of lower levels, highest level first
    set(same) # libraries of the current level
    set(current 0)
    foreach(line ${lines})
        string(REGEX MATCH "^([0-9]+) (.*)$" line "${line}")
        set(level ${CMAKE_MATCH_1})
        set(folder ${CMAKE_MATCH_2})
        if(NOT level EQUAL current)
            set(below ${same} ${below})
            set(same)
            set(current ${level})
        endif()
        string(REPLACE "/" "_" name ${folder})
        if(level LESS_EQUAL 10)
            ambrel_sources(sources ${folder} "${folders}")
            if(sources)
                add_library(${name} STATIC ${sources})
                target_precompile_headers(${name} REUSE_FROM standard_headers)
                target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
                target_link_libraries(${name} PUBLIC ${below})
                if(EXISTS ${CMAKE_SOURCE_DIR}/${folder}/libraries.cmake)
                    set(target ${name})
                    include(${folder}/libraries.cmake)
                endif()
                list(APPEND same ${name})
                target_link_libraries(ambrel_engine INTERFACE ${name})
                ambrel_tests(${name} ${folder}/tests ${name})
            endif()
        endif()
        if(EXISTS ${CMAKE_SOURCE_DIR}/${folder}/CMakeLists.txt)
            add_subdirectory(${folder})
        endif()
    endforeach()

    # Folders without a level. They use the libraries of all others, so they come last.
    file(GLOB more RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS
        assets/CMakeLists.txt plugins/*/CMakeLists.txt tools/*/CMakeLists.txt)
    foreach(file ${more} bench/CMakeLists.txt fuzz/CMakeLists.txt)
        get_filename_component(folder ${file} DIRECTORY)
        add_subdirectory(${folder})
    endforeach()
    # ./run builds one of these targets: the whole suite, or only the player.
    add_custom_target(player DEPENDS AmbrelPlayer samples)
    add_custom_target(suite DEPENDS player AmbrelMedia AmbrelPlay SoloRunner setupfinish gfx skins documentation
        gallery)
    ambrel_tests(suite tests ambrel_engine)
    if(TARGET test_suite)
        add_dependencies(test_suite samples AmbrelPlay AmbrelPlayer SoloRunner setupfinish)
    endif()
endfunction()
