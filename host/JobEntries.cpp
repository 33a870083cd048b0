#include "host/JobEntries.h"
#include "common/PrinterLock.h"
#include "lists/JobLists.h"

namespace {

template<class Use>
void ForEachList(Use use) {   // with its number
    std::size_t number = 0;
    const auto useNext = [&](const auto& list) { use(list, number++); };
    (useNext(JOB_ACCOUNTS), useNext(JOB_LOGINS), useNext(JOB_EMAILS), useNext(PRIVATE_PRINTS), useNext(STORED_JOBS), useNext(JOB_BOXES));
}

}   // namespace

JobEntries::JobEntries(PrinterDriver& driver) : m_printer(driver.OpenSettings()) {
    if (!HasWaitingJobs(*m_printer)) return;   // then nobody needs what is there
    ForEachList([&]<class Node>(const JobList<Node>& list, std::size_t number) {
        CCursorList<Node> entries;
        if ((m_printer.get()->*list.pfnLoad)(&entries)) m_formerCounts[number] = entries.GetCount();
    });
}

JobEntries::~JobEntries() {
    const PrinterLock lock(m_printer->GetFullPrinterName());
    if (!lock) return;
    ForEachList([&]<class Node>(const JobList<Node>& list, std::size_t number) {
        CCursorList<Node> entries;
        if (!(m_printer.get()->*list.pfnLoad)(&entries) || entries.GetCount() <= m_formerCounts[number]) return;
        while (entries.GetCount() > m_formerCounts[number]) entries.RemoveTail();
        (m_printer.get()->*list.pfnSave)(&entries);
    });
}
