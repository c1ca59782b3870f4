/*
 * Decides whether a stored document may be deleted and then deletes it. TGnlFat::Iptal builds a
 * DocumentCancel and asks Allowed, which runs the checks and the questions to the user before any
 * transaction is opened. A check that fails usually reports through Refuse, which files the reason
 * in the error list and returns false. On the way the answers are kept in members: keepWaybills
 * and billed for the waybills, moveDepots for the cell movements. Only then does Iptal open the
 * transaction, delete, let costs and lots follow, and commit; mails and other later actions come
 * after the commit.
 */
#include "module/core/diagnostics/profiler.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/checks/taken_back_goods.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/document/links/moved_lots.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/lines/line_cells.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/lines/open_quantities.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/cancel/cancel_steps.h"
#include "module/invoice/posting/transit_sale.h"
#include "module/logistics/rules/warehouse/posting_period.h"
#include "module/ui/mail/send.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

// Returns false in every case, so that a check can end with "return Refuse(...)". Without an error
// list the reason is dropped, but the refusal stands.
bool DocumentCancel::Refuse(const QString& text) const
{
    if (fat.FHata)
        fat.FHata->Ekle(shown, 0, 0, THataTip::htAcik, text);
    return false;
}
bool DocumentCancel::Refuse(int message, int module) const { return Refuse(GetModuleMessageText(message, module)); }
// A run has nobody to ask, and says why it leaves the document alone.
bool DocumentCancel::Ask(const QString& question) const
{
    // When the answer is not yes and there is no user interface, the question itself is filed as
    // the reason. With a user present, a no is simply false, without a message.
    return ShowMessageDialog(question, mkYesNoLoss) == mrYes || (NeededSession().State().NoUIMode && Refuse(question));
}

// Conditions in this class count on these positions: %1 is the number, %2 the customer, %3 the
// letter of the kind and %4 the branch. Changing the order here changes the meaning of each
// condition that is passed in.
db::Bound DocumentCancel::OfDocument(const QString& text) const
{
    const TUstBilgiler& u = fat.Ust;
    return Bind(text, u.FatIrs_No, u.Cari.Kod, AltFatKod[u.FtIrSip], fat.FSube_Kodu);
}

// The condition may use the four placeholders of OfDocument and may leave some out.
bool DocumentCancel::HasRow(const char* table, const QString& condition) const
{
    return fat.FQuery2.DataBase().run(OfDocument("Select 1 From " + QString(table) + " Where " + condition))->rows();
}

// The lines come from the table, not from the user: no handler of a form proposes anything.
void DocumentCancel::LoadLines() const
{
    TGnlKalemler& lines = fat.FGnlKalemler;
    // Lines that are already there are kept, so several checks can call this and the table is read
    // at most once for a document that has lines.
    if (lines.KalemAdedi())
        return;
    const auto handler = std::exchange(lines.OnKalemEkleDuzelt, {});
    fat.KalemleriGetir(false);
    lines.OnKalemEkleDuzelt = handler;
}

// In one round trip: every cancelled invoice asks for all of it.
DocumentCancel::TMadeOfIt DocumentCancel::MadeOfIt() const
{
    const TUstBilgiler& u = fat.Ust;
    // Documents other than invoices have no returns to ask for here, and a price difference is
    // looked up only for waybills.
    if (!fat.IsFatura())
        return {.sent = EfatDurumKontrol(fat, poDelete), .difference = IsWaybill(u.FtIrSip) && HasPriceDifference(u)};
    auto [sent, difference, returns] = AskTogether(
        SentQuestion(fat, poDelete), LinkedDifferenceQuestion(u), ReturnsQuestion(u));
    // Returns count only for an approved document; for others the answer is dropped and GoodsMayGo
    // does not ask about them.
    return {sent, difference, fat.Onaylandimi() ? returns : QString()};
}

// Who may delete what was sent reads first that it was.
bool DocumentCancel::MayDeleteSent(const TSentVerdict& sent) const
{
    // Three outcomes: not allowed refuses with the text, allowed with a text asks the user, and
    // allowed without a text passes in silence.
    return sent.allowed ? sent.text.isEmpty() || Ask(sent.text) : Refuse(sent.text);
}

bool DocumentCancel::MayChange() const
{
    const TUstBilgiler& u = fat.Ust;
    // The right to delete an approved document is checked even when the caller has switched the
    // other checks off.
    if (fat.Onaylandimi() && !CheckDocumentRight(fat, poDelete, GetDocumentKeyText(fat), fat.FHata))
        return false;
    if (!withChecks)
        return true;
    if (fat.DepoOnay())
        return Refuse(1897);
    // Returns without a message, since there is no stored document to say anything about.
    if (!IsStored(fat))
        return false;
    if (fat.SiparisKapali())
        return Refuse(9961);
    if (fat.SiparisMerkez())
        return Refuse(9962);
    // The customer's lock and the lock found through the depot share one message.
    return (!IsCariKilitli(fat.FQuery2, u.Cari.Kod, 1, u.FtIrSip, 0) && !fat.Links.DepoCariKilit(u)) || Refuse(9239);
}

// Orders that were delivered, and requests and offers that became other documents, stay.
QString DocumentCancel::Successors() const
{
    const TUstBilgiler& u = fat.Ust;
    const bool request = OneOf(u.FtIrSip, {afAlTalep, afSatTalep});
    // The quantities already taken from the document are read from its successors. An empty result
    // means that nothing was delivered or turned into another document.
    if ((fat.IsSiparis() || fat.IsTalepTeklif())
        && !fat.Sources
                .SipTesKalMikGetir({.GnlSipNo = u.FatIrs_No,
                    .TesMik = true,
                    .SipAltFat = u.FtIrSip,
                    .HTurControl = false,
                    .MasterBilesen = true,
                    .CariKod = u.Cari.Kod,
                    .SilmeKontrol = true,
                    .PlanKontrol = false})
                .empty())
        return fat.IsSiparis() ? InvoiceText(1816) : GetModuleMessageText(request ? 107 : 108, 40);
    if (u.FtIrSip == afSSip && fat.Sources.SipariseBagliSevkVar(fat.FQuery2, u.FatIrs_No))
        return InvoiceText(3666);
    if (request && fat.Sources.TalebeBagliTeklifVar(fat.FQuery2, {}, -1))
        return GetModuleMessageText(110, 40);
    // Looks in the header table of the document's own kind for another header in this branch that
    // carries this number in S_YEDEK1.
    if (OneOf(u.FtIrSip, {afASip, afSSip, afAlTeklif, afSatTeklif})
        && HasRow(AltFatUstTablo[u.FtIrSip], "S_YEDEK1 = %1 And FTIRSIP = %3 And SUBE_KODU = %4"))
        return fat.IsSiparis() ? InvoiceText(2113) : GetModuleMessageText(103, 40);
    return {};
}

// A transport has spread its costs over the goods of the document, too, or over those of the waybills that it bills.
// Only its next confirmation spreads them anew.
QString DocumentCancel::PostedFreight(bool ofWaybills) const
{
    // With ofWaybills the transports are found through the waybills that the invoice bills,
    // otherwise through the document itself. Only a transport with a posting reference counts.
    const QString goods = ofWaybills
        ? "(L.SUBE_KODU, L.BELGETIPI, L.BELGENO, L.CARI_KOD) In (Select SUBE_KODU, k_open_kind(STHAR_FTIRSIP), FISNO,"
          " STHAR_ACIKLAMA From TBLSTHAR Where "
            + LinesItBills() + ')'
        : "L.BELGENO = %1 And L.CARI_KOD = %2 And L.BELGETIPI = %3 And L.SUBE_KODU = %4";
    const CachedRows transport(Database().run(
        OfDocument("Select T.NAKLIYENO From TBLNAKLIYEBELGELINK L Join TBLNAKLIYE T On T.SUBE_KODU = L.SUBE_KODU And"
                   " T.NAKLIYENO = L.NAKLIYENO Where T.ENTEGREFKEY <> '' And "
            + goods)));
    // The text starts with a line break because it is appended to a question. Empty text adds
    // nothing, and if there are several transports the first row names one.
    return transport.Found() ? "\r\n" + Msg(21918, "The costs of the transport %1").arg(transport.Text("NAKLIYENO"))
                             : QString();
}

// In conditions of OfDocument: lines of waybills that the document has taken name it.
QString DocumentCancel::LinesTakenAs(const QStringList& kinds) const
{
    // The text still holds %1 and %2, so it must pass through OfDocument before it can run.
    return "irsaliye_no=%1 and sthar_aciklama=%2 and sthar_ftirsip in " + MultiValueToSqlList(kinds) + ' '
        + fat.BranchCondition(true);
}
QString DocumentCancel::LinesItBills() const { return LinesTakenAs(SetAsideKinds(fat.Ust.FtIrSip == afSFat)); }

TQuestion<DocumentCancel::TBilledWaybills> DocumentCancel::BilledWaybillsQuestion() const
{
    // For anything but an invoice the condition 1=0 gives no rows, so the caller needs no branch
    // of its own.
    return {OfDocument("select distinct fisno, sthar_tarih, sthar_ftirsip from tblsthar where "
                + (fat.IsFatura() ? LinesItBills() : QString("1=0"))),
        [](const CachedRows& lines) {
            TBilledWaybills billed;
            for (int row = 0; row < lines.RowCount(); row++) {
                const QString number = lines.Text("fisno", row);
                const QDateTime day = lines.Date("sthar_tarih", row);
                // The rows are distinct only in number, day and kind together. Waybill 5 with
                // lines on two days gives two rows, but one number and two days.
                if (!billed.numbers.contains(number))
                    billed.numbers += number;
                if (!billed.days.contains(day))
                    billed.days += day;
                // Picks which of the two flags to set: parts for the kinds afSPSIrs and afSPAIrs,
                // whole for the rest. An invoice that has taken both sorts sets both.
                const TAltFat kind = *KindOfLetter(lines.Flag("sthar_ftirsip", {}, row));
                (OneOf(kind, {afSPSIrs, afSPAIrs}) ? billed.parts : billed.whole) = true;
            }
            return billed;
        }};
}

bool DocumentCancel::WereSent(const QStringList& waybills) const
{
    const TUstBilgiler& u = fat.Ust;
    const TAltFat kind = u.FtIrSip == afSFat ? afSIrs : afAIrs;
    // On the sales side the question is put only if the parameter EIRSALIYE is on; on the purchase
    // side it is always put.
    return (kind == afAIrs || fat.Prm.EIRSALIYE)
        && AreEIrsaliyeRecords(waybills, u.Cari.Kod, kind, u.CikisYeri, u.TesCari.Kod);
}

static const TSpecialParam asksForWaybills{
    "FATURA", "IRFATSAKLASORGU", 43537, "Deleting an invoice asks about its waybills: S of sales", TSpecialParam::Text},
    waybillsStayUnasked{"FATURA", "IRSFATSAKLA", 43538, "The waybills of a deleted invoice stay without a question."};

// Leaves its decision in keepWaybills. When the waybills are to go too, they must pass checks of
// their own, because the rights to the invoice do not cover them.
bool DocumentCancel::DecideOnWaybills()
{
    // In this mode the waybills stay and are not even looked up. In a mode that is neither this
    // nor fiDefault, keepWaybills remains false and they go without a question, unless they were
    // sent.
    keepWaybills = mode == fiFromDorbex;
    if (!keepWaybills)
        billed = ::Ask(BilledWaybillsQuestion());
    if (!billed.Any())
        return true;
    const bool sale = fat.Ust.FtIrSip == afSFat;
    if (WereSent(billed.numbers)) {  // known to the tax office: they stay
        keepWaybills = true;
        ShowMessageDialog(Msg(5151, "Waybills that were sent as e-waybills"), 2);
    } else if (mode == fiDefault) {
        const QString side = asksForWaybills.Value();
        // The user is asked unless waybillsStayUnasked is on. Even then the other parameter can
        // bring the question back for whole waybills: "H" for both sides, "S" for sales, "A" for
        // purchases. With "S", a sales invoice asks and a purchase invoice keeps its waybills.
        const bool asks = !waybillsStayUnasked.IsOn()
            || (billed.whole && asksForWaybills.IsOn() && (side == "H" || side == (sale ? "S" : "A")));
        // A no is a choice here and not a refusal: the waybills stay and the invoice is still
        // deleted. That is why the dialog is called directly and not through Ask.
        keepWaybills = !asks
            || ShowMessageDialog(
                   Msg(2082, "Delete the waybills of the invoice too?") + PostedFreight(true), mkYesNoLoss)
                != mrYes;
    }
    if (!keepWaybills && Database().run(PriceDifferenceQuestion(fat.Ust))->rows())
        return Refuse(3550);
    const TProgramNo program = KindProgram(sale ? afSIrs : afAIrs);
    if (keepWaybills)
        return true;
    // The right to delete may depend on the date, so each day is checked once, and after that each
    // waybill by its number and customer.
    for (const QDateTime& day : billed.days)
        if (!CheckUserRight(program.module, program.program, poDelete, {}, {}, day, fat.FHata))
            return false;
    for (const QString& waybill : billed.numbers)
        if (!CheckUserRight(program.module, program.program, poDelete, JoinKeyValues({waybill, fat.Ust.Cari.Kod}),
                waybill, {}, fat.FHata))
            return false;
    QString shortfalls;  // what the waybills have brought goes, too
    // Waybills of a sale brought no goods in, so the stock check is run for purchases only.
    const bool mayGo = sale || TTakenBackGoods(fat, false).MayGo(fat.Flagler.contains(fgFromGFatFrm), shortfalls);
    // The result of Refuse is ignored on purpose. The shortfalls are only reported, and mayGo
    // decides.
    if (!shortfalls.isEmpty())
        Refuse(shortfalls);  // where it may go all the same, the user is told
    return mayGo;
}

static const TSpecialParam workOrdersDoNotHold{
    "FATURA", "ISEMRIKONTROLYAPILMASIN", 44101, "Documents with work orders can be deleted too."};

// Neither plans nor other documents hold it.
bool DocumentCancel::IsFree(const TMadeOfIt& made) const
{
    // The checks run in turn and the first that fails gives the one message the user sees.
    const TUstBilgiler& u = fat.Ust;
    if (!fat.GoodsChecks.MRPRezerveSaticiSipKontrol(mrpsktBelgeDelete, 0, -1))
        return false;
    if (!fat.Flagler.contains(fgFromKaynak) && fat.Links.IsUSKAmbarFisi())
        return Refuse(5418);
    if (YkdvFaturaKullanildi(fat))
        return Refuse(5175);
    if (made.difference)
        return Refuse(3550);
    // Card payments are looked at only if the document has some and the cash flag is not set. The
    // message depends on whether they are cards of the company or of the customer.
    if (bool bound = false; !fat.IsKasayaIslemeFlagSet()
        && (fat.Cards.KrediKartiVar() || fat.Cards.FirmaKrediKartiVar()) && IadeEslemeKontrol(fat, bound))
        return Refuse(fat.Cards.FirmaKrediKartiVar() ? 5604 : 5605);
    if (!workOrdersDoNotHold.IsOn() && fat.Links.IsEmriVarMi())
        return Refuse(4726);
    if (OneOf(u.FtIrSip, {afSFat, afSIrs}) && !u.Exportrefno.isEmpty()
        && fat.FQuery2.RecSQL(Sql("Select 1 From PROFORMAMAS Where EXPORTREFNO = %1", u.Exportrefno)))
        return Refuse(4727);
    return true;
}

// What it brought is still there, and the user knows what came back of it.
bool DocumentCancel::GoodsMayGo(const QString& returns)
{
    // Asks whether the goods can be taken back without leaving a gap, first by what was sold or
    // returned since and at the end by the stock balance.
    const TAltFat kind = fat.Ust.FtIrSip;
    if (kind == afAIrs && fat.Flagler.contains(fgTransIrs)) {  // the goods went straight on
        const TUstBilgiler sale = fat.KarsiUst();
        // The waybill of the transit sale that belongs to this purchase must not have been billed
        // yet; the message names that sale.
        if (IsTransitSaleBilled(sale))
            return Refuse(InvoiceText(5770).replace("%s", sale.FatIrs_No));
    }
    // The comparison relies on the order of TAltFat, so kinds up to afAIrs must stay in front.
    // Letter 'G' takes the purchase parameters, any other the sales ones.
    if (kind <= afAIrs && GetCachedParamQuery(AltFatGC[kind] == 'G' ? PRM_AFATURA : PRM_SFATURA)->IsOn("IADETESMIK")) {
        LoadLines();
        const auto cameBack = [&](const TGnlKalemPtr& line) {
            return SiparisHareketVar(line->STra_SIPKONT, line->STra_SIPNUM, kind);
        };
        // Stops at the first line with a return, so the user gets one question however many lines
        // are affected.
        if (std::ranges::any_of(fat.FGnlKalemler.KlmList(), cameBack)
            && !Ask(Msg(4943, "Lines have returns. Delete all the same?")))
            return false;
    }
    if (!returns.isEmpty() && !Ask(Msg(22375, "Its goods came back by %1").arg(returns)))
        return false;
    // Only these kinds can have put goods into a depot, and only for them could deletion push a
    // balance too low. The others are done here.
    if (!OneOf(kind, {afAFat, afAIrs, afDepo, afLokalDepo, afAmbarG}))
        return true;
    LoadLines();
    return fat.HeaderRows.GirisIptalBakiyeKontrol(shown);
}

// One question names all that goes with it, and all that stays.
bool DocumentCancel::Confirmed() const
{
    // Without a form there is nothing to confirm, and the deletion goes on.
    if (!shown)
        return true;
    const TUstBilgiler& u = fat.Ust;
    const TBasisClass& session = NeededSession();
    // All four conditions must hold before the question speaks of the ledger: integration is on,
    // it is an invoice, it is approved, and the user has the flag for this program.
    const bool reversed = session.State().LedgerIntegration && fat.IsFatura() && fat.Onaylandimi()
        && GetUserProgramYedek4Flag({session.Module(), session.Program()});
    const QStringList holding = IsWaybill(u.FtIrSip) ? InvoicesHolding({u.FatIrs_No}, fat) : QStringList();
    QString question = reversed ? Msg(20101, "The document will be deleted; its ledger")
                                : Msg(1776, "The document will be deleted with");
    if (!holding.isEmpty())
        question += "\r\n" + Msg(21921, "What was billed of it stays on the invoice %1").arg(holding.join(", "));
    question += PostedFreight(false);
    // An approved document may touch periods that have to be posted again, and their text joins
    // the same question.
    if (fat.Onaylandimi())
        question += PostPeriodsAgain(u);
    return Ask(question + "\r\n" + Msg(1777, "Go on?"));
}

bool DocumentCancel::CellsMayMove()
{
    if (!fat.Links.BelgeyeBagliDepoKaydiVar())
        return true;
    if (!fat.Links.DepHarTasinsinmi())
        return Refuse(GetModuleMessageText(4725, 1) + HowCellsAreGivenUp());
    // Stores the answer in moveDepots and returns it as well, so a no stops the whole deletion. In
    // the mode fiFromDorbex the movements are moved unasked.
    return moveDepots = mode == fiFromDorbex || Ask(Msg(5816, "Move the cell movements of the document"));
}

// Nothing is deleted here, but questions are put and members are set, so it should run once for
// each cancellation.
bool DocumentCancel::Allowed()
{
    const TMadeOfIt made = MadeOfIt();
    // The order matters because the first false ends the chain: the general confirmation comes
    // last, so the user is not asked to confirm what one of the earlier checks forbids.
    if (!IsFree(made) || !MayDeleteSent(made.sent) || !GoodsMayGo(made.returns) || !MayChange() || !Confirmed())
        return false;
    if (withChecks && fat.Accounts.OzelhesapKapatmaYapilmis(fat.FQuery2))
        return Refuse(3196);
    if (withChecks && fat.Links.SerbestVirmanYapilmis(fat.FQuery2))
        return Refuse(5249);
    if (IsMailOn() || fat.SubeFiltresiz())  // mails name the goods; the branches of the lines take back their waybills
        LoadLines();
    if (!CellsMayMove())
        return false;
    if (const QString successors = Successors(); !successors.isEmpty())
        return Refuse(successors);
    if (fat.Links.KaliteKontrolYapilmis(fat.FQuery2))
        return Refuse(4730);
    // Comes last, so its question about the waybills appears only when nothing else stands in the
    // way.
    return DecideOnWaybills();
}

bool TGnlFat::Iptal(TFaturaDocNumber* DN, bool KontrolYap, bool FormGoster, bool Transaction, TFaturaIptal IptalTip)
{
    const TProfiled timing("TGnlFat.FaturaIptal");
    const BranchScope there(FSube_Kodu);
    DocumentCancel cancel(*this, DN, KontrolYap, FormGoster, IptalTip);
    // The transaction starts after all questions are answered, so no locks are held while a dialog
    // waits for the user. If the caller runs a transaction of its own, Transaction is false and
    // none is opened.
    if (!cancel.Allowed() || (Transaction && !BeginDocTransaction(FQuery)))
        return false;
    try {
        // The costs and lots are set up while the rows of the document still stand, and the batch
        // that the lots were given is executed before the deletion. Follow and Tell come after it.
        // Moving Delete up would leave the first two with nothing to read.
        TCostChange costs(*this);
        TKorBatchInsertUpdate asked;
        TLotChange moved(*this, asked);
        asked.Execute();
        cancel.Delete();
        costs.Follow();
        moved.Tell(Flagler.contains(fgFromGFatFrm));
        if (Transaction)
            CommitTransaction(&FQuery.DataBase());
    } catch (const EUnknownCommitError&) {
        // Whether the commit took effect is unknown here, so no rollback is tried and the message
        // does not claim that the document still exists.
        if (FHata)
            FHata->Ekle(FormGoster, 0, 0, THataTip::htAcik,
                Msg(21903, "The server went away while document %1 was deleted").arg(Ust.FatIrs_No));
        return false;
    } catch (const std::exception& error) {  // nothing is taken back by halves
        // Only a transaction opened here is rolled back. Inside the caller's, the false result
        // tells him that it must not be committed.
        if (Transaction)
            RollbackTransaction(&FQuery.DataBase());
        // EAbort ends the work silently, so it adds no message, though the result is still false.
        if (FHata && !dynamic_cast<const EAbort*>(&error))
            FHata->Ekle(FormGoster, 0, 0, THataTip::htAcik,
                Msg(5160, "The document was not deleted:") + "\r\n" + QString::fromUtf8(error.what()));
        return false;
    }
    try {
        // Runs only when the commit was made here, since a caller's transaction could still be
        // rolled back after a mail had gone out.
        if (Transaction && !Flagler.contains(fgIgnoreEPosta))
            AfterSaveActions(*this, false, IslemTipiKodu(true), true);
    } catch (const std::exception& error) {
        // The document is already gone for good, so a failure here is filed as information only
        // and the result stays true.
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htBilgi, QString::fromUtf8(error.what()));
    }
    return true;
}
