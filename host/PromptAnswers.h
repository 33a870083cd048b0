// Answers the prompts that open while a job is printed, from the command line. What isn't answered there is cancelled.
#pragma once
#include <map>
#include <string>
#include <vector>
#include "host/UserLanguage.h"
#include "platform/windows.h"

struct PromptField {
    int control;
    const char* option;   // that answers it
    bool needed;          // the prompt can't be answered without it
};

class PromptAnswers {
public:
    // By option: "login", "password", "code" ... With a picture folder, every prompt is saved there as a person would see it.
    PromptAnswers(std::map<std::string, std::string> answers, std::string pictureFolder);

    enum class Dialogs { Answered, OnScreen };                             // OnScreen: a person answers them
    void Install(Dialogs dialogs, EnglishTexts texts);                     // for the life of the platform
    const std::vector<std::string>& GetShown() const { return m_shown; }   // a line for each prompt
    const std::string& GetFailure() const { return m_failure; }            // why a job was stopped by a prompt, if one did

private:
    void Answer(HWND dialog);
    // These three tell why the prompt can't be answered; empty: it can.
    std::string FillFields(HWND dialog);
    std::string ChooseInList(HWND dialog, const PromptField& field) const;
    std::string TypeInto(HWND dialog, const PromptField& field) const;
    std::string GetCaption(HWND dialog) const;
    void SavePicture(HWND dialog);
    void Cancel(HWND dialog, const std::string& reason);

    std::map<std::string, std::string> m_answers;
    const std::string m_pictureFolder;
    EnglishTexts m_texts;
    std::vector<std::string> m_shown;
    std::string m_failure;
    HWND m_answered = nullptr;
};
