// Bounds-checked access to the two files of the binary model database. Both are held in memory whole.
#pragma once
#include <span>
#include <vector>
#include "api/UdmRecords.h"

class UdmRecordFile {
public:
    bool OpenDatabase(const WCHAR* szPath);
    std::span<const BYTE> ReadRecord(DWORD dwSection, WORD wRecord) const;   // empty when there is none inside the file
    const UDM_PAPERAREA* ReadPaperGeometry(DWORD dwNumber) const;

private:
    struct Section {
        UDM_SECTION Head;
        std::vector<std::span<const BYTE>> records;
    };
    void CollectRecords(Section* pSection) const;
    const Section* FindSection(DWORD dwSection) const;

    std::vector<BYTE> m_file;
    std::vector<Section> m_sections;
};

class UdmModelIndex {
public:
    bool OpenModelIndex(const WCHAR* szPath);   // false also for an index without models
    bool ReadModelEntry(const char* szModel);   // chooses the model whose lists are found
    bool HasModelList(DWORD dwSection) const { return FindModelList(dwSection).data(); }
    std::span<const UDM_RECORDNUMBER> FindModelList(DWORD dwSection) const;

private:
    std::vector<BYTE> m_file;
    std::span<const BYTE> m_lists;   // of the chosen model
};
