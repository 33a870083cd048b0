#include "lists/JobLists.h"
#include <algorithm>
#include <functional>
#include <string_view>
#include <vector>
#include "api/ModelRecords.h"
#include "common/DebugLog.h"
#include "common/Handles.h"

namespace {

constexpr BYTE FROM_START = 0, FROM_PROMPT = 0, FROM_STORED_BOX = 1;

template<class Node>
void RememberJobID(CApiPrinterData& printerData, const char* szValueName, const JobList<Node>& list) {
    SecretText<char, nodefields::NAME_LENGTH + 1> id;
    if (!printerData.GetScrambledRegData(szValueName, id) || !id[0]) return;
    const MD_BASE* const pModel = printerData.GetModelHeader();
    const bool bNames = pModel && pModel->Flags7.Job_Storage_AlphaNumeric;
    RememberForJobs(printerData, list, [&](CCursorList<Node>& jobs) {
        const char* const szID = id;
        return bNames ? jobs.AddSecond(szID, FROM_START) : jobs.Add(szID, FROM_START);
    });
}

template<class Node>
bool StoreAnswer(CApiPrinterData& printerData, const JobList<Node>& list, const JobAnswers& answers) {
    if (!answers.Has<Node>()) return true;
    const auto store = [&] {
        return AddToJobList(printerData, list, [&](CCursorList<Node>& entries) {
            return answers.Look<Node>([&](const CCursorList<Node>& own) { return entries.AddCopies(own); });
        });
    };
    return store() || store();   // a call that was refused is tried once more
}

template<class Node>
void TakeBackAnswer(CApiPrinterData& printerData, const JobList<Node>& list, const JobAnswers& answers) {
    CCursorList<Node> entries;
    if (!answers.Has<Node>() || !(printerData.*list.pfnLoad)(&entries)) return;
    entries.RemoveTail();
    (printerData.*list.pfnSave)(&entries);
}

}   // namespace

bool StoreJobAnswers(CApiPrinterData& printerData, const JobAnswers& answers) {
    const PrinterLock lock(printerData.GetFullPrinterName());   // for all lists together: in each of them jobs have the same order
    std::vector<std::function<void()>> stored;                  // each takes one back
    const auto store = [&](const auto& list) {
        if (!StoreAnswer(printerData, list, answers)) return false;
        stored.push_back([&] { TakeBackAnswer(printerData, list, answers); });
        return true;
    };
    const bool bStored =
        store(JOB_ACCOUNTS) && store(JOB_LOGINS) && store(JOB_EMAILS) && store(PRIVATE_PRINTS) && store(STORED_JOBS) && store(JOB_BOXES);
    if (!bStored)
        for (const auto& takeBack : stored) takeBack();
    return bStored;
}

bool HasWaitingJobs(CApiPrinterData& printerData) {
    const std::vector<BYTE> info = ReadPrinterInfo(printerData.GetPrinterHandle(), 2);
    return info.empty() || reinterpret_cast<const PRINTER_INFO_2W*>(info.data())->cJobs;   // what can't be told to be gone is kept
}

void RememberBox(CApiPrinterData& printerData, WORD wNumber, const SecretString& password) {
    SecretText<char, sizeof(UserBoxNode::szBoxPassword) + 1> narrow;   // plain ASCII
    std::ranges::copy(std::u16string_view(password.Get()).substr(0, sizeof(UserBoxNode::szBoxPassword)), static_cast<char*>(narrow));
    RememberForJobs(printerData, JOB_BOXES, [&](CCursorList<UserBoxNode>& boxes) {
        const char* const szPassword = narrow;
        return boxes.Add(wNumber, szPassword, FROM_PROMPT);
    });
}

void UpdatePrivatePrintList(CApiPrinterData* pPrinterData) { RememberJobID(*pPrinterData, "JobId", PRIVATE_PRINTS); }
void UpdateJobStorageList(CApiPrinterData* pPrinterData) { RememberJobID(*pPrinterData, "JobJSId", STORED_JOBS); }

DWORD GetSpecificBox(CApiPrinterData& printerData) {
    DWORD dwNumber = 0;
    char szUnused[1] = {};
    return printerData.GetCustomBoxInfo("CustomBoxNumber", &dwNumber, szUnused, FALSE) ? dwNumber : 0;
}

BOOL SaveUserBoxLinkedListToReg(CApiPrinterData* pPrinterData) {
    const DWORD dwNumber = GetSpecificBox(*pPrinterData);
    if (!dwNumber) return FALSE;
    SecretText<char, sizeof(UserBoxNode::szBoxPassword) + 1> password;
    pPrinterData->GetCustomBoxInfo("CustomBoxPassword", nullptr, password, FALSE);
    DebugLogPrint("NtUI.cpp::SaveUserBoxLinkedListToReg - SaveUserBoxListToReg\n");
    return RememberForJobs(*pPrinterData, JOB_BOXES, [&](CCursorList<UserBoxNode>& boxes) {
        const char* const szPassword = password;
        return boxes.Add(static_cast<WORD>(dwNumber), szPassword, FROM_STORED_BOX);
    });
}
