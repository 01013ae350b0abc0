# Libraries that are linked into published players and plug-ins, because other computers may not have them or
# have other versions. They are built while the programs are compiled. The linker reads their names from a
# file that is written at the end of this build. Must be included before the engine, whose libraries use those
# of this system.
set(ARCHIVES ${CMAKE_BINARY_DIR}/archives)
set(packages libavcodec-dev libsdl2-dev libdbus-1-dev libexpat1-dev libtiff-dev libjpeg62-turbo-dev)

add_library(carried INTERFACE)
add_library(carried_by_players INTERFACE)
target_link_libraries(carried_by_players INTERFACE carried)
# Libraries of the picture plug-in. It needs its own libtiff and libjpeg, because the static ones of the
# distribution cannot be linked into a plug-in.
add_library(carried_tiff INTERFACE)

if(AMBREL_SANITIZE)
    target_link_libraries(carried_tiff INTERFACE tiff)
else()
    # Rebuild the libraries if a package was updated.
    execute_process(COMMAND dpkg-query -W ${packages} OUTPUT_VARIABLE versions ERROR_QUIET)
    file(CONFIGURE OUTPUT ${ARCHIVES}.packages CONTENT "${versions}")
    # If their sources cannot be downloaded, `built` is missing and the next build tries again.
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

# Moves debug symbols to a separate file, so that published programs stay small. Debuggers find it
# automatically.
function(ambrel_names_apart target)
    if(AMBREL_SANITIZE)
        return()
    endif()
    set(file $<TARGET_FILE:${target}>)
    add_custom_command(TARGET ${target} POST_BUILD
        COMMAND ${CMAKE_OBJCOPY} --only-keep-debug ${file} ${file}.debug
        COMMAND ${CMAKE_OBJCOPY} --strip-all --add-gnu-debuglink=${file}.debug ${file} VERBATIM)
endfunction()

# Defines a plug-in, i.e. a library that programs load at run time. It exports a single function.
function(ambrel_plugin name folder)
    add_library(${name} MODULE ${ARGN})
    set_target_properties(${name} PROPERTIES PREFIX "" CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON
        LIBRARY_OUTPUT_DIRECTORY ${SUITE}/PlugIns/${folder})
    target_link_options(${name} PRIVATE -Wl,--exclude-libs,ALL -Wl,--as-needed -Wl,--gc-sections)
    if(NOT AMBREL_SANITIZE)
        # Must come first. Otherwise, symbols needed by the C++ library would be taken from our own object
        # files, which would add everything these depend on.
        target_link_options(${name} PRIVATE -l:libstdc++.a)
    endif()
    target_link_libraries(${name} PRIVATE carried)
    ambrel_names_apart(${name})
endfunction()
