/*
 * Prepares what one conversion of a document to UBL works in: the options and settings that apply,
 * the codes and names it looks up, and the way a failure is reported. A TEDocConversion narrows
 * the caller's options to what its rules know, reads the settings and tells the shared TEDocCodes
 * which version is at work. TEDocCodes fills each table at the first lookup that needs it and
 * keeps it for the documents that follow. Builders ask the conversion for rounded amounts and
 * currencies, and InSteps puts the last step they set in front of a failure's message.
 */
#include "module/edoc/engine/ubl/conversion.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/rules/codes/code_lists.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/engine/export/export_data.h"
#include "platform/base/errors.h"

static const TSpecialParam organisedZones{
    "EFATURA", "OSB", 43931, "Short names of the companies, with ; between them, that are", TSpecialParam::Text};

// The setting lists the companies that are organised industrial zones.
static bool IsOsbCompany()
{
    // Names are compared whole, and case and blanks count: "ABC;XYZ" matches the database XYZ, but
    // "ABC; XYZ" does not, because its second part starts with a blank. The session is asked for
    // only when the setting is on.
    return organisedZones.IsOn() && organisedZones.Value().split(';').contains(NeededSession().State().DatabaseName);
}

static const TSpecialParam netPrices{
    "EFATURA", "NET_FIYAT", 43932, "E-invoices show net prices, without the discounts."},
    quantitiesInMainUnit{"EFATURA", "OLCUBIRIMI", 43933, "E-invoices give quantities in the main unit of the stock."},
    linesInPriceUnit{"EFATURA", "FIYAT_OLCUBIRIMI", 43934, "E-invoices give lines in the unit of their price."},
    negativePricesAllowed{"EFATURA", "EKSIFIYAT", 43935, "E-invoices keep prices below zero."},
    roundsLineAmounts{
        "EFATURA", "KALEMFIYATYUVARLA", 43936, "E-invoices show the line amounts as the document rounds them."},
    otvOnLines{"EFATURA", "KALEMOTVBAS", 43937, "E-invoices show the special consumption tax of each line."},
    lineBaseWithoutOtv{
        "EFATURA", "LINETAXABLEOTV", 43938, "The VAT base on a line of an e-invoice leaves out the special"},
    plainOtvName{"EFATURA", "OTVACIKLAMA", 43939, "E-invoices call the special consumption tax \"OTV\", without"};

TEDocSettings::TEDocSettings(bool olderRules)
    : NetPrices(netPrices.IsOn()), MainUnit(quantitiesInMainUnit.IsOn()), PriceUnit(linesInPriceUnit.IsOn()),
      NegativePrices(negativePricesAllowed.IsOn()), RoundLineAmounts(roundsLineAmounts.IsOn()),
      LineOtv(otvOnLines.IsOn()), LineBaseWithoutOtv(lineBaseWithoutOtv.IsOn()),
      CommunicationTax(ChargesCommunicationTax.IsOn()), PlainOtvName(plainOtvName.IsOn()),
      SpecialVatBase(IsKdvOzelMatrah()), Packaging(PackagingColumn.IsOn()), ZoneLevies(IsOsbCompany()),
      FreightInSecondPrice(IsExportByDossier())
{
    if (!olderRules)
        return;
    // These assignments run after the initialisers, so under the older rules they override what
    // the user has set. Settings not named here or in the next line keep the value that was read.
    NegativePrices = RoundLineAmounts = SpecialVatBase = Packaging = FreightInSecondPrice = false;
    PlainOtvName = true;
}

// Codes

struct TEDocCodes::Tables {
    std::optional<TUnitCodeList> units;
    std::optional<TCurrencyCodeList> currencies;
    std::optional<QHash<int, QString>> specialCodes;
    std::optional<QHash<QString, QString>> places;  // by country, and by country and city

    const QHash<QString, QString>& Places()
    {
        if (places)
            return *places;
        const CachedRows rows(Database().run("Select ULKEKODU, ULKEADI, SEHIRKODU, SEHIRADI From SEHIRSABITOTR"));
        // Created only after the query has answered. A query that raises leaves the table unset,
        // and the next lookup tries again instead of finding an empty one.
        places.emplace();
        for (int i = 0; i < rows.RowCount(); i++) {
            const QString country = rows.Text("ULKEKODU", i);
            // A country is written again for each of its cities, under the same key. A row with
            // country TR and city 34 gives the keys "TR" and "TR/34"; GetCityName has to build its
            // key in the same way.
            places->insert(country, rows.Text("ULKEADI", i));
            places->insert(country + '/' + rows.Text("SEHIRKODU", i), rows.Text("SEHIRADI", i));
        }
        return *places;
    }

    const QHash<int, QString>& SpecialCodes()  // those of withholding are negative
    {
        if (specialCodes)
            return *specialCodes;
        const CachedRows rows(Database().run("Select KOD, TIP, ACIKLAMA From EFATOZELKOD Order By TIP"));
        specialCodes.emplace();
        // Negating the withholding codes, those of type 4, keeps both meanings of a shared number:
        // 601 of that type sits at -601 and cannot replace another 601. Among the other types a
        // repeated number ends with the row of the highest type, since the rows come sorted by it
        // and a later insert replaces an earlier one.
        for (int i = 0; i < rows.RowCount(); i++)
            specialCodes->insert(rows.Integer("TIP", i) == 4 ? -rows.Integer("KOD", i) : rows.Integer("KOD", i),
                rows.Text("ACIKLAMA", i));
        return *specialCodes;
    }
};

TEDocCodes::TEDocCodes() : tables(std::make_unique<Tables>()) {}
// Defined here because the header only declares Tables, and unique_ptr needs the complete type to
// delete it.
TEDocCodes::~TEDocCodes() = default;

QString TEDocCodes::GetUnitCode(const QString& unit)
{
    if (!tables->units)
        tables->units.emplace();
    return tables->units->GetUnitCode(unit);
}

QString TEDocCodes::GetCurrency(int currency, bool useDocumentCurrency)
{
    if (!tables->currencies)
        tables->currencies.emplace();
    // Set at each request and not just when the list is made, because the list lives on while the
    // next conversion may follow other rules.
    tables->currencies->fUBLVersion = UBLVersion;
    return tables->currencies->GetCurrency(currency, useDocumentCurrency);
}

QString TEDocCodes::SpecialCodeDescription(int code)
{
    // The codes named here do not reach the table, so their texts win over a row with the same
    // number and need no query. For 701 the user's wording is taken only when both settings are
    // on. A code found nowhere gives an empty text.
    switch (code) {
    case 701:
        if (ExportSaleTextWanted.IsOn() && ExportSaleText.IsOn())
            return ExportSaleText.Value();
        return "3065 s. KDV Kanununun 11/1-c md. Kapsamındaki İhraç Kayıtlı Satış";
    case 702: return "DİİB ve Geçici Kabul Rejimi Kapsamındaki Satışlar";
    case 703: return "4760 s. ÖTV Kanununun 8/2 Md. Kapsamındaki İhraç Kayıtlı Satış";
    case 704: return "3065 s. KDV Kanun. 11/1-c Md. ve 4760 s. Ötv Kanun. 8/2. Md. Kap. İhraç Kay. Satış";
    case 151: return "ÖTV - İstisna Olmayan Diğer";
    case 351: return "İstisna Olmayan Diğer";
    case 301: return "11/1-a Mal İhracatı";
    case 555: return "KDV Oran Kontrolüne Tabi Olmayan Satışlar";
    default: return tables->SpecialCodes().value(code);
    }
}

QString TEDocCodes::WithholdingDescription(int code) { return tables->SpecialCodes().value(-code); }

QString TEDocCodes::GetCountryName(const QString& country) { return tables->Places().value(country); }

QString TEDocCodes::GetCityName(const QString& city, const QString& country)
{
    return tables->Places().value(country + '/' + city);
}

// One conversion

double RoundAmount(int decimals, long double value) { return RoundToDecimals(value, decimals); }

static TEDocOptions KnownToTheirRules(TEDocOptions options)
{
    // Changes a copy, so the caller's options stay as they were for his next document. It has to
    // be done before Options is initialised, since that member is const.
    if (options.OlderRules())
        options.Ihracat = options.EkMalKalemler = options.EpostaBas = false;
    return options;
}

TEDocConversion::TEDocConversion(const TEDocOptions& options, TEDocCodes& codes, TDesignValues design, int DovizTip)
    : Options(KnownToTheirRules(options)), Codes(codes), Design(std::move(design)), Settings(options.OlderRules()),
      NDSVal(GetNDSVal()), DovizTip(DovizTip)
{
    // The codes are held by reference and must outlive the conversion. They follow the version of
    // the conversion built last, so conversions under different rules can share them only one
    // after another.
    Codes.UBLVersion = Options.UBLVersion;
}

double TEDocConversion::DocumentAmount(long double local, long double foreign) const
{
    // Chooses between two amounts that are already worked out; nothing is converted. With DovizTip
    // 1 and DovizliDegerBasilsin on, 3250 local and 100 foreign give 100; with DovizTip 0 they
    // give 3250. Each has its own setting for decimals.
    return InForeignCurrency() ? RoundAmount(NDSVal[ndstDovTutar], foreign) : RoundAmount(NDSVal[ndstTutar], local);
}

const QString& TEDocConversion::Currency()
{
    // The lookup can raise, and does so at the first use rather than in the constructor. The code
    // is then kept for later calls.
    if (currency.isEmpty())
        currency = Codes.GetCurrency(DovizTip, Options.DovizliDegerBasilsin);
    return currency;
}

QString TEDocConversion::CurrencyOf(int number)
{
    return number == DovizTip ? Currency() : Codes.GetCurrency(number, Options.DovizliDegerBasilsin);
}

void TEDocConversion::InSteps(const std::function<void()>& work)
{
    try {
        work();
    } catch (const EAbort&) {
        // An abort passes through unchanged, so it is not reported as the failure of a step.
        throw;
    } catch (const std::exception& fault) {
        // Here a plain message replaces the fault's own, unless a step text was set; then the
        // general form below applies.
        if (step == kUnitStep && stepText.isEmpty())
            RaiseWarning(Msg(4027, "The unit of a line is not matched"));
        // The step is the last one set, so work that goes on without calling Step is reported
        // under the earlier number. The parts are joined without a gap: step 12 and the fault "No
        // rate" give "Hata Kod:12No rate".
        RaiseWarning("Hata Kod:" + (stepText.isEmpty() ? QString::number(step) : stepText) + fault.what());
    }
}
