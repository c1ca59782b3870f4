// The company's units and currency numbers, and the codes that e-documents have for them. A list reads the stored
// matches once, when it is made.
#pragma once
#include <QString>
#include <vector>

struct TCode {
    QString fCode;        // as documents have it: "KGM", "USD"
    QString fKorvanCode;  // the company's unit or currency number; empty in the built-in table
    QString fText;        // "KGM(Kilogram)"
};

QString FoldedCode(QString code);  // a to z in capitals; Turkish letters stay: a unit with İ is not the one with i

// Look-ups compare folded codes and take the first that fits; null: none.
class TCodeList {
public:
    const std::vector<TCode>& Codes() const { return codes; }  // what can be chosen
    const std::vector<TCode>& Matches() const { return matches; }
    // What they find lives as long as the list.
    const TCode* FindByCode(const QString& code) const&;
    const TCode* FindByKorvanCode(const QString& own) const&;
    const TCode* FindByCodeWithKorControl(const QString& code) const&;  // one that is matched: for received documents
    void FindByCode(const QString& code) const&& = delete;
    void FindByKorvanCode(const QString& own) const&& = delete;
    void FindByCodeWithKorControl(const QString& code) const&& = delete;
    QString GetTextValue(const QString& code) const;

    // Both write at once, and the list follows. Several of the company's codes may have the same match.
    void MatchCode(const QString& own, const QString& code);
    void DeleteCode(const QString& own);

protected:
    struct TMatchTable {
        const char *name, *ownColumn, *codeColumn;
    };
    TCodeList(const TMatchTable& table, const QStringList& texts);

private:
    void LoadMappings();
    void DeleteMapping(const QString& own);
    TMatchTable table;
    std::vector<TCode> codes, matches;
};

class TUnitCodeList : public TCodeList {
public:
    TUnitCodeList();
    QString GetUnitCode(const QString& unit) const;  // raises EKorvanWarning when it is empty or not matched
};

class TCurrencyCodeList : public TCodeList {
public:
    TCurrencyCodeList();
    // The lira, unless the document's currency is asked for or the company sits in a free zone. Raises EKorvanWarning
    // for a number that is not matched.
    QString GetCurrency(int currency, bool UseDocumentCurrency) const;
    int fUBLVersion = 1;  // the older rules call the lira TRL
};
