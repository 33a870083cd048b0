/*
 * Keeps a list of tabs and carries it to and from a private block of the device mode, as one zlib
 * stream of TabRecords. Saving packs the enabled records together and compresses them; loading
 * decompresses up to a limit, cuts the result into records and ends their texts. Both directions
 * share RunStream, which gathers the output block by block.
 */
#include "tabprint/CTabPrint.h"
#include <zlib.h>
#include <algorithm>
#include <cstring>
#include <iterator>
#include "api/ApiObject.h"
#include "tabprint/ReAllocBuffer.h"

namespace {

constexpr DWORD MOST_STORED = 64;   // more is no list that this driver wrote

// A missing block is set up empty and looked up once more. The answer can still be null, so the
// caller has to check it.
PD_HEADER* FindTabBlock(CApiPrinterData& printer) {
    PD_HEADER* pBlock = printer.GetPrivateBlock(PD_ID_TABINSERT, 0);
    if (pBlock) return pBlock;
    printer.SetTabInsertBlock(nullptr, 0);
    return printer.GetPrivateBlock(PD_ID_TABINSERT, 0);
}

void TerminateTexts(TabRecord& tab) {
    // The last character of each line is given up for the terminator, since stored bytes needn't
    // contain one.
    constexpr SIZE_T END = std::size(TabRecord{}.wszLine1) - 1;
    tab.wszLine1[END] = tab.wszLine2[END] = tab.wszLine3[END] = 0;
}

// One run of zlib over a whole input. "run" gets the stream with room for output and answers its code.
template<class Run>
int RunStream(z_stream& stream, ReAllocBuffer& result, ULONGLONG cbMost, Run run) {
    BYTE abOutput[ReAllocBuffer::BLOCK_SIZE];
    ULONGLONG cbTotal = 0;
    // Each round offers zlib the whole buffer again; the stream itself remembers how far the input
    // has been read.
    for (;;) {
        stream.next_out = abOutput;
        stream.avail_out = sizeof abOutput;
        const int nCode = run(stream);
        // The subtraction can't wrap, as the loop ends as soon as cbTotal reaches cbMost.
        const ULONGLONG cbMade = std::min<ULONGLONG>(sizeof abOutput - stream.avail_out, cbMost - cbTotal);
        // Z_BUF_ERROR means that zlib could get no further: the input ended before its stream did,
        // which counts as bad data.
        if (nCode != Z_OK && nCode != Z_STREAM_END) return nCode == Z_BUF_ERROR ? Z_DATA_ERROR : nCode;
        if (cbMade && !result.WriteToBuffer(abOutput, static_cast<DWORD>(cbMade))) return Z_MEM_ERROR;
        cbTotal += cbMade;
        // Reaching the limit counts as success too, so the caller gets the first cbMost bytes of a
        // longer stream.
        if (nCode == Z_STREAM_END || cbTotal == cbMost) return Z_STREAM_END;
    }
}

z_stream OpenStream(std::span<const BYTE> input) {
    // The zeros matter: with null allocation functions zlib uses its own.
    z_stream stream = {};
    stream.next_in = const_cast<BYTE*>(input.data());   // zlib only reads it
    stream.avail_in = static_cast<uInt>(input.size());
    return stream;
}

}   // namespace

// Either pointer may be null; its part then keeps the defaults, zeroed settings or an empty list.
CTabPrint::CTabPrint(const PD_MAIN* pMain, CApiPrinterData* pPrinterData) {
    SetTabSettings(pMain);
    LoadTabs(pPrinterData);
}

void* CTabPrint::ScalarDeletingDestructor(unsigned nFlags) { return DestroyApiObject(this, nFlags); }

// ---- the list -----------------------------------------------------------------------------------------------------------------

BYTE CTabPrint::AddTab(const TabRecord* pTab) {
    if (!pTab) return FALSE;
    m_tabs.push_back(*pTab);
    return TRUE;
}

BYTE CTabPrint::RemoveTab(DWORD dwIndex) {
    if (dwIndex >= m_tabs.size()) return FALSE;
    m_tabs.erase(std::next(m_tabs.begin(), dwIndex));
    return TRUE;
}

BYTE CTabPrint::RemoveAllTabs() {
    m_tabs.clear();
    return TRUE;
}

BYTE CTabPrint::CopyTabs(const CTabPrint* pOther) {
    if (!pOther) return FALSE;
    m_tabs = pOther->m_tabs;
    m_settings = pOther->m_settings;
    return TRUE;
}

// Walks the list from its start. Pointers got here have to be fetched again after LoadTabs or
// CopyTabs, which replace the tabs.
TabRecord* CTabPrint::GetTab(DWORD dwIndex) { return dwIndex < m_tabs.size() ? &*std::next(m_tabs.begin(), dwIndex) : nullptr; }

BYTE CTabPrint::SetTabSettings(const PD_MAIN* pMain) {
    if (!pMain) return FALSE;
    m_settings = pMain->Tab;
    return TRUE;
}

// ---- in the current device mode -------------------------------------------------------------------------------------------------

BYTE CTabPrint::LoadTabs(CApiPrinterData* pPrinterData) {
    if (!pPrinterData) return FALSE;
    // A missing or unreadable block gives no tabs, so the list is emptied then rather than kept.
    const std::vector<TabRecord> tabs = LoadTabsFromDevMode(*pPrinterData);
    m_tabs.assign(tabs.begin(), tabs.end());
    return TRUE;
}

BYTE CTabPrint::SaveTabsToDevMode(CApiPrinterData* pPrinterData) {
    if (!pPrinterData) return FALSE;
    std::vector<TabRecord> enabled;
    std::ranges::copy_if(m_tabs, std::back_inserter(enabled), [](const TabRecord& tab) { return tab.bEnabled != 0; });
    // With no tab enabled this still makes a short valid stream, so saving an empty list replaces
    // the one stored before.
    const auto stream = Compress({reinterpret_cast<const BYTE*>(enabled.data()), enabled.size() * sizeof(TabRecord)});
    if (stream) pPrinterData->SetTabInsertBlock(stream->data(), static_cast<DWORD>(stream->size()));
    return TRUE;
}

std::vector<TabRecord> CTabPrint::LoadTabsFromDevMode(CApiPrinterData& printer) {
    const PD_HEADER* const pBlock = FindTabBlock(printer);
    // dwSize includes the header, so a block no larger than that holds no stream.
    if (!pBlock || pBlock->dwSize <= sizeof(PD_HEADER)) return {};
    const BYTE* const pStream = reinterpret_cast<const BYTE*>(pBlock + 1);
    const auto data = Decompress({pStream, pBlock->dwSize - sizeof(PD_HEADER)}, MOST_STORED * sizeof(TabRecord));
    if (!data) return {};
    // The division drops an incomplete record at the end: two and a half records give two tabs.
    std::vector<TabRecord> tabs(data->size() / sizeof(TabRecord));
    if (!tabs.empty()) std::memcpy(tabs.data(), data->data(), tabs.size() * sizeof(TabRecord));
    std::ranges::for_each(tabs, TerminateTexts);
    return tabs;
}

// ---- zlib streams -----------------------------------------------------------------------------------------------------------------

std::optional<std::vector<BYTE>> CTabPrint::Compress(std::span<const BYTE> data) {
    z_stream stream = OpenStream(data);
    if (deflateInit(&stream, Z_DEFAULT_COMPRESSION) != Z_OK) return {};
    ReAllocBuffer result;
    // Z_FINISH tells zlib that the whole input is there; it is called again with it until
    // everything is written. The output has no limit here.
    const int nCode = RunStream(stream, result, ~0ull, [](z_stream& part) { return deflate(&part, Z_FINISH); });
    deflateEnd(&stream);
    if (nCode != Z_STREAM_END) return {};
    return result.TakeData();
}

std::optional<std::vector<BYTE>> CTabPrint::Decompress(std::span<const BYTE> data, DWORD cbMost) {
    z_stream stream = OpenStream(data);
    if (inflateInit(&stream) != Z_OK) return {};
    ReAllocBuffer result;
    const int nCode = RunStream(stream, result, cbMost, [](z_stream& part) { return inflate(&part, Z_NO_FLUSH); });
    // Comes before the code is looked at, so that zlib's memory is freed after a failure as well.
    inflateEnd(&stream);
    if (nCode != Z_STREAM_END) return {};
    return result.TakeData();
}
