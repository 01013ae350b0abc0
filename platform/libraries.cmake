ambrel_packages(${target} openal libavformat libavcodec libswresample libavutil libswscale)
ambrel_packages(${target} duktape)
ambrel_packages(${target} sdl2 dbus-1 x11)
ambrel_packages(${target} freetype2 fontconfig)
