ambrel_archives(${target} libjpeg lcms2)
ambrel_packages(${target} zlib)
# The pixel loops are written for the vectoriser, which -O2 leaves half asleep.
set_source_files_properties(engine/display/Blits.cpp engine/display/files/Inflater.cpp engine/display/PixelFilter.cpp
    engine/display/PixelRows.cpp engine/display/files/PngFilters.cpp engine/display/ScaledPicture.cpp
    PROPERTIES COMPILE_OPTIONS -O3 SKIP_PRECOMPILE_HEADERS ON)
