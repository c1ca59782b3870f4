/*
 * Turns documents into drafts one after another with a TEfaturaManager. MakeAll reads the rows of
 * a statement into TDraftSource records, hands them to Make and gathers what Make tells into one
 * text. Make enters the branch of a document first, then creates a manager and gives it the
 * options of the run, and keeps both until a document of another branch comes. Convert sets what
 * differs by document and picks the manager's call.
 */
#include "module/edoc/engine/drafting/draft_run.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/one_run.h"
#include "module/edoc/engine/drafting/candidates.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"

static bool MayShowDeliveryCustomer(const TBatchEDocParams& p)
{
    // For these two kinds of waybill BuyerOf chooses between the customer codes without looking at
    // TeslimCari, so the option is not passed on.
    return p.TeslimCari && (p.EDocType != ebEIrsaliye || (p.EIrsBelgeTip != eiAmbarC && p.EIrsBelgeTip != eiLokalDepo));
}

static void TakeOptions(TEfaturaManager& manager, const TDraftRun& run)
{
    const TBatchEDocParams& p = run.Params;
    // Options that belong to one type are combined with these flags, so one left set in the
    // parameters of another type has no effect.
    const bool archive = p.EDocType == ebEArsiv, waybills = p.EDocType == ebEIrsaliye, invoices = !archive && !waybills;
    manager.AltFat = SourceKindOf(p);
    manager.DizaynNo = p.DizaynNo;
    manager.CariDizayn = p.CariDizaynKullan;
    manager.AttachmentSor = invoices && p.EklentilerDahil && run.OpenAttachList;
    manager.OpenAttachList = run.OpenAttachList;
    manager.DovizliDegerBasilsin = p.DovizliDegerBas;
    manager.TeslimCariKullan = MayShowDeliveryCustomer(p);
    manager.KalemKumule = p.KalemlerKumule;
    manager.SatirIskDikkateAlinmasin = p.SatirdaIskDikkatAlma;
    manager.SigaraFatOlus = p.SigaraFaturasi;
    manager.EkMalKalemler = p.EkMaliyetDagit;
    // For archives the manager keeps the value it was created with.
    if (!archive)
        manager.SiparisBas = p.SiparisBas;
    manager.Ihracat = IsDeclaredExport(p);
    manager.BedelsizIhracat = invoices && p.BedelsizIhracat;
    manager.OzelKumule = uint8_t(p.OzelKumulasyonTipi);
    manager.IsEArsiv = archive;
    manager.IsEarsivInternet = archive && p.InternetTipliFatura;
    manager.IsGIBEArsiv = archive && p.EArsivBelgeTip == eaGIB;
    manager.YurtDisiEArsiv = archive && p.YurtDisiBelge;
    manager.EpostaBas = archive && p.GonderimSekliEPosta;
    manager.TeknolojiDestek = archive && p.TeknolojiDestek;
    manager.Irsaliye = waybills;
    manager.IrsaliyeFiyatBas = waybills && p.FiyatBilgiBas;
    manager.EirsEkBilgiler = run.EirsEkBilgiler;
}

static void Convert(TEfaturaManager& manager, const TBatchEDocParams& params, const TDraftSource& document)
{
    // Set anew for each document, because the manager is reused. A document in foreign currency
    // gets its link if DovizliDegerBas is off; with it on, the link is dropped even where
    // PaymentLink is true.
    manager.ETahsLinkEklensin = document.PaymentLink && (document.InOwnMoney || !params.DovizliDegerBas);
    if (!params.ApiAratabloMu)
        manager.FaturaToEfatura(document.Number, document.Branch);
    else if (manager.Irsaliye)
        manager.IrsaliyeToEFatura(document.ApiKey);
    else
        manager.FaturaToEfatura(document.ApiKey);
}

static void Tell(const auto& event, const auto&... values)
{
    // Calling an empty std::function would throw, and the callbacks are optional.
    if (event)
        event(values...);
}

int TDraftRun::Make(const std::vector<TDraftSource>& documents) const
{
    int made = 0;
    const TOneRun shared;
    std::optional<BranchScope> inBranch;  // a branch has its own title, series and parameters
    std::optional<TEfaturaManager> manager;
    for (const TDraftSource& document : documents) {
        if (Cancelled && Cancelled())
            break;
        try {
            // With documents of branches 1, 1 and 2, the first creates a manager, the second uses
            // it again and the third replaces it. A branch of -1 does not cause a change by
            // itself.
            if (!manager || (document.Branch >= 0 && document.Branch != NeededSession().Branch())) {
                // The old scope ends before the next begins, so they do not nest. The manager is
                // created after the switch, as its options and parameters are to be those of the
                // new branch.
                inBranch.reset();
                if (document.Branch >= 0)
                    inBranch.emplace(document.Branch);
                TakeOptions(manager.emplace(), *this);
            }
            Convert(*manager, Params, document);
            made++;
            Tell(Told, document.Number + ' ' + Msg(4722, "became a draft."));
        } catch (const EAbort&) {
            // These two handlers must stand before the general one, which would otherwise log the
            // error and go on with the next document.
            throw;
        } catch (const EConnectionError&) {  // the others would fail as well
            throw;
        } catch (const std::exception& error) {
            Tell(Told,
                document.Number + ' ' + Msg(4721, "did not become a draft:") + "\r\n"
                    + QuotedSQLStr(QString::fromUtf8(error.what())));
        }
        // Reached after a failure as well, so a progress display counts failed documents too.
        Tell(Step);
    }
    return made;
}

QString TDraftRun::MakeAll(const QString& candidates) const
{
    const CachedRows rows = edoc::Read(candidates.isEmpty() ? CandidatesSql(Params) : candidates);
    // Nothing found gives an empty text, not a line with zeros.
    if (!rows.Found())
        return {};
    std::vector<TDraftSource> documents;
    // The payment column is checked for first, because a statement passed in by the caller may
    // lack it; no link is then wanted.
    for (int row = 0; row < rows.RowCount(); row++)
        documents.push_back({.Number = rows.Text("FATIRS_NO", row),
            .Branch = rows.Integer("SUBE_KODU", row),
            .ApiKey = rows.Integer("INCKEYNO", row),
            .InOwnMoney = rows.Integer("YERLI", row) == 1,
            .PaymentLink = rows.HasField("MATCHESTAHSLINKKURAL")
                && rows.Text("MATCHESTAHSLINKKURAL", row) == WantedText(true)});
    // Works on a copy, since the method is const and Told is replaced. Inside the lambda Told is
    // still the caller's, so a line is both gathered and passed on, without calling itself.
    TDraftRun run = *this;
    QStringList log;
    run.Told = [&](const QString& line) {
        log += line;
        Tell(Told, line);
    };
    const int made = run.Make(documents);
    return Msg(31800, "%1 of %2 documents became drafts.").arg(made).arg(documents.size()) + '\n' + log.join('\n');
}
