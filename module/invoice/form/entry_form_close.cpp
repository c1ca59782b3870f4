// Closing: a document that is still being typed is deleted, or kept for later.
#include "module/core/diagnostics/operation_log.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/feed/line_loader.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/form/kind_groups.h"
#include "module/ui/framework/status_notice.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

static const TSpecialParam unfinishedKeepsForm{
    "FATURA", "BELGESIL", 44411, "The window does not close before an unfinished sales document"};

// A line, or a value in the field in use, that has not reached the document yet.
static bool IsTyping(TGnlFatFrm& f)
{
    const TTabSheet* page = f.SayfaKontrol->ActivePage();
    const auto* field = dynamic_cast<const TTextControl*>(f.ActiveControl());
    return (page == f.KalemTS && f.LineWaits())
        || ((page == f.KalemTS || page == f.KayitTS) && field && field->Modified);
}

// What keeps the document from being left as it is; 0: nothing.
int TGnlFatFrm::UnfinishedBecause()
{
    if (!GnlFat || IsBulkDocument() || FSystemClose)
        return 0;
    const bool typed = GnlFat->FGnlKalemler.KalemAdedi() > 0;
    if (!WasOpened(*GnlFat) && typed)
        return 1680;
    if (FDegistirildi || (FEnable && GnlFat->Onaylandimi() && (IsTyping(*this) || Choice->HasTypedHeader())))
        return 1681;
    const bool incomplete = WasOpened(*GnlFat) && !GnlFat->Onaylandimi(),
               purchase = AltFat == afAFat || AltFat == afAIrs;  // received, and not in the books yet
    return incomplete && (purchase || unfinishedKeepsForm.IsOn()) ? 1680 : 0;
}

bool TGnlFatFrm::HasUnsavedChanges() { return FDegistirildi || UnfinishedBecause() == 1681; }

// The first line of a new document is under way: nothing of the document is stored yet.
static bool HasUnstoredLine(const TGnlFatFrm& f)
{
    return f.GnlFat && !f.IsBulkDocument() && !f.FSystemClose && !IsStored(*f.GnlFat)
        && f.SayfaKontrol->ActivePage() == f.KalemTS && f.Kod && !f.Kod->Text().trimmed().isEmpty();
}

static const TSpecialParam riskAskedOnClose{
    "FATURA", "RISKCARIENGEL", 44412, "Closing the window asks about a document whose customer"};

static bool ExceedsCustomerRisk(TGnlFat& document)
{
    return riskAskedOnClose.IsOn()
        && !document.Risk.MusteriRiskKontrol(true, false, document.Ust.Cari.Kod, document.Ust.Tipi, false);
}

// The lines of a document that is left unfinished have the discounts that are to be taken from them.
static void StoreForLater(TGnlFat& document, TUstBilgiler* header = nullptr)
{
    QStringList discounts;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (const Numbered<double, 3>& own = line->KalemGenIskOran; line->IncKeyNo > 0)
            discounts += Sql("(%1,%2,%3,%4)", line->IncKeyNo, own[1], own[2], own[3]);
    WriteTypedDocument(document, [&] {
        if (header && !document.HeaderRows.UstBilgileriDuzelt(false, header))
            Abort();
        if (!discounts.isEmpty())
            Database().run(
                Sql("update tblkalemdetay d set geniskoran1=r.a, geniskoran2=r.b, geniskoran3=r.c from (values %1) r"
                    " (line, a, b, c) where d.tablotipi=%2 and d.refinckeyno=r.line",
                    SqlPiece{discounts.join(',')}, GetBelgeGrubu(*document.FGnlKalemler.IlkKalem()))
                    .toStdString());
    });
}

// What still stands in the fields goes with the document that is kept for later. False: something of it was refused,
// and has the cursor.
static bool KeepsFields(TGnlFatFrm& f)
{
    if (TextOf(f.Numara) != f.GnlFat->Ust.FatIrs_No) {  // the next document is being typed already
        StoreForLater(*f.GnlFat);
        return true;
    }
    if (f.SayfaKontrol->ActivePage() == f.KalemTS ? !f.LeaveLine() : !f.SayfaKontrol->SelectPage(f.KalemTS))
        return false;
    f.Kosullar->FollowTurnover();
    const TUstBilgiler& stored = f.GnlFat->EskiUst;
    const bool seen = (WasOpened(*f.GnlFat) && stored.BrutTutar != 0)
        || SameCode(f.fIskontoCarisi, f.GnlFat->Ust.Cari.Kod);  // his totals
    if (seen)
        f.Kosullar->GiveDiscounts();  // for the goods that there are by now
    TUstBilgiler header = f.GnlFat->Ust;
    if (GivenOf(*f.GnlFat).withheld) {  // which is read from the VAT
        header.KdvOranlari.clear();     // the lines may get other rates
    } else {                            // nobody has agreed to other sums
        header.KDV = stored.KDV;
        header.KdvOranlari = stored.KdvOranlari;
        header.GenelToplam = stored.GenelToplam;
    }
    if (!seen) {
        header.BrutTutar = 0;
        if (HasGivenDiscount(header, 1, f.OfferedDiscount))
            header.Gen_Isk[1] = {};
    }
    for (TGenIsk& discount : header.Gen_Isk.items)  // lines with rates of their own keep them; the others follow it
        discount.Oran = EnteredRate(discount);
    StoreForLater(*f.GnlFat, &header);
    return true;
}

static QString StateOf(const TGnlFatFrm& f, int reason)
{
    const TUstBilgiler& header = f.GnlFat->Ust;
    return (QString(header.FatIrs_No) + ' ' + header.Cari.Isim).trimmed() + '\n' + FormText(reason);
}

// Somebody gives up what he typed: the customer whom the fields named is not the document's.
static void GiveBackToCustomer(TGnlFatFrm& f, const TUstBilgiler& header)
{
    TUstBilgiler& now = f.GnlFat->Ust;
    const TCariKodu wrong = now.Cari.Kod;
    if (SameCode(wrong, header.Cari.Kod))
        return;
    now.Cari = header.Cari;
    now.Tipi = header.Tipi;
    GiveToCustomer(f, wrong);
}

// For whoever types its number again. What is refused of it is given up, or its user stays: then the answer is false.
static bool LeavesForLater(TGnlFatFrm& f)
{
    const TUstBilgiler before = f.GnlFat->Ust;
    if (KeepsFields(f))
        return true;
    if (ShowMessageDialog(StateOf(f, 1680) + '\n' + Msg(9263, "Give up the changes?"), mkYesNoLoss) != mrYes)
        return false;
    GiveBackToCustomer(f, before);
    return true;
}

void TGnlFatFrm::FormCloseQuery(TComponent*, bool& canClose)
{
    Loader->WaitFor();
    const int reason = UnfinishedBecause();
    const bool waits = GnlFat && IsStored(*GnlFat) && !GnlFat->Onaylandimi() && !IsBulkDocument() && !FSystemClose;
    const bool isShown = waits && TextOf(Numara) == GnlFat->Ust.FatIrs_No;
    if (!reason && waits && (WentOn || (isShown && (IsTyping(*this) || Choice->HasTypedHeader())))
        && IsStoredAsKnown(*GnlFat)) {  // for the same user
        canClose = LeavesForLater(*this);
        return;
    }
    if (!reason) {
        if (HasUnstoredLine(*this))
            canClose = ShowMessageDialog(Msg(20110, "The line being typed and the header"), mkYesNoLoss) == mrYes;
        return;
    }
    const TUstBilgiler& ust = GnlFat->Ust;
    const QString state = StateOf(*this, reason);
    if (GnlFat->Onaylandimi()) {  // changed, but not confirmed again: the changes are given up, or the form stays
        canClose = ShowMessageDialog(state + '\n' + Msg(9263, "Give up the changes?"), mkYesNoLoss) == mrYes;
        return;
    }
    if (IsStored(*GnlFat) && !IsStoredAsKnown(*GnlFat))  // it is in other hands, or gone
        return;
    const bool received = !GoesOut(AltFat)
        && (IsEfaturaRecord(ust.FatIrs_No, ust.Cari.Kod, AltFat, false, {})
            || IsEIrsaliyeRecord(ust.FatIrs_No, ust.Cari.Kod, AltFat, ust.CikisYeri, {}));
    if (received) {  // it stands for its e-document, and is not deleted here
        canClose = ShowMessageDialog(state + '\n' + Msg(22711, "It is not in the books yet."), mkYesNo) == mrYes;
        return;
    }
    if (ExceedsCustomerRisk(*GnlFat)) {  // such a document is not kept for later
        canClose =
            ShowMessageDialog(Msg(3128, "The customer's risk limit is exceeded. Delete the document?"), mkYesNoLoss)
                == mrYes
            && CancelDocument(true);
        return;
    }
    switch (ShowMessageDialog(state + '\n' + Msg(9850, "Delete the document?"), mkYesNoCancel)) {
    case mrYes: canClose = CancelDocument(true); break;
    case mrNo:  // it is offered again when its number is typed
        if (!LeavesForLater(*this)) {
            canClose = false;
            return;
        }
        WriteInternalLog("FATUIRS",
            "Tamamlanmamış Belge:" + QuotedSQLStr(GnlFat->Ust.FatIrs_No)
                + " Tip:" + QuotedSQLStr(QChar(AltFatKod[GnlFat->Ust.FtIrSip])));
        break;
    default: canClose = false;
    }
}

void TGnlFatFrm::FormClose(TComponent*, TCloseAction& action) { action = caFree; }

bool TGnlFatFrm::CancelDocument(bool asked)
{
    if (!CheckDocumentRight(*GnlFat, poDelete, {}, HataForm.get())) {
        HataForm->Kontrol();
        return false;
    }
    if (!Locks->VoucherMayChange(true, false))
        return false;
    TFaturaDocNumber number(HataForm.get());
    GnlFat->Flagler += fgFromGFatFrm;
    const bool done = GnlFat->Iptal(&number, true, !asked, true, fiDefault);
    HataForm->Kontrol();
    if (done) {
        LastSaved = {};
        FOnAfterSuccessDelete(this);
    }
    return done;
}

void TGnlFatFrm::CloseForm()
{
    FSystemClose = true;
    Close();
}

// Another document of the kind in a fresh form: nothing of this one stays behind.
TGnlFatFrm* TGnlFatFrm::FormReFresh(const TFormAcInfo* request)
{
    const TAltFat kind = AltFat == afLokalDepo ? afDepo : AltFat;
    const TFormAcInfo next = request ? *request : TFormAcInfo();
    TComponent* const owner = Owner();
    const bool foreignTrade = KorMdlNo == ForeignTradeModule;
    const QString exportRef = FExportrefno;
    const TLastSaved saved = LastSaved;
    CloseForm();
    TGnlFatFrm* const form =
        foreignTrade ? DisTicFormOlustur(owner, kind, &next, exportRef) : FormOlustur(owner, kind, &next);
    form->LastSaved = saved;
    return form;
}

void TGnlFatFrm::TellDone(const QString& deed) const
{
    if (!deed.isEmpty())
        TellDeed(*UstSB, 5, deed);
}

// Whatever fails from here on, the user reads what was done: else he would do it again.
void TGnlFatFrm::GoOnAfter(const QString& deed)
{
    try {
        FormReFresh(nullptr)->TellDone(deed);
    } catch (const EAbort&) {
        ShowMessageDialog(deed, mkNotice);
    } catch (const std::exception& error) {
        ShowMessageDialog(
            deed + '\n' + Msg(21905, "The form could not be opened again:") + ' ' + QString::fromUtf8(error.what()),
            mkNotice);
    }
}

TGnlFatFrm& TGnlFatFrm::ShowMade(TAltFat kind, const TUstBilgiler& header, const QString& deed)
{
    TFormAcInfo made;
    made.GnlFatNo = header.FatIrs_No;
    made.CariKod = header.Cari.Kod;
    made.JustMade = true;
    TComponent* const owner = Owner();
    CloseForm();
    TGnlFatFrm* const form = FormOlustur(owner, kind, &made);
    form->LastSaved = {kind, QString(made.GnlFatNo), QString(made.CariKod)};
    form->TellDone(deed);
    return *form;
}
