// Compiles a model description, an XML file written by hand, into a block of model records.
#pragma once
#include <string>
#include <vector>
#include "modeldata/ModelFields.h"
#include "modeldata/ModelNode.h"
#include "modeldata/ModelRecordArray.h"

class CXMLParser {
public:
    LONG LoadXMLFile(const WCHAR* szPath);   // 0 loaded, 1 no well-formed description, else the failing HRESULT; loads once
    bool CompileModelData();
    // Hands out the records of the last compile; the caller owns the block (delete[]). A refused description gives an empty one.
    bool GetCompiledData(BYTE** ppBlock, DWORD* pcbBlock, MD_RECORD** apKindStart /*MD_KIND_COUNT, or null*/);
    const std::string& GetError() const { return m_error; }         // one sentence: what the last step refused
    const ModelNode* FindSection(std::u16string_view name) const;   // the first of this name, or null

private:
    void CollectSections(IXMLDOMDocument* pDocument);
    const ModelNode& GetSection(const WCHAR* szName) const;   // refuses the description when the section is missing
    void Refuse(const char* szReason);

    // The steps of a compile, in their order: later ones use what earlier ones left. Each throws to refuse the description.
    void CompileModelHeader();
    void CompileDeviceOptions();
    void CompileEntryCodes();
    void CompilePaperSizes();
    void CompileMediaTypes();
    void CompilePaperSources();
    void CompileOutputBins();
    void CompileResolutions();
    void CompileDefaultResolutions();
    void CompileMemory();
    void CompileRAMDisk();
    void CompileFinishing();
    void CompileMailBox();
    void CompileDriverFonts();
    void CompileBinaryTable();
    void CompilePDLCommand();

    template<class Record, SIZE_T N>
    void CompileItems(const WCHAR* szSection, WORD wKind, const ModelField<Record> (&fields)[N]) {   // a record for each child
        WORD wIndex = 0;
        for (const ModelNode& item : GetSection(szSection).children)
            ReadFields<Record>(item, fields, m_records.Add<Record>(wKind, wIndex++));
    }
    LONGLONG ReadSection(const WCHAR* szName, ReadAs how, int nPart, LONGLONG llDefault) const;
    LONGLONG ReadNumberedSection(const WCHAR* szFormat, int nNumber, ReadAs how) const;
    void CompilePaperAreas(const std::vector<ModelNode>& papers);
    void CompileSizes(const ModelNode& section, WORD wKind);
    void SetDefaultResolution(std::u16string_view quality);
    WORD GetCustomClass(WORD wOffered, WORD wCoarsest) const;
    void CompilePdlResolution(WORD wIndex, WORD wPDL, const std::vector<std::u16string>& qualities);

    std::string m_error = "no model description is loaded";
    std::vector<ModelNode> m_sections;
    ModelRecordArray m_records;

    struct {                      // what CompileResolutions found, for the resolutions of each PDL
        WORD wClasses = 0;        // all classes together
        WORD wStarredClass = 0;   // of the resolution marked as default
        std::vector<WORD> byRecord;
    } m_resolutions;
};
