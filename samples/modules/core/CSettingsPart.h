// The settings of a page, one below the other, each with its label.
#pragma once
#include "CSheetPart.h"

class CSettingsPart final : public CSheetPart {
public:
    using CSheetPart::CSheetPart;

    SIZE* GetLayoutSize(SIZE* pSize) override;
    BYTE OnKillActive(DWORD dwCode) override;
    void Refresh() override;

private:
    struct ShownChoice : Choice {
        bool bPossible = true;
    };
    struct Row {
        SettingRow setting;
        std::vector<ShownChoice> choices;   // none: a check box, or a number
        HWND hwndLabel = nullptr, hwndControl = nullptr;
        LONG lShown = 0;
        bool bUnfinished = false;   // what was typed is no number that the printer takes

        bool IsNumber() const { return setting.getRange; }
        bool IsList() const { return setting.getChoices; }
    };

    void MakeControls() override;
    HWND MakeControl(const WCHAR* szClass, const std::u16string& text, int id, DWORD dwStyle, const RECT& place) const;
    void MakeRow(SettingRow setting, int nRow);
    std::optional<LRESULT> OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;

    void FillList(Row& row) const;
    void ShowList(Row& row);
    void ShowNumber(const Settings& settings, Row& row);
    void ShowCheck(const Row& row);
    void DisableRows() const;   // this user can't save them
    void DrawChoice(const DRAWITEMSTRUCT& item) const;

    void OnCommand(Row& row, UINT uCode);
    void OnChoice(const Row& row);
    void OnTyped(Row& row);
    void Choose(const Row& row, std::optional<LONG> value);
    bool CanChoose(const Row& row, LONG lValue) const;
    LONG ReadNumber(const Row& row) const;   // 0: not one that the printer takes

    std::vector<Row> m_rows;
    bool m_bRefreshing = false;
};
