// Asks before a form closes over a record that was typed and not saved.
#pragma once
#include "module/data/dataset/xquery.h"
class TBasisKorForm;

class TTypedRecord : public TComponent {
public:
    TTypedRecord(TBasisKorForm& form, TXQuery& record);
    void Begin();  // what the record holds now is no entry of the user
private:
    void Ready(TComponent*);
    void Inserted(TXKorSet& set);
    void Shown(TComponent*, TField* field);
    void Ask(TComponent*, bool& allowed);
    bool Typed() const;
    QStringList Values() const;
    TBasisKorForm& form;
    TXQuery& record;
    Own<TDataSource> source{this, "Source"};
    TXKorSet::Event defaults;
    QStringList begun;
};
