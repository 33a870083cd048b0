// Devices that the host describes, found again with their properties in the same order.
#include "platform/discovery.h"
#include "tests/platform/XmlTest.h"

namespace {

// All properties of the test's device share this format, so the pid alone tells them apart, and
// Describe writes nothing else of the key.
constexpr GUID FORMAT{1, 2, 3, {4}};
constexpr char16_t DEVICES[] = u"Provider\\Microsoft.Base.PnP";

class FunctionDiscovery : public XmlTest {
protected:
    // Returns the result of Execute without judging it, so that a test can expect either success
    // or a planned error. The steps before it are expected to succeed here.
    static HRESULT Search(const WCHAR* szCategory, ComPtr<IFunctionInstanceCollection>& instances) {
        void* pObject = nullptr;
        EXPECT_EQ(CoCreateInstance(CLSID_FunctionDiscovery, nullptr, CLSCTX_ALL, IID_IFunctionDiscovery, &pObject), S_OK);
        const ComPtr<IFunctionDiscovery> discovery(static_cast<IFunctionDiscovery*>(pObject));
        ComPtr<IFunctionInstanceCollectionQuery> query;
        EXPECT_EQ(discovery->CreateInstanceCollectionQuery(szCategory, nullptr, TRUE, nullptr, nullptr, query.Out()), S_OK);
        return query->Execute(instances.Out());
    }
    static DWORD Count(const WCHAR* szCategory) {
        ComPtr<IFunctionInstanceCollection> instances;
        // No test expects 99, so a GetCount that succeeds without writing its result is noticed.
        DWORD cInstances = 99;
        EXPECT_EQ(Search(szCategory, instances), S_OK);
        EXPECT_EQ(instances->GetCount(&cInstances), S_OK);
        return cInstances;
    }
    // "id=text,text;" for each property
    static std::string Describe(IPropertyStore& store) {
        std::string properties;
        DWORD cProperties = 0;
        EXPECT_EQ(store.GetCount(&cProperties), S_OK);
        for (DWORD i = 0; i < cProperties; ++i) {
            PROPERTYKEY key{};
            PROPVARIANT value{};
            EXPECT_EQ(store.GetAt(i, &key), S_OK);
            EXPECT_EQ(store.GetValue(key, &value), S_OK);
            properties += std::to_string(key.pid) + "=";
            if (value.vt == VT_LPWSTR) properties += Utf8FromUtf16(value.pwszVal);
            // A list of texts carries both flags at once, so it needs a comparison of its own. A
            // property that matches neither form adds only its number, as in "5=;".
            if (value.vt == (VT_VECTOR | VT_LPWSTR))
                for (ULONG n = 0; n < value.calpwstr.cElems; ++n) properties += Utf8FromUtf16(value.calpwstr.pElems[n]) + ",";
            properties += ";";
            EXPECT_EQ(PropVariantClear(&value), S_OK);
            // Clearing frees the texts and resets the type, so the value must be described before
            // this point.
            EXPECT_EQ(value.vt, VT_EMPTY);
        }
        return properties;
    }
};

TEST_F(FunctionDiscovery, FindsTheHostsDevices) {
    // The pids 9, 2, 5 are in no sorted order, so a store that sorted them would fail the
    // comparison below. Two texts are read back as a vector, with a comma after each, and one text
    // as a plain string without a comma.
    host::AddDiscoveredDevice({{FORMAT, 9, {u"one", u"two"}}, {FORMAT, 2, {u"name"}}, {FORMAT, 5, {}}});
    EXPECT_EQ(Count(u"Other"), 0u);
    EXPECT_EQ(Count(DEVICES), 1u);

    ComPtr<IFunctionInstanceCollection> instances;
    ComPtr<IFunctionInstance> instance;
    ComPtr<IPropertyStore> store;
    ASSERT_EQ(Search(DEVICES, instances), S_OK);
    // With one device, index 1 equals the count and is the first that is refused.
    EXPECT_EQ(instances->Item(1, instance.Out()), E_INVALIDARG);
    ASSERT_EQ(instances->Item(0, instance.Out()), S_OK);
    ASSERT_EQ(instance->OpenPropertyStore(STGM_READ, store.Out()), S_OK);
    EXPECT_EQ(Describe(*store.Get()), "9=one,two,;2=name;5=;");

    // The pointer still holds the collection of the search above, so the check for null shows that
    // a failed search leaves no old result behind.
    host::Fail("Execute", static_cast<DWORD>(E_PENDING));
    EXPECT_EQ(Search(DEVICES, instances), E_PENDING);
    EXPECT_FALSE(instances);

    // Devices belong to one life of the host: after a restart in the same folder the category is
    // empty.
    host::Stop();
    host::Start(m_folder);
    EXPECT_EQ(Count(DEVICES), 0u);
}

}   // namespace
