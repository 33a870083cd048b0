// Texts, pictures, lines and frames that only show.
#include <algorithm>
#include <utility>
#include "platform/windows/controls/Control.h"

namespace platform {

namespace {

// The low five bits of the style hold one number rather than flags, so they are masked out and
// compared as a whole.
constexpr DWORD KIND = 0x1F;

class Static : public Control {
protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    bool TakesFocus() const override { return false; }
    // A press that is released outside the control doesn't count as a click.
    void OnRelease(POINT point) override {
        if (Has(SS_NOTIFY) && Contains(GetClient(), point)) TellParent(STN_CLICKED);
    }

private:
    DWORD GetKind() const { return GetStyle() & KIND; }
    std::u16string GetLabel() const;
    void PaintText(const Painter& painter) const;

    HBITMAP m_bitmap = nullptr;   // its owner frees it
};

const RegisterControlClass g_class{u"STATIC", ControlProcedure<Static>};

LRESULT Static::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case STM_SETIMAGE: {
            // The former bitmap goes back to the sender, who may then free it.
            const HBITMAP previous = std::exchange(m_bitmap, reinterpret_cast<HBITMAP>(lParam));
            return Redraw(), reinterpret_cast<LRESULT>(previous);
        }
        case WM_GETDLGCODE:
            return DLGC_STATIC;
        case WM_NCHITTEST:
            // The pointer's messages pass to the window beneath, so a plain label doesn't block
            // what lies under it.
            if (!Has(SS_NOTIFY)) return HTTRANSPARENT;
            break;
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

void Static::Paint(const Painter& painter) {
    const RECT client = GetClient();
    switch (GetKind()) {
        case SS_BLACKFRAME:
            return painter.Frame(client, look::TEXT_COLOR);
        case SS_ETCHEDHORZ:
            return painter.Fill({client.left, client.top, client.right, client.top + 1}, look::LIGHT_BORDER);
        case SS_BITMAP:
            return painter.Picture(m_bitmap, 0, 0);
        default:
            return PaintText(painter);
    }
}

// With SS_NOPREFIX an "&" is one; painters take "&&" for it.
std::u16string Static::GetLabel() const {
    std::u16string text = GetText();
    if (!Has(SS_NOPREFIX)) return text;
    // Steps over both the inserted sign and the old one, or the search would find the same one
    // forever: "A&B" becomes "A&&B" and the search goes on at 3, the "B".
    for (std::size_t at = 0; (at = text.find(u'&', at)) != text.npos; at += 2) text.insert(at, 1, u'&');
    return text;
}

void Static::PaintText(const Painter& painter) const {
    FillLikeParent(painter);
    // SetTextColor returns the colour it replaces, which is the one the context holds once
    // FillLikeParent is done; hence that call comes first.
    const COLORREF chosenByParent = ::SetTextColor(painter.GetContext(), 0);
    const UINT align = GetKind() == SS_CENTER ? DT_CENTER : GetKind() == SS_RIGHT || StartsAtRight() ? DT_RIGHT : 0;
    RECT place = GetClient();
    const std::u16string text = GetLabel();
    // A label as high as the field beside it stands level with the field's text.
    const bool isOneLine = place.bottom < 2 * painter.GetLineHeight() && painter.BreakLines(text, place.right).size() == 1;
    // A client 23 high with lines of 15 starts its text at 4. If the line is higher than the
    // client, the text starts at 0 and is cut at the bottom only.
    if (isOneLine) place.top = std::max<LONG>((place.bottom - painter.GetLineHeight()) / 2, 0);
    painter.Paragraph(place, text, chosenByParent, align);
}

}   // namespace

}   // namespace platform
