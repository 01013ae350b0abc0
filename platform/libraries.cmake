ambrel_packages(${target} openal libavformat libavcodec libswresample libavutil)
ambrel_packages(${target} duktape)
