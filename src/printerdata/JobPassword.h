// A job's password as the printers read it: the format of "openssl enc -aes-256-cbc -md sha256 -a -A", with the passphrase
// that the installation shares with its printers.
#pragma once
#include <optional>
#include <string>

std::optional<std::string> EncryptJobPasswordText(const char* szPassword);   // none without a passphrase, or when the crypto library fails
