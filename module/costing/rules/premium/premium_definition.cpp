/*
 * Reads a premium's definition from the database into a TPrimTanim and answers questions about it:
 * how long its periods are, which SQL conditions pick its customers and products, and how these
 * are worded for the user. PrimTanimOku joins the definition with its groups and tiers in one
 * query and folds the sorted rows into nested vectors; NeededPrimTanim adds the checks a
 * calculation relies on. Stored restriction types are forced into the range of their enums on
 * reading, which the arrays of columns and captions, indexed by those enums, depend on.
 */
#include "module/costing/rules/premium/premium_definition.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/kind_rules.h"
#include "platform/base/errors.h"

template <class T> static T OfLetter(const char* letters, QChar letter)
{
    const qsizetype place = QLatin1StringView(letters).indexOf(letter);
    return T(std::max<qsizetype>(place, 0));
}

// A number outside the enum moves to its nearer end: with cktAdvanced, which is 7, as the last
// one, 9 gives 7 and -1 gives 0.
template <class T> static T OfNumber(int number, T last) { return T(std::clamp(number, 0, int(last))); }

std::optional<TPrimTanim> PrimTanimOku(const QString& code)
{
    // The left join keeps a definition without groups, as one row whose k columns are null.
    // Sorting by masinckeyno keeps the rows of a group together, and ustsinir puts its tiers in
    // ascending order. The loop below needs both: it opens a group when the key changes and
    // derives a lower bound from the row before.
    const CachedRows rows(Database().run(
        "select p.*, k.masinckeyno, k.kisittipi, k.stokraporkodu, k.degertipi, k.ustsinir, k.iskonto, k.iskontotip,"
        " k.iskontoadetbazinda, k.c_yedek1, k.olcubr, k.kotavar, k.gruphesapsifirlansin"
        " from hizmetprimtanim p left join hizmettutarkapsamekr k on k.priminckeyno = p.inckeyno"
        " where p.primkodu = $1 order by k.masinckeyno, k.ustsinir, k.inckeyno",
        {code.toStdString()}));
    if (!rows.Found())
        return {};
    TPrimTanim p;
    p.PrimKodu = rows.Text("PRIMKODU");
    p.Aciklama = rows.Text("ACIKLAMA");
    p.GrupKodu = rows.Text("GRUPKODU");
    p.CariKisitTipi = OfNumber(rows.Integer("CARIKISITTIPI"), cktAdvanced);
    p.CariRaporKodu = rows.Text("CARIRAPORKODU");
    p.Tipi = OfLetter<AlisSatis>(AlisSatisKod, rows.Flag("TIPI"));
    p.BasTarih = rows.Date("BASTARIH");
    p.BitTarih = rows.Date("BITTARIH");
    p.KacKereHesaplanacak = rows.Integer("HESAPDONEMI");
    p.MatrahTuru = OfLetter<MatrahTurleri>(MatrahKod, rows.Flag("MATRAHTURU"));
    p.IskontoKademe = std::clamp(rows.Integer("ISKONTOKADEME"), 0, 6);
    p.FaturaKisitiVarMi = rows.IsOn("FATURAKISIT");
    p.FaturaStokKodu = rows.Text("FATURASTOKKODU");
    p.FarkliKisitToplamiUygulansin = rows.IsOn("KISITTOPLAM");
    p.FarkliGrupSinirDegerDahilEdilsin = rows.IsOn("GRUPSINIRDEGERALINSIN");
    p.Dovizli = rows.IsOn("DOVIZLI");
    p.DovizTipi = rows.Integer("DOVIZTIPI");
    int group = 0;
    for (int row = 0; row < rows.RowCount(); row++) {
        // The group's own values come from its first row; later rows with the same key add just a
        // tier.
        if (const int next = rows.Integer("MASINCKEYNO", row); next != group) {
            group = next;
            p.UrunGruplari.push_back({
                .KisitTipi = OfNumber(rows.Integer("KISITTIPI", row), sktAll),
                .StokRaporKodu = rows.Text("STOKRAPORKODU", row),
                .DegerTipi = OfLetter<ControlFieldTypes>(DegerKod, rows.Flag("DEGERTIPI", 'H', row)),
                .IskontoTipi = OfLetter<TIskTipi>(IskontoKod, rows.Flag("ISKONTOTIP", 'H', row)),
                .IskontoAdetBazinda = rows.IsOn("ISKONTOADETBAZINDA", row),
                .IskontoKademeli = rows.IsOn("C_YEDEK1", row),
                .KotaVar = rows.IsOn("KOTAVAR", row),
                .OlcuBirimi = std::clamp(rows.Integer("OLCUBR", row), 0, 2),
            });
        }
        if (group == 0)
            continue;  // a definition without groups
        auto& tiers = p.UrunGruplari.back().Araliklar;
        // Only upper bounds are stored. Rows with 100 and 200 become the tiers 0 to 100 and 101 to
        // 200.
        tiers.push_back({
            .AltSinir = tiers.empty() ? 0 : tiers.back().UstSinir + 1,
            .UstSinir = rows.Float("USTSINIR", row),
            .Iskonto = rows.Float("ISKONTO", row),
            .GrupHesaplamaSifirlansin = rows.IsOn("GRUPHESAPSIFIRLANSIN", row),
        });
    }
    return p;
}

TPrimTanim NeededPrimTanim(const QString& code)
{
    const std::optional<TPrimTanim> found = PrimTanimOku(code);
    // The code below dereferences the optional, so it counts on RaiseWarning not returning. A
    // definition that passes all three checks has at least one group and a positive number of
    // periods.
    if (!found)
        RaiseWarning(Msg(40100, "There is no premium %1").arg(code));
    if (found->UrunGruplari.empty())
        RaiseWarning(Msg(40101, "Premium %1 has no tiers").arg(code));
    if (found->KacKereHesaplanacak <= 0)
        RaiseWarning(Msg(40102, "Premium %1 is calculated 0 times").arg(code));
    return *found;
}

// ---- Its periods

TDonemTipi TPrimTanim::DonemTipi() const
{
    const QDate first = BasTarih.date(), last = BitTarih.date();
    // Counts calendar months, then adds the one begun last. 1 January to 31 March gives 2, and 31
    // >= 1 makes it 3. Where both dates fall in the same month of the year nothing is added: 15
    // January 2026 to 20 January 2027 stays 12.
    int months = last.year() * 12 + last.month() - first.year() * 12 - first.month();
    if (last.day() >= first.day() && last.month() != first.month())
        months++;
    if (KacKereHesaplanacak == 1)
        return dtOzel;
    // A count of zero must be caught before the remainder is taken, or it would divide by zero.
    // Months that do not divide evenly, such as 12 by 5, have no regular length.
    if (KacKereHesaplanacak <= 0 || months % KacKereHesaplanacak)
        return dtGenel;
    switch (months / KacKereHesaplanacak) {
    case 1: return dtAylik;
    case 3: return dt3Aylik;
    case 6: return dt6Aylik;
    case 12: return dtYillik;
    default: return dtGenel;
    }
}

// ---- Its restrictions

static SqlPiece OwnCondition(const QString& text) { return {text.trimmed().isEmpty() ? QString("1=1") : text}; }

SqlPiece TPrimTanim::GetCariKisitSql() const
{
    static const char* const columns[] = {
        "CARI_KOD", "GRUP_KODU", "RAPOR_KODU1", "RAPOR_KODU2", "RAPOR_KODU3", "RAPOR_KODU4", "RAPOR_KODU5"};
    // Must come before the lookup: cktAdvanced is 7, while the columns end at index 6. A blank
    // condition becomes 1=1 and so selects every customer.
    if (CariKisitTipi == cktAdvanced)
        return OwnCondition(CariRaporKodu);
    return {Sql("%1 = %2", SqlPiece{columns[CariKisitTipi]}, CariRaporKodu)};
}

QString TPrimTanim::GetCariKisitAsString() const
{
    // One caption for each enumerator in enum order, here including cktAdvanced.
    static constexpr int captions[] = {1014, 317, 2190, 2191, 2275, 2276, 2277, 2426};
    return GetModuleMessageText(captions[CariKisitTipi], 5) + " : " + CariRaporKodu;
}

SqlPiece TUrunGrubuBilgi::ToSql() const
{
    static const char* const columns[] = {
        "STOK_KODU", "SATICI_KODU", "URETICI_KODU", "GRUP_KODU", "KOD_1", "KOD_2", "KOD_3", "KOD_4", "KOD_5"};
    // The nine columns cover sktStokKodu to sktKod5; the two cases above the default have no
    // column and must not reach the index.
    switch (KisitTipi) {
    case sktAdvanced: return OwnCondition(StokRaporKodu);
    case sktAll: return {"1=1"};
    default: return {Sql("%1 = %2", SqlPiece{columns[KisitTipi]}, StokRaporKodu.trimmed())};
    }
}

QString TUrunGrubuBilgi::ToString() const
{
    // In the order of StokKisitTipleri up to sktKod5. The module is stored beside the caption
    // because the texts come from two modules.
    static constexpr struct {
        int module, caption;
    } captions[] = {{5, 655}, {5, 2445}, {4, 519}, {4, 521}, {5, 2190}, {5, 2191}, {5, 2275}, {5, 2276}, {5, 2277}};
    switch (KisitTipi) {
    case sktAdvanced: return StokRaporKodu;
    case sktAll: return Msg(5, 595, "All");
    default:
        return GetModuleMessageText(captions[KisitTipi].caption, captions[KisitTipi].module) + " = " + StokRaporKodu;
    }
}

// ---- Kinds of documents and their names

// A premium on our purchases is billed to the supplier, one on our sales is billed to us.
TAltFat PrimFaturaTipiBul(TPrimBelgeTipi document, AlisSatis direction)
{
    if (document == pbtSiparis)
        return direction == asAlis ? afSSip : afASip;
    return direction == asAlis ? afSFat : afAFat;
}

QString AlisSatisAdi(AlisSatis direction)
{
    return direction == asAlis ? Msg(1104, "Purchase of goods") : Msg(1105, "Sale of goods");
}

// Relies on the invoice texts being numbered in the order of TFatTip, with 538 for ftKapali.
QString FatTipAdi(TFatTip type) { return type == ftBos ? QString() : InvoiceText(538 + type - ftKapali); }

QString AltFatAdi(TAltFat kind)
{
    switch (kind) {
    case afSFat: return Msg(1746, "Sales invoice");
    case afAFat: return Msg(1747, "Purchase invoice");
    case afSIrs: return Msg(1748, "Sales waybill");
    case afAIrs: return Msg(1749, "Purchase waybill");
    case afASip: return Msg(3066, "Supplier order");
    case afSSip: return Msg(3065, "Customer order");
    default: return {};
    }
}

QString FtIrSipAdi(QChar code)
{
    // X is answered before the letter is looked up as a kind. Kinds that AltFatAdi does not list
    // give an empty name.
    return code == 'X' ? Msg(5, 2586, "Producer receipt") : AltFatAdi(FindAltFatByCode(code, {}, false));
}
