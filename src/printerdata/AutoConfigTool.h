// Where the older tool for automatic configuration is noted for the whole machine.
#pragma once

inline constexpr char AUTOCONFIG_TOOL_KEY[] = "Software\\Wow6432Node\\Velmora Drun\\BIDI Support\\";
inline constexpr char AUTOCONFIG_TOOL_FOLDER[] = "InstallPath";
