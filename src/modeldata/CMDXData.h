// The model data of one printer model, indexed for the option interface.
#pragma once
#include <memory>
#include <span>
#include <vector>
#include "api/ModelRecords.h"
#include "modeldata/ModelTables.h"

class CMDXData {
public:
    using Records = std::vector<MD_RECORD*>;

    // The set of installed options whose output bins count as installed, from the next load on. Without one all bins do.
    void SetEntryCode(DWORD dwEntryCode);

    // A model description or compiled model data. FALSE also for data with a broken record; the object then holds those before it.
    BOOL LoadModelFileA(const char* szPath);
    BOOL LoadModelFileW(const WCHAR* szPath);
    BOOL TakeRecords(std::vector<BYTE> modelData);   // of a model that is loaded already

    MD_BASE* GetHeaderRecord() const { return m_pHeader; }
    DWORD GetHeaderSize() const { return sizeof(MD_BASE); }
    BOOL CopyHeaderRecord(void* pBuffer) const;
    std::unique_ptr<BYTE[]> CreateCapsBlock() const;

    const Records& GetRecords(ModelRecordKind nKind) const { return m_records[nKind]; }   // in the order of the model data
    // Null: the model has none such.
    MD_PAPERSIZE* FindPaperSizeById(WORD wPaperID) const;
    MD_PAPERSIZE* FindPaperSizeByIndex(WORD wIndex) const;
    MD_MEDIATYPE* FindMediaTypeById(WORD wMediaTypeID) const;
    MD_OUTPUTBIN* FindOutputBinByIndex(WORD wIndex) const;
    MD_FINISHING* GetFinishingAt(DWORD dwPosition) const;
    MD_PAPERSOURCE* GetMediaSourceAt(DWORD dwPosition) const;     // of either layout
    MD_PDLRESOLUTION* FindPDLResolutionRecord(WORD wPDL) const;   // else the first one
    BOOL IsPDLResolutionSupported(WORD wPDL, LONG nResolution) const;
    BOOL GetDeviceOptionAt(WORD wPosition, DEVICE_OPTION_INFO* pEntry) const;

    // Each fills one entry a record and answers their number; the caller sizes the array by GetRecords.
    DWORD GetPaperSizeTable(MEDIA_TABLE_ENTRY* pEntries) const;
    DWORD GetPaperSizeTableEx(MEDIA_TABLE_ENTRY_EX* pEntries) const;
    DWORD GetOutputBinTable(OUTPUTBIN_TABLE_ENTRY* pEntries) const;
    DWORD GetOutputBinTableEx(OUTPUTBIN_TABLE_ENTRY_EX* pEntries) const;
    DWORD GetMediaSourceTable(MEDIASOURCE_TABLE_ENTRY* pEntries) const;
    DWORD GetDeviceOptionTable(DEVICE_OPTION_INFO* pEntries) const;

    std::span<const MD_WORD> GetMemorySizes() const;
    std::span<const MD_WORD> GetRAMDiskSizes() const;

    WORD GetMaxCustomLength() const { return m_wMaxCustomLength; }   // of the first paper source, 0.1 mm; 0xFFFF: no source
    WORD GetMaxCustomWidth() const { return m_wMaxCustomWidth; }

private:
    void Clear();
    void IndexRecords();
    DWORD GetOutputBinFlags(const MD_OUTPUTBIN& bin) const;
    bool IsOutputBinInstalled(DWORD dwPosition) const { return dwPosition < 32 && (m_dwInstalledBins >> dwPosition & 1); }

    std::vector<BYTE> m_modelData;   // all records stand in here
    MD_BASE* m_pHeader = nullptr;
    Records m_records[MD_KIND_COUNT];
    bool m_bEntryCodeSet = false;
    DWORD m_dwEntryCode = 0;
    DWORD m_dwInstalledBins = ~DWORD{0};   // bit n: output bin n
    WORD m_wMaxCustomLength = 0xFFFF, m_wMaxCustomWidth = 0xFFFF;
};
