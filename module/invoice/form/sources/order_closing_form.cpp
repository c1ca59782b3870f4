/*
 * Lets the user close order lines in one go. OpenOrderClosing reads those of the given lines that
 * still stand at 'H', builds one record for each and shows them in a modal grid, where the ticks
 * can be changed. After OK, CloseLines writes the ticked ones back inside one transaction, so the
 * updates are kept together or not at all. The records belong to OpenOrderClosing; the form and
 * CloseLines only borrow them.
 */
#include "module/invoice/form/sources/order_closing_form.h"
#include "module/core/sql/literals.h"
#include "module/core/settings/special_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"

TSipAcKapa_Form::TSipAcKapa_Form(TComponent* owner, std::vector<std::unique_ptr<TKapananKalem>>& lines)
    : TKorForm(owner, "SipAcKapa_Form", {.tag = 9859, .width = 840, .height = 380, .catalogue = 1})
{
    Position = poMainFormCenter;
    tamam->ModalResult = mrOk;
    iptal->ModalResult = mrCancel;
    iptal->Cancel = true;
    SiparisListesi->SaveLayoutEnable = false;
    SiparisListesi->BindToList(lines);
    SiparisListesi->FocusRow(0);
}

// An order is closed with its last open line.
static void CloseLines(TXQuery& q, const std::vector<std::unique_ptr<TKapananKalem>>& lines, TAltFat kind)
{
    const QString ofKind = "STHAR_FTIRSIP = " + QuotedSQLStr(QChar(AltFatKod[kind])),
                  direction = " And STHAR_GCKOD = " + QuotedSQLStr(QChar(AltFatGC[kind]));
    // With the setting on, movements of kind '8' marked 'X' in C_YEDEK6 are left as they are.
    // Coalesce is needed because a null there would make the whole Not condition null and drop the
    // row from the update.
    const QString kept = ReadSettingBool("FATURA", "AMBARCIKISBAGLI")
        ? " And Not (STHAR_FTIRSIP = '8' And Coalesce(C_YEDEK6,'') = 'X')"
        : "";
    for (const auto& line : lines) {
        if (!line->Selected)
            continue;
        q.Execute("Update TBLSIPATRA Set STHAR_HTUR = 'K' Where INCKEYNO = " + QString::number(line->IncKeyNo));
        q.Execute("Update TBLSTHAR Set STHAR_SIP_TURU = 'K' Where STHAR_SIPNUM = " + QuotedSQLStr(line->FisNo)
            + " And STRA_SIPKONT = " + QString::number(line->KontNo)
            + " And STOK_KODU = " + QuotedSQLStr(line->StokKodu) + direction + kept);
        // Has to follow the update of TBLSIPATRA: Not Exists looks for lines still at 'H', so the
        // line just closed must no longer count.
        q.Execute("Update TBLSIPAMAS Set TIPI = '1' Where FTIRSIP = " + QuotedSQLStr(QChar(AltFatKod[kind]))
            + " And FATIRS_NO = " + QuotedSQLStr(line->FisNo) + " And CARI_KODU = " + QuotedSQLStr(line->CariKod)
            + " And Not Exists (Select 1 From TBLSIPATRA Where " + ofKind + " And FISNO = " + QuotedSQLStr(line->FisNo)
            + " And STHAR_ACIKLAMA = " + QuotedSQLStr(line->CariKod) + " And STHAR_HTUR = 'H')");
    }
}

void TGnlFatFrm::OpenOrderClosing(const QStringList& orderLines, TAltFat orderKind)
{
    QStringList keys;
    // A key is document number and line number joined by '~': A12~3 becomes ('A12',3).
    for (const QString& key : orderLines)
        keys += '(' + QuotedSQLStr(key.section('~', 0, 0)) + ',' + QString::number(key.section('~', 1).toInt()) + ')';
    std::vector<std::unique_ptr<TKapananKalem>> lines;
    TXQuery& q = *Query2;
    for (q.RecSQL("Select L.*,S.STOK_ADI From SIPATRA L Left Join STSABIT S On S.STOK_KODU = L.STOK_KODU Where "
                  "L.STHAR_FTIRSIP = "
             + QuotedSQLStr(QChar(AltFatKod[orderKind])) + " And L.STHAR_HTUR = 'H' And (L.FISNO,L.STRA_SIPKONT) In ("
             + keys.join(',') + ") Order By L.FISNO,L.STRA_SIPKONT");
         !q.Eof(); q.Next()) {
        // An L_YEDEK9 of -1 means that this line's quantity is read from STHAR_GCMIK2.
        const double held = q.FieldByName(q.FieldByName("L_YEDEK9").AsInteger() == -1 ? "STHAR_GCMIK2" : "STHAR_GCMIK")
                                .AsFloat(),
                     delivered = q.FieldByName("FIRMA_DOVTUT").AsFloat();
        // Lines delivered in full come ticked: 10 held and 10 delivered give Kalan 0 and a tick,
        // 10 and 7 give 3 and no tick. Kalan never goes below 0.
        lines.push_back(std::make_unique<TKapananKalem>(TKapananKalem{.Selected = delivered >= held,
            .FisNo = q.FieldByName("FISNO").AsString(),
            .KontNo = q.FieldByName("STRA_SIPKONT").AsInteger(),
            .StokKodu = q.FieldByName("STOK_KODU").AsString(),
            .StokAdi = q.FieldByName("STOK_ADI").AsString(),
            .Miktar = held,
            .Teslim = delivered,
            .Kalan = std::max(held - delivered, 0.0),
            .CariKod = q.FieldByName("STHAR_ACIKLAMA").AsString(),
            .IncKeyNo = q.FieldByName("INCKEYNO").AsInteger()}));
    }
    if (lines.empty())
        return;
    auto* dialog = TForm::New<TSipAcKapa_Form>(this, lines);
    const bool close = dialog->ShowModal() == mrOk;
    // The records live in this method, so the ticks can still be read after the form is gone.
    dialog->Free();
    if (!close || !BeginDocTransaction(q))
        return;
    try {
        CloseLines(q, lines, orderKind);
        CommitTransaction(&q.DataBase());
    } catch (...) {
        RollbackTransaction(&q.DataBase());
        throw;
    }
}
