/*
 * Derives the scenario and the type of an invoice from its header, its special code and the
 * options, and offers tests for withheld VAT and deferred taxes. InvoiceKindOf first refuses
 * export data that lacks a fitting code, then takes a profile from ProfileOf and a type from
 * TypeByTaxes. Later rules overwrite this first result: a return may move to the basic profile, a
 * trade's own type replaces that of the taxes, and an incentive invoice has its final type
 * checked. The document is only read.
 */
#include "module/edoc/engine/ubl/invoice_kind.h"
#include "module/core/containers/record_tree.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

bool IsPublicSectorInvoice(const TGnlFat& document, const TEDocOptions& options)
{
    // An e-archive invoice to such a customer does not count, since e-archive invoices have one
    // profile for all customers.
    return !options.IsEArsiv && document.Ust.Cari.MuhasebatCari;
}

bool IsTobaccoInvoice(const TGnlFat& document, const TEDocOptions& options)
{
    return options.SigaraFatOlus || SigaraKalemVar(document);
}

static const TSpecialParam sgkTaxNumber{
    "EFATURA", "SGKVERGINO", 43951, "Tax number of the social security institution; without it", TSpecialParam::Text};

bool IsSgkTaxNumber(const QString& taxNumber)
{
    // An empty setting falls back to the built-in number instead of being compared, so a customer
    // without a tax number never matches.
    const QString configured = sgkTaxNumber.Value();
    return taxNumber == (configured.isEmpty() ? "7750409379" : configured);
}

// Withholding

bool HasWithholdingCost(const TGnlFat& document)
{
    // All three must hold: an amount below zero, such as -90, the cost defined under the name
    // TEVKİFAT, and the cost switched on. The same field may hold an ordinary extra cost
    // otherwise.
    return document.Ust.Fat_AltM[2] < 0 && document.Prm.FAT_ALTM2_TANIM == u"TEVKİFAT"
        && document.Prm.FAT_ALTM2_VARMI == 'E';
}

// The totals keep only the codes that reach the limit.
static bool IsLineWithholdingApplicable(const TGnlFat& document, const TGnlKalem& line)
{
    return document.Withholding.KalemTevkifatGecerli(line) && document.Withholding.TevkifatTop.Find(line.TDKod2);
}

bool HasInvoiceWithholding(const TGnlFat& document, int lineIndex)
{
    if (!HasWithholdingCost(document))
        return false;
    // Where withholding is not kept by line, the amount withheld of the goods decides for the
    // whole invoice and lineIndex is ignored. Amounts up to 0.001 count as none.
    if (!IsSatirBaziTevkifat(document.Ust.FtIrSip))
        return WithheldOfGoods(document.Ust) > 0.001;
    if (lineIndex >= 0)
        return IsLineWithholdingApplicable(document, *document.FGnlKalemler.GetKalem(lineIndex));
    return std::ranges::any_of(document.FGnlKalemler.KlmList(),
        [&](const TGnlKalemPtr& line) { return IsLineWithholdingApplicable(document, *line); });
}

// Profile and type. In both the first rule that fits counts.

static QString ProfileOf(const TGnlFat& document, const TEDocOptions& options)
{
    const TUstBilgiler& u = document.Ust;
    // The order of the tests is their precedence. An e-archive invoice with an incentive
    // certificate stays EARSIVFATURA and shows the incentive in its type only; a charging invoice
    // to a public sector customer is KAMU, not ENERJI.
    if (options.IsEArsiv)
        return "EARSIVFATURA";
    if (u.IDIS)  // tracked construction steel
        return "IDIS";
    if (u.YatirimTesvik)
        return "YATIRIMTESVIK";
    if (u.IlacFaturasi == TIlacTip::ftIlac)
        return "ILAC_TIBBICIHAZ";
    if (u.HalFaturasi == THalFatTip::ftHalKomisyon || u.HalFaturasi == THalFatTip::ftSatici)  // wholesale market
        return "HKS";
    if (IsPublicSectorInvoice(document, options))
        return "KAMU";
    if (u.SarjFaturasi != TSarjTip::ftSarjBos)
        return "ENERJI";
    if (options.Ihracat)
        return "IHRACAT";
    return document.UsesSecondEInvoiceScenario() ? "TICARIFATURA" : "TEMELFATURA";
}

bool TaxesAreDeferred(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    // Exporttype alone is not enough: the document must also be of the export type, whatever value
    // the field holds.
    return u.Tipi == ftIhracat && (u.Exporttype == ftIhrKayit || u.Exporttype == ftIhrKurFarki);
}

static bool IsCodeOfDeferredTaxes(int specialCode) { return specialCode >= 701 && specialCode <= 704; }

// What the sale is for the tax office.
static QString TypeByTaxes(const TGnlFat& document, int specialCode)
{
    // The customer's tax number goes before a return, and a return before the special code, so a
    // return with code 301 is IADE and not ISTISNA.
    if (IsSgkTaxNumber(document.Ust.Cari.Vergi_Numarasi))
        return "SGK";
    if (IsReturn(document.Ust.Tipi))
        return "IADE";
    // 351 is left out of the exemption range. No later range holds it either, so a sale with this
    // code ends as SATIS.
    if (specialCode >= 100 && specialCode <= 399 && specialCode != 351)
        return "ISTISNA";
    if (specialCode >= 800 && specialCode <= 899)
        return "OZELMATRAH";
    if (IsCodeOfDeferredTaxes(specialCode))
        return "IHRACKAYITLI";
    // Withheld VAT shows in the type only without a special code or with 555; any other code that
    // gets this far gives SATIS.
    return (specialCode <= 0 || specialCode == 555) && HasWithholdingCost(document) ? "TEVKIFAT" : "SATIS";
}

// Trades with types of their own; empty for the others.
static QString TypeByTrade(const TGnlFat& document, const TEDocOptions& options)
{
    const TUstBilgiler& u = document.Ust;
    // What is returned here replaces the type found by taxes, even IADE or SGK, so a new trade
    // needs a test that does not match ordinary invoices.
    if (options.TeknolojiDestek && options.IsEArsiv)
        return "TEKNOLOJIDESTEK";
    if (u.TevkifatIade == 1)
        return "TEVKIFATIADE";
    if (u.HalFaturasi == THalFatTip::ftHalKomisyon)
        return options.IsEArsiv ? "HKSKOMISYONCU" : "KOMISYONCU";
    // Commission invoices have returned above, so these are the other wholesale market invoices,
    // including those whose profile is not HKS.
    if (u.HalFaturasi != THalFatTip::ftHalBos)
        return options.IsEArsiv ? "HKSSATIS" : "SATIS";
    if (u.SarjFaturasi != TSarjTip::ftSarjBos)
        return u.SarjFaturasi == TSarjTip::ftSarj ? "SARJ" : "SARJANLIK";
    if (document.Totals.KonaklamaVergisiSatiriVar())
        return "KONAKLAMAVERGISI";
    if (document.Totals.DiplomatikFat())
        return "ISTISNA";
    return document.Withholding.IsOTVTevkifatBelge() ? "TEVKIFAT" : "";
}

static QString IncentiveType(const QString& type, const TEDocOptions& options)
{
    // Tested after the trades have had their say, so an incentive invoice that became SARJ or
    // KONAKLAMAVERGISI raises. In an e-archive invoice SATIS turns into YTBSATIS.
    if (!QStringList{"ISTISNA", "IADE", "SATIS", "TEVKIFAT", "TEVKIFATIADE"}.contains(type))
        RaiseWarning("Yatırım Teşvik Faturasında fatura tipi “SATIS”, “ISTISNA”, “IADE”, “TEVKIFAT” ve “TEVKIFATIADE” "
                     "tiplerinden biri olmalıdır.");
    return options.IsEArsiv ? "YTB" + type : type;
}

TInvoiceKind InvoiceKindOf(const TGnlFat& document, const TEDocOptions& options)
{
    const TUstBilgiler& u = document.Ust;
    const int specialCode = GetLineExemptionCode(document, -1);
    // A registered export needs some special code even if it bears no tax. Once there is VAT or
    // OTV and the taxes are deferred, the code must lie between 701 and 704, so 301 raises there.
    const bool taxed = u.KDV != 0 || u.OTV != 0;
    if ((u.Exporttype == ftIhrKayit && specialCode <= 0)
        || (taxed && TaxesAreDeferred(document) && !IsCodeOfDeferredTaxes(specialCode)))
        RaiseWarning("İhraç Kayıtlı Faturada Özel Kod Girilmelidir!");
    TInvoiceKind kind{ProfileOf(document, options), TypeByTaxes(document, specialCode)};

    // A return cannot be refused by its receiver, so it goes as a basic invoice.
    const bool keepsProfile = options.IsEArsiv || u.IlacFaturasi != TIlacTip::ftIlacBos || u.YatirimTesvik || u.IDIS;
    if (kind.TypeCode == u"IADE" && !keepsProfile)
        kind.Profile = "TEMELFATURA";
    if (const QString own = TypeByTrade(document, options); !own.isEmpty())
        kind.TypeCode = own;
    if (u.YatirimTesvik)
        kind.TypeCode = IncentiveType(kind.TypeCode, options);
    // The opposite of the first check: a code from 701 to 704 on a taxed invoice whose taxes are
    // not deferred. It looks at the final type, so an invoice that a trade has given another type
    // passes.
    if (taxed && kind.TypeCode == u"IHRACKAYITLI" && !TaxesAreDeferred(document))
        RaiseWarning(Msg(31979, "A code of sales to exporters (%1) is chosen").arg(specialCode));
    return kind;
}
