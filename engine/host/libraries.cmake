ambrel_archives(${target} minizip)
ambrel_packages(${target} zlib)
