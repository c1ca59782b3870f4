// The ways to the marketplace's cargo: from the menu, and from a document.
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/logistics/dialogs/marketplace/cargo_form.h"
#include "module/logistics/dialogs/marketplace/status_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/programs.h"

// Opens the same form as sendDocument below, but from the menu and so without a document of the
// caller.
static const TPrograms cargoProgram(
    290, {{1, 174, "Islemler_Mi", "PazaryeriKargo__1__174", 5621, OpenProgram<TfrmMarketPlaceCargoInfo>}});

// The form gets a pointer to the caller's own document, and the answer is false whatever was done
// in it.
static const TScreenEntry sendDocument{TDocScreen::MarketplaceCargo, [](const TScreenCall& call) {
                                           ShowModalForm<TfrmMarketPlaceCargoInfo>(call.owner, &call.document);
                                           return false;
                                       }};

static const TScreenEntry statusOfDocument{
    TDocScreen::CargoStatus, [](const TScreenCall& call) {
        const TUstBilgiler& header = call.document.Ust;
        const bool second = marketplace::GoesToSecondAccount(header.FtIrSip, header.Cari_Kod2);
        // The status is asked for the account the parcel went to: Cari_Kod2 if GoesToSecondAccount
        // says so, otherwise the document's own customer. ShowCargoStatus takes a list, here of
        // one document, and its result goes back to the caller.
        const QString receiver = second ? QString(header.Cari_Kod2) : QString(header.Cari.Kod);
        return ShowCargoStatus(call.owner, {{header.FtIrSip, header.FatIrs_No, receiver}});
    }};
