// The form of every card and small definition. It opens empty; a key that was typed finds its record or begins a new
// one, so a stored record never changes its key.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/ui/controls/branch_panel.h"
#include "module/ui/definitions/definition_form.h"
#include "module/ui/import/data_import.h"
#include "suite/cards/card_def.h"
#include "suite/cards/card_lines.h"
#include <QSet>

class TCardForm : public TTanimFrm {
public:
    TCardForm(TComponent* owner, const TCardDef& def);
    QStringList GetLogKeyData() const override { return TypedKey().Texts(); }
    void DataImportWizardShow(const QString& file = {}) override;
    using TForm::Key;
    void ShowField(const char* column);  // its page

    // For the rules of a card.
    TField& Field(const char* column) { return Field(PartOf(column)); }
    bool Changed(const char* column) { return Changed(PartOf(column)); }  // all of a new record are
    QString Stored(const char* column) { return PartOf(column).stored; }  // when the record was read
    [[noreturn]] void RefuseValue(const char* column, const QString& why) { RefuseValue(PartOf(column), why); }
    // What is unusual, and may be right: the user decides. An import goes on, and tells it beside the row.
    void Doubt(const char* column, const QString& what);
    // The record names a row that does not stand yet: both are written, or none, and then the field is empty again.
    void SetWithRow(const char* column, const QString& value, const db::Bound& row);
    TCardLines& Lines(size_t place = 0) { return *lines[place]; }
    Ctl<TKorBitButton> btnHareketler{AltPnl, "btnHareketler", {.msg = 30342, .click = ON(btnHareketlerClick)}};
protected:
    void FormCreate(TComponent* sender) override;
    void FieldsTyped() override;
    void KeyDown(uint16_t& key, unsigned shift) override;
    TWinControl* Key() override { return parts[0].control; }
    void ShowRecord() override;
    void Check() override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    struct TPart {
        const TCardField* def;
        TWinControl* control;
        QString name;    // of its field in the dataset
        QString stored;  // its value when the record was read
    };
    // What stands in the fields of the key: STK-001 and 01.01.2026 for a price of that day.
    struct TKeyText {
        const TPart* part;
        QString text;
    };
    struct TCardKey : std::vector<TKeyText> {
        QStringList Texts() const;
        QString Shown() const { return Texts().join(" / "); }
        QString Of(const char* column) const;
        const TPart* Missing() const;  // its first field that is empty and must not be
    };
    std::span<const TPart> KeyParts() const { return std::span(parts).first(card.keys.size()); }
    TPart& PartOf(const char* column);
    TField& Field(const TPart& part) { return Tanim->FieldByName(part.name); }
    bool Changed(const TPart& part) { return Tanim->State() == dsInsert || Field(part).AsString() != part.stored; }
    [[noreturn]] void RefuseValue(const TPart& part, const QString& why);

    // card_form.cpp
    void AddField(TWinControl& parent, const TCardField& field, bool isKey);
    void PickWithinGroup(TComponent* button);
    void OfferDays(TComponent* typed);  // null: as the record says
    void OpenTable();
    void OfferToSave(TComponent*, bool& mayClose);
    void btnHareketlerClick(TComponent*);
    void CheckKey();
    void CheckValue(const TPart& part);
    void CheckCodes(const TPart& part);
    QString HolderOf(const TCardField& mark) const;
    void RequireUnlocked(TProgramOperation operation);
    void RequireUnused(const TCardKey& key);
    void LockRecord(const TCardKey& key);
    void CheckPlace();
    void PlaceNewRecord(TXKorSet& set) { place->AfterInsert(set); }
    void BeforeDelete(TXKorSet&);
    void DeleteWhole();

    // card_key.cpp
    TCardKey KeyOf(const std::function<QString(const TPart&)>& text) const;
    TCardKey StoredKey() const;  // when the record was read
    TCardKey TypedKey() const;
    void ShowKey();
    void KeyExit(TComponent*);
    TCardKey KeyAsStored(TCardKey key);
    TCardKey WholeKey(const TCardKey& key);
    QString KeyCondition(const TCardKey& key, bool inAllBranches = false);
    bool IsStored(const TCardKey& key, const QString& table, bool inAllBranches = false);
    void OpenRecord(const TCardKey& key);
    void BeginRecord(const TCardKey& key);
    void TakeKey(const TCardKey& key);
    void SetInitialValues();

    // lines_of_card.cpp
    void AddLines();
    TCardLines::TKey KeyValues();
    void ReadLines();
    void LinesChanged(TComponent*);
    void LinesDone(TComponent* sender);
    void WriteWhole(TXKorSet&);
    void DeleteLines();
    void ImportLines(const TImportRows& rows, const TOnImportProgressDone& done);

    // card_import.cpp
    TImportRowClass RowClass();
    void ImportRows(const TImportRows& rows, const TOnImportProgressDone& done);
    static QString TextAt(const TBaseExcel& row, qsizetype column);
    TCardKey KeyInRow(const TBaseExcel& row);
    void NeedColumns(const TImportRows& rows);
    void ImportRow(TBaseExcel& row);
    void BeforeDataImportProgress(
        const TImportRows&, const TOnImportProgressDone&, TDataImportPolicyFlags flags) override;
    void TakeValue(const TPart& part, const QString& text);

    const TCardDef& card;
    TSubeIsletme* place = nullptr;  // of a shared card, in a company with branches
    int storedBranch = 0;
    std::vector<TPart> parts;  // the keys first
    std::vector<TCardLines*> lines;
    std::vector<std::pair<const char*, db::Bound>> along;  // fields, and the rows that they name
    std::optional<bool> followsWorkbook;                   // the other branches: its rows have one answer
    QSet<QString> knownCodes;                              // of other tables, during an import
    QStringList doubts;                                    // about the row that is being imported
    bool deleting = false, writing = false, onlyNewRecords = false;
    bool leavingKey = false;  // the user is in the next field already
};
