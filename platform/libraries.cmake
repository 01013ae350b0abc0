# Only the headers are needed, because LazyLibav loads the libraries when a film is opened.
if(CMAKE_SYSTEM_PROCESSOR MATCHES "^(x86_64|aarch64)$")
    pkg_check_modules(libav REQUIRED libavformat libavcodec libswresample libavutil libswscale)
    target_include_directories(${target} SYSTEM PUBLIC ${libav_INCLUDE_DIRS})
    target_link_libraries(${target} PUBLIC ${CMAKE_DL_LIBS})
else()
    ambrel_packages(${target} libavformat libavcodec libswresample libavutil libswscale)
endif()
target_link_libraries(${target} PUBLIC duktape)
ambrel_packages(${target} sdl2 dbus-1)
ambrel_packages(${target} freetype2 fontconfig)
# -O2 does not vectorise the loop that converts pixels.
set_source_files_properties(platform/desktop/Window.cpp PROPERTIES COMPILE_OPTIONS -O3 SKIP_PRECOMPILE_HEADERS ON)
