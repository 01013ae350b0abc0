ambrel_packages(${target} zlib minizip)
