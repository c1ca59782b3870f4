/*
 * Two modal forms maintain ledger accounts, one over the table TECILTERKIN and one over
 * TEVKIFATKDVKOD. Each constructor hands the base form its table and key columns, and FormCreate
 * opens only the rows of the chosen side. The key edits are not bound to fields: leaving them
 * looks up a record by the full key through FindOrBegin, and ShowRecord copies the key of the
 * current record back into them. Check then holds the rate, code and account to their limits.
 */
#include "module/invoice/setup/vat_accounts_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"

// Fifteen significant digits keep a rate such as 18 or 0.1 in its short form, "18" or "0.1",
// without the noise of binary fractions.
static QString RateText(double rate) { return QString::number(rate, 'g', 15); }

// The form is freed as soon as ShowModal returns, so nothing may hold on to it afterwards.
template <class F, class... A> static void ShowList(TComponent* owner, A... arguments)
{
    F* form = TForm::New<F>(owner, arguments...);
    form->ShowModal();
    form->Free();
}

// ---- accounts for each rate

TfrmTecTerKodList::TfrmTecTerKodList(TComponent* owner, bool purchase, const QString& itsPurpose)
    : TTanimFrm(owner, "frmTecTerKodList", {.tag = 9715, .width = 560, .height = 420, .border = bsDialog},
        "TECILTERKIN", {"SUBE_KODU", "KDVORAN", "BORCALACAK", "ALISSATIS"}),
      side(purchase ? "A" : "S"), purpose(itsPurpose)
{
    SetVisible(false);  // shown modally
}

void TfrmTecTerKodList::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    static const QHash<QString, int> purposes = {{"1", 9674}, {"2", 9675}, {"3", 2581}, {"4", 2582}};
    // A purpose that is not in the table yields message 0, so a new purpose needs its entry here.
    SetCaption(Caption() + ": " + GetModuleMessageText(purposes[purpose]));
    Columns({{720, "KDVORAN", 110}, {1341, "MUH_KOD", 200}});
    Open("select * from TECILTERKIN where ALISSATIS=" + QuotedSQLStr(side) + " and BORCALACAK=" + QuotedSQLStr(purpose),
        "KDVORAN");
}

void TfrmTecTerKodList::ShowRecord()
{
    // A missing or null rate clears the edit, or it would go on showing the rate of the record
    // before.
    if (const TField* rate = Tanim->FindField("KDVORAN"); rate && !rate->IsNull())
        KdvOran->SetFloat(rate->AsFloat());
    else
        KdvOran->Clear();
}

void TfrmTecTerKodList::KdvOranExit(TComponent*)
{
    // An empty or zero rate starts no record. For 18 on the sales side with purpose "1", the key
    // is the branch, "18", "1" and "S".
    if (const double rate = KdvOran->AsFloat(); rate > 0)
        FindOrBegin({{"SUBE_KODU", QString::number(NeededSession().Branch())}, {"KDVORAN", RateText(rate)},
            {"BORCALACAK", purpose}, {"ALISSATIS", side}});
}

void TfrmTecTerKodList::Check()
{
    // The range excludes 0 and includes 100.
    if (const double rate = Tanim->FieldByName("KDVORAN").AsFloat(); rate <= 0 || rate > 100)
        Refuse(KdvOran, 9716);
    if (Tanim->FieldByName("MUH_KOD").IsNull())
        Refuse(MuhKod, 9232);
    CheckAccount(MuhKod, "MUH_KOD");
}

void TecTerKodGirisAc(TComponent* owner, bool purchase, const QString& purpose)
{
    ShowList<TfrmTecTerKodList>(owner, purchase, purpose);
}

// ---- accounts of withheld VAT

const TPickerDef TfrmKdvMuavinKodList::WithholdingCodes{
    "OZELKOD2", {{"OZELKOD", "#2992"}, {"ACIKLAMA", "#731"}}, "#729"};

// SATIS_HESAP_KODU holds the side here, "G" for incoming and "C" otherwise, and is part of the
// key. The account itself is kept in ALIS_HESAP_KODU.
TfrmKdvMuavinKodList::TfrmKdvMuavinKodList(TComponent* owner, bool incoming)
    : TTanimFrm(owner, "frmKdvMuavinKodList", {.tag = 9717, .width = 640, .height = 460, .border = bsDialog},
        "TEVKIFATKDVKOD", {"SUBE_KODU", "MODULNO", "KDVORAN", "TEVKOD", "SATIS_HESAP_KODU"}),
      side(incoming ? "G" : "C")
{
    SetVisible(false);
}

void TfrmKdvMuavinKodList::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    Columns({{720, "KDVORAN", 110}, {9713, "TEVKOD", 110}, {1341, "ALIS_HESAP_KODU", 160}, {731, "ACIKLAMA", 200}});
    Open("select * from TEVKIFATKDVKOD where SATIS_HESAP_KODU=" + QuotedSQLStr(side)
            + " and MODULNO=" + QString::number(NeededSession().Module()),
        "KDVORAN, TEVKOD");
}

void TfrmKdvMuavinKodList::ShowRecord()
{
    const TField* rate = Tanim->FindField("KDVORAN");
    const TField* code = Tanim->FindField("TEVKOD");
    if (rate && !rate->IsNull())
        KdvOran->SetFloat(rate->AsFloat());
    else
        KdvOran->Clear();
    // The code "-1" stands for all codes. It ticks the box and locks the edit, so it can be
    // changed only by clearing the box.
    TevKod->SetText(code ? code->AsString() : QString());
    TumTevKod->ShowState(TevKod->Text() == "-1" ? cbChecked : cbUnchecked);
    TevKod->SetEnabled(!TumTevKod->Checked());
}

void TfrmKdvMuavinKodList::TumTevKodClick(TComponent*)
{
    // Clearing the box empties the code as well, which keeps "-1" from staying behind in an open
    // edit. The record is looked up only on leaving the control.
    TevKod->SetText(TumTevKod->Checked() ? "-1" : "");
    TevKod->SetEnabled(!TumTevKod->Checked());
}

void TfrmKdvMuavinKodList::TevKodExit(TComponent*)
{
    const QString code = TevKod->Text();
    // An empty code lets the user move on, and KaydiBulVeyaEkle then does nothing. An unknown code
    // brings the focus back.
    if (code.isEmpty() || code == "-1" || IsSpecialCode2(code))
        KaydiBulVeyaEkle();
    else
        FocusLater(TevKod);
}

void TfrmKdvMuavinKodList::KaydiBulVeyaEkle()
{
    // Both parts must be there, since a record begun without a code would have an incomplete key.
    if (const double rate = KdvOran->AsFloat(); rate > 0 && !TevKod->Text().isEmpty())
        FindOrBegin({{"SUBE_KODU", QString::number(NeededSession().Branch())},
            {"MODULNO", QString::number(NeededSession().Module())}, {"KDVORAN", RateText(rate)},
            {"TEVKOD", TevKod->Text()}, {"SATIS_HESAP_KODU", side}});
}

void TfrmKdvMuavinKodList::Check()
{
    if (const double rate = Tanim->FieldByName("KDVORAN").AsFloat(); rate <= 0 || rate > 100)
        Refuse(KdvOran, 9716);
    const QString code = Tanim->FieldByName("TEVKOD").AsString();
    // Unlike the exit handler, this makes no exception for an empty code.
    if (code != "-1" && !IsSpecialCode2(code))
        Refuse(TevKod, 9718);
    if (Tanim->FieldByName("ALIS_HESAP_KODU").IsNull())
        Refuse(HesapKodu, 9232);
    CheckAccount(HesapKodu, "ALIS_HESAP_KODU");
}

void KdvMuavinKodGirisAc(TComponent* owner, bool incoming) { ShowList<TfrmKdvMuavinKodList>(owner, incoming); }
