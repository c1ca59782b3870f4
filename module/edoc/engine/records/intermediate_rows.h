// What lists and vouchers need of a stored e-document, copied from its XML into rows: header, lines and taxes of an
// invoice (TBLEFATMAS ..., TBLEARSIVMAS ...), header and lines of a waybill (TBLEIRSMAS ...). Amounts are in the
// document's currency.
#pragma once
#include "module/edoc/rules/codes/code_lists.h"
#include "module/edoc/rules/model/ubl_node.h"
#include <QStringList>

QString GoodsOf(const UblNode& item);  // with its description: lines may differ in it alone, as sizes do

struct TStoredEDocument {
    int Key = 0;  // of TBLEFATURA, or of TBLEARSIV
    int Branch = 0;
    QString Kind;              // FTIRSIP
    QString Number, Customer;  // of the module's document; none while a received one is not booked
    bool Draft = false;
    UblNode Document;
    QString SourceSaved = {};  // when the module's document was last saved
    int CopyKey = 0;           // of its header among these rows; 0, with all of them: a new one
    bool Received() const { return Kind == "2" || Kind == "4"; }
};

namespace edoc {
class Block;
}

class TIntermediateRows {  // reads the matches of units and currencies once
public:
    // The documents are of one kind. One whose currency is not matched, or that has no number where one belongs, gets
    // no rows: the answer has a sentence for each. `own`: the rows of the documents themselves, which are written
    // first.
    [[nodiscard]] QStringList Write(
        const std::vector<TStoredEDocument>& documents, bool archive = false, edoc::Block* own = nullptr) const;
private:
    struct TRows;
    TRows InvoiceRows(const TStoredEDocument& stored) const;
    TRows WaybillRows(const TStoredEDocument& stored) const;
    int CurrencyNumber(const QString& code) const;
    QString OwnUnit(const QString& code) const;  // empty when it is not matched

    const TUnitCodeList units;
    const TCurrencyCodeList currencies;
};
