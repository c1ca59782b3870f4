// What the entry form's menus open of this folder.
#include "module/invoice/document/header_record.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/dialogs/details/carbon_form.h"
#include "module/invoice/dialogs/details/document_details.h"
#include "module/invoice/dialogs/details/drug_details.h"
#include "module/invoice/dialogs/details/line_details_form.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/ui/framework/modal.h"

// Certificate and machines of a purchase invoice are the supplier's word.
static bool MayChangeIncentive(const TScreenCall& call) { return call.editable && call.document.Ust.FtIrSip != afAFat; }

// Hands the result on unchanged, so it can wrap a call in the table below. A false result passes
// without a message here.
static bool TellDone(bool written)
{
    if (written)
        ShowMessageDialog(Msg(1893, "Done."), mkNotice);
    return written;
}

// clang-format off
static const TScreenEntry detailScreens[] = {
    {TDocScreen::CashRegisterReceipt, [](const TScreenCall& call) {
        // Takes the whole document, since the form needs its header, settings and accounts besides
        // the extension record.
        return ShowModalForm<TOKCGirisForm>(call.owner, call.document) == mrOk; }},
    {TDocScreen::IncentiveDetails, [](const TScreenCall& call) {
        return ShowModalForm<TfrmYatirimTesvikBilgiGirisi>(call.owner, call.document.Ek, MayChangeIncentive(call)) == mrOk; }},
    {TDocScreen::CarbonFootprint, [](const TScreenCall& call) {
        // Passes just the header, which supplies the key; the form stores its rows itself.
        return ShowModalForm<TFrmKarAyHes>(call.owner, call.document.Ust) == mrOk; }},
    {TDocScreen::MachineDetails, [](const TScreenCall& call) {
        // The line is dereferenced, so the caller must have set it, as for the other line screens.
        // Machines follow the incentive rule and are locked on a purchase invoice, while shipment
        // details depend on call.editable alone.
        return ShowModalForm<TLineDetailsForm>(call.owner, MachinePairs, *call.line, MayChangeIncentive(call)) == mrOk; }},
    {TDocScreen::ShipmentDetails, [](const TScreenCall& call) {
        return ShowModalForm<TLineDetailsForm>(call.owner, ShipmentPairs, *call.line, call.editable) == mrOk; }},
    {TDocScreen::MedicineFromFile, [](const TScreenCall& call) {
        return TellDone(TIlacPTRManager(call.owner, *call.line).AddFromXmlFile()); }},
    {TDocScreen::MedicineFromTable, [](const TScreenCall& call) {
        return TellDone(TIlacPTRManager(call.owner, *call.line).ImportFromExcel()); }},
    {TDocScreen::MedicineDetails, [](const TScreenCall& call) {
        // The flag is the reverse of editable: true when the document may not be changed.
        return TellDone(TIlacPTRManager(call.owner, *call.line).ReadAndDeleteFromDB(!call.editable)); }}};
// clang-format on
