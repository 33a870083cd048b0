#include "modeldata/ModelFields.h"

#include <string>
#include "modeldata/ModelText.h"

static float ReadScaled(std::u16string_view text, float fScale) {   // in single precision throughout, as stored blocks were made
    return static_cast<float>(wcstod(std::u16string(text).c_str(), nullptr)) * fScale + 0.5f;
}

LONGLONG ReadNumber(std::u16string_view text, ReadAs how, int nPart, LONGLONG llDefault) {
    const std::u16string_view part = PickPart(text, nPart);
    if (how == ReadAs::Tenths) return TruncateTo<DWORD>(ReadScaled(part, 10));
    if (how == ReadAs::TenThousandths) return TruncateTo<LONG>(ReadScaled(part, 10000));
    LONGLONG llNumber = llDefault;
    ToNumber(part, &llNumber);
    return how == ReadAs::YesNo ? llNumber != 0 : llNumber;
}

LONGLONG ReadChildNumber(const ModelNode& item, std::u16string_view name, ReadAs how, int nPart, LONGLONG llDefault) {
    const ModelNode* pChild = item.FindChildLike(name);
    const bool bDecimal = how == ReadAs::Tenths || how == ReadAs::TenThousandths;
    if (!pChild || (!bDecimal && pChild->text == u"0")) return llDefault;
    return ReadNumber(pChild->text, how, nPart, llDefault);
}
