/*
 * Owns the bytes of a model and keeps pointers to the usable records in them, so that a kind is
 * found without walking the block again. WithResolution completes the bytes before the first
 * pointer is taken, the constructor then builds the index, and a copy moves the pointers over to
 * its own bytes.
 */
#include "modeldata/LoadedModel.h"
#include <algorithm>
#include <utility>
#include "api/ModelIds.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelRecordArray.h"

namespace {

// A model that lists no resolutions prints in the one that its measures are given in.
std::vector<BYTE> WithResolution(std::vector<BYTE> data) {
    constexpr WORD USUAL = 0xFFFF;
    const ModelBlock block(data);
    const auto* const pBase = AsRecord<MD_BASE>(block.Find(MD_KIND_BASE, 0));
    if (!pBase || block.Find(MD_KIND_RESOLUTION, 0)) return data;
    ModelRecordArray added;
    auto* const pResolution = added.Add<MD_RESOLUTION>(MD_KIND_RESOLUTION, 0);
    pResolution->ResolutionX = pBase->RefResolutionX;
    pResolution->ResolutionY = pBase->RefResolutionY;
    pResolution->DitherCOThresh = pResolution->DitherDOThresh = USUAL;
    pResolution->DitherCOTransfer = pResolution->DitherDOTransfer = pResolution->ErrorDiffTransfer = USUAL;
    pResolution->ColorFormat = pBase->Flags1.ColorDevice ? FORMAT_COLOR : FORMAT_MONOCHROME;
    // The distance is taken before the insertion, which may move the bytes and leave pBase and
    // block dangling. The new record goes right behind the base record.
    const auto nPlace = reinterpret_cast<const BYTE*>(pBase) - data.data() + pBase->Header.Size;
    const auto place = data.insert(data.begin() + nPlace, added.GetSize(), 0);
    added.Join(&*place);
    return data;
}

}   // namespace

SharedModel LoadedModel::Make(std::vector<BYTE> data) {
    auto pModel = std::make_shared<const LoadedModel>(std::move(data));
    return pModel->m_records.empty() ? nullptr : pModel;
}

LoadedModel::LoadedModel(std::vector<BYTE> data) : m_data(WithResolution(std::move(data))) {
    for (MD_RECORD* pRecord : ModelBlock(m_data)) m_records.push_back(pRecord);
    // Runs after m_records is complete, since a push_back could move the array away from under the
    // spans made here. If a kind has several records with index 0, the last one wins.
    for (SIZE_T n = 0; n < m_records.size(); ++n) {
        const MD_RECORD& record = *m_records[n];
        if (record.Index == 0 && record.Kind < MD_KIND_COUNT) m_aFromKind[record.Kind] = std::span(m_records).subspan(n);
        if (record.Kind != MD_KIND_PAPERSIZE || AsRecord<MD_PAPERSIZE>(&record)->StringID != PAPERCODE_HIDDEN_GROUP) continue;
        if (!m_paperGroup.dwSize++) m_paperGroup.wStart = record.Index;
    }
    m_bWhole = ModelBlock(m_data).IsWhole();
}

LoadedModel::LoadedModel(const LoadedModel& other)
    : m_data(other.m_data), m_bWhole(other.m_bWhole), m_records(other.m_records), m_paperGroup(other.m_paperGroup) {
    for (MD_RECORD*& pRecord : m_records)
        pRecord = reinterpret_cast<MD_RECORD*>(m_data.data() + (reinterpret_cast<const BYTE*>(pRecord) - other.m_data.data()));
    // Each span reaches to the last record, so its length alone gives its start: with 10 records
    // and a start at 4, the length 6 leads back to 4. An absent kind has length 0 and stays empty.
    for (SIZE_T n = 0; n < MD_KIND_COUNT; ++n) m_aFromKind[n] = std::span(m_records).last(other.m_aFromKind[n].size());
}

std::span<MD_RECORD* const> LoadedModel::GetRecordsFrom(WORD wKind) const {
    if (wKind < MD_KIND_COUNT) return m_aFromKind[wKind];
    const auto found = std::ranges::find(m_records, wKind, [](const MD_RECORD* pRecord) { return pRecord->Kind; });
    return {found, m_records.end()};
}

MD_BASE* LoadedModel::GetHeader() const {
    const auto headers = GetRecordsFrom(MD_KIND_BASE);
    return headers.empty() ? nullptr : AsRecord<MD_BASE>(headers.front());
}
