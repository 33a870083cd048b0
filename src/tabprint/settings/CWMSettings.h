// The text watermarks that an editor offers: those that all users of the printer share, and the user's own.
#pragma once
#include <list>
#include <span>
#include <vector>
#include "api/StoredRecords.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PrinterTexts.h"

class CWMSettings {
public:
    struct Watermark {
        WMARK_RECORD record;   // as this user and the printer's output need it
        BYTE bUser;            // 1: the user's own
        WMARK_RECORD stored;   // as others shall find it
    };

    // With bNoSave, loading never writes anything.
    CWMSettings(CPrinterData& printer, bool bNoSave) : m_printer(printer), m_bNoSave(bNoSave) {}

    BOOL LoadWatermarks();   // makes the predefined ones when the printer has none
    BOOL SaveWatermarks();   // FALSE when anything changed and couldn't be stored

    // Names are compared without regard to case; an empty one finds nothing. Null: there is none.
    const Watermark* AddWatermark(const WMARK_RECORD& record, BYTE bUser);   // only into a loaded list
    const Watermark* UpdateWatermark(const WCHAR* szName, const WMARK_RECORD& record, BYTE bUser);
    BOOL DeleteWatermark(const WCHAR* szName);
    BOOL DeleteWatermarkAt(DWORD dwPosition);
    const Watermark* FindWatermark(const WCHAR* szName) const;
    const Watermark* GetWatermarkAt(DWORD dwPosition) const;
    const WMARK_RECORD* GetWatermark(const WCHAR* szName) const;
    const WMARK_RECORD* FindByEnglishName(const WCHAR* szName) const;
    BYTE IsUserWatermark(const WCHAR* szName) const;
    std::vector<const WMARK_RECORD*> GetWatermarkList() const;
    void RemoveAll();   // until the next loading
    BOOL AddPredefinedWatermarks();

private:
    using Position = std::list<Watermark>::iterator;

    std::vector<WMARK_RECORD> BuildPredefinedWatermarks();   // none when the paper isn't known
    bool LoadShared();
    bool Load(std::span<const WMARK_RECORD> records, BYTE bUser);
    void ReplaceMissingFaces();
    void LocalizeColors();
    void AdjustColorsToOutput();
    void SetColor(WMARK_RECORD& record, DWORD crColor, WORD wNameID);

    Position Find(const WCHAR* szName);
    BOOL Delete(Position position);
    std::vector<WMARK_RECORD> GatherStored(BYTE bUser) const;
    BOOL SaveShared();
    BOOL SaveUserWatermarks();

    std::u16string LoadString(WORD wStringID) const { return GetPrinterText(m_printer, wStringID); }

    CPrinterData& m_printer;
    const bool m_bNoSave;
    bool m_bLoaded = false, m_bSharedChanged = false;
    bool m_bSharedUnread = false, m_bUserUnread = false;   // what couldn't be read is never written over
    std::list<Watermark> m_watermarks;
    std::vector<WMARK_RECORD> m_hidden;   // the user's own, by shared ones of the same name
};
