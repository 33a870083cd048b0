#include "modeldata/CXMLParser.h"

#include <new>
#include <stdexcept>
#include "common/DebugLog.h"
#include "common/XmlDocuments.h"
#include "modeldata/ModelBlock.h"

// ---- loading --------------------------------------------------------------------------------------------------------
static HRESULT CreateDocument(ComPtr<IXMLDOMDocument>* pDocument) {
    HRESULT hr = 0;
    for (const CLSID& clsid : {CLSID_DOMDocument60, CLSID_DOMDocument30, CLSID_DOMDocument}) {
        hr = CoCreateInstance(clsid, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument, reinterpret_cast<void**>(pDocument->Out()));
        if (SUCCEEDED(hr)) break;
    }
    return hr;
}

static std::string DescribeXmlError(IXMLDOMDocument* pDocument) {
    const std::u16string reason = GetXmlError(pDocument);
    char szReason[MAX_PATH];
    FormatA(szReason, sizeof szReason, "the file can't be read as XML: %S", reason.empty() ? TEXT("no reason is known") : reason.c_str());
    return szReason;
}

LONG CXMLParser::LoadXMLFile(const WCHAR* szPath) {
    if (!m_sections.empty()) return 0;
    const ComScope scope;
    ComPtr<IXMLDOMDocument> document;
    if (const HRESULT hr = CreateDocument(&document); FAILED(hr)) {
        Refuse("there is no XML reader");
        return hr;
    }
    document->put_async(VARIANT_FALSE);
    if (LoadXmlFile(document.Get(), szPath) != S_OK) {
        Refuse(DescribeXmlError(document.Get()).c_str());
        return 1;
    }
    m_error.clear();
    CollectSections(document.Get());
    return 0;
}

void CXMLParser::CollectSections(IXMLDOMDocument* pDocument) {
    static constexpr int LEVELS = 4;   // sections, their items, the items' fields, and a field's values for each PDL
    ComPtr<IXMLDOMElement> root;
    ComPtr<IXMLDOMNode> model;
    pDocument->get_documentElement(root.Out());
    if (root) root->get_firstChild(model.Out());
    if (model) m_sections = ReadModelNode(model.Get(), LEVELS).children;
    if (m_sections.empty()) Refuse("the document's first element holds no sections");
}

void CXMLParser::Refuse(const char* szReason) {
    m_error = szReason;
    DebugLogPrint("CXMLParser: %s\n", szReason);
}

// ---- sections -------------------------------------------------------------------------------------------------------
const ModelNode* CXMLParser::FindSection(std::u16string_view name) const {
    for (const ModelNode& section : m_sections)
        if (section.name == name) return &section;
    return nullptr;
}

const ModelNode& CXMLParser::GetSection(const WCHAR* szName) const {
    static constexpr SIZE_T MOST_ITEMS = 0xFFFF;   // they are numbered in 16 bits
    char szReason[MAX_PATH];
    const ModelNode* pSection = FindSection(szName);
    if (pSection && pSection->children.size() <= MOST_ITEMS) return *pSection;
    FormatA(szReason, sizeof szReason, pSection ? "the section \"%S\" has too many items" : "the section \"%S\" is missing", szName);
    throw std::runtime_error(szReason);
}

// ---- compiling ------------------------------------------------------------------------------------------------------
bool CXMLParser::CompileModelData() {
    static constexpr void (CXMLParser::*STEPS[])() = {
        &CXMLParser::CompileModelHeader, &CXMLParser::CompileDeviceOptions, &CXMLParser::CompileEntryCodes,
        &CXMLParser::CompilePaperSizes,  &CXMLParser::CompileMediaTypes,    &CXMLParser::CompilePaperSources,
        &CXMLParser::CompileOutputBins,  &CXMLParser::CompileResolutions,   &CXMLParser::CompileDefaultResolutions,
        &CXMLParser::CompileMemory,      &CXMLParser::CompileRAMDisk,       &CXMLParser::CompileFinishing,
        &CXMLParser::CompileMailBox,     &CXMLParser::CompileDriverFonts,   &CXMLParser::CompileBinaryTable,
        &CXMLParser::CompilePDLCommand,
    };
    m_records.Clear();
    if (m_sections.empty()) return false;
    try {
        for (const auto step : STEPS) (this->*step)();
        m_error.clear();
        return true;
    } catch (const std::exception& refusal) {
        m_records.Clear();
        Refuse(refusal.what());
        return false;
    }
}

bool CXMLParser::GetCompiledData(BYTE** ppBlock, DWORD* pcbBlock, MD_RECORD** apKindStart) {
    std::unique_ptr<BYTE[]> block(new (std::nothrow) BYTE[m_records.GetSize()]);
    if (!block) return false;
    m_records.Join(block.get());
    if (apKindStart) ModelBlock({block.get(), m_records.GetSize()}).GetKindStarts(apKindStart);
    if (pcbBlock) *pcbBlock = static_cast<DWORD>(m_records.GetSize());
    if (ppBlock) *ppBlock = block.release();
    return true;
}
