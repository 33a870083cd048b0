/*
 * Keeps a model's data as one block of bytes and answers look-ups and tables from lists of
 * pointers into it, one list for each record kind. Both file loaders end in TakeRecords, which
 * swaps in the new block and lets IndexRecords fill the lists and derive the header, the custom
 * paper limits and the installed bins. A new load frees the old block, so record pointers handed
 * out earlier must not be used after it. SetEntryCode has to come before the load it is meant for,
 * because the code is read only while indexing.
 */
#include "modeldata/CMDXData.h"
#include <algorithm>
#include <cstdio>
#include <cstring>
#include "common/Files.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelCache.h"
#include "modeldata/ModelLookup.h"

namespace {
// Gives the first match in the order of the model data. The cast isn't checked: the caller must
// name the record type that belongs to the list's kind.
template<class Record, class Test>
Record* FindRecord(const CMDXData::Records& records, Test test) {
    for (MD_RECORD* pRecord : records)
        if (test(*reinterpret_cast<Record*>(pRecord))) return reinterpret_cast<Record*>(pRecord);
    return nullptr;
}

template<class Record>
Record* GetRecordAt(const CMDXData::Records& records, SIZE_T nPosition) {
    return nPosition < records.size() ? reinterpret_cast<Record*>(records[nPosition]) : nullptr;
}

// Can't check the size of pEntries, which must have room for records.size() entries. make also
// gets the position, because installed bins are told by position and not by a number in the
// record.
template<class Record, class Entry, class Make>
DWORD FillTable(const CMDXData::Records& records, Entry* pEntries, Make make) {
    DWORD dwPosition = 0;
    for (const MD_RECORD* pRecord : records) {
        pEntries[dwPosition] = make(*reinterpret_cast<const Record*>(pRecord), dwPosition);
        ++dwPosition;
    }
    return dwPosition;
}

float Millimetres(WORD wTenths) { return static_cast<float>(wTenths) / 10; }

DEVICE_OPTION_INFO MakeOptionInfo(const MD_DEVICEOPTION& option, DWORD = 0) {
    return {option.Description, option.StringID, option.Path, option.Confliction, option.Requirement};
}
}

// ---- loading ------------------------------------------------------------------------------------------------------------
void CMDXData::SetEntryCode(DWORD dwEntryCode) {
    m_bEntryCodeSet = true;
    m_dwEntryCode = dwEntryCode;
}

BOOL CMDXData::LoadModelFileA(const char* szPath) {
    const std::u16string path = WidenName(szPath);
    return !path.empty() && LoadModelFileW(path.c_str());
}

BOOL CMDXData::LoadModelFileW(const WCHAR* szPath) {
    // Clearing comes before the path is tested, so a failed load leaves no records of the former
    // model.
    Clear();
    if (!szPath) return FALSE;
    const bool bDescription = IsModelDescription(szPath);
    std::vector<BYTE> modelData = bDescription ? LoadModelDescription("CMDXData", szPath) : ReadCompiledModel(szPath);
    if (modelData.empty()) {
        // Only a compiled file that can be opened but gives no data is reported; one that can't be
        // opened fails without a message.
        if (!bDescription && OpenForReading(szPath)) std::puts("Invalid PPD Header");
        return FALSE;
    }
    return TakeRecords(std::move(modelData));
}

BOOL CMDXData::TakeRecords(std::vector<BYTE> modelData) {
    Clear();
    m_modelData = std::move(modelData);
    // Indexing comes before the check, so that the records ahead of a broken one can be used
    // although the answer is FALSE. The block must already be in m_modelData, since the lists
    // point into that vector's memory.
    IndexRecords();
    if (ModelBlock(m_modelData).IsWhole()) return TRUE;
    std::puts("Invalid MD_SIGNATURE");
    return FALSE;
}

void CMDXData::Clear() {
    // Everything goes back to its initial value, which makes the bins count as installed again,
    // except the entry code: that is carried over to the next load.
    CMDXData empty;
    empty.m_bEntryCodeSet = m_bEntryCodeSet;
    empty.m_dwEntryCode = m_dwEntryCode;
    *this = std::move(empty);
}

void CMDXData::IndexRecords() {
    for (MD_RECORD* pRecord : ModelBlock(m_modelData)) {
        // A kind beyond the known ones would index past the end of m_records, so such records stay
        // in the block but in no list.
        if (pRecord->Kind < MD_KIND_COUNT) m_records[pRecord->Kind].push_back(pRecord);
    }
    if (const Records& headers = m_records[MD_KIND_BASE]; !headers.empty()) m_pHeader = AsRecord<MD_BASE>(headers.back());
    for (const MD_RECORD* pSource : m_records[MD_KIND_PAPERSOURCE]) {
        // The limits come from the source whose own Index is 0, wherever it stands in the list.
        // Without one both stay 0xFFFF.
        if (pSource->Index != 0) continue;
        const MEDIASOURCE_TABLE_ENTRY source = DecodePaperSource(pSource, 0);
        m_wMaxCustomLength = source.wMaxLength;
        m_wMaxCustomWidth = source.wMaxWidth;
    }
    for (const MD_RECORD* pRecord : m_records[MD_KIND_ENTRYCODE]) {
        const auto& code = *AsRecord<MD_ENTRYCODE>(pRecord);
        // Without a matching record the mask keeps all its bits. With entry code 5 and a record
        // whose OptionMask is 5 and OutputEntryCode 3, only the bins at positions 0 and 1 remain
        // installed.
        if (m_bEntryCodeSet && code.OptionMask == m_dwEntryCode) m_dwInstalledBins = code.OutputEntryCode;
    }
}

// ---- header ---------------------------------------------------------------------------------------------------------------
BOOL CMDXData::CopyHeaderRecord(void* pBuffer) const {
    if (!m_pHeader || !pBuffer) return FALSE;
    std::memcpy(pBuffer, m_pHeader, GetHeaderSize());
    return TRUE;
}

std::unique_ptr<BYTE[]> CMDXData::CreateCapsBlock() const {
    constexpr SIZE_T CAPS_SIZE = 524;
    enum Caps : DWORD { CAPS_PRINTER = 1, CAPS_COLOR = 2, CAPS_BOOKLET = 4 };
    DWORD dwCaps = CAPS_PRINTER;
    if (m_pHeader && m_pHeader->Flags1.ColorDevice) dwCaps |= CAPS_COLOR;
    if (m_pHeader && m_pHeader->Flags1.Booklet) dwCaps |= CAPS_BOOKLET;
    // make_unique zeroes the block, so only the first four bytes need to be set: a colour device
    // with booklet gets 1 | 2 | 4 = 7.
    auto pCaps = std::make_unique<BYTE[]>(CAPS_SIZE);
    std::memcpy(pCaps.get(), &dwCaps, sizeof dwCaps);
    return pCaps;
}

// ---- single records ----------------------------------------------------------------------------------------------------------
MD_PAPERSIZE* CMDXData::FindPaperSizeById(WORD wPaperID) const {
    return FindRecord<MD_PAPERSIZE>(m_records[MD_KIND_PAPERSIZE], [=](const auto& paper) { return paper.ValueID == wPaperID; });
}

MD_PAPERSIZE* CMDXData::FindPaperSizeByIndex(WORD wIndex) const {
    return FindRecord<MD_PAPERSIZE>(m_records[MD_KIND_PAPERSIZE], [=](const auto& paper) { return paper.Header.Index == wIndex; });
}

MD_MEDIATYPE* CMDXData::FindMediaTypeById(WORD wMediaTypeID) const {
    return FindRecord<MD_MEDIATYPE>(m_records[MD_KIND_MEDIATYPE], [=](const auto& media) { return media.ValueID == wMediaTypeID; });
}

MD_OUTPUTBIN* CMDXData::FindOutputBinByIndex(WORD wIndex) const {
    return FindRecord<MD_OUTPUTBIN>(m_records[MD_KIND_OUTPUTBIN], [=](const auto& bin) { return bin.Header.Index == wIndex; });
}

MD_FINISHING* CMDXData::GetFinishingAt(DWORD dwPosition) const {
    return GetRecordAt<MD_FINISHING>(m_records[MD_KIND_FINISHING], dwPosition);
}

MD_PAPERSOURCE* CMDXData::GetMediaSourceAt(DWORD dwPosition) const {
    return GetRecordAt<MD_PAPERSOURCE>(m_records[MD_KIND_PAPERSOURCE], dwPosition);
}

MD_PDLRESOLUTION* CMDXData::FindPDLResolutionRecord(WORD wPDL) const {
    const Records& records = m_records[MD_KIND_PDLRESOLUTION];
    auto* pFound = FindRecord<MD_PDLRESOLUTION>(records, [=](const auto& resolution) { return resolution.PDLID == wPDL; });
    // The first record stands in for an unknown language, so a caller that needs an exact match
    // must compare PDLID itself, as IsPDLResolutionSupported does.
    return pFound ? pFound : GetRecordAt<MD_PDLRESOLUTION>(records, 0);
}

BOOL CMDXData::IsPDLResolutionSupported(WORD wPDL, LONG nResolution) const {
    const MD_PDLRESOLUTION* pResolution = FindPDLResolutionRecord(wPDL);
    if (!pResolution || pResolution->PDLID != wPDL) return FALSE;
    // NumRes comes from the model data and may exceed the array; the smaller number keeps the loop
    // inside RangeRes.
    const DWORD dwCount = std::min<DWORD>(pResolution->NumRes, std::size(pResolution->RangeRes));
    for (DWORD n = 0; n < dwCount; ++n)
        if (pResolution->RangeRes[n] == nResolution) return TRUE;
    return FALSE;
}

BOOL CMDXData::GetDeviceOptionAt(WORD wPosition, DEVICE_OPTION_INFO* pEntry) const {
    const auto* pOption = GetRecordAt<MD_DEVICEOPTION>(m_records[MD_KIND_DEVICEOPTION], wPosition);
    if (!pOption || !pEntry) return FALSE;
    *pEntry = MakeOptionInfo(*pOption);
    return TRUE;
}

// ---- tables ---------------------------------------------------------------------------------------------------------------------
DWORD CMDXData::GetPaperSizeTable(MEDIA_TABLE_ENTRY* pEntries) const {
    return FillTable<MD_PAPERSIZE>(m_records[MD_KIND_PAPERSIZE], pEntries, [](const auto& paper, DWORD) -> MEDIA_TABLE_ENTRY {
        return {paper.ValueID, Millimetres(paper.PageSizeWidth), Millimetres(paper.PageSizeLength)};
    });
}

DWORD CMDXData::GetPaperSizeTableEx(MEDIA_TABLE_ENTRY_EX* pEntries) const {
    return FillTable<MD_PAPERSIZE>(m_records[MD_KIND_PAPERSIZE], pEntries, [](const auto& paper, DWORD) -> MEDIA_TABLE_ENTRY_EX {
        return {paper.ValueID, paper.StringID, Millimetres(paper.PageSizeWidth), Millimetres(paper.PageSizeLength)};
    });
}

DWORD CMDXData::GetOutputBinFlags(const MD_OUTPUTBIN& bin) const {
    DWORD dwFlags = 0;
    if (bin.Mailbox) dwFlags |= BINFLAG_MAILBOX;
    DWORD dwDirection = bin.Direction;
    // Finisher is a position in the finishing list, with 0 for none, so the first finishing record
    // can't be reached this way. A position past the end gives null, and the bin is then treated
    // as one without a finisher.
    if (const MD_FINISHING* pFinisher = bin.Finisher ? GetFinishingAt(bin.Finisher) : nullptr) {
        if (pFinisher->Staple) dwFlags |= BINFLAG_STAPLE;
        if (pFinisher->Offset) dwFlags |= BINFLAG_OFFSET;
        if (pFinisher->Punch) dwFlags |= BINFLAG_PUNCH;
        if (pFinisher->BookletStitch) dwFlags |= BINFLAG_BOOKLET;
        // The finisher's direction replaces that of the bin: a bin with direction 1 and a finisher
        // with direction 2 counts as face up.
        dwDirection = pFinisher->Direction;
    }
    constexpr DWORD FACE_UP = 2;
    return dwDirection == FACE_UP ? dwFlags | BINFLAG_FACE_UP : dwFlags;
}

DWORD CMDXData::GetOutputBinTable(OUTPUTBIN_TABLE_ENTRY* pEntries) const {
    return FillTable<MD_OUTPUTBIN>(m_records[MD_KIND_OUTPUTBIN], pEntries,
                                   [this](const auto& bin, DWORD dwPosition) -> OUTPUTBIN_TABLE_ENTRY {
                                       // Bit n of the installed bins belongs to the record at
                                       // position n, so the position is passed and not
                                       // Header.Index.
                                       return {bin.Header.Index, bin.ValueID, GetOutputBinFlags(bin), IsOutputBinInstalled(dwPosition), 0};
                                   });
}

DWORD CMDXData::GetOutputBinTableEx(OUTPUTBIN_TABLE_ENTRY_EX* pEntries) const {
    return FillTable<MD_OUTPUTBIN>(
        m_records[MD_KIND_OUTPUTBIN], pEntries, [this](const auto& bin, DWORD dwPosition) -> OUTPUTBIN_TABLE_ENTRY_EX {
            return {bin.Header.Index, bin.StringID, bin.ValueID, GetOutputBinFlags(bin), IsOutputBinInstalled(dwPosition), 0};
        });
}

DWORD CMDXData::GetMediaSourceTable(MEDIASOURCE_TABLE_ENTRY* pEntries) const {
    // Sources come in more than one layout, so they are passed on as plain records and decoded one
    // by one instead of being cast to MD_PAPERSOURCE.
    return FillTable<MD_RECORD>(m_records[MD_KIND_PAPERSOURCE], pEntries,
                                [](const auto& source, DWORD dwPosition) { return DecodePaperSource(&source, dwPosition); });
}

DWORD CMDXData::GetDeviceOptionTable(DEVICE_OPTION_INFO* pEntries) const {
    return FillTable<MD_DEVICEOPTION>(m_records[MD_KIND_DEVICEOPTION], pEntries, MakeOptionInfo);
}

// ---- memory ---------------------------------------------------------------------------------------------------------------------------
std::span<const MD_WORD> CMDXData::GetMemorySizes() const { return GetSizes(GetRecordAt<MD_MEMORY>(m_records[MD_KIND_MEMORY], 0)); }
std::span<const MD_WORD> CMDXData::GetRAMDiskSizes() const { return GetSizes(GetRecordAt<MD_MEMORY>(m_records[MD_KIND_RAMDISK], 0)); }
