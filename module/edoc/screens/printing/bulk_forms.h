// Programs 92, 143 and 102.
#pragma once
#include "module/edoc/screens/printing/listed_documents.h"
#include "module/edoc/screens/printing/print_form.h"

// Invoices and waybills come in envelopes, received and sent ones.
class TEnvelopedPrintForm : public TEDocPrintForm {
public:
    TEnvelopedPrintForm(TComponent* owner, const TDef& def);
protected:
    // Not virtual: the derived screens differ by def.kind and their choices, which this method
    // reads.
    TListedEDocuments Listed() const;
    // The list and the number picker both start from Listed, so a change to what it reads reaches
    // the two together.
    QString ListSql() const override { return Listed().Sql(); }
    QString CellText(int record, const QString& column, const QString& stored) const override;
    TTableCondition ListedDocuments() const override { return Listed().ForPicker(); }
    bool MayBegin(const std::vector<int>& records) override;
    TEDocToPrint DocumentIn(int record) const override;
    void ShowDocument(int record) override;
    // Moves the link of the number field to the chosen kind of document and then leaves the rest
    // to the base.
    void cbDocTypeChange(TComponent* sender) override;
};

// Adds only its definition, choices and columns; all behaviour comes from the base class.
class TTopluEfaturaBasimi : public TEnvelopedPrintForm {
public:
    explicit TTopluEfaturaBasimi(TComponent* owner);
};

class TTopluEIrsaliyeBasimi : public TEnvelopedPrintForm {
public:
    explicit TTopluEIrsaliyeBasimi(TComponent* owner);
};

// Derives directly from the print form, because its documents have no direction and no envelope,
// and therefore writes its own query and picker condition.
class TTopluEArsivBasimi : public TEDocPrintForm {
public:
    explicit TTopluEArsivBasimi(TComponent* owner);
private:
    QString ListSql() const override;
    QString CellText(int record, const QString& column, const QString& stored) const override;
    TTableCondition ListedDocuments() const override;
    bool MayBegin(const std::vector<int>& records) override;
    TEDocToPrint DocumentIn(int record) const override;
    void ShowDocument(int record) override;
};
