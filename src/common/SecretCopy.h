// A copy of a record that has passwords among its members, wiped at the end of its scope.
#pragma once
#include "common/Secrets.h"

template<class Record>
struct SecretCopy : Record {
    SecretCopy(const Record& record) : Record(record) {}
    SecretCopy(const SecretCopy&) = default;
    SecretCopy& operator=(const SecretCopy&) = default;
    ~SecretCopy() { WipeMemory(static_cast<Record*>(this), sizeof(Record)); }
};
