// The model records of one printer as lists that tell what is available and installed. The lists belong to this object; it
// must not outlive the model data that the printer data hold.
#pragma once
#include <optional>
#include <vector>
#include "modeldata/ModelTables.h"
#include "modeldata/ModelTests.h"

class CApiPrinterData;

class CPrinterCommonData {
public:
    explicit CPrinterCommonData(CApiPrinterData* pPrinterData);

    // FALSE, with a count of 0, when the model has no records of the kind.
    BOOL GetPaperSizeList(MODEL_FLAG_ENTRY** ppList, DWORD* pdwCount);     // flag: the printer can take the size now
    BOOL GetMediaSourceList(MODEL_FLAG_ENTRY** ppList, DWORD* pdwCount);   // flags: by the call below
    BOOL GetOutputBinList(MODEL_FLAG_ENTRY** ppList, DWORD* pdwCount);
    BOOL GetDeviceOptionList(MODEL_OPTION_ENTRY** ppList, DWORD* pdwCount);
    BOOL GetMediaTypeList(MD_MEDIATYPE** ppList, DWORD* pdwCount);   // TRUE and empty for a model without media types
    BOOL GetFinishingList(MD_FINISHING** ppList, DWORD* pdwCount);

    // Mark what is there with a set of installed options.
    BOOL SetMediaSourceInstallFlag(MODEL_FLAG_ENTRY* pList, DWORD dwCount, DWORD dwInstalledOptions);
    BOOL SetOutputBinInstallFlag(MODEL_FLAG_ENTRY* pList, DWORD dwCount, DWORD dwInstalledOptions);

    // The kind that the installed option is named after; nothing for models without such an option: their setup tells it.
    std::optional<WORD> GetNamedPunchUnit();

    MD_ENTRYCODE* GetEntryCodeRecord();                            // of the options that are installed; null without a printer setup
    MD_ENTRYCODE* FindEntryCodeRecord(DWORD dwInstalledOptions);   // else the first one
    MD_PDLRESOLUTION* GetPDLResolutionRecord(WORD wPDL);           // else the first one

    void GetModelFamily(DWORD* pdwFamily, DWORD* pdwNumber);                      // as the device picture counts them
    DWORD GetDeviceOptionLevel(const MODEL_OPTION_ENTRY* pList, DWORD dwCount);   // class of the installed finisher, 0 to 3
    // The device picture's word: see DevicePicture.h.
    DWORD GetDeviceOptionFlags(const MODEL_OPTION_ENTRY* pList, DWORD dwCount, BYTE bByState);
    DWORD GetMediaSourceFlags(const MODEL_FLAG_ENTRY* pList, DWORD dwCount, DWORD dwFlags);

private:
    template<class Entry>
    bool Start(Entry** ppList, DWORD* pdwCount) const;   // every list begins empty; false when it stays so
    template<class Record, class Test>
    Record* FindRecord(WORD wKind, Test test);   // else the first one
    template<class Entry, class Make>
    BOOL GetList(WORD wKind, std::vector<Entry>* pEntries, Make make, Entry** ppList, DWORD* pdwCount);

    CApiPrinterData* m_pPrinterData;
    MD_BASE* m_pBase;
    std::vector<MODEL_FLAG_ENTRY> m_papers, m_sources, m_bins;
    std::vector<MODEL_OPTION_ENTRY> m_options;
    std::vector<MD_MEDIATYPE> m_mediaTypes;
    std::vector<MD_FINISHING> m_finishings;
};
