/*
 * Shows the ways to pay of one receipt on paper or in a mail. SetParams comes first: it loads the
 * rows and settles whether they are a collection or a payment, and the other methods work from
 * that. DesignData turns them into named fields for a design, used alike by printing and by the
 * mail with a design. The standard mail builds its own table instead and needs the subject that
 * EPostaHazirlik has set.
 */
#include "module/banking/rules/cards/receipt_print.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/format/amount_in_words.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/mail/html_page.h"

TTahsilatBasimObj::TTahsilatBasimObj(bool mail) : TDizaynBasimObj(mail, icitNone) { SupportOzelDizayn = false; }

void TTahsilatBasimObj::SetParams(
    const QString& BelgeNo, const QString& CariKod, const QDateTime& Tarih, const QString& Entegrefkey)
{
    number = BelgeNo;
    customer = CariKod;
    date = Tarih;
    key = Entegrefkey;
    // Collections are looked for first, so a key that has both kinds shows its collection. If it
    // has neither, the receipt counts as a payment without rows.
    SetRows(TahsilatKayitlariOku(key), false);
    if (rows.empty())
        SetRows(OdemeKayitlariOku(key), true);
}

void TTahsilatBasimObj::SetRows(std::vector<TTahsilatList> shown, bool ofPayment)
{
    rows = std::move(shown);
    payment = ofPayment;
}

QString TTahsilatBasimObj::GetDLLName() const { return kDesignLibrary; }

// ---- On paper

static QString NameOfWay(const TTahsilatList& line)
{
    // The mark for points can appear on payments alone, as the reader leaves PuanKullan false for
    // collections.
    switch (line.TahTipi) {
    case ttNakit: return Msg(37, 2015, "Cash");
    case ttKrediKarti: return Msg(37, 2937, "Credit card") + (line.PuanKullan ? " (Puan)" : "");
    case ttCek: return Msg(37, 2938, "Customer cheque");
    case ttSenet: return Msg(37, 2939, "Customer note");
    default: return "Havale/Eft";
    }
}

TDesignData TTahsilatBasimObj::DesignData() const
{
    const TWordsOnPaper turkish;
    const TNDSVal decimals = GetNDSVal();
    const CachedRows card = ReadRows("select * from casabit where cari_kod=$1", {TextCell(customer)});
    const CachedRows currencies = ReadRows("select sira, isim from korvan.kur", {});
    // A currency that is not in the table gets an empty name below rather than an error.
    std::map<int, QString> currencyNames;
    for (int i = 0; i < currencies.RowCount(); i++)
        currencyNames[currencies.Integer("SIRA", i)] = currencies.Text("ISIM", i);

    const QString title = payment ? Msg(34253, "Payment receipt") : Msg(37, 2714, "Collection receipt");
    TDesignData data{.Title = title + ' ' + number, .LogKey = key};
    std::vector<TDesignRow>& lines = data.Lists["Kalemler"];
    long double sum = 0;
    for (const TTahsilatList& line : rows) {
        sum += line.Tutar;
        // The number is worked out before the row is added, so the first one is 1. Cash shows its
        // register, because WriteWaysToPay gives each cash row the same SozKodu.
        lines.push_back({{"Sira", TDesignNumber{double(lines.size() + 1), 0}}, {"Tur", NameOfWay(line)},
            {"Kod", line.TahTipi == ttNakit ? line.KasaKod : line.SozKodu}, {"KartNo", line.KartNo},
            {"Taksit", TDesignNumber{double(line.TaksitSay), 0}},
            {"Doviz", line.DovTip ? currencyNames[line.DovTip] : QString()},
            {"DovizTutari", TDesignNumber{line.DovTutar, decimals[ndstDovTutar]}},
            {"Kur", TDesignNumber{line.Kur, decimals[ndstKur]}},
            {"Tutar", TDesignNumber{line.Tutar, decimals[ndstTutar]}}, {"Proje", line.ProjeKodu},
            {"Plasiyer", line.PlasiyerKodu}, {"Referans", line.ReferansKodu}, {"Aciklama", line.Aciklama}});
    }
    // The sum is rounded once, at the end. It keeps its sign as a number, but the words are made
    // without it: -150 is written out as 150.
    const double total = RoundToDecimals(sum, decimals[ndstTutar]);
    data.Values = {{"Baslik", title}, {"No", number}, {"Tarih", date}, {"Odeme", DesignFlag(payment)},
        {"Cari.Kod", customer}, {"Cari.Unvan", card.Text("CARI_ISIM")}, {"Cari.Adres", card.Text("CARI_ADRES")},
        {"Cari.Ilce", card.Text("CARI_ILCE")}, {"Cari.Il", card.Text("CARI_IL")},
        {"Cari.VergiDairesi", card.Text("VERGI_DAIRESI")}, {"Cari.VKN", card.Text("VERGI_NUMARASI")},
        {"Toplam", TDesignNumber{total, decimals[ndstTutar]}},
        {"Yaziyla", YaziIleParaWithFraction(std::abs(total)).trimmed()}};
    // Has to follow the assignment above, which replaces everything in Values.
    AddCompanyFields(data.Values, NeededSession().Branch());
    return data;
}

// Gives a design real data to show. A collection goes before any payment, however new that is;
// within a kind the highest key wins. Without a movement on the account the customer stays empty
// and the day is today. The outer limit keeps one row when several movements share the key.
static std::optional<TDesignData> NewestReceipt(int)
{
    // What was paid at once has no movement on the customer's account.
    const CachedRows row = ReadRows(
        "select t.entegrefkey, coalesce(c.belge_no, substr(t.entegrefkey, 4, 15)) belge_no, c.cari_kod,"
        " coalesce(c.tarih, current_date) tarih from (select entegrefkey, 1 place, inckeyno from tahsilat"
        " union all select entegrefkey, 2, inckeyno from odeme order by 2, 3 desc limit 1) t"
        " left join cahar c on c.ent_ref_key = t.entegrefkey limit 1",
        {});
    if (!row.Found())
        return {};
    TTahsilatBasimObj receipt;
    receipt.SetParams(row.Text("BELGE_NO"), row.Text("CARI_KOD"), row.Date("TARIH"), row.Text("ENTEGREFKEY"));
    return receipt.DesignData();
}
static const TDesignKinds receiptDesignKinds{{18, 26080, NewestReceipt}};

// Printing and DizaynEPosta take the same DesignData, so a field added there reaches both.
bool TTahsilatBasimObj::DizaynBasim() { return PrintWithDesign(GetModulID(), DesignData()); }

// ---- By mail

void TTahsilatBasimObj::EPostaHazirlik()
{
    EPostaDisIslemTipi = disitKasaTahTed;
    IrtibatList = GetCariEmailAddressesForDesign(customer, disitKasaTahTed);
    EPostaKonu = payment ? Msg(34253, "Payment receipt") : Msg(37, 2714, "Collection receipt");
    // A customer without a card leaves the subject with the title alone.
    if (const CachedRows card = ReadRows("select cari_isim from casabit where cari_kod=$1", {TextCell(customer)});
        card.Found())
        EPostaKonu += " - " + card.Text("CARI_ISIM");
}

void TTahsilatBasimObj::StandartEPosta()
{
    THTML page;
    // The subject is the page's title too, so EPostaHazirlik has to run before this.
    page.InitPage(EPostaKonu);
    page.Wrt(htCenter, hoStart);
    page.OpenTable();
    page.Fact(GetModuleMessageText(2060, 37), number);
    page.Fact(GetModuleMessageText(290, 37), customer);
    page.Fact(GetModuleMessageText(355, 37), DateText(date));
    page.Wrt(htTable, hoStop);
    page.Wrt(htLine, hoStart);
    page.OpenTable();
    page.Wrt(htTRow, hoStart);
    page.Element(htTHead, GetModuleMessageText(1064, 9));
    // Together with the one above these make ten headings, in the order of the ten cells that each
    // row gets below. A column added to one list needs its partner in the other.
    for (const int title : {2001, 2012, 182, 183, 259, 261, 260, 292, 85})
        page.Element(htTHead, GetModuleMessageText(title, 37));
    page.Wrt(htTRow, hoStop);
    for (int place = 1; const TTahsilatList& line : rows) {
        page.Wrt(htTRow, hoStart);
        for (const QString& cell : {QString::number(place++), line.SozKodu, QString::number(line.TaksitSay),
                 QString::number(line.DovTip), FormatNDSValue(line.DovTutar, 1), FormatNDSValue(line.Tutar, 2),
                 line.ProjeKodu, line.PlasiyerKodu, line.ReferansKodu, line.Aciklama})
            page.Element(htTCol, cell, "ALIGN=\"Center\"");
        page.Wrt(htTRow, hoStop);
    }
    page.Wrt(htTable, hoStop);
    page.Wrt(htCenter, hoStop);
    page.DonePage();
    GorselMi = false;
    // The text is taken after DonePage has finished the page.
    HTMLContent = page.GetHtmlText();
}

void TTahsilatBasimObj::DizaynEPosta()
{
    // If the design library does not offer this function, HTMLContent keeps what it had.
    if (const auto asHtml = GetProcFromDLL<TEPostaBasim>("EPostaBasim"))
        HTMLContent = asHtml(NeededSession(), GetModulID(), DesignData(), EPostaDizaynId);
}
