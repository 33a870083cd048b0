// The model records of one printer as lists that tell what is available and installed. The lists belong to this object; it
// must not outlive the model data that the printer data hold.
#pragma once
#include <optional>
#include <span>
#include <vector>
#include "api/ModelIds.h"
#include "modeldata/ModelTables.h"
#include "modeldata/ModelTests.h"

class CApiPrinterData;

class CPrinterCommonData {
public:
    explicit CPrinterCommonData(CApiPrinterData* pPrinterData);

    // Empty when the model has no records of the kind.
    std::span<const MODEL_FLAG_ENTRY> GetPaperSizeList();     // flag: the printer can take the size now
    std::span<const MODEL_FLAG_ENTRY> GetMediaSourceList();   // flag: what was marked last
    std::span<const MODEL_FLAG_ENTRY> GetOutputBinList();
    std::span<const MODEL_OPTION_ENTRY> GetDeviceOptionList();
    std::span<const MD_MEDIATYPE> GetMediaTypeList();
    std::span<const MD_FINISHING> GetFinishingList();

    // The same lists, with a flag on what is there with a set of installed options.
    std::span<const MODEL_FLAG_ENTRY> MarkInstalledSources(DWORD dwInstalledOptions);
    std::span<const MODEL_FLAG_ENTRY> MarkInstalledBins(DWORD dwInstalledOptions);

    MD_ENTRYCODE* GetEntryCodeRecord();                            // of the options that are installed; null without a printer setup
    MD_ENTRYCODE* FindEntryCodeRecord(DWORD dwInstalledOptions);   // else the first one
    MD_PDLRESOLUTION* GetPDLResolutionRecord(WORD wPDL);           // else the first one

    void GetModelFamily(DWORD* pdwFamily, DWORD* pdwNumber);                   // as the device picture counts them
    DWORD GetDeviceOptionLevel(std::span<const MODEL_OPTION_ENTRY> options);   // class of the installed finisher, 0 to 3
    // The device picture's word: see DevicePicture.h.
    DWORD GetDeviceOptionFlags(std::span<const MODEL_OPTION_ENTRY> options, BYTE bByState);
    DWORD GetMediaSourceFlags(std::span<const MODEL_FLAG_ENTRY> sources, DWORD dwFlags);

    WORD GetPunchUnit(const PRINTER_SETUP& setup);   // the holes that are made, if there is a unit

private:
    // The installed option that is named after its holes. PUNCHUNIT_NONE: it isn't installed; nothing: the model has none by such a name.
    std::optional<PunchUnit> FindNamedPunchUnit();
    template<class Record, class Test>
    Record* FindRecord(WORD wKind, Test test);   // else the first one
    template<class Entry, class Make>
    std::span<Entry> GetList(WORD wKind, std::vector<Entry>* pEntries, Make make);

    CApiPrinterData* m_pPrinterData;
    MD_BASE* m_pBase;
    std::vector<MODEL_FLAG_ENTRY> m_papers, m_sources, m_bins;
    std::vector<MODEL_OPTION_ENTRY> m_options;
    std::vector<MD_MEDIATYPE> m_mediaTypes;
    std::vector<MD_FINISHING> m_finishings;
};
