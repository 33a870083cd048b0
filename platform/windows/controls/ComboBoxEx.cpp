// A combo box with a picture beside each text.
#include <algorithm>
#include <utility>
#include "platform/windows/controls/ComboBox.h"
#include "platform/windows/controls/ImageList.h"

namespace platform {

namespace {

constexpr int GAP = 4;

// Only the entry's height and its painting differ from ComboBox. Since the dropped list asks its
// owner for both, the pictures appear there as well as in the closed field.
class ComboBoxEx : public ComboBox {
public:
    int GetItemHeight() const override;

protected:
    void PaintItem(const Painter& painter, const RECT& place, const Item& item, COLORREF color) const override;
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;

private:
    LRESULT InsertItem(const COMBOBOXEXITEMW& item);
    LRESULT GetItem(COMBOBOXEXITEMW& item);

    HIMAGELIST m_images = nullptr;   // its owner destroys it
};

const RegisterControlClass g_class{WC_COMBOBOXEX, ControlProcedure<ComboBoxEx>};

LRESULT ComboBoxEx::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case CBEM_SETIMAGELIST: {
            const HIMAGELIST previous = std::exchange(m_images, reinterpret_cast<HIMAGELIST>(lParam));
            // Taller pictures make a taller line, so the control is fitted at once. The previous
            // list goes back to the caller.
            return FitHeight(), reinterpret_cast<LRESULT>(previous);
        }
        case CBEM_INSERTITEMW:
            return InsertItem(*reinterpret_cast<const COMBOBOXEXITEMW*>(lParam));
        case CBEM_GETITEMW:
            return GetItem(*reinterpret_cast<COMBOBOXEXITEMW*>(lParam));
    }
    return ComboBox::OnMessage(uMessage, wParam, lParam);
}

// Just the fields that the mask names are read. The others keep the defaults of Item: empty text,
// data 0 and -1 for both images.
LRESULT ComboBoxEx::InsertItem(const COMBOBOXEXITEMW& item) {
    Item added;
    if (item.mask & CBEIF_TEXT && item.pszText) added.text = item.pszText;
    if (item.mask & CBEIF_IMAGE) added.image = item.iImage;
    if (item.mask & CBEIF_SELECTEDIMAGE) added.selectedImage = item.iSelectedImage;
    if (item.mask & CBEIF_LPARAM) added.data = item.lParam;
    return Insert(static_cast<int>(item.iItem), std::move(added));
}

// The mask says which fields to fill in. A text goes into the caller's own buffer, cut to
// cchTextMax - 1 characters and closed with a zero; a null buffer gets nothing.
LRESULT ComboBoxEx::GetItem(COMBOBOXEXITEMW& item) {
    const Item* const found = Find(static_cast<WPARAM>(item.iItem));
    if (!found) return FALSE;
    if (item.mask & CBEIF_IMAGE) item.iImage = found->image;
    if (item.mask & CBEIF_SELECTEDIMAGE) item.iSelectedImage = found->selectedImage;
    if (item.mask & CBEIF_LPARAM) item.lParam = found->data;
    if (item.mask & CBEIF_TEXT) CopyText(found->text, item.pszText, item.cchTextMax);
    return TRUE;
}

int ComboBoxEx::GetItemHeight() const {
    const ImageList* const images = FindImageList(m_images);
    // The higher of the two decides: a text line of 17 beside pictures of 32 gives 32. Without an
    // image list the text alone counts.
    return std::max(ComboBox::GetItemHeight(), images ? images->GetHeight() : 0);
}

void ComboBoxEx::PaintItem(const Painter& painter, const RECT& place, const Item& item, COLORREF color) const {
    RECT text = place;
    if (const ImageList* const images = FindImageList(m_images)) {
        // Centres the picture in the row: from top 10 to bottom 42 with a height of 16 it begins
        // at (52 - 16) / 2 = 18, which leaves 8 above and 8 below.
        images->Draw(painter.GetContext(), item.image, place.left, (place.top + place.bottom - images->GetHeight()) / 2);
        text.left += images->GetWidth() + Scale(GAP);
    }
    ComboBox::PaintItem(painter, text, item, color);
}

}   // namespace

}   // namespace platform
