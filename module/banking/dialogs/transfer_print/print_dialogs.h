// Which transfers are printed, and from which template their instructions are made.
#pragma once
#include "module/banking/engine/transfer_print/transfer_rows.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

// The commands of the transfer form. "shown" is of its current record.
void PrintChosenTransfers(TComponent* owner, const TTransferList& list, const TTransferChoice& shown);
void MergeTransferInstruction(TComponent* owner, const QString& ReferansNo);
void MergeChosenInstructions(TComponent* owner, const TTransferList& list, const TTransferChoice& shown);

class TTransferChoiceForm : public TKorForm {
public:
    // clang-format off
    Ctl<TGroupBox> SecimPanel{this, "SecimPanel"};
    Ctl<TKorEdit> DekontNo{SecimPanel, "DekontNo", {.label = 34705, .chars = 18, .max = 15}};
    Ctl<TRehberBtn> NRDekontNo{SecimPanel, "NRDekontNo", {.click = ON(NRDekontNoClick)}};
    Ctl<TKorMaskEdit> Tarih{SecimPanel, "Tarih", {.label = 34706, .chars = 12}};
    Ctl<TRehberBtn> NRTarih{SecimPanel, "NRTarih", {.click = ON(NRTarihClick)}};
    // clang-format on
    TTransferChoice Choice() const;
    bool NeedsFormNavigator() const override { return false; }
protected:
    TTransferChoiceForm(TComponent* owner, const char* name, const TTransferList& list, const TTransferChoice& shown);
    bool ChoiceFits();  // false: the focus is on the field that finds no record
private:
    void NRDekontNoClick(TComponent*);
    void NRTarihClick(TComponent*);
    void Pick(TTextControl& field, const char* column, int title);
    const SqlPiece FRehKisit;
};

class TfrmHvlEftBasSor : public TTransferChoiceForm {
public:
    TfrmHvlEftBasSor(TComponent* owner, const TTransferList& list, const TTransferChoice& shown);
    Ctl<TButton> Tamam{this, "Tamam", {.msg = 1015, .click = ON(TamamClick)}};
    Ctl<TButton> Iptal{this, "Iptal", {.msg = 1029}};
private:
    void TamamClick(TComponent*);
};

class TfrmBnkTalBas : public TTransferChoiceForm {
public:
    // Without a list: for one record. Orders of accounts in a foreign currency have templates of their own.
    TfrmBnkTalBas(
        TComponent* owner, const std::optional<TTransferList>& list, const TTransferChoice& shown, bool foreign);
    // clang-format off
    Ctl<TGroupBox> SablonPanel{this, "SablonPanel"};
    Ctl<TKorEdit> Sablon{SablonPanel, "Sablon", {.label = 34721, .chars = 52}};
    Ctl<TRehberBtn> NRSablon{SablonPanel, "NRSablon", {.click = ON(NRSablonClick)}};
    Ctl<TLabel> Ornek{SablonPanel, "Ornek", {.msg = 34722}};
    Ctl<TButton> Tamam{this, "Tamam", {.msg = 1015, .click = ON(TamamClick)}};
    Ctl<TButton> Iptal{this, "Iptal", {.msg = 1029}};
    // clang-format on
private:
    void NRSablonClick(TComponent*);
    void TamamClick(TComponent*);
    const bool FToplu, FDovizli;
};
