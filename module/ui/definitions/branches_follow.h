// Each branch has its own row of a table of settings, or rows, as of a list of codes. What the head office changes
// there, the others may follow: those that had the same setting. One of a branch's own stays, and a new row comes where
// none is.
#pragma once
#include <map>
#include <string>
#include <vector>

bool AskWhetherBranchesFollow();  // before the transaction; false also where there are none

class TFollowingBranches {
public:
    explicit TFollowingBranches(const std::vector<std::string>& tables);  // in the transaction, before it writes
    void Follow() const;                                                  // after that
private:
    using TSettings = std::map<std::pair<std::string, std::string>, std::string>;  // of the row and column
    std::map<std::string, TSettings> before;                                       // of a table
};
