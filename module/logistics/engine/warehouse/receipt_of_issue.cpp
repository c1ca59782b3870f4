/*
 * Finds a warehouse issue slip of the session's branch and makes a receipt slip from it.
 * FindIssueSlip gives what can be proposed to the user; MakeReceiptOfIssue loads the slip again by
 * its number, copies it, gives the copy a header of its own and saves it. Both load through the
 * same condition, so a slip that cannot be found cannot be received either.
 */
#include "module/logistics/engine/warehouse/receipt_of_issue.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/made_document.h"
#include "module/logistics/engine/warehouse/copied_lines.h"

QString IssueSlips()
{
    // Is Distinct From lets slips with a null UPDATE_KODU through, which <> would drop.
    return Sql("SUBE_KODU = %1 And FTIRSIP = %2 And YEDEK = 'X' And UPDATE_KODU Is Distinct From 'Y'",
        NeededSession().Branch(), AltFatKod[afAmbarC]);
}

static bool Load(TGnlFat& slip, const QString& number)
{
    // The query comes first because BulVeGetir is given only kind and number, not the rest of the
    // condition.
    return TXQuery().RecSQL(Sql("Select 1 From TBLFATUIRS Where %1 And FATIRS_NO = %2", SqlPiece{IssueSlips()}, number))
        && slip.BulVeGetir(afAmbarC, number, {}, true, false, false) && slip.KalemleriGetir(false);
}

std::optional<TIssuedGoods> FindIssueSlip(const QString& number)
{
    TGnlFat slip(nullptr, GetFatParam(afAmbarC), afAmbarC, false, nullptr);
    if (!Load(slip, number))
        return std::nullopt;
    TGnlFatNo next;
    GetLastFaturaNo(slip.FQuery2, '0', false, next, true, afAmbarG);
    const TGnlKalem* first = slip.FGnlKalemler.IlkKalem();
    // The number is filled up with zeros to 15 places, "123" becoming twelve zeros and 123. A slip
    // without lines proposes depot 0.
    return TIssuedGoods{
        slip.Ust.Tarih, next.rightJustified(15, '0'), slip.Ust.Proje_Kodu, first ? first->DEPO_KODU : 0};
}

QString MakeReceiptOfIssue(const TReceiptOfIssue& wanted, THataForm& errors)
{
    TGnlFat issue(&errors, GetFatParam(afAmbarC), afAmbarC, false, nullptr),
        receipt(&errors, GetFatParam(afAmbarG), afAmbarG, false, nullptr);
    if (!Load(issue, wanted.issue)) {
        errors.Ekle(false, 0, 0, THataTip::htIkaz, Msg(1944, "There is no such issue slip."));
        return {};
    }
    receipt.Assign(issue);
    // These must follow Assign, which would otherwise put the issue slip's values over them.
    receipt.Prm = GetFatParam(afAmbarG);
    receipt.Flagler = {};
    receipt.EskiUst = {};
    receipt.Ust = HeaderFor(issue, afAmbarG, wanted.receipt, wanted.date.isValid() ? wanted.date : issue.Ust.Tarih);
    BeginLinesAnew(receipt);
    if (!wanted.project.isEmpty())
        receipt.Ust.Proje_Kodu = wanted.project;
    const bool sameDay = receipt.Ust.Tarih.date() == issue.Ust.Tarih.date();
    for (const TGnlKalemPtr& line : receipt.FGnlKalemler.KlmList()) {
        if (!sameDay)  // it comes back at what it left for, whatever such goods cost by now
            line->STra_IAF = 0;
        if (!wanted.project.isEmpty())
            line->ProjeKodu = wanted.project;
        // Tests whether a depot was given, not its value: a given 0 replaces the line's depot,
        // too.
        if (wanted.depot)
            line->DEPO_KODU = int16_t(*wanted.depot);
    }
    return TrySaveMade(receipt, {.road = Road::ReceiptOfIssue, .mayAsk = true})
        ? QString(receipt.Ust.FatIrs_No)
        : QString();
}
