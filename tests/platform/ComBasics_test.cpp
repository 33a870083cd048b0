// Strings, variants, entering COM and making objects.
#include <thread>
#include "tests/platform/XmlTest.h"

namespace {

class ComBasics : public XmlTest {
protected:
    // pObject starts out non-null, so the check also proves that a failed call sets it to null. An
    // object that was made is released at once.
    static HRESULT Create(const GUID& classId, IUnknown* pOuter = nullptr) {
        void* pObject = &pObject;
        const HRESULT hr = CoCreateInstance(classId, pOuter, CLSCTX_INPROC_SERVER, IID_IUnknown, &pObject);
        EXPECT_EQ(pObject != nullptr, hr == S_OK);
        if (pObject) static_cast<IUnknown*>(pObject)->Release();
        return hr;
    }
};

TEST_F(ComBasics, StringsKnowTheirSize) {
    const BStr whole(std::u16string_view(u"a\0b", 3));
    EXPECT_EQ(SysStringLen(whole.Get()), 3u);
    EXPECT_EQ(whole.Get()[3], 0);

    // Three bytes hold one whole character, 3 / 2 = 1. The terminator takes bytes 3 and 4, even
    // after an odd count.
    const BSTR odd = SysAllocStringByteLen("abc", 3);
    EXPECT_EQ(SysStringByteLen(odd), 3u);
    EXPECT_EQ(SysStringLen(odd), 1u);
    EXPECT_EQ(reinterpret_cast<const char*>(odd)[4], 0);
    SysFreeString(odd);

    // Without a source the two characters come out as zero, and the third one read is the
    // terminator.
    const BSTR room = SysAllocStringLen(nullptr, 2);
    EXPECT_EQ(std::u16string(room, 3), std::u16string(3, u'\0'));
    SysFreeString(room);

    EXPECT_EQ(SysAllocString(nullptr), nullptr);
    EXPECT_EQ(SysAllocStringLen(u"", 0xFFFFFFFF), nullptr);
    EXPECT_EQ(SysStringLen(nullptr), 0u);
    SysFreeString(nullptr);
}

TEST_F(ComBasics, ClearingAVariantGivesBackWhatItHolds) {
    const Document document = NewDocument();
    // VariantClear releases this reference, while document keeps its own.
    document->AddRef();
    VARIANT values[] = {ObjectValue(document.Get()), Number(5), {}};
    values[2].vt = VT_BSTR;
    values[2].bstrVal = SysAllocString(u"text");
    for (VARIANT& value : values) {
        EXPECT_EQ(VariantClear(&value), S_OK);
        EXPECT_EQ(value.vt, VT_EMPTY);
    }
}

TEST_F(ComBasics, EachThreadEntersForItself) {
    std::thread([] {
        EXPECT_EQ(Create(CLSID_DOMDocument60), CO_E_NOTINITIALIZED);
        EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), S_OK);
        // S_FALSE still counts as an entry and needs its own CoUninitialize; the refused
        // RPC_E_CHANGED_MODE doesn't. So after one CoUninitialize the thread is still in, and
        // after the second it is out.
        EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), S_FALSE);
        EXPECT_EQ(CoInitialize(nullptr), RPC_E_CHANGED_MODE);
        CoUninitialize();
        EXPECT_EQ(Create(CLSID_DOMDocument60), S_OK);
        CoUninitialize();
        EXPECT_EQ(Create(CLSID_DOMDocument60), CO_E_NOTINITIALIZED);
        EXPECT_EQ(CoInitialize(nullptr), S_OK);
        CoUninitialize();
    }).join();
}

TEST_F(ComBasics, ClassesAreBuiltInOrTheHosts) {
    for (const GUID& known : {CLSID_DOMDocument60, CLSID_DOMDocument30, CLSID_DOMDocument, CLSID_MXNamespaceManager60})
        EXPECT_EQ(Create(known), S_OK);

    constexpr GUID OWN{1, 2, 3, {4}};
    EXPECT_EQ(Create(OWN), REGDB_E_CLASSNOTREG);
    host::AddClass(OWN, [](const GUID& interfaceId, void** out) {
        return CoCreateInstance(CLSID_DOMDocument, nullptr, CLSCTX_INPROC_SERVER, interfaceId, out);
    });
    EXPECT_EQ(Create(OWN), S_OK);
    EXPECT_EQ(Create(OWN, NewDocument().Get()), CLASS_E_NOAGGREGATION);

    // 0x8007000E is E_OUTOFMEMORY, the code expected from the next call.
    host::Fail("CoCreateInstance", 0x8007000E);
    EXPECT_EQ(Create(OWN), E_OUTOFMEMORY);

    // An added class lasts until the host stops; after a new start OWN is unknown again.
    host::Stop();
    host::Start(m_folder);
    EXPECT_EQ(Create(OWN), REGDB_E_CLASSNOTREG);
}

using ComLeaks = HostTest;

TEST_F(ComLeaks, WhatIsLeftAtTheHostsEndIsListed) {
    BStr forgotten(u"text");
    void* pMemory = CoTaskMemAlloc(1);
    // The string and the memory block are still held at this point, which makes two.
    host::Stop();
    EXPECT_EQ(host::Leaks().size(), 2u);
    CoTaskMemFree(pMemory);
}

}   // namespace
