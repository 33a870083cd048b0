// Writes a model that was compiled from its description in the other forms in which models are delivered, so that the samples
// need to be written by hand only once.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>
#include "modeldata/ModelBlock.h"

using FileBytes = std::vector<BYTE>;

// The sectioned text file. It has no place for header, papers, sources, options and finishers.
FileBytes WriteSectionedText(const ModelBlock& model);

// The binary database of the universal driver: a record file that all models share, and an index of the models.
class UdmWriter {
public:
    void AddModel(std::string_view name, const ModelBlock& model);
    FileBytes GetRecordFile() const;
    FileBytes GetModelIndex() const;

private:
    struct Section {
        std::vector<FileBytes> records;
        std::map<FileBytes, DWORD> numbers;   // equal records of different models are stored once
    };
    using Lists = std::map<DWORD, std::vector<DWORD>>;   // record numbers by section

    DWORD Store(DWORD dwSection, const FileBytes& record);
    void AddPapers(const ModelBlock& model, Lists* pLists);
    void AddCodes(const ModelBlock& model, Lists* pLists);

    std::map<DWORD, Section> m_sections;   // the papers' areas stand in section MD_KIND_PAPERAREA until the file is written
    std::map<std::string, Lists> m_models;
};
