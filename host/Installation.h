// Puts the driver of this build and its sample printers into a root folder, as an installer would. Repeating it updates them.
#pragma once
#include <string>
#include <vector>

inline constexpr char16_t DRIVER_FOLDER[] = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\";
inline constexpr char16_t DRIVER_MODULE[] = u"QVUU60_X.dll";

std::vector<std::string> InstallSamples(const std::string& root);   // names of the printers
