// Secrets that belong to an installation and stand in no source: the installer makes them once, and whoever must read
// what another installation stored, or configure printers, copies them. They are values of the driver's key.
#pragma once
#include "common/DriverKey.h"
#include "common/Secrets.h"

struct InstallationSecret {
    const char* szValueName;
    DWORD dwType;     // REG_BINARY: any bytes but 0; REG_SZ: printable ASCII
    DWORD cbSecret;   // exactly this long
};
inline constexpr InstallationSecret SCRAMBLER_PAD{"ScramblerPad", REG_BINARY, 32};
inline constexpr InstallationSecret SCRAMBLER_KEY{"ScramblerKey", REG_SZ, 14};
inline constexpr InstallationSecret JOB_PASSWORD_PASSPHRASE{"JobPasswordPassphrase", REG_SZ, 29};   // the printers know it too
using SecretBytes = SecretText<BYTE, 33>;   // room for each of them and a terminator

// Both answer the registry's result code, ERROR_INVALID_DATA for a value that is there in another form.
LONG ReadInstallationSecret(const InstallationSecret& secret, SecretBytes& bytes);
LONG CreateInstallationSecrets();   // makes the missing ones
