// Which devices have answered, whatever they were asked, and on whichever thread. Known until this module is unloaded.
#pragma once
#include <string>

void NoteAnswer(const std::string& host);   // a name stands for its address
bool HasAnswered(const std::string& host);
