// Where the program finds the build that it belongs to.
#pragma once
#include <filesystem>
#include <string>

std::filesystem::path BuildFolder();   // holds this program's folder and "modules"
std::string DefaultRoot();             // beside the build folder, so that every build has its own printers
