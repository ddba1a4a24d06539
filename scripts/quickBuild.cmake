# What keeps builds quick: the faster linker, and a compiler cache that all checkouts on a machine share. Both are
# used where they are installed.
find_program(TAVO_LLD ld.lld)
if(TAVO_LLD)
  add_link_options(-fuse-ld=lld)
endif()

# Without these settings the cache tells checkouts apart by their paths, and refuses precompiled headers.
find_program(TAVO_CCACHE ccache)
if(TAVO_CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${TAVO_CCACHE})
endif()
