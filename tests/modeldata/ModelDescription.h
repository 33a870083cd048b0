// Model descriptions for tests: all sections that a compile asks for, each replaceable.
#pragma once
#include <fstream>
#include <map>
#include <memory>
#include <string>
#include <vector>
#include "modeldata/CXMLParser.h"
#include "modeldata/ModelBlock.h"
#include "platform/kernel.h"
#include "tests/HostTest.h"

using Sections = std::map<std::string, std::string>;   // name and inner XML

// Changes replace a default section or add a new one, such as Max_Copy. The inner text "missing"
// leaves a section out altogether, unlike an empty text, which gives an empty section. Sections
// come out sorted by name, and inner XML goes in unescaped.
inline std::string Describe(const Sections& changes) {
    Sections sections{
        {"Device_Options", ""},
        {"Input_Entry_Code", ""},
        {"Output_Entry_Code", ""},
        {"Paper_Size_PCL-XL", ""},
        {"Media_Type", ""},
        {"Paper_Source", ""},
        {"Output", ""},
        {"Resolution_or_Print_Quality", ""},
        {"Default_Resolution_or_Print_Quality_for_each_PDL", "<i/>"},
        {"Memory", "<i>64</i>"},
        {"RAM_Disk_Size_Deducted", ""},
        {"Finisher", ""},
        {"Driver_Fonts", ""},
        {"Binary_Table", ""},
        {"PDL_Command", ""},
    };
    for (const auto& [name, inner] : changes) sections[name] = inner;
    std::string text = "<models><model>";
    for (const auto& [name, inner] : sections)
        if (inner != "missing") text += "<" + name + ">" + inner + "</" + name + ">";
    return text + "</model></models>";
}

struct CompiledModel {
    std::vector<BYTE> bytes;
    std::string error;

    ModelBlock GetBlock() { return ModelBlock(bytes); }
    // Record must fit wKind, as nothing checks the cast. The pointer leads into bytes, so it is
    // valid only while this model lives unchanged. Null means there is no such record.
    template<class Record>
    const Record* Find(WORD wKind, WORD wIndex = 0) {
        return reinterpret_cast<const Record*>(GetBlock().Find(wKind, wIndex));
    }
    SIZE_T Count(WORD wKind) {
        SIZE_T cRecords = 0;
        for (const MD_RECORD* pRecord : GetBlock()) cRecords += pRecord->Kind == wKind;
        return cRecords;
    }
};

// Needs a running HostTest, whose folder takes the file.
inline CompiledModel CompileText(const std::string& description) {
    static constexpr WCHAR PATH[] = TEXT("C:\\model.XML");
    // The stream is a temporary, so the file is written and closed before the parser opens it.
    std::ofstream(PlatformPath(PATH), std::ios::binary) << description;
    CXMLParser parser;
    CompiledModel model;
    BYTE* pBlock = nullptr;
    DWORD cbBlock = 0;
    parser.LoadXMLFile(PATH);
    parser.CompileModelData();
    // Failed steps before this show up here. The model then goes back with no bytes and no error
    // text.
    if (!parser.GetCompiledData(&pBlock, &cbBlock, nullptr)) return model;
    model.bytes.assign(pBlock, pBlock + cbBlock);
    model.error = parser.GetError();
    // The parser hands the array over, so it is freed here after copying.
    delete[] pBlock;
    return model;
}

inline CompiledModel Compile(const Sections& changes) { return CompileText(Describe(changes)); }
