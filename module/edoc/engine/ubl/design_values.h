// What a print design gives an e-document: values by tag, for the document or for a line. They belong to one
// conversion. An empty value is one that was not given.
#pragma once
#include "module/invoice/document/links/edocument_records.h"
#include <QHash>
#include <optional>
struct TDesignData;

struct TDizaynValue {
    int Tag = 0, Line = -1, Level = 1, Group = 0;  // level 1 is the document's, level 2 that of its lines
    QString Value;
};

class TDesignValues {
public:
    TDesignValues() = default;
    explicit TDesignValues(const QString& text);  // a value a line: "1004#-1#1#0#$S-17". Of two alike the first counts.

    QString GetCachedSetting(int tag, int level, int line, int group) const;
    QString Header(int tag, int group = 0) const { return GetCachedSetting(tag, 1, -1, group); }
    QString Line(int tag, int line, int group = 0) const { return GetCachedSetting(tag, 2, line, group); }
    QString HeaderOr(int tag, const QString& own) const;
    QString LineOr(int tag, int line, const QString& own) const;
    QList<int> Groups(std::initializer_list<int> tags) const;  // in which one of the tags stands, as they first appear
    const std::vector<TDizaynValue>& All() const { return values; }
    void Add(TDizaynValue value);
    void KeepLines(const std::vector<int>& kept);  // of the document's lines, by their places; the others went

    bool PrintPackageComponents() const;      // the goods in a parcel are written, and not the parcel
    QString GetXsltPath(TEBelge kind) const;  // the design's style sheet, else the name of ours for the kind
private:
    std::vector<TDizaynValue> values;
    QHash<quint64, size_t> places;
    QString styleSheet;
    std::optional<QString> packageComponents;
    std::shared_ptr<void> temporaryFile;  // a style sheet in the temporary folder goes with the last copy
};

// Texts that people typed. Each raises EKorvanWarning for one that is none.
QDateTime DesignDate(const QString& text);
QDateTime DesignDateTime(const QString& text);  // a date, a time of day, or both
double DesignNumber(const QString& text);
std::optional<QDateTime> ParseDesignDateTime(const QString& text);  // nothing for one that is none

// The families of designs (DIZAYNTIPI).
enum TEDocDesignType {
    edtProducerReceipt = 21,
    edtInvoice = 99,
    edtArchive = 100,
    edtArchiveInternet = 101,
    edtWaybill = 104
};
TEDocDesignType DesignTypeOf(bool isEArsiv, bool isEArsivInternet, bool isWaybill);

struct TDesignChoice {
    int Number = -1;  // -1: the usual one; -2: no design at all
    bool OfCustomer = false;
    QString Name;  // of the customer's design, alone or as "number;preview;name"
};

TDesignData EDocDesignDataOf(const TGnlFat& document);  // what the designs of these families see

// These ask the design library; without it, or without a design, there are no values.
TDesignValues GetDesignFieldValues(const TGnlFat& document, TEDocDesignType type, const TDesignChoice& choice);
// For other families: the name of the library's export, and what their designs see.
TDesignValues GetDesignFieldValues(const char* routine, int type, const TDesignData& data, const TDesignChoice& choice);
TDesignValues GetApiDesignFieldValues(const TDesignData& data, TEDocDesignType type, int designNo = -1);
