// What a plug-in calls back while a document prints. Without an owner, as when the document starts, there are only its settings.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include "api/ApiRender.h"
#include "api/CApiPlugInFSHelper.h"
#include "featureset/CPlugInUtil.h"
#include "printerdata/LentDevMode.h"

class CPlugInFSHelper final : public CApiPlugInFSHelper_121 {
public:
    CPlugInFSHelper() = default;
    CPlugInFSHelper(const CPlugInFSHelper&) = delete;

    // ---- for the plug-in ----
    CApiPlugInUtil_123* GetPlugInUtil() override { return m_pUtil.get(); }
    const char* GetOwnerTextA() override;
    void NotifyDevModeChanged() override;
    BYTE BeginExtraPage(BYTE bNoPrintSize, DWORD dwPaperSize) override;
    BYTE EndExtraPage() override;
    DWORD* GetPageNumber() override { return &m_dwPageNumber; }
    void TransformRectRecord(const PlugInBitmapRecord* pSource, PlugInBitmapRecord* pDest) override;
    void TransformTextRecord(const PlugInTextRecord* pSource, PlugInTextRecord* pDest) override;
    void TransformPoints(const POINT* pSource, POINT* pDest, LONG lCount) override;
    DWORD DrawTextAsPath(const PlugInTextRecord* pText) override;
    DWORD DrawBitmap(const PlugInBitmapRecord* pBitmap) override;
    BOOL QueryOwner(const void* pData, DWORD cbData) override;
    DWORD GetDeviceValue(DWORD dwKind, DWORD* pdwValue) override;

    // ---- for whoever tells the plug-in of the document's events ----
    CApiPrinterData* SetOwner(CApiFeatureSetOwner* pOwner);   // and the owner's printer
    CApiPrinterData* RebindUtil();                            // to the owner's printer; null without one
    CPlugInUtil* SetPrinterData(CApiPrinterData* pPrinter);   // replaces the one that the plug-in had

    void Allow(bool bExtraPage, bool bDrawing);

    std::optional<SavedDevMode> SaveDevMode();   // nothing without an owner
    void RestoreDevMode(const SavedDevMode& devMode);

private:
    CApiPrinterData* GetPrinter() const { return m_pOwner ? m_pOwner->GetPrinterData() : nullptr; }
    bool IsRasterMode() const;
    void ClearPage();
    void SendPage(CApiRenderDevice& device);
    template<class Record>
    void Transform(const Record* pSource, Record* pDest, LONG lCount);

    CApiFeatureSetOwner* m_pOwner = nullptr;
    std::unique_ptr<CPlugInUtil> m_pUtil;
    std::optional<std::string> m_ownerText;
    std::optional<SavedDevMode> m_heldDevMode;   // of the job's own pages, while there is an extra one
    bool m_bExtraPageAllowed = false, m_bDrawingAllowed = false;
    DWORD m_dwPageNumber = 0;
};
