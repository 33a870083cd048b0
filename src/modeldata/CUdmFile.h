// Makes the model file of one model out of the universal driver's databases: compiled model data from the binary database,
// or a model description from the XML list of all models.
#pragma once
#include <string>
#include "platform/base.h"

class CUdmFile {
public:
    enum Result : LONG {
        RESULT_WRITTEN = 0,
        RESULT_NOT_CONVERTED = 1,   // the database lacks something that every model must have
        RESULT_UNKNOWN_MODEL = 2,
        RESULT_NO_MODEL_NAME = 3,
        RESULT_NO_FILE_NAME = 4,
        RESULT_NOT_WRITTEN = 5,   // from the XML list also: it can't be loaded
        RESULT_NO_RECORD_FILE = 6,
        RESULT_NO_MODEL_INDEX = 7,
    };

    CUdmFile(const char* szRecordFile, const char* szModelIndexFile);
    explicit CUdmFile(const char* szModelListFile);

    // Both leave an older file alone unless they write a new one.
    LONG CreateModelData(const char* szModel, const char* szFile);
    LONG WriteModelListXml(const char* szModel, const char* szFile);

private:
    std::u16string m_recordFile, m_modelIndexFile, m_modelListFile;
};
