/*
 * Runs the transfer form for both companies in turn, so that what one sends the other receives,
 * and then against a folder that does not exist.
 */
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/transfer/transfer_form.h"
#include <QCoreApplication>

static QString Transferred()
{
    TEBelgeAktarimForm* form = TForm::New<TEBelgeAktarimForm>(nullptr);
    form->Show();
    form->btnAktar->Click();
    // While the worker runs, neither a second start nor closing is possible.
    CHECK(!form->btnAktar->Enabled() && !form->CloseQuery());
    form->bgWorker->WaitFor();
    CHECK(form->btnAktar->Enabled());
    const QString text = form->memSonuc->Text();
    form->Close();
    return text;
}

int main(int count, char** arguments)
{
    const QCoreApplication application(count, arguments);
    const TTwoCompanies companies;
    const UblNode invoice = HandMadeInvoice(1);
    StoreDraft(invoice);
    TEnvelopeManager().PrepareEnvelopes({OwnNumberOf(invoice)});
    CHECK_SAME(Transferred(), "Gönderilen zarf: 1, alınan zarf: 0");
    // Works only after the sender's run, which put the envelope out.
    CHECK_SAME(companies.InPartner(Transferred), "Gönderilen zarf: 0, alınan zarf: 1");
    WriteSetting("EFATURA", "TASIMAKLASORU", companies.authority.filePath("nowhere"));
    CHECK(Transferred().contains("ulaşılamıyor"));
    return failures;
}
