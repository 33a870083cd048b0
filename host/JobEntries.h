// What the driver leaves in the user's lists for the renderer of a job: logins, codes, boxes. The renderer of this host removes it when
// the job has ended, whichever way.
#pragma once
#include <array>
#include "host/PrinterDriver.h"

class JobEntries {
public:
    explicit JobEntries(PrinterDriver& driver);   // before the job starts
    ~JobEntries();
    JobEntries(const JobEntries&) = delete;
    JobEntries& operator=(const JobEntries&) = delete;

private:
    const std::unique_ptr<CPrinterData> m_printer;
    std::array<DWORD, 6> m_formerCounts{};   // of other jobs, by list
};
