// The texts that the security package prints on pages, and what they look like. Nothing is stored here.
#pragma once
#include <memory>
#include <string>
#include "api/CApiPrinterData.h"
#include "common/CResourceManager.h"
#include "common/ModuleHandle.h"

// Values named by a number are the package's own; it alone knows what they mean.
struct SPKG_TEXT_SETTINGS {
    WCHAR wszTexts[4][40];
    DWORD adwValues4[3];
    char szFaceName[40];
    DWORD crColor, dwColorNameID;
    WCHAR wszColorName[38];
    DWORD dwFontSize, dwValue12;
    BYTE bSwitch13;   // always 1
    LONG lAngle;
    BYTE bSwitch15;
    DWORD dwValue16, dwValue17, dwValue18;
    DWORD dwContrast;
    BYTE bSwitch20;   // always 1 where texts are printed over others
    BYTE bOverprint;
    DWORD dwValue23;
    BYTE abData24[520];
    DWORD dwValue25;
};

struct SPKG_ITEM_SETTINGS {
    WCHAR wszTexts[10][40];
    DWORD adwCodes[4];
    DWORD crColor, dwColorNameID;
    WCHAR wszColorName[38];
    WORD awValues[2];
    BYTE bSwitch;
};

class CSPKGSettings {
public:
    enum RecordKind : DWORD { NO_RECORD, TEXT_RECORD, ITEM_RECORD };

    // Any other kind counts as none. The printer outlives the settings.
    explicit CSPKGSettings(DWORD dwKind = NO_RECORD) : CSPKGSettings(nullptr, dwKind) {}
    CSPKGSettings(CApiPrinterData* pPrinter, DWORD dwKind) : m_dwKind(dwKind <= ITEM_RECORD ? dwKind : NO_RECORD), m_pPrinter(pPrinter) {}
    virtual ~CSPKGSettings() = default;
    CSPKGSettings& operator=(const CSPKGSettings& other);

    void SetPrinterData(CApiPrinterData* pPrinter);

    // ---- fields by their ids: a value is as wide as its field; unknown ids have none -----------------------------------------------
    void SetValue(DWORD dwFieldID, const void* pValue);
    void* GetValue(DWORD dwFieldID);
    void SetItemText(DWORD dwItem, const WCHAR* szText);   // 0 to 9
    const WCHAR* GetItemText(DWORD dwItem) const;
    const SPKG_TEXT_SETTINGS& GetTextSettings() const { return m_text; }
    const SPKG_ITEM_SETTINGS& GetItemSettings() const { return m_items; }

    // ---- what they are at first ------------------------------------------------------------------------------------------------------
    void SetTextDefaults(CApiPrinterData& printer);
    void SetItemDefaults();

    std::u16string LoadString(WORD wStringID);   // one of the package's own texts; empty without a printer or its package

private:
    struct Strings {
        ModuleHandle module;
        CResourceManager table;
    };
    struct Field {
        void* pValue = nullptr;
        SIZE_T cbValue = 0;
    };

    std::unique_ptr<Strings> OpenStrings() const;
    Field FindField(DWORD dwFieldID);
    bool PrintsOver() const;

    DWORD m_dwKind;
    SPKG_TEXT_SETTINGS m_text = {};
    SPKG_ITEM_SETTINGS m_items = {};
    CApiPrinterData* m_pPrinter;
    std::unique_ptr<Strings> m_pStrings;   // made when they're needed
};
