# What is published starts on desktops that lack our libraries or have other versions: players and plug-ins carry
# them along. These are built beside the programs, which read from a file what there is to link when they are ready.
# They stand before the engine, whose own libraries name those of this machine; what has been found already is not
# asked of these.
set(ARCHIVES ${CMAKE_BINARY_DIR}/archives)
set(packages libavcodec-dev libsdl2-dev libdbus-1-dev libexpat1-dev libtiff-dev libjpeg62-turbo-dev)

add_library(carried INTERFACE)
add_library(carried_by_players INTERFACE)
target_link_libraries(carried_by_players INTERFACE carried)
# The distribution's own archives of these two do not fit into a plug-in.
add_library(carried_tiff INTERFACE)

if(AMBREL_SANITIZE)
    target_link_libraries(carried_tiff INTERFACE tiff)
else()
    # A newer package is a reason to build them anew.
    execute_process(COMMAND dpkg-query -W ${packages} OUTPUT_VARIABLE versions ERROR_QUIET)
    file(CONFIGURE OUTPUT ${ARCHIVES}.packages CONTENT "${versions}")
    # Where they cannot be had, `built` is missing, and the next build tries again.
    add_custom_command(OUTPUT ${ARCHIVES}/players.link ${ARCHIVES}/tiff.link ${ARCHIVES}/built
        COMMAND ${CMAKE_SOURCE_DIR}/scripts/archives.sh ${ARCHIVES}
        DEPENDS ${CMAKE_SOURCE_DIR}/scripts/archives.sh ${ARCHIVES}.packages
        COMMENT "Building the libraries of published programs" VERBATIM)
    add_custom_target(archives DEPENDS ${ARCHIVES}/players.link)

    target_link_options(carried INTERFACE -static-libstdc++ -static-libgcc
        -Wl,--exclude-libs,ALL -Wl,--as-needed -Wl,--gc-sections)
    add_library(carried_libc OBJECT ${CMAKE_SOURCE_DIR}/players/small/CarriedLibc.cpp)
    target_link_libraries(carried INTERFACE $<TARGET_OBJECTS:carried_libc> libz.a)

    add_library(carried_libav STATIC ${CMAKE_SOURCE_DIR}/players/small/CarriedLibav.cpp)
    target_include_directories(carried_libav PRIVATE ${CMAKE_SOURCE_DIR})
    add_library(shown_libav OBJECT ${CMAKE_SOURCE_DIR}/players/small/ShownLibav.cpp)
    target_link_options(carried_by_players INTERFACE -Wl,--export-dynamic-symbol=AmbrelCarriedLibav)
    target_link_libraries(carried_by_players INTERFACE
        $<TARGET_OBJECTS:shown_libav> carried_libav "-Wl,@\"${ARCHIVES}/players.link\"")
    target_link_libraries(carried_tiff INTERFACE "-Wl,@\"${ARCHIVES}/tiff.link\"")
    foreach(part players tiff)
        set_property(TARGET carried_by_players carried_tiff APPEND PROPERTY
            INTERFACE_LINK_DEPENDS ${ARCHIVES}/${part}.link)
    endforeach()
    add_dependencies(carried_by_players archives)
    add_dependencies(carried_tiff archives)
endif()

# What is published stays small: its names go into a file beside it, where debuggers find them.
function(ambrel_names_apart target)
    if(AMBREL_SANITIZE)
        return()
    endif()
    set(file $<TARGET_FILE:${target}>)
    add_custom_command(TARGET ${target} POST_BUILD
        COMMAND ${CMAKE_OBJCOPY} --only-keep-debug ${file} ${file}.debug
        COMMAND ${CMAKE_OBJCOPY} --strip-all --add-gnu-debuglink=${file}.debug ${file} VERBATIM)
endfunction()

# A library that the programs load; it shows them its one function.
function(ambrel_plugin name folder)
    add_library(${name} MODULE ${ARGN})
    set_target_properties(${name} PROPERTIES PREFIX "" CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON
        LIBRARY_OUTPUT_DIRECTORY ${SUITE}/PlugIns/${folder})
    target_link_options(${name} PRIVATE -Wl,--exclude-libs,ALL -Wl,--as-needed -Wl,--gc-sections)
    if(NOT AMBREL_SANITIZE)
        # First of all: what the C++ library needs of itself, it would else take from those of our files that have it,
        # and with them all that these need.
        target_link_options(${name} PRIVATE -l:libstdc++.a)
    endif()
    target_link_libraries(${name} PRIVATE carried)
    ambrel_names_apart(${name})
endfunction()
