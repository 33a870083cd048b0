// The maker's maintenance service. An installer program beside the driver adds and removes it.
#pragma once
#include <string>

// Does nothing where an administrator switched the installer off. Nobody waits for its end; a failure is only logged.
// The checkpoint is the letter that stands in the log.
void RunServiceInstaller(const std::u16string& parameters, char chCheckpoint);

bool IsInstallerSkipEnabled();   // what an administrator chose, read once
bool EndServiceInstallers();     // those that run; false when one of them doesn't end in time
