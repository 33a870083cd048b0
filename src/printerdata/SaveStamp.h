// When settings were saved, in the records that hold them: the newer ones win. On a computer that only connects to the
// printer the stamp counts on, since its clock may differ from the server's.
#pragma once
#include "platform/kernel.h"

template<class Record>
void StampNow(Record& record) {
    SYSTEMTIME now;
    GetSystemTime(&now);
    record.dwSaveDate = DWORD{now.wYear} << 16 | now.wMonth << 8 | now.wDay;
    record.dwSaveTime = DWORD{now.wHour} << 24 | now.wMinute << 16 | now.wSecond << 8;
}

template<class Record>
ULONGLONG GetSaveStamp(const Record& record) {
    return ULONGLONG{record.dwSaveDate} << 32 | record.dwSaveTime;
}

template<class Record>
void SetSaveStamp(Record& record, ULONGLONG ullStamp) {
    record.dwSaveDate = static_cast<DWORD>(ullStamp >> 32);
    record.dwSaveTime = static_cast<DWORD>(ullStamp);
}

// Newer than the other record, also when both are saved within a second.
template<class Record, class Former>
void StampAfter(Record& record, const Former& former) {
    StampNow(record);
    if (GetSaveStamp(record) <= GetSaveStamp(former)) SetSaveStamp(record, GetSaveStamp(former) + 1);
}
