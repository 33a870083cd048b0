// Compiles a model's sectioned text file into a file of model records, and keeps that file up to date.
#pragma once
#include <string>
#include "modeldata/ModelFields.h"
#include "modeldata/ModelRecordArray.h"
#include "modeldata/SectionedText.h"

class CModelData {
public:
    // The compiled file carries the times of text and driver, and is made anew when either has changed. A text that can't be
    // compiled leaves the old file alone. FALSE: there is no current compiled file.
    BOOL UpdateCacheFile(const char* szDriverFile, const char* szDataFile, const char* szCompiledFile);
    const std::string& GetError() const { return m_error; }   // one sentence: what was refused

private:
    bool CompileSections();
    // Each throws to refuse the text.
    template<class Record, SIZE_T N>
    void CompileItems(const WCHAR* szSection, WORD wKind, const ModelField<Record> (&fields)[N]);
    void CompileDefaultResolutions();
    void CompileSizes(const WCHAR* szSection, WORD wKind);
    void CompilePDLCommands();
    void CompileCommandOrders();

    template<class Handle>
    void ForEachSection(const WCHAR* szFormat, Handle handle);   // of the numbers from 0 up to the first that is missing
    DWORD CountKeys(const WCHAR* szFormat) const;                // in the same way, in the current section
    LONGLONG GetKeyNumber(std::u16string_view key, int nField = 0, LONGLONG llDefault = 0) const {
        return m_text.GetKeyNumber(key, nField, llDefault).value_or(llDefault);
    }
    template<class Record>
    void ReadKeys(std::span<const ModelField<Record>> fields, Record* pRecord) const;

    SectionedText m_text;
    ModelRecordArray m_records;
    std::string m_error;
};
