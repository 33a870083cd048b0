// Shows how the sheets will look with the settings that are chosen.
#pragma once
#include "CSheetPart.h"
#include "platform/graphics.h"

class CPreviewPart final : public CSheetPart {
public:
    using CSheetPart::CSheetPart;

    SIZE* GetLayoutSize(SIZE* pSize) override;
    void Refresh() override;

private:
    std::optional<LRESULT> OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    SIZE GetWindowSize(HWND hwndParent) override;
    void Paint();
};
