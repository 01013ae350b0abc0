# What is published starts on desktops that lack our libraries or have other versions: players and plug-ins carry
# them along. They stand before the engine, whose own libraries name those of this machine; what has been found
# already is not asked of these.
add_library(carried INTERFACE)
add_library(carried_by_players INTERFACE)
target_link_libraries(carried_by_players INTERFACE carried)

# The distribution's own archives of these two do not fit into a plug-in.
add_library(carried_tiff INTERFACE)

set(ARCHIVES ${CMAKE_BINARY_DIR}/archives)
if(NOT AMBREL_SANITIZE AND EXISTS ${ARCHIVES}/version)
    target_link_options(carried INTERFACE -s -static-libstdc++ -static-libgcc
        -Wl,--exclude-libs,ALL -Wl,--as-needed -Wl,--gc-sections)
    target_link_libraries(carried INTERFACE libz.a)
    # Plug-ins ask the player for its libraries.
    target_sources(carried_by_players INTERFACE ${CMAKE_SOURCE_DIR}/players/small/CarriedLibav.cpp)
    target_link_options(carried_by_players INTERFACE -Wl,--export-dynamic-symbol=AmbrelLibavFunction)
    target_link_directories(carried_by_players INTERFACE ${ARCHIVES}/lib)
    target_link_libraries(carried_by_players INTERFACE libavformat.a libavcodec.a libswscale.a libswresample.a
        libavutil.a libdav1d.a libSDL2.a libdbus-1.a libfontconfig.a libexpat.a libfreetype.a libpng16.a libbrotlidec.a
        libbrotlicommon.a)
endif()
if(NOT AMBREL_SANITIZE AND EXISTS ${ARCHIVES}/lib/libtiff.a)
    target_link_libraries(carried_tiff INTERFACE ${ARCHIVES}/lib/libtiff.a ${ARCHIVES}/lib/libjpeg.a
        libwebp.a libzstd.a liblzma.a libjbig.a libdeflate.a libz.a m)
else()
    target_link_libraries(carried_tiff INTERFACE tiff)
endif()

# A library that the programs load; it shows them its one function.
function(ambrel_plugin name folder)
    add_library(${name} MODULE ${ARGN})
    set_target_properties(${name} PROPERTIES PREFIX "" CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON
        LIBRARY_OUTPUT_DIRECTORY ${SUITE}/PlugIns/${folder})
    target_link_options(${name} PRIVATE -Wl,--exclude-libs,ALL -Wl,--as-needed -Wl,--gc-sections)
    target_link_libraries(${name} PRIVATE carried)
endfunction()
