// The designs of the company, and which of them is meant.
#pragma once
#include <QString>
#include <optional>
#include <vector>

struct TStoredDesign {
    int Number = 0;
    QString Name, Text;
};

TStoredDesign DesignByNumber(int number);  // raises when there is none
TStoredDesign DesignByName(int module, const QString& name);
// The first for paper that the branch has for the module; its own come before the common ones, and those that the
// company wrote before the program's.
std::optional<TStoredDesign> UsualDesign(int module);
// The user is asked only where there are several. Nothing: he gave up. Raises when the module has none.
std::optional<TStoredDesign> ChooseDesign(int module);

// --- for those who write designs

struct TDesignRecord {
    int Number = 0;  // 0: not stored yet
    int Module = 0, Branch = -1;
    QString Name, Description, Text;
    bool ForPrint = true, ForMail = false;
    bool OfProgram = false;  // an update may replace its text, so nobody else does: it is copied
    bool operator==(const TDesignRecord&) const = default;
};
inline constexpr int kLongestDesign = 200'000;

std::vector<TDesignRecord> DesignsOf(int module);  // of all branches, for paper and for mail
// `read` is the design as it was shown. Raises when somebody has changed it since, or the name is taken. Gives the
// number.
int SaveDesign(const TDesignRecord& design, const TDesignRecord& read);
void DeleteDesign(const TDesignRecord& design);  // raises for one of the program, and for one that others name
