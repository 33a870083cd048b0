/*
 * Derives folders from the running program's path: /w/build/host/tool gives /w/build and
 * /w/build-root.
 */
#include "host/Places.h"

std::filesystem::path BuildFolder() { return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path(); }

std::string DefaultRoot() { return BuildFolder().string() + "-root"; }
