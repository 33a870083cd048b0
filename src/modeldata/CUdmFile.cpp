#include "modeldata/CUdmFile.h"
#include "common/DebugLog.h"
#include "common/Files.h"
#include "common/TextConvert.h"
#include "common/XmlDocuments.h"
#include "modeldata/UdmConversion.h"

namespace {
// ---- compiled model data ------------------------------------------------------------------------------------------------
LONG SaveModelFile(const UdmModelBlock& block, const WCHAR* szFile) {
    constexpr SIZE_T HEADER_SIZE = 16, LANGUAGE_SIZE = 32;
    BYTE abHeader[LANGUAGE_SIZE + HEADER_SIZE] = {};
    const std::span<const BYTE> header(abHeader);
    FormatA(reinterpret_cast<char*>(abHeader), LANGUAGE_SIZE, "*LanguageLevel: \"%d\"\r\n", block.nLanguageLevel);

    std::vector<BYTE> records(block.Records.GetSize());
    block.Records.Join(records.data());
    if (ReplaceFileBytes(szFile, {block.nLanguageLevel ? header : header.last(HEADER_SIZE), records})) return CUdmFile::RESULT_WRITTEN;
    DebugLogPrint(
        "Could not save the file!\n\nThe file might be write-protected,\npossibly due to the destination file\nnot being checked out from "
        "SourceSafe.\n\nYou will need to manually check out\nthe destination *.mdx file first,\nthen try again.");
    return CUdmFile::RESULT_NOT_WRITTEN;
}

// ---- the XML list ---------------------------------------------------------------------------------------------------------
ComPtr<IXMLDOMElement> LoadModelListXml(const WCHAR* szPath) {
    ComPtr<IXMLDOMDocument2> document;
    ComPtr<IXMLDOMElement> root;
    if (FAILED(CreateXmlDocument(&document))) return root;
    document->put_validateOnParse(VARIANT_FALSE);
    document->put_resolveExternals(VARIANT_FALSE);
    if (LoadXmlFile(document.Get(), szPath) == S_OK) document->get_documentElement(root.Out());
    return root;
}

BStr GetFirstAttribute(IXMLDOMNode* pNode) {
    ComPtr<IXMLDOMNamedNodeMap> attributes;
    ComPtr<IXMLDOMNode> attribute;
    BStr text;
    pNode->get_attributes(attributes.Out());
    if (attributes) attributes->get_item(0, attribute.Out());
    if (attribute) attribute->get_text(text.Out());
    return text;
}

ComPtr<IXMLDOMNode> FindModel(IXMLDOMElement* pModels, std::u16string_view name) {
    ComPtr<IXMLDOMNode> model, next;
    for (pModels->get_firstChild(model.Out()); model; model = std::move(next)) {
        if (GetFirstAttribute(model.Get()).View() == name) break;
        model->get_nextSibling(next.Out());
    }
    return model;
}

std::u16string WithCarriageReturns(std::u16string_view text) {
    std::u16string lines;
    for (const WCHAR ch : text) {
        if (ch == u'\n') lines += u'\r';
        lines += ch;
    }
    return lines;
}
}

CUdmFile::CUdmFile(const char* szRecordFile, const char* szModelIndexFile)
    : m_recordFile(WidenName(szRecordFile)), m_modelIndexFile(WidenName(szModelIndexFile)) {}

CUdmFile::CUdmFile(const char* szModelListFile) : m_modelListFile(WidenName(szModelListFile)) {}

LONG CUdmFile::CreateModelData(const char* szModel, const char* szFile) {
    if (!szModel || !*szModel) return RESULT_NO_MODEL_NAME;
    if (!szFile || !*szFile) return RESULT_NO_FILE_NAME;
    UdmRecordFile records;
    UdmModelIndex models;
    if (!records.OpenDatabase(m_recordFile.c_str())) return RESULT_NO_RECORD_FILE;
    if (!models.OpenModelIndex(m_modelIndexFile.c_str())) return RESULT_NO_MODEL_INDEX;
    if (!models.ReadModelEntry(szModel)) return RESULT_UNKNOWN_MODEL;
    UdmModelBlock block;
    if (!BuildModelBlock(records, models, &block)) return RESULT_NOT_CONVERTED;
    return SaveModelFile(block, WidenName(szFile).c_str());
}

LONG CUdmFile::WriteModelListXml(const char* szModel, const char* szFile) {
    if (!szModel || !*szModel) return RESULT_NO_MODEL_NAME;
    if (!szFile || !*szFile) return RESULT_NO_FILE_NAME;
    const ComScope scope;
    const ComPtr<IXMLDOMElement> models = LoadModelListXml(m_modelListFile.c_str());
    if (!models) return RESULT_NOT_WRITTEN;
    const ComPtr<IXMLDOMNode> model = FindModel(models.Get(), WidenName(szModel));
    if (!model) return RESULT_UNKNOWN_MODEL;

    BStr element;
    if (FAILED(model->get_xml(element.Out()))) return RESULT_NOT_CONVERTED;
    std::u16string text = u"\uFEFF<?xml version=\"1.0\" encoding=\"UTF-16\" standalone=\"yes\"?>\n<models>";
    text.append(element.View()).append(u"\n</models>");
    text = WithCarriageReturns(text);
    const std::span<const BYTE> bytes(reinterpret_cast<const BYTE*>(text.data()), text.size() * sizeof(WCHAR));
    return ReplaceFileBytes(WidenName(szFile).c_str(), {bytes}) ? RESULT_WRITTEN : RESULT_NOT_WRITTEN;
}
