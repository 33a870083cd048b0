// Asks for the user box that takes a job: by its number, from the printer's list, or a new one.
#pragma once
#include "dialogs/BaseDlg.h"
#include "lists/CUserBoxList.h"

// One dialog with three faces. m_form is fixed at construction, and nearly every later step
// depends on it. The box entries stay in m_boxes for the dialog's whole life, while m_offered
// merely points at them.
class CUserDriver : public BaseDlg {
public:
    explicit CUserDriver(CApiPrinterData& printerData);

private:
    enum class Form { Number, List, NewBox };
    enum class Order { Ascending = 1, Descending = 2 };

    // ---- the base's questions ----
    WORD GetTemplateID() const override;
    const char* GetHelpTopic(int) const override { return "59775.html"; }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    void OnNotify(NMHDR& notification) override;
    void OnDestroy() override;

    // ---- opening ----
    Form ChooseForm();
    void FillList();
    void SetListPictures();
    void OpenNewBoxForm();
    void AdjustLayout();

    // ---- typing ----
    void CheckNumber();
    void CheckPassword();
    void EnablePassword(bool bEnable);
    void FollowSelection();
    void SortList(int nColumn);
    const USER_BOX_ENTRY* GetSelectedBox() const;

    // ---- OK ----
    bool AcceptTypedBox();
    bool AcceptListedBox();
    void RegisterBox();

    CPrinterData& m_printer;
    const bool m_bUserLogin;
    const std::u16string m_user;
    CUserBoxList m_boxes;
    // Tells whether a new box may be added to the stored list later.
    StoredList m_list = StoredList::Empty;
    std::vector<const USER_BOX_ENTRY*> m_offered;   // by row
    // Must stay below the members above it: ChooseForm fills m_boxes, m_list and m_offered while
    // this one is initialised, and members are built in the order of declaration.
    const Form m_form;
    Order m_orders[3] = {Order::Ascending, Order::Ascending, Order::Ascending};

    // Stays false on every way out but an accepted OK.
    bool m_bAccepted = false;
    std::u16string m_number;
    SecretString m_password;
};
