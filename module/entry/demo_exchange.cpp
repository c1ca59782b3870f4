/*
 * Plays one e-invoice through from the seller's draft to the last system response, switching
 * between the sessions of two companies in one program. Both get the same exchange folder, through
 * which the envelopes pass. The UUID read from the draft ties the steps together: the buyer finds
 * the received invoice by it, accepts it and books it as a purchase. Problems that the engines
 * collect in lists are turned into exceptions, so a failed step ends the sequence.
 */
#include "module/entry/demo_exchange.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/incoming/import.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/params/param_record.h"

static void RaiseProblems(const QStringList& problems)
{
    if (!problems.isEmpty())
        RaiseWarning(problems.join('\n'));
}

// Sending gathers its problems in Errors, so the list is looked at afterwards; otherwise the next
// step would go on without the envelope.
static void SendPrepared(TEnvelopeManager& envelopes)
{
    envelopes.SendDocumentToplu();
    RaiseProblems(envelopes.Errors);
}

static CachedRows ReceivedInvoice(const QString& uuid)
{
    return edoc::Read("select inckeyno, zarfid from efatura where uuid = $1 and ftirsip = '2'", {uuid});
}

// The response has to exist before its envelope is prepared, because the envelope names it by the
// UUID. Runs in the buyer's session.
static void AcceptReceivedInvoice(const QString& uuid)
{
    TApplicationResponseManager().PrepareAppResponse(ReceivedInvoice(uuid).Text("zarfid"), uuid, fgKabul, {});
    TEnvelopeManager envelopes;
    envelopes.PrepareAppResponseEnvelopes({{.FAppUUID = uuid}});
    SendPrepared(envelopes);
}

static void BookReceivedInvoice(const QString& uuid)
{
    const CachedRows received = ReceivedInvoice(uuid);
    THataForm errors;
    const PARAM parameters = GetFatParam(afAFat);
    // The import reports failure by returning false and leaves the reason in the error list, which
    // is raised below.
    const TIncomingImport purchases{.errors = errors, .kind = afAFat, .prm = parameters, .unattended = true};
    if (!purchases.EfaturaToFatura(received.Text("zarfid"), received.Integer("inckeyno")))
        RaiseWarning(errors.HataMesajiGetir());
}

void ExchangeDemoInvoice(const TDemoExchange& exchange)
{
    for (TBasisClass* company : {&exchange.seller, &exchange.buyer}) {
        const SessionScope inForce(company);
        WriteSetting("EFATURA", "TASIMAKLASORU", exchange.folder);
    }
    // The step is reported only after its work has returned, and still under that company's
    // session, whose database name goes into the report.
    const auto step = [&](TBasisClass& company, const auto& work, const auto& text) {
        const SessionScope inForce(&company);
        work();
        exchange.done(company.State().DatabaseName.toUpper(), text);
    };
    // Filled by the draft step and read by the buyer's steps through references, so drafting must
    // come first.
    QString uuid;
    const auto draft = [&] {
        uuid = UblNode::FromXml(TEfaturaManager().FaturaToEfatura(exchange.number)).text("UUID");
    };
    const auto send = [&] {
        TEnvelopeManager envelopes;
        envelopes.PrepareEnvelopes({exchange.number});
        SendPrepared(envelopes);
    };
    const auto transfer = [] { RaiseProblems(RunEDocumentDataTransfer().Problems); };

    step(exchange.seller, draft, Msg(31392, "The invoice became the draft of an e-invoice."));
    step(exchange.seller, send, Msg(31393, "It was packed and sent."));
    step(exchange.buyer, transfer, Msg(31394, "The envelope was downloaded, and its system response sent."));
    step(
        exchange.buyer, [&] { AcceptReceivedInvoice(uuid); }, Msg(31395, "The invoice was accepted."));
    step(
        exchange.buyer, [&] { BookReceivedInvoice(uuid); }, Msg(31396, "It became a purchase invoice."));
    // Must follow the acceptance, and precede the buyer's last transfer, which fetches the reply
    // to it.
    step(exchange.seller, transfer, Msg(31397, "The system response and the acceptance were downloaded."));
    step(exchange.buyer, transfer, Msg(31398, "The system response to the acceptance was downloaded."));
}
