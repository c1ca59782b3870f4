// The ways to the online collection: from a document, and from the menu for customers who owe something.
#include "module/ui/framework/programs.h"
#include "module/banking/dialogs/online/collection_form.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/ui/framework/modal.h"

static const TScreenEntry collectionOfDocument{
    TDocScreen::ECollection, [](const TScreenCall& call) {
        const TUstBilgiler& header = call.document.Ust;
        // A document gives a single debt, with its total as the amount to collect.
        ShowModalForm<TfrmETahsilatKayit>(call.owner, std::vector<TCustomerDebt>{{header.Cari.Kod, header.GenelToplam}},
            Msg(5696, "Payment of document %s").replace("%s", header.FatIrs_No));
        return false;
    }};

static TForm* CollectFromCustomers(TComponent& owner)
{
    const auto picked = ShowMultiPicker({.table = "CARIBORCLU",
        .columns = {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#34502"}, {"BAKIYE", "#34527", true}},
        .caption = "#34604"});
    // A cancelled choice and an empty one both end here, before a window opens.
    if (!picked || picked->empty())
        return nullptr;
    std::vector<TCustomerDebt> customers;
    // Just the customer's code is handed over, taken from the row's key; unlike the entry for a
    // document, no amount goes with it.
    for (const TPickedRow& row : *picked)
        customers.push_back({row.Key()});
    ShowModalForm<TfrmETahsilatKayit>(&owner, std::move(customers), Msg(34618, "Payment of the account's balance"));
    // The modal window has closed again by now, so there is no form to return.
    return nullptr;
}

static const TPrograms collectionPrograms(
    360, {{1, 992, "Finans_Mi", "ETahsilat__1__992", 34604, CollectFromCustomers}});
