// Approval of records, and orders that belong to another branch.
#include "module/invoice/document/links/workflow_step.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/links/document_approval.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/paid_in_cash.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/approval/process.h"
#include "platform/base/errors.h"

// What approvers read first: the deed and the program, then "marks", then the document.
static QString Description(const TUstBilgiler& u, const TWorkFlowTra& approval, const QString& marks = {})
{
    const auto part = [](int label, const QString& value) { return InvoiceText(label) + ':' + value; };
    // The total is part of this text, which is why DescribeAnew has to write it again when a
    // waiting document changes.
    return approval.GetUpdInsValue() + '[' + GetProgramName({approval.MODULNO, approval.PROGRAMNO}) + "] " + marks
        + part(1121, u.Cari.Kod) + " / " + part(1122, u.Cari.Isim) + " / " + part(1114, u.FatIrs_No) + " / "
        + part(961, FloatToSQLStr(u.GenelToplam));
}

// The tables that carry the approval, as the document writes them.
static QString ApprovalTables(const TGnlFat& fat, const TUstBilgiler& u, bool toBranch)
{
    // Collects the names step by step. An invoice on credit, with ledger integration and serial
    // numbers in use, yields TblFatuIrs, TblStHar, TblCahar, TblMuhagec and TblSeritra, followed
    // by the extras.
    const PARAM& prm = fat.Prm;
    const TAltFat kind = u.FtIrSip;
    QString extras = prm.LinesHaveNotes() ? ",TblSSatirAc" : "";
    if (prm.HIZLIODEME == 'E' || prm.HIZLITAHSILAT == 'E')
        extras += ",TblBnkHesTra";
    // Requests and quotes leave here, so none of the account, ledger, till or serial tables below
    // is named for them.
    if (fat.IsTalepTeklif())
        return "TblTeklifMas,TblTeklifTra" + extras;
    const bool order = fat.IsSiparis(), posted = order && u.Yedek == 'S', invoice = fat.IsFatura(),
               ofWaybills = fat.Save.Converts == Origin::Waybills, cash = IsPaidInCash(u);
    const bool waybill = (kind == afSIrs || kind == afAIrs) && u.Tipi != ftKapali && prm.IRS_CARI == 'E'
        && IsIrsIhrCariIsle(u.Tipi, kind);
    QString tables = order ? "TblSipamas,TblSipatra" : "TblFatuIrs,TblStHar";
    // Each alternative is one way to the customer's account: a warehouse transfer that is posted
    // to it and does not go to a branch, an invoice that is not paid in cash, a posted order, a
    // closed invoice that is booked there too, an invoice made of waybills, or a waybill that
    // posts by itself.
    if ((kind == afDepo && TransferCariyeIslenir(prm, u) && !toBranch) || (invoice && !cash && u.Tipi != ftBos)
        || posted || fat.Accounts.KapaliFaturaCariyeYaz() || (ofWaybills && u.Tipi != ftKapali) || waybill
        || IsSalesWaybillOption(prm, kind))
        tables += ",TblCahar";
    // Orders count here only when they are posted, and transfers only where the company integrates
    // them; afLokalDepo is left out even then.
    if (NeededSession().Company().MhHesEnt == 'E'
        && (ofWaybills || invoice || posted
            || (fat.IsDepoBelgesi() && kind != afLokalDepo
                && NeededSession().Company().Ent_F.WarehouseTransferIntegration)))
        tables += ",TblMuhagec";
    // Cash adds the till. It does not take TblCahar away, which another condition above may have
    // added.
    if ((invoice || ofWaybills) && cash)
        tables += ",TblKasa";
    if (NeededSession().Company().SeriTakibi == 'E' && !order)
        tables += ",TblSeritra";
    return tables + extras;
}

// For whom, for how much, and when it is paid from where: what approvers have decided on, beside the lines.
static bool HasSameTerms(const TGnlFat& fat, const TUstBilgiler& u)
{
    // The old header without a customer code gives nothing to compare the terms with, so the two
    // amounts decide alone. Amounts are compared exactly: 100.00 against 100.01 is already a
    // change.
    const TUstBilgiler& before = fat.EskiUst;
    return u.GenelToplam == before.GenelToplam && u.DovizTut == before.DovizTut
        && (before.Cari.Kod.isEmpty()
            || (u.Cari.Kod == before.Cari.Kod && u.Tipi == before.Tipi && u.OdemeGunu == before.OdemeGunu
                && u.KasaKodu == before.KasaKodu));
}

// A document that waits for its approval keeps it, and the amount in its description follows. What was decided stays as
// it was read then. False: it does not wait.
static bool DescribeAnew(const TGnlFat& fat, const TUstBilgiler& u, TProgramNo program)
{
    if (u.OnayTipi != 'I' && u.OnayTipi != 'U')
        return false;
    // The old header is the one to lock when it has a number, since the row in the table may still
    // be known by that and not by the new one.
    if (IsStored(fat))  // the header before its approval, as a decision locks them
        LockStoredDocument(fat, fat.EskiUst.FatIrs_No.isEmpty() ? u : fat.EskiUst);
    // Only the fields that Description reads are filled; this record is not saved.
    const TWorkFlowTra approval{
        .MODULNO = program.module, .PROGRAMNO = program.program, .DBOPTYPE = WFDBOpTypeFromText(u.OnayTipi)};
    Database().run(Sql("Update TBLWORKFLOWTRA Set ILKACIKLAMA = %1 Where ONAYNUMARASI = %2 And DBOPTYPE = %3 And "
                       "DURUMU = 'B'",
        QString(Description(u, approval) + " / "), u.OnayNum, u.OnayTipi)
                       .toStdString());
    // True says that the header is marked as waiting, not that a description was rewritten: the
    // update may have met no row with DURUMU 'B'.
    return true;
}

// Whoever agreed to something else decides again.
static void DecideAgain(const TGnlFat& fat, const TUstBilgiler& u, TProgramNo program)
{
    // DescribeAnew does two things here: it tells whether there is anything to decide again, and
    // it locks a stored header before the approval is touched.
    if (!DescribeAnew(fat, u, program))
        return;
    WFObjProcess::BeginAnew(u.OnayNum);
    WFObjProcess::AgreeBySaving(u.OnayNum);
}

void KeepDecisions(const TGnlFat& fat)
{
    if (NeededSession().State().DeskhubVarmi)
        DescribeAnew(fat, fat.Ust, KindProgram(fat.Ust.FtIrSip));
}

void DecideOnChangedLines(const TGnlFat& fat)
{
    // WFIslem begins the decision anew when the terms differ, this function when they are the
    // same. Together they do so at most once in a save.
    if (NeededSession().State().DeskhubVarmi && HasSameTerms(fat, fat.Ust))  // else the header has asked for it
        DecideAgain(fat, fat.Ust, KindProgram(fat.Ust.FtIrSip));
}

// Of older documents an approval may have begun before they were finished.
static bool WaitsForApproval(const TGnlFat& fat, const TUstBilgiler& u, bool isNew)
{
    // A blank OnayTipi means no approval and 'A' one that is through. Other letters count as
    // waiting here, while DescribeAnew takes just 'I' and 'U' and leaves the rest as they are.
    return (!isNew || IsStored(fat)) && u.OnayTipi > ' ' && u.OnayTipi != 'A';
}

// Lets the user choose the path ahead of the save and keeps it in chosenPath, where WFIslem picks
// it up. True also where there was nothing to ask; false means that he left the window.
bool TDocumentApproval::AskApprovalPath()
{
    // A path chosen for an earlier attempt must not reach this save.
    chosenPath.clear();
    const bool first = StageOf(document) != Stage::Finished;
    if (!NeededSession().State().DeskhubVarmi || SaveLeavesUnfinished(document)
        || WaitsForApproval(document, Ust, first) || Flagler.contains(fgDorbex) || Flagler.contains(fgWeb))
        return true;
    try {
        chosenPath = ShowWorkflowPath(KindProgram(Ust.FtIrSip), AltFatUstTablo[Ust.FtIrSip],
            *document.HeaderRows.CreateHeaderQuery(), first, {.risk = document.Risk.FRiskOnay});
        return true;
    } catch (const EAbort&) {
        return false;
    }
}

void TDocumentApproval::WFIslem(TUstBilgiler* Ust, bool YeniMi, int SubeMerkezDon)
{
    const TBasisClass& session = NeededSession();
    if (!session.State().DeskhubVarmi)
        return;
    // A waiting approval is not started a second time: unchanged terms leave it alone, changed
    // ones send it back for decision. Changed lines are left to DecideOnChangedLines.
    if (WaitsForApproval(document, *Ust, YeniMi)) {
        if (!HasSameTerms(document, *Ust))
            DecideAgain(document, *Ust, KindProgram(Ust->FtIrSip));
        return;
    }
    const TProgramNo program = KindProgram(Ust->FtIrSip);  // made of others or typed, it goes the same way
    const auto row = document.HeaderRows.CreateHeaderQuery();
    // Silent, as AskApprovalPath has asked already. Taking the path out of the member empties it,
    // so a later save cannot reuse it.
    const QString path = ShowWorkflowPath(program, AltFatUstTablo[Ust->FtIrSip], *row, YeniMi,
        {.risk = document.Risk.FRiskOnay, .silent = true, .chosen = std::exchange(chosenPath, {})});
    if (path.isEmpty()) {
        // No path means that no approval is needed, unless the customer's risk demands one. Then
        // the document must not be saved without it: the reason goes into the error list, if there
        // is one, and the save is aborted.
        if (!document.Risk.FRiskOnay)
            return;
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz,
                session.State().KorvanUserName + " kullanıcısı için iş akış kaydı bulunamamıştır!");
        Abort();
    }
    // A new document begins with approval number 0 and gets its own below; a changed one hands in
    // the number it has.
    TWorkFlowTra approval{.PATHKODU = path,
        .ONAYNUMARASI = YeniMi ? 0 : Ust->OnayNum,
        .MODULNO = program.module,
        .PROGRAMNO = program.program,
        .DURUMU = wfDBeklemede,
        .DBOPTYPE = YeniMi ? wfOpInsert : wfOpUpdate,
        .WFONTABLES = ApprovalTables(document, *Ust, SubeMerkezDon != 0),
        .WFPROCESSTYPE = wfProInsert,
        .RISKONAY = document.Risk.FRiskOnay};
    // Filled in after the record itself, because Description reads the operation and the program
    // from it.
    approval.ILKACIKLAMA =
        Description(*Ust, approval, document.Risk.FRiskOnay ? "[Risk Onay:Evet] " : "[Risk Onay:Hayır] ") + ' '
        + session.State().TamParaBr + " / ";
    approval.ExecMainProcess(wfProNone);
    // The number is read after the process has run, and agreement is asked for by that number. If
    // the save itself counts as the agreement, the document is through at once with 'A'; otherwise
    // it keeps the letter of the operation, by which later saves see that it waits.
    Ust->OnayNum = approval.Number();
    Ust->OnayTipi = WFObjProcess::AgreeBySaving(Ust->OnayNum) ? QChar('A') : approval.FDBOPTYPE();
}

// Once the approval is through, the customer gets the mail that was held back when the document was saved.
void SendMailFromWorkFlowObject(TSessionData*, int OnayNo)
{
    // Nothing is sent when no document belongs to the number, or while its approval is not
    // through.
    if (const auto document = LoadDocumentOfApproval(OnayNo); document && document->Ust.OnayTipi == 'A')
        AfterSaveActions(*document, true, TGnlFat::IslemYok, false);
}

bool TGnlFat::SiparisMerkez() const
{
    if (!IsStored(*this) || !IsSiparis() || Ust.Sube != -1)
        return false;
    const TG_VClass& company = NeededSession().Company();
    const bool wholeCompany = company.IsletmeKodu == 0;
    // Outside the head office each stored order with branch -1 is central. In the head office the
    // business unit decides. With session unit 0, an order of unit -1 is not central and one of
    // unit 2 is. With session unit 2, an order of unit 2 is not, but those of units 3 and -1 are.
    if (!company.MerkezMi)
        return true;
    if (Ust.Isletme_Kodu == -1 && wholeCompany)
        return false;
    return company.IsletmeKodu != Ust.Isletme_Kodu || wholeCompany;
}

static const TSpecialParam onlyMixedOrdersAreCentral{
    "FATURA", "FARKLISUBE_SIPARIS_GUNCELLE", 44405, "An order of the head office is central only when its lines"};

bool TGnlFat::SiparisMerkezSameBranch() const
{
    if (!SiparisMerkez())
        return false;
    const TKalemListesi& lines = FGnlKalemler.KlmList();
    // Comparing with the first line is enough to find a mixture: branches 1, 1, 2 are mixed, 1, 1,
    // 1 are not. Without lines the lambda does not run, so front() is not reached, and with the
    // setting on the answer is false.
    return !onlyMixedOrdersAreCentral.IsOn() || std::ranges::any_of(lines, [&](const TGnlKalemPtr& line) {
        return line->Stra_SubeKodu != lines.front()->Stra_SubeKodu;
    });
}

bool TDocumentApproval::OnayUygulanirMi() const
{
    // Sales orders, requests and quotes share one setting and purchase orders have another. Any
    // other kind answers false.
    return OneOf(FAltFat, {afSSip, afSatTalep, afSatTeklif})
        ? Prm.ALISLAR_BASILSIN == 'E'
        : FAltFat == afASip && Prm.MusSipSatSipOlus == 'E';
}
