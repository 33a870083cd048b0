// Runs queries side by side.
#pragma once
#include <functional>
#include <memory>
#include <vector>
#include "Query.h"

using Queries = std::vector<std::unique_ptr<Query>>;

void AskAll(Queries queries, const std::function<void(const Query&)>& onAnswer);   // returns when each has its answer or none
void EndAll();                                                                     // makes all that run now return at once
