/*
 * Tells whether a run of new documents may begin with a given number, and proposes another where
 * the customers take e-invoices but the series is not one of theirs. Zeros and numbers in use are
 * refused first, then sales invoices go through the series rules and the check for taken numbers.
 * The first fault found ends the check. Nothing is stored, so a proposal is not reserved.
 */
#include "module/invoice/document/numbers/first_number.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/params/param_record.h"

static TNumberFault EInvoiceSeriesFault(const QString& number, bool eCustomers)
{
    const PARAM prm = GetFatParam(afSFat);
    const bool ofSeries = IsEfatSeri(prm, number, nullptr, false, false, false, false);
    if (ofSeries && !eCustomers && !IsNumaraKontrolYapma())
        return {Msg(4038, "An e-invoice series needs")};
    // The proposal is the last number of the default series, counted up by one.
    if (!ofSeries && eCustomers) {
        QString series;
        GetDocumentSeri(prm, series);
        TXQuery q;
        TGnlFatNo next;
        GetLastEfatNo(q, series, afSFat, next, true);
        return {
            QStringList{Msg(4039, "The customer takes e-invoices."), series + '.', Msg(4040, "The next number")}.join(
                ' '),
            next};
    }
    if (prm.EFATIHRACAT && IsEfatIhracatSeri(number.left(3)) && !IsIhracatNumaraKontrol())
        return {Msg(4041, "An export series")};
    return {};
}

TNumberFault FirstNumberFault(TAltFat kind, const QString& number, bool eCustomers)
{
    const bool sale = kind == afSFat;
    TXQuery q;
    // The count of zeros equals the length for 0000, but also for an empty number, so both are
    // refused.
    if (number.count('0') == number.size() || (sale && CheckDocumentExists(q, afSFat, number, false, {})))
        return {Msg(3002, "This document number cannot be used.")};
    if (!sale)
        return {};
    if (GetCachedParamQuery(PRM_EFAT)->IsOn("EFATENTEG"))
        if (const TNumberFault fault = EInvoiceSeriesFault(number, eCustomers); !fault.reason.isEmpty())
            return fault;
    if (const int taken = NumberTakenMessage(kind, number))
        return {InvoiceText(taken)};
    return {};
}
