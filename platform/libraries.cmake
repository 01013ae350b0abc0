ambrel_packages(${target} openal libavformat libavcodec libswresample libavutil)
