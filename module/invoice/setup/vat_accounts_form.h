// Ledger accounts of VAT by its rate, for the purposes that the parameters of sales and purchases switch on.
#pragma once
#include "module/ui/definitions/definition_form.h"

// Purpose "1" deferred VAT, "2" export-registered invoices, "3" and "4" VAT of exchange differences, debit and credit.
class TfrmTecTerKodList : public TTanimFrm {
public:
    TfrmTecTerKodList(TComponent* owner, bool purchase, const QString& purpose);
    // clang-format off
    Ctl<TKorEdit> KdvOran{UstPnl, "KdvOran", {.label = 720, .chars = 6, .nds = ndstOran, .exit = ON(KdvOranExit)}};
    Ctl<TDBKEdit> MuhKod{UstPnl, "MuhKod", {.label = 1341, .chars = 20, .button = "MuhKodRehBtn",
        .lookup = &DetailAccounts, .source = TanimDS, .field = "MUH_KOD", .exit = ON(AccountExit)}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return KdvOran; }
    void ShowRecord() override;
    void Check() override;
private:
    void KdvOranExit(TComponent*);
    const QString side, purpose;
};

// The account of withheld VAT for a rate and a withholding code, or for all codes.
class TfrmKdvMuavinKodList : public TTanimFrm {
public:
    TfrmKdvMuavinKodList(TComponent* owner, bool incoming);
    // clang-format off
    Ctl<TKorEdit> KdvOran{UstPnl, "KdvOran", {.label = 720, .chars = 6, .nds = ndstOran}};
    Ctl<TKorEdit> TevKod{UstPnl, "TevKod", {.label = 9713, .chars = 8, .max = 8, .button = "TevKodRehBtn",
        .lookup = &WithholdingCodes, .exit = ON(TevKodExit)}};
    Ctl<TCheckBox> TumTevKod{UstPnl, "TumTevKod", {.msg = 9714, .exit = ON(TevKodExit), .click = ON(TumTevKodClick)}};
    Ctl<TDBKEdit> HesapKodu{UstPnl, "HesapKodu", {.label = 1341, .chars = 20, .button = "HesapKoduRehBtn",
        .lookup = &DetailAccounts, .source = TanimDS, .field = "ALIS_HESAP_KODU", .exit = ON(AccountExit)}};
    Ctl<TDBKEdit> Aciklama{UstPnl, "Aciklama", {.label = 731, .chars = 30, .source = TanimDS, .field = "ACIKLAMA"}};
    // clang-format on
    static const TPickerDef WithholdingCodes;
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return KdvOran; }
    void ShowRecord() override;
    void Check() override;
private:
    void TevKodExit(TComponent*);
    void TumTevKodClick(TComponent*);
    void KaydiBulVeyaEkle();
    const QString side;
};

// Both show the list of a side and return when the user closes it.
void TecTerKodGirisAc(TComponent* owner, bool purchase, const QString& purpose);
void KdvMuavinKodGirisAc(TComponent* owner, bool incoming);
