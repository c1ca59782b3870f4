/*
 * Keeps the unit and currency codes of electronic documents and matches them with the program's
 * own codes. A TCodeList is built from fixed texts such as "KGM(Kilogram)" and then reads the
 * matches from its database table; lookups afterwards work on these two lists in memory. MatchCode
 * and DeleteCode change the table and read it again, which makes pointers into the matches from
 * earlier lookups invalid. GetUnitCode and GetCurrency raise a warning when a code they need has
 * no match.
 */
#include "module/edoc/rules/codes/code_lists.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/database/app_lock.h"

namespace {
// The code is what stands before the first bracket, so "K5(Kilovolt Ampere (Reactive))" gives K5.
// NIU is listed twice; a search by code returns the earlier text, "NIU(Adet)".
QStringList UnitTexts()
{
    const auto named = [](const char* code, const QString& name) { return QString("%1(%2)").arg(code, name); };
    return {"DAY(Gün)", "MON(Ay)", "HT(Yarım Saat)", "HUR(Saat)", "D61(Dakika)", "D62(Saniye)", "NIU(Adet)",
        "PA(Paket)", "BX(Kutu)", "MGM(Miligram)", "GRM(Gram)", "KGM(Kilogram)", "26(Ton)", "NT(Net ton)", "GT(GT)",
        "MMT(Milimetre)", "CMT(Santimetre)", "MTR(Metre)", "KTM(Kilometre)", "MLT(Mililitre)", "MMQ(Milimetreküp)",
        "CMK(Santimetrekare)", "CMQ(Santimetreküp)", "MTK(Metrekare)", "MTQ(Metreküp)", "KJO(kj)", "CLT(CL)",
        "KWH(KwH)", "K1(Kilowatt Demand)", "K2(Kilovolt Ampere Reactive Demand)", "K3(Kilovolt Ampere Reactive Hour)",
        "K5(Kilovolt Ampere (Reactive))", "K6(Kilolitre)", "LTR(Litre)", "SET(Takım)", "RO(Rulo)", "BLL(Varil)",
        "GD(Brüt Varil)", "ND(Net Varil)", "TN(Teneke)", "PL(Kova)", "BJ(Kova)", "GLI(Galon - Birleşik Krallık)",
        "GLL(Galon - ABD)", "PK(Koli)", "CT(Karton)", "BG(Torba)", "CA(Bidon)", "SA(Çuval)", "TK(Tank - Dikdörtgen)",
        "TY(Tank - Silindirik)", "4G(MicroLitre)", "NIU(Number of International Units)", "VI(Vial)", "BO(Şişe)",
        "DZN(Düzine)", "FTK(Metrekare)", "PR(Çift)", "FH(Mikromol)", "MAW(Megawatt)", "C62(Adet - Unit)",
        "CTM(Metrik Karat)", "YRD(Yarda)", "DMK(Desimetrekare)", "CS(Koli-Kasa)", "PTN(Parça - Kısım)",
        "LPA(Saf Alkol Litresi)", named("PAL", Msg(5218, "Pallet")), named("PG", Msg(5290, "Plate")),
        named("FOT", Msg(5343, "Foot")), named("AMVT", Msg(5551, "Ampoule, vial, tube")),
        named("AO", Msg(5552, "Anti-haemophilic factor unit")), named("HAGR", Msg(5553, "Hectogram")),
        named("DAA", Msg(5648, "Decare"))};
}

QStringList CurrencyTexts()
{
    return {"USD(ABD DOLARI)", "EUR(EURO)", "CAD(KANADA DOLARI)", "DKK(DANİMARKA KRONU)", "SEK(İSVEC KRONU)",
        "CHF(İSVİCRE FRANGI)", "NOK(NORVEÇ KRONU)", "JPY(JAPON YENİ)", "SAR(SUUDİ ARABİSTAN RİYALİ))",
        "AUD(AVUSTRALYA DOLARI)", "GBP(İNGİLİZ STERLİNİ)", "IRR(İRAN RİYALI)", "FYP(SURIYE LİRASI)",
        "JOD(ÜRDÜN DİNARI)", "BGL(BULGAR LEVASI)", "RON(ROMEN LEYİ)", "ILS(YENİ ISRAIL ŞEKELİ)", "RUB(RUS RUBLESİ)",
        "TRL(TÜRK LİRASI)", "AED(BİRLEŞİK ARAP EMİRLİKLERİ DİRHEMİ)", "CNY(ÇİN YUANI)", "INR(INDIA RUPEE)",
        "PLN(POLAND ZLOTY)", "QAR(KATAR RİYALİ)", "BYN(BEYAZ RUSYA RUBLESİ)", "KRW(GÜNEY KORE WONU)",
        "AZN(AZERBAYCAN YENİ MANATI)", "UAH(UKRAYNA GRİVNASI)", "CZK(ÇEK KORUNASI)", "VES(VENEZUELA EGEMEN BOLİVAR)",
        "VED(VENEZUELA BOLİVAR)", "SLE(SİERRA LEONE LEONESİ)", "SSP(GÜNEY SUDAN POUNDU)", "STN(DOBRA)",
        "XAD(ARAP DİNARI)", "XCG(KARAYİP GULDENİ)", "ZMW(ZAMBİYA KVAÇASI)", "ZWG(ZİMBABVE ALTINI (ZIG))",
        "XUA(AFRİKA KALKINMA BANKASI HESAP BİRİMİ)", "XSU(LATİN AMERİKA SUCRE)", "UYW(URUGUAY DEĞER BİRİMİ)",
        "KZT(KAZAKİSTAN TENGESİ)", "ZAR(GÜNEY AFRİKA RANDI)"};
}

// Three currencies are listed, and may be stored, under codes that are not those of today's documents.
QString CodeInDocuments(const QString& listed)
{
    // Asking for "fyp", "FYP" or "SYP" ends at SYP. Unit codes pass through here as well, and none
    // of those listed is among the three.
    static const QHash<QString, QString> renamed{{"FYP", "SYP"}, {"BGL", "BGN"}, {"TRL", "TRY"}};
    const QString code = FoldedCode(listed);
    return renamed.value(code, code);
}

const TCode* FirstWithCode(const std::vector<TCode>& list, const QString& code)
{
    // Only the code asked for is converted, since those in both lists were converted when they
    // were stored. The first hit wins, and an unknown code gives a null pointer.
    const auto found = std::ranges::find(list, CodeInDocuments(code), &TCode::fCode);
    return found == list.end() ? nullptr : &*found;
}
}

QString FoldedCode(QString code)
{
    for (QChar& letter : code)
        if (letter >= u'a' && letter <= u'z')
            letter = letter.toUpper();
    return code;
}

TCodeList::TCodeList(const TMatchTable& table, const QStringList& texts) : table(table)
{
    // The codes must be complete before LoadMappings, which looks each stored code up in them. The
    // text keeps the listed spelling: the lira has TRY as its code and "TRL(TÜRK LİRASI)" as its
    // text.
    for (const QString& text : texts)
        codes.push_back({.fCode = CodeInDocuments(text.section('(', 0, 0)), .fText = text});
    LoadMappings();
}

void TCodeList::LoadMappings()
{
    matches.clear();
    TXQuery row;
    // Table and column names cannot be bound as values, so they go in as pieces of SQL. Sorting by
    // the own code makes it predictable which match is found first when several share one code.
    row.RecSQL(Sql("Select %1, %2 From %3 Order By %1", SqlPiece{table.ownColumn}, SqlPiece{table.codeColumn},
        SqlPiece{table.name}));
    for (; !row.Eof(); row.Next()) {
        const QString own = row.Fields(0).AsString();
        const TCode* code = FindByCode(row.Fields(1).AsString());
        // Rows with an empty own code, or with a code that the list does not have, are passed
        // over, so a lookup treats them as not matched.
        if (code && !own.isEmpty())
            matches.push_back({code->fCode, own, code->fText});
    }
}

const TCode* TCodeList::FindByCode(const QString& code) const& { return FirstWithCode(codes, code); }

// Searches the matches alone: a listed code to which no own code is assigned gives a null pointer
// here, though FindByCode finds it.
const TCode* TCodeList::FindByCodeWithKorControl(const QString& code) const& { return FirstWithCode(matches, code); }

const TCode* TCodeList::FindByKorvanCode(const QString& own) const&
{
    const auto found = std::ranges::find(
        matches, FoldedCode(own), [](const TCode& match) { return FoldedCode(match.fKorvanCode); });
    return found == matches.end() ? nullptr : &*found;
}

QString TCodeList::GetTextValue(const QString& code) const
{
    const TCode* found = FindByCode(code);
    return found ? found->fText : QString();
}

// The stored spelling may differ from the one asked for.
void TCodeList::DeleteMapping(const QString& own)
{
    const TCode* known = FindByKorvanCode(own);
    // If "KG" is stored and "kg" is asked for, the statement names both. The stored one is known
    // from the matches in memory, as last loaded.
    const QStringList spellings{own, known ? known->fKorvanCode : own};
    TXQuery().Execute(Sql("Delete From %1 Where %2 In %3", SqlPiece{table.name}, SqlPiece{table.ownColumn}, spellings));
}

void TCodeList::MatchCode(const QString& own, const QString& code)
{
    const TCode* chosen = FindByCode(code);
    if (!chosen)
        RaiseWarning("Code cannot found.");
    // Declared before the transaction, so it is destroyed after it and covers the deletion, the
    // insertion and the commit.
    const db::AppLock alone(Database(), table.name);
    db::Transaction transaction(Database());
    // Deleting first makes this a replacement: an own code that had another match does not end up
    // with two.
    DeleteMapping(own);
    // For the lira TRL is stored, even if TRY was asked for; LoadMappings turns it back into TRY.
    TXQuery().Execute(Sql("Insert Into %1 (%2, %3) Values (%4, %5)", SqlPiece{table.name}, SqlPiece{table.ownColumn},
        SqlPiece{table.codeColumn}, own, chosen->fText.section('(', 0, 0)));  // as listed: others look it up there
    transaction.commit();
    LoadMappings();
}

void TCodeList::DeleteCode(const QString& own)
{
    // An own code without a match ends here, before the database is touched.
    if (!FindByKorvanCode(own))
        return;
    DeleteMapping(own);
    LoadMappings();
}

TUnitCodeList::TUnitCodeList() : TCodeList({"TBLEFATOLCUBIRIM", "KORVANUNITCODE", "UNITCODE"}, UnitTexts()) {}

QString TUnitCodeList::GetUnitCode(const QString& unit) const
{
    // Both failures raise, so a caller that gets a result has the code of a real match.
    if (unit.isEmpty())
        RaiseWarning("Item unit code must be set");
    const TCode* match = FindByKorvanCode(unit);
    if (!match)
        RaiseWarning("Korvan unit code( " + unit + " ) is not matched.");
    return match->fCode;
}

TCurrencyCodeList::TCurrencyCodeList()
    : TCodeList({"TBLEFATDOV", "KORVANCURRENCYCODE", "CURRENCYCODE"}, CurrencyTexts())
{}

static const TSpecialParam companyOfFreeZone{"FATURA", "SERBEST_BOLGE_EFATURA_DOVTIP", 43955,
    "Short name of the company in a free zone whose e-invoices are", TSpecialParam::Text};

QString TCurrencyCodeList::GetCurrency(int currency, bool UseDocumentCurrency) const
{
    const auto codeOf = [this](int number) {
        const TCode* match = FindByKorvanCode(QString::number(number));
        if (!match)
            RaiseWarning(QString("Korvan currency code( %1 ) is not matched.").arg(number));
        return match->fCode;
    };
    // Number 0, or a caller who does not want the document's currency, gives TRY without a lookup.
    // Another number must be matched, and this is checked even where the setting below replaces
    // the code.
    QString code = UseDocumentCurrency && currency != 0 ? codeOf(currency) : "TRY";

    // The setting names the company that keeps its books in another currency.
    const TBasisClass& session = NeededSession();
    // In the company whose DatabaseName the setting holds, the company's currency wins over the
    // document's: if its number is matched with USD, each call that gets this far gives USD.
    const QString freeZoneCompany = companyOfFreeZone.Value();
    if (!freeZoneCompany.isEmpty() && freeZoneCompany == session.State().DatabaseName)
        code = codeOf(session.Company().FirmaDovTipi);
    // Only the lira depends on the version: TRY for fUBLVersion 1, TRL for others, whether it came
    // from the default or from a match.
    return code == "TRY" && fUBLVersion != 1 ? "TRL" : code;
}
