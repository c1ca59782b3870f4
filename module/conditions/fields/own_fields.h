// Fields that a company adds to its records (kullanıcı tanımlı sahalar). Each is defined once, assigned to a table of
// values, and stands there as a column. One model serves the panels of all forms and work without a screen.
#pragma once
#include "platform/base/dataset.h"
#include <QJsonObject>
class TWinControl;

enum TCustomField : uint8_t {
    CustFldKarakter,
    CustFldKarDiz,
    CustFldTamSay,
    CustFldOndalik,
    CustFldByte,
    CustFldTarih
};
enum TCustomCtrl : uint8_t {
    CustCtrlCombo,
    CustCtrlEdit,
    CustCtrlChBox,
    CustCtrlRadioGrp,
    CustCtrlMemo,
    CustCtrlChListBox
};

struct TKulAlanNesne {
    QString AlanAdi;  // its column
    TCustomField AlanTipi = CustFldKarDiz;
    TCustomCtrl EkranKontrolTipi = CustCtrlEdit;
    QString Baslik, GrupBaslik, OnDeger;
    bool Zorunlu = false, Cizgili = false;  // required; a line is drawn below it
    int Uzunluk = 0, SutunSay = 0;
    QString LinkData;          // the program that its caption opens; empty: none
    int Tus = 0;               // the installation's list that its button opens; 0: it has no button
    QStringList AlanItemList;  // choices; of a check box the values for ticked and not ticked
    TWinControl* KulAlanObj = nullptr;

    TFieldType FieldType() const;
    int MaxLength() const;  // of a text; 0: any
    bool IsList() const { return EkranKontrolTipi != CustCtrlEdit && EkranKontrolTipi != CustCtrlMemo; }
    bool IsEmpty(const QString& value) const;  // nothing, or 0; a byte never is
};

struct TKulAlanTables {
    QString TableName;    // of the values
    QString FieldSuffix;  // where kinds of records share a table: fields are assigned to TABLE_suffix, and are columns
                          // NAME_suffix
    int FieldDefModuleType = 4;  // 2 production, 4 trade documents, 5 resources
    QString FieldTableName = "URTYENIALANTABLO", FieldDefTableName = "URTYENIALAN";
    QString FieldDefValTableName = "TBLURTYENIALANDEGER";
};

struct TUretCustCtrlItem {  // the value of one field as a text
    QString CtrlName, CtrlValue, DbFieldName;
    TFieldType FieldType = ftString;
};
using TUretCustCtrlItemArray = std::vector<TUretCustCtrlItem>;

class TKulAlanListe {
public:
    // The active fields in their order, with their choices. A field whose column is gone is left out and a list that
    // cannot be read stays empty: Errors tells of both.
    void ReadKulAlanFields(const TKulAlanTables& tables);
    const TKulAlanNesne* GetKulAlanByName(const QString& name) const;
    const TKulAlanNesne* FindKulAlanByCtrlName(const QString& name) const;

    // the first required field without a value; null: none
    const TKulAlanNesne* ControlEkFieldsBeforeInsert(TDataSet& row) const;
    const TKulAlanNesne* ControlEkFieldsBeforeInsert(const TUretCustCtrlItemArray& items) const;

    QString JsonData() const;  // what an import may fill
    // "row" is that text with its values; answers why it is refused, or nothing
    QString DataImportValidation(const QJsonObject& row) const;

    std::vector<TKulAlanNesne> Fields;
    QStringList Errors;
};
using TUretKulAlanListe = TKulAlanListe;
using TCRMKulAlanListe = TKulAlanListe;

bool HasOwnFields(const TKulAlanTables& tables);  // from memory, once the company's assignments were read
QString NormalizeCustCtrlValue(const QString& value, TFieldType type);  // a text that is no date gives an empty one
// Into the record's row, which is made where there is none. Empty values leave their columns as they are.
void SaveCustCtrlItems(
    const QString& table, const QString& keyField, const QVariant& key, const TUretCustCtrlItemArray& items);
void SetFieldFromText(TField& field, const QString& text);  // numbers and dates as people write them
