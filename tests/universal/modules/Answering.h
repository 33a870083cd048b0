// A discovery module whose answers come from the test.
#pragma once
#include <string>

// The question tells how it was asked: "<object id> <mode>" with the communities, or with the user and both passwords.
using AnswerQuestion = std::string (*)(const std::string& host, const std::string& objectId, const std::string& manner);
