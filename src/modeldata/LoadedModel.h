// The data of a printer model, with an index of their records. They are read once for all printers of the model; each has a copy
// of its own, as modules may write into the records of theirs.
#pragma once
#include <memory>
#include <span>
#include <vector>
#include "api/ModelRecords.h"

class LoadedModel {
public:
    // Some languages have a name of their own for one paper. Its variants stand one behind the other among the paper sizes.
    struct PaperGroup {
        WORD wStart = 0;
        DWORD dwSize = 0;
    };

    static std::shared_ptr<const LoadedModel> Make(std::vector<BYTE> data);   // of the records before a broken one; null without any
    explicit LoadedModel(std::vector<BYTE> data);
    LoadedModel(const LoadedModel& other);
    LoadedModel& operator=(const LoadedModel&) = delete;

    const std::vector<BYTE>& GetData() const { return m_data; }
    bool IsWhole() const { return m_bWhole; }   // nothing stands behind the last record
    // The first record of a kind and all behind it. A kind without record 0 counts as absent; those that the driver doesn't know
    // have no such start.
    std::span<MD_RECORD* const> GetRecordsFrom(WORD wKind) const;
    MD_BASE* GetHeader() const;   // null when there is none
    const PaperGroup& GetPaperGroup() const { return m_paperGroup; }

private:
    std::vector<BYTE> m_data;
    bool m_bWhole;
    std::vector<MD_RECORD*> m_records;
    std::span<MD_RECORD* const> m_aFromKind[MD_KIND_COUNT];
    PaperGroup m_paperGroup;
};

using SharedModel = std::shared_ptr<const LoadedModel>;
