// What every dialog of the driver is made of: a template by language, texts by number, controls that move together, help, and messages
// about what was typed. A dialog derives from it and adds its own fields and checks.
#pragma once
#include <initializer_list>
#include <string>
#include "api/CApiPrinterData.h"
#include "api/ModelRecords.h"
#include "api/PrinterSetup.h"
#include "common/GdiHandles.h"
#include "common/Languages.h"
#include "platform/controls.h"
#include "platform/graphics.h"

class BaseDlg {
public:
    virtual ~BaseDlg() = default;
    BaseDlg(const BaseDlg&) = delete;
    BaseDlg& operator=(const BaseDlg&) = delete;

    INT_PTR Run(HWND hwndOwner, HMODULE hResource);    // IDOK or IDCANCEL; -1 when there is no such dialog
    bool Create(HWND hwndParent, HMODULE hResource);   // beside other windows, until its parent is destroyed

protected:
    explicit BaseDlg(CApiPrinterData& printerData);

    // ---- what a prompt answers ----
    virtual WORD GetTemplateID() const = 0;
    virtual const char* GetHelpTopic(int nControl) const = 0;
    virtual void OnInitDialog() = 0;
    virtual void OnCommand(int nControl, UINT uNotification) = 0;
    virtual void OnNotify(NMHDR&) {}
    virtual void ShowContextHelp(HWND) {}                             // of the control that was clicked
    virtual bool OnPaint() { return false; }                          // false: nothing of its own to paint
    virtual void OnDestroy() {}                                       // after OK and after Cancel; all controls still answer
    virtual INT_PTR OnOther(UINT, WPARAM, LPARAM) { return FALSE; }   // every other message

    // ---- language ----
    struct Templates {   // of one dialog
        WORD wRightToLeft, wJapanese, wKorean, wSimplifiedChinese, wTraditionalChinese, wSegoe, wOthers;
    };
    WORD ChooseByLanguage(const Templates& templates) const;
    LANGID GetLanguage() const { return m_wLanguage; }   // the setup's own, or the user's
    Language GetPrimaryLanguage() const { return ::GetLanguage(m_wLanguage); }
    bool IsLanguageAmong(std::initializer_list<Language> languages) const;
    UINT GetCodePage() const { return m_uCodePage; }   // of the language's 8-bit texts

    // ---- texts by number ----
    std::u16string GetString(WORD wStringID) const;
    std::u16string GetPlainString(WORD wStringID) const;   // without the mark of its access key
    struct ControlText {
        int nControl;
        WORD wStringID;
    };
    void SetDialogTexts(std::initializer_list<ControlText> texts);
    void SetCaption(WORD wStringID);

    // ---- controls ----
    HWND GetWindow() const { return m_hwnd; }
    HWND GetControl(int nControl) const { return GetDlgItem(m_hwnd, nControl); }
    std::u16string GetText(int nControl, SIZE_T cchMost) const;
    void SetText(int nControl, const std::u16string& text);
    void LimitText(int nControl, SIZE_T cchMost);
    void RejectTyping(int nControl, const std::u16string& lastGood);   // puts the text back, with the caret where it was
    void Show(std::initializer_list<int> controls, bool bShow = true);
    void Hide(std::initializer_list<int> controls) { Show(controls, false); }
    void EnableControl(int nControl, bool bEnable);
    RECT GetPlace(int nControl) const;           // in the dialog, in pixels
    int GetDistance(int nFrom, int nTo) const;   // from the top of one control to that of another
    void Move(std::initializer_list<int> controls, int dx, int dy);
    void ResizeControl(int nControl, int dx, int dy = 0);   // keeps its left and top
    void ResizeWindow(int dx, int dy);
    void MirrorLayout();                // for Arabic and Hebrew, where the template isn't written that way
    void ShowDialog(int nFirstField);   // above all other windows; what is typed replaces the field's text
    void SelectField(int nControl);     // with its whole text
    void End(INT_PTR nResult) { EndDialog(m_hwnd, nResult); }

    // Tells what is wrong with a field and leads back to it. Each message has its own languages that are read from the right.
    static constexpr std::initializer_list<Language> ARABIC_HEBREW = {LANG_ARABIC, LANG_HEBREW},
                                                     ARABIC_HEBREW_FARSI = {LANG_ARABIC, LANG_HEBREW, LANG_FARSI};
    void Complain(WORD wText, WORD wCaption, int nControl, std::initializer_list<Language> rightToLeft = ARABIC_HEBREW);

    HFONT GetDialogFont();
    void SetPasswordFont(int nControl);   // the templates' own font is no good for it in some languages
    virtual bool OpenHelpTopic(const char* szTopic);

    CApiPrinterData& m_printerData;
    const PRINTER_SETUP* const m_pSetup;   // the printer data's own; null without one
    const MD_BASE* const m_pModel;

private:
    static INT_PTR DialogProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
    INT_PTR HandleMessage(UINT uMessage, WPARAM wParam, LPARAM lParam);

    const LANGID m_wLanguage;
    const UINT m_uCodePage;
    HWND m_hwnd = nullptr;
    Font m_hFont;
    bool m_bReady = false;   // what the set-up itself writes into fields isn't typed by anybody
};
