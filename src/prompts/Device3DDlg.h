// Asks, before anything is printed, to prepare the printer for envelopes, and shows where they go.
#pragma once
#include <optional>
#include "dialogs/BaseDlg.h"
#include "prompts/BitmapFile.h"
#include "prompts/PictureComponent.h"

class Device3DDlg final : public BaseDlg {
public:
    explicit Device3DDlg(CApiPrinterData& printerData) : BaseDlg(printerData) {}

private:
    WORD GetTemplateID() const override;
    const char* GetHelpTopic(int) const override { return nullptr; }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool OnPaint() override;

    void AdjustLayoutForLanguage();
    void PaintFallback(HDC hdc, const RECT& frame) const;   // in the picture's place

    std::optional<PictureComponent> m_component;   // it may go on showing something while the dialog is open
    BitmapFile m_picture;
};

DWORD AskWithoutPicture(CApiPrinterData& printerData);   // IDOK or IDCANCEL: for printers that nobody knows the looks of
