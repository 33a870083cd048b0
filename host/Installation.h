// Puts the driver of this build and its sample printers into a root folder, as an installer would. Repeating it updates them.
#pragma once
#include <string>
#include <vector>

inline constexpr char16_t DRIVER_FOLDER[] = u"C:\\Windows\\System32\\spool\\drivers\\ARM64\\3\\";
inline constexpr char16_t DRIVER_MODULE[] = u"QVUU60_X.dll";

std::vector<std::string> InstallSamples(const std::string& root);   // names of the printers

// For a new printer whose modules bring no page for quick printing: the preferences would open behind it, on the second page.
void LeaveOutQuickPrintPage(const std::u16string& printer);

// Copies a plug-in into the driver's folder and has it register itself with the printer. Throws with the reason when it doesn't.
void InstallPlugIn(const std::string& printer, const std::string& file);
void RemovePlugIn(const std::string& printer, const std::string& file);   // its file stays: other printers may use it
