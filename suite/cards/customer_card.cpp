// The card of a customer or supplier (cari).
#include "module/core/messages/catalogue.h"
#include "suite/cards/card_form.h"
#include <QRegularExpression>

// A spreadsheet drops the zero at the beginning of a number: the count of digits shows that.
static void CheckCustomerCard(TCardForm& card)
{
    static const QRegularExpression taxNumber("^(\\d{10,11})?$"), identityNumber("^(\\d{11})?$");
    const QString country = card.Field("ULKE_KODU").AsString();
    const auto misfits = [&](const char* column, const QRegularExpression& shape) {
        return card.Changed(column) && !card.Field(column).AsString().contains(shape);
    };
    if ((country.isEmpty() || country == "TR") && misfits("VERGI_NUMARASI", taxNumber))
        card.RefuseValue("VERGI_NUMARASI", Msg(30100, "Must have 10 or 11 digits."));
    if (misfits("TCKIMLIKNO", identityNumber))
        card.RefuseValue("TCKIMLIKNO", Msg(30101, "Must have 11 digits."));
    if (card.Field("CARI_KOD").AsString() == QString(15, '0'))  // stands for customers without a card
        card.RefuseValue("CARI_KOD", Msg(-9502, "This value is not valid: %1").arg(QString(15, '0')));
    if (card.Field("DOVIZLIMI").AsString() == "E" && !card.Field("DOVIZ_TIPI").AsInteger())
        card.RefuseValue("DOVIZ_TIPI", Msg(22, 167, "Must not be empty"));
}

const TCardDef& CustomerCard()
{
    using namespace lookups;
    constexpr int general = 30102, terms = 30103, risk = 30104;
    // clang-format off
    static const TCardDef card{.program = {5, 2}, .name = "CariKartFrm", .title = 30105,
        .table = "CASABIT", .extension = "CASABITEK",
        .shared = true,
        .keys = {{.column = "CARI_KOD", .label = 30106, .lookup = &Customers}},
        .groups = {
            {0, 0, {{.column = "CARI_ISIM", .label = 30107, .chars = 60, .required = true}}},
            {general, 30108, {
                {.column = "CARI_ADRES", .label = 30108, .chars = 40},
                {.column = "CARI_ILCE", .label = 30109},
                {.column = "CARI_IL", .label = 30110},
                {.column = "POSTAKODU", .label = 30111},
                {.column = "ULKE_KODU", .label = 30112, .initial = "TR"},
                {.column = "CARI_TEL", .label = 30113},
                {.column = "FAX", .label = 30114},
                {.column = "ACIK1", .label = 30115, .chars = 40},
                {.column = "ACIK2", .label = 30116, .chars = 40},
                {.column = "ACIK3", .label = 30117, .chars = 40}}},
            {general, 30118, {
                {.column = "CARI_TIP", .label = 30119, .choices = {{"A", 30120}, {"S", 30121},
                    {"T", 30122}, {"K", 30123}, {"M", 30124}, {"D", 30125}}, .initial = "A"},
                {.column = "VERGI_DAIRESI", .label = 30126},
                {.column = "VERGI_NUMARASI", .label = 30127},
                {.column = "TCKIMLIKNO", .label = 30128, .extension = true},
                {.column = "M_KOD", .label = 30129, .lookup = &Accounts},
                {.column = "DETAY_KODU", .label = 30130, .initial = "0"},
                {.column = "DOVIZLIMI", .label = 30131, .tick = true},
                {.column = "DOVIZ_TIPI", .label = 30132, .lookup = &Currencies, .initial = "0"},
                {.column = "KURFARKIBORC", .label = 30133, .extension = true, .lookup = &Accounts},
                {.column = "KURFARKIALAC", .label = 30134, .extension = true, .lookup = &Accounts}}},
            {terms, 30135, {
                {.column = "VADE_GUNU", .label = 30136, .most = 9999, .initial = "0"},
                {.column = "ISKONTO_ORANI", .label = 30137, .nds = ndstOran, .most = 100, .initial = "0"},
                {.column = "LISTE_FIATI", .label = 30138, .most = 6, .initial = "1"},
                {.column = "FIYATGRUBU", .label = 30139, .lookup = &PriceGroups},
                {.column = "KOSULKODU", .label = 30140, .lookup = &Conditions},
                {.column = "ODEKOD", .label = 30141, .extension = true, .lookup = &PaymentPlans},
                {.column = "PLASIYER_KODU", .label = 30142, .lookup = &Salespeople},
                {.column = "LOKALDEPO", .label = 30143, .lookup = &Depots},
                {.column = "NAKLIYE_KATSAYISI", .label = 30144, .nds = ndstOran},
                {.column = "BAGLICARIKOD", .label = 30145, .extension = true, .lookup = &Customers},
                {.column = "GEKAPHESAPLANMASIN", .label = 30146, .tick = true, .extension = true}}},
            {terms, 30147, {
                {.column = "GRUP_KODU", .label = 30148, .lookup = &CustomerCodes[0]},
                {.column = "RAPOR_KODU1", .label = 30149, .lookup = &CustomerCodes[1]},
                {.column = "RAPOR_KODU2", .label = 30150, .lookup = &CustomerCodes[2]},
                {.column = "RAPOR_KODU3", .label = 30151, .lookup = &CustomerCodes[3]},
                {.column = "RAPOR_KODU4", .label = 30152, .lookup = &CustomerCodes[4]},
                {.column = "RAPOR_KODU5", .label = 30153, .lookup = &CustomerCodes[5]}}},
            {risk, 30154, {
                {.column = "CARIRISK", .label = 30155, .tick = true, .extension = true},
                {.column = "RISK_SINIRI", .label = 30156, .nds = ndstTutar},
                {.column = "TEMINATI", .label = 30157, .nds = ndstTutar},
                {.column = "C_YEDEK1", .label = 30158, .chars = 26, .choices = {{"A", 30159},
                    {"B", 30160}, {"C", 30161},
                    {"D", 30162}}, .initial = "A"}}},
            {risk, 30163, {
                {.column = "CM_BORCT", .label = 30164, .nds = ndstTutar, .readOnly = true, .initial = "0"},
                {.column = "CM_ALACT", .label = 30165, .nds = ndstTutar, .readOnly = true, .initial = "0"}}}},
        .usedIn = {{"TBLCAHAR", "CARI_KOD"}, {"TBLFATUIRS", "CARI_KODU"}, {"TBLSIPAMAS", "CARI_KODU"},
            {"TBLTEKLIFMAS", "CARI_KODU"}, {"TBLFATUIRS", "CARI_KOD2"}, {"TBLCASABITEK", "BAGLICARIKOD"},
            {"TBLSTSABIT", "SATICI_KODU"}},
        .owns = {{"TBLCARISK", "CARIKOD"}, {"TBLCARIALTKOD", "CARI_KOD"}, {"TBLCARIALTKOD", "CALTKOD"}},
        .movements = CustomerMovements,
        .check = CheckCustomerCard};
    // clang-format on
    return card;
}
