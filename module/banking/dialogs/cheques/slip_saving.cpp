// Saving, cancelling and deleting a row, completing the slip. The engine writes; the dataset is then left nothing to
// write and reads the slip again.
#include "module/banking/dialogs/cheques/completion_form.h"
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/engine/cheques/deletion.h"
#include "module/banking/engine/cheques/taking_back.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/services/after_commit.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/loss_question.h"

void TMusGiris::StopAt(TWinControl* field, const QString& reason)
{
    if (!reason.isEmpty())
        ShowMessageDialog(reason, mkError);
    SendBack(field);
    Abort();
}

// Behind the last field stands a stop that cannot be seen: who types through the fields saves.
void TMusGiris::golgeEnter(TComponent*)
{
    FocusLater(sc_alb_no);  // or where a check sends the user
    if (Typing())
        giriz_input->Post();
}

// ---- Checks

// The letter of the series may have been changed since the numbers were proposed.
void TMusGiris::YeniNumaraKontrol()
{
    const QString series = CekSenetSerisi(mcs).left(1);
    if (Yazi("SC_NO").left(1) != series)
        Abort();
    if (Yazi("SC_ALB_NO").left(1) != series)
        StopAt(sc_alb_no);
}

void TMusGiris::KayitKontrol()
{
    if (!IsNew() && !satirDegisir)
        Abort();
    if (sc_giristrh->Enabled()) {
        sc_giristrhEnter(this);
        if (IsZeroDate(Alan("SC_GIRTRH").AsDateTime()))
            StopAt(sc_giristrh, Metin(850));
    }
    if (sc_verenk->Enabled())
        if (const auto refusal = VerenHatasi(VerenBul(Yazi("SC_VERENK"))))
            StopAt(sc_verenk, *refusal);
    if (vadetrh->Enabled() && !VadeKontrol())
        StopAt(vadetrh, Metin(850));
    if (PLASIYER_KODU->Enabled() && !PlasiyerGoster())
        StopAt(PLASIYER_KODU, Metin(851));
    if (Alan("TUTAR").AsFloat() <= 0)
        StopAt(tutar);
    if (proje_kodu->Enabled() && !ProjeVar())
        StopAt(proje_kodu);
    if (ref_kodu->Enabled() && Yazi("REFKOD").isEmpty())
        StopAt(ref_kodu);
    if (IsNew())
        YeniNumaraKontrol();
    KuruUydur();
}

// ---- Saving

void TMusGiris::giriz_inputBeforePost(TXKorSet&) { KayitKontrol(); }

void TMusGiris::giriz_inputWriteRow(TXKorSet&)
{
    const bool isNew = IsNew();
    const bool contracts = Parametre("SC_CARIDETAY") && ChequesServeContracts.IsOn();
    if (isNew && contracts && BaglantiNo > 0)
        Alan("YEDEK9").Set(BaglantiNo);
    TSatirDegerleri row = SatirDegerleri(*giriz_input);
    const TKayitNo shown{row["SC_NO"].toString(), row["SC_ALB_NO"].toString()};
    TKayitNo saved = shown;
    if (isNew)
        saved = CekSenetEkle(mcs, row, rowBefore.isEmpty() ? std::optional(okunan_alb) : std::nullopt);
    else
        CekSenetDegistir(mcs, Gorulen, row);

    // Committed. What follows cannot undo it.
    if (isNew && saved.ScNo != shown.ScNo && HarAcikList.contains(shown.ScNo))
        HarAcikList[saved.ScNo] = HarAcikList.take(shown.ScNo);
    row["SC_NO"] = saved.ScNo;
    row["SC_ALB_NO"] = saved.BordroNo;
    rowBefore = row;
    NumaraUyarisi(shown, saved);
    acikBordro = saved.BordroNo;
    kaydedilen = isNew ? QString() : saved.ScNo;
    TahSCNo = saved.ScNo;
    if (contracts)
        BaglantiNo = 0;  // each has its own
    bordro = false;
    rows = TRows::Outdated;
    PostMessage(Handle(), ToChequeForm::RefreshSlips, isNew);
}

// Notes on the company's own forms are printed one by one.
void TMusGiris::giriz_inputAfterPost(TXKorSet&)
{
    if (!Cek() && Parametre("MATBU_CEK"))
        AfterSaved([this, number = TahSCNo] { MatbuSenetBas(number); });
}

// Somebody else has taken the number that was proposed.
void TMusGiris::NumaraUyarisi(const TKayitNo& shown, const TKayitNo& saved)
{
    const auto replaced = [this](const QString& before, const QString& now) {
        return before + ' ' + Metin(859) + ' ' + now + ' ' + Metin(860);
    };
    if (saved.ScNo != shown.ScNo)
        uyar = Metin(858) + ' ' + replaced(shown.ScNo, saved.ScNo);
    if (saved.BordroNo != shown.BordroNo)
        uyar += (uyar.isEmpty() ? "" : "\r\n") + Msg(35160, "Slip number") + ' '
            + replaced(shown.BordroNo, saved.BordroNo);
}

void TMusGiris::MatbuSenetBas(const QString& number)
{
    if (!HasSuiteLibrary(kChequeDesignLibrary))
        RaiseWarning(Msg(10, 400, "The designs of cheques and notes could not be loaded"));
    if (const auto print = GetModuleDLLProc<TCekSenetBasim>(kChequeDesignLibrary, "CekSenetBasim"))
        print(NeededSession(), kPaperDesigns, CekSenetTabloAdi(mcs), 1, number);
}

void TMusGiris::WndProc(TMessage& message)
{
    if (message.Msg == ToChequeForm::RefreshSlips)
        Guard([&] { bordro_listesini_yenile(message.WParam != 0); });
    else
        TFormChild::WndProc(message);
}

// After a new row comes the next one; after a correction the row below, unless the user has gone elsewhere.
void TMusGiris::bordro_listesini_yenile(bool isNew)
{
    rows = TRows::Shown;
    if (const QString warning = std::exchange(uyar, {}); !warning.isEmpty())
        ShowMessageDialog(warning, mkWarning);
    if (FromHizliTah)
        return TahsilatiBitir();
    if (isNew) {
        sc_alb_no->SetFocus();  // before there is a row again, whose fields would ask for their values
        BordroAc(acikBordro);
        return sc_alb_no->SelectAll();  // another number can be typed at once
    }
    if (IsNew())
        return;
    const QString here = giriz_input->IsEmpty() ? kaydedilen : Yazi("SC_NO");
    BordroAc(acikBordro, here);
    if (here == kaydedilen)
        giriz_input->Next(true);
}

// ---- Giving a new row up

// The form goes back to the last row of the slip, or of the slips before it. Where there is none, the new row stays.
void TMusGiris::giriz_inputBeforeCancel(TXKorSet&)
{
    gidilecek.clear();
    if (rows == TRows::Outdated || !IsNew())
        return;
    if (FromHizliTah) {  // other slips are no matter of the collection
        ModalResult = mrCancel;
        Abort();
    }
    const SqlPiece table{CekSenetTabloAdi(mcs)};
    TXQuery q;
    const auto last = [&](const char* which) {
        q.RecSQL(Sql("Select Max(SC_NO) From %1 Where SC_ALB_NO %2 %3 And GIRILDIGIYER = 2", table, SqlPiece{which},
            Yazi("SC_ALB_NO")));
        return q.Fields(0).AsString();
    };
    gidilecek = last("=");
    if (gidilecek.isEmpty())
        gidilecek = last("<");
    if (gidilecek.isEmpty())
        Abort();
}

void TMusGiris::giriz_inputAfterCancel(TXKorSet&)
{
    if (rows != TRows::Outdated && !gidilecek.isEmpty())
        ScNoAc(std::exchange(gidilecek, {}));
}

// ---- Deleting

void TMusGiris::giriz_inputBeforeDelete(TXKorSet&)
{
    if (!satirDegisir) {
        ShowMessageDialog(Msg(9, 1494, "This record cannot be deleted"), mkError);
        Abort();
    }
    if (ozet.Adet < 2)
        BordroyuIptalEt();
    else {
        CekSenetSil(mcs, acikBordro, Yazi("SC_NO"));
        HarAcikList.remove(Yazi("SC_NO"));
        bordro = false;
        rowBefore.clear();
        rows = TRows::Outdated;
        PostMessage(Handle(), ToChequeForm::RefreshSlips, true);
    }
    Abort();  // the row is gone already
}

// With its last row goes the slip, and all that it posted.
void TMusGiris::BordroyuIptalEt()
{
    const QString slip = Yazi("SC_ALB_NO");
    if (ShowMessageDialog(Msg(10, 1271, "This is the last record of the slip"), mkYesNoLoss) != mrYes)
        return;
    NeedOpenDay(mcs, poDelete, Alan("SC_GIRTRH").AsDateTime());
    if (CariKilitKontrol(Yazi("SC_VERENK")) || ShowMessageDialog(Metin(1272) + ' ' + Metin(853), mkYesNoLoss) != mrYes)
        return;
    AlindiBordroSil(mcs, slip, 1);
    CallLater(Method(this, &TMusGiris::BastanBasla));
}

// ---- Completing the slip

void TMusGiris::BastanBasla(TComponent*)
{
    rowBefore.clear();
    HarAcikList.clear();
    kaydedilen.clear();
    AciklamaDegistiMi = false;
    bordro = true;
    bordro_cikis = true;
    numaralar = CekSenetNumaralari(mcs);
    giriz_input->Close();
    sc_alb_no->SetFocus();
    BordroAc(numaralar.alb_no);
    sc_alb_no->SelectAll();
    bordro_cikis = false;
}

void TMusGiris::bordro_bitirClick(TComponent*)
{
    if (FromHizliTah && IsNew())
        return giriz_input->Post();  // which completes its slip
    if (TFieldDataLink* field = ActiveControl() ? ActiveControl()->DataLink() : nullptr)
        field->UpdateRecord();  // the button takes no focus from it
    const bool typedWhole = IsNew() && !Alan("VADETRH").IsNull() && !Alan("TUTAR").IsNull();
    if (giriz_input->State() == dsEdit || typedWhole)
        giriz_input->Post();  // it belongs to the slip
    BordroyuTamamla(true);
}

// The user gave up: he stands at the last row.
void TMusGiris::SonSatiraGit(const QString& slip)
{
    TXQuery q;
    q.RecSQL(Sql("Select Max(SC_NO) From %1 Where SC_ALB_NO = %2", SqlPiece{CekSenetTabloAdi(mcs)}, slip));
    if (FromHizliTah || !ScNoAc(q.Fields(0).AsString()))
        ShowMessageDialog(Metin(888), mkError);
}

bool TMusGiris::BordroyuTamamla(bool asked, const QString& YeniVeren)
{
    const QString slip = acikBordro;
    TXQuery q;
    q.RecSQL(Sql("Select Count(*) Filter (Where YEDEK6 = 'E'), Count(*) Filter (Where GIRIS_BORDRO = 'E'),"
                 " Count(*) Filter (Where GIRILDIGIYER = 2) From %1 Where SC_ALB_NO = %2",
        SqlPiece{CekSenetTabloAdi(mcs)}, slip));
    if (q.Fields(2).AsInteger() == 0)
        return false;
    const bool before = q.Fields(0).AsInteger() > 0, posted = q.Fields(1).AsInteger() > 0;
    if (before ? ShowMessageDialog(Metin(1001), mkYesNo) != mrYes
               : asked && ShowMessageDialog(Metin(861), mkYesNo) != mrYes)
        return false;

    TBordroParametreleri choices = BordroVarsayilanlari(mcs, slip);
    choices.HarAcikList = HarAcikList;
    choices.BagNo = YeniVeren.isEmpty() ? BaglantiNo : 0;
    if (!BordroTamamla(choices,
            {.Uyar = YeniVeren.isEmpty() && posted,
                .HizliTahsilat = FromHizliTah.has_value(),
                .OrtakIslemTipi = OrtakIslemTipi,
                .YeniVeren = YeniVeren})) {
        SonSatiraGit(slip);
        return false;
    }
    ShowMessageDialog(Metin(878), mkNotice);
    bordro = true;
    if (FromHizliTah)
        ModalResult = mrOk;
    else
        BastanBasla();
    return true;
}

// A collection takes the cheque as it is credited by its slip: the slip is completed at once.
void TMusGiris::TahsilatiBitir()
{
    BordroyuTamamla(false);
    bordro = true;  // a slip that was not completed can be, from the menu
    ModalResult = mrOk;
}

bool TMusGiris::CloseQuery()
{
    if (!TFormChild::CloseQuery())
        return false;
    if (!bordro) {
        const QString question = AciklamaDegistiMi
            ? Metin(889) + ' ' + Msg(9, 1458, "The descriptions of movements are lost") + "\r\n" + Metin(853)
            : Metin(889) + ' ' + Metin(853);
        bordro = ShowMessageDialog(question, mkYesNoLoss) == mrYes;
    }
    return bordro;
}
