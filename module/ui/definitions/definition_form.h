// Small tables that users maintain: the fields of a record above, all records below. A key that was typed finds its
// record or begins a new one.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid.h"
#include "platform/ui/controls/container.h"

bool IsSpecialCode2(const QString& code);  // withholding codes are special codes 2
extern const TPickerDef DetailAccounts;    // accounts that take postings

class TTanimFrm : public TFormChild {
public:
    Own<TXQuery> Tanim{this, "Tanim"};
    Own<TDataSource> TanimDS{this, "TanimDS"};
    Ctl<TPanel> UstPnl{this, "UstPnl", {.align = alTop}};
    Ctl<TKorvanGrid> Liste{this, "Liste", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TKorBitButton> btnKaydet{AltPnl, "btnKaydet", {.msg = 9710, .click = ON(btnKaydetClick)}};
    Ctl<TKorBitButton> btnSil{AltPnl, "btnSil", {.msg = 9711, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnKapat{AltPnl, "btnKapat", {.msg = 9712, .click = ON(btnKapatClick)}};
    Ctl<TStatusBar> YapilanSB{this, "YapilanSB", {.align = alBottom}};  // what was done last
protected:
    TTanimFrm(TComponent* owner, const char* name, const TFormDef& def, const char* table, const QStringList& keys);
    // message of the title, field, width
    void Columns(std::initializer_list<std::tuple<int, const char*, int>> columns);
    void Open(const QString& statement, const QString& order);
    using TKeys = std::vector<std::pair<const char*, QString>>;
    void FindOrBegin(const TKeys& keys);
    void StartAtKey() { FocusLater(Key()); }
    virtual TWinControl* Key() = 0;  // its first key field
    virtual void ShowRecord() = 0;   // another one: its key goes into the fields
    virtual void Check() = 0;        // before a post; raises through Refuse
    [[noreturn]] void Refuse(TWinControl* field, int message);
    [[noreturn]] void SendBack(TWinControl* field);  // the same without a word
    // an empty one passes; a code is stored in the form of the chart
    void CheckAccount(TWinControl* field, const char* column);
    void AccountExit(TComponent* sender);  // of a bound account field: an unknown code takes the focus back
    virtual void FieldsTyped();            // Enter after the last field
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    void BeforeDestruction() override;
private:
    void btnKaydetClick(TComponent*) { Tanim->Post(); }
    void LastEnter(TComponent*) { FieldsTyped(); }
    void ListeDblClick(TComponent*) { StartAtKey(); }
    bool TakeAccount(TField& account);
    void btnSilClick(TComponent*);
    void btnKapatClick(TComponent*) { Close(); }
    void TanimDSStateChange(TComponent*);
    void TanimDSDataChange(TComponent*, TField* field);
    void BeforePost(TXKorSet&) { Check(); }
    void Posted(TXKorSet&);
    void Deleted(TXKorSet&);
    void Written(const QString& deed);
    bool finding = false;
};
