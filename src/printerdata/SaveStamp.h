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

// Of a choice for everybody, which users follow: newer than the former one and what they have chosen in its place. While the clock is
// behind, their stamps count on within its second.
template<class Record, class Former>
void RenewForAll(Record& record, const Former& former) {
    constexpr ULONGLONG SECOND = 1 << 8;
    const ULONGLONG ullNext = (GetSaveStamp(former) / SECOND + 1) * SECOND;
    if (GetSaveStamp(record) < ullNext) SetSaveStamp(record, ullNext);
}
