#include "module/reports/rules/print/document_fields.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/core/containers/record_tree.h"
#include "module/core/format/amount_in_words.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/bound_sql.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/returns/sent_back.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/lines/line_costs.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/reports/rules/print/printed_edocument.h"

int DesignModuleOf(const TGnlFat& document)
{
    static constexpr int modules[] = {1, 2, 3, 4, 7, 7, 6, 5, 8, 8, 3, 4, 26, 28, 25, 27, 3, 4, 1, 2, 1, 2};
    static_assert(std::size(modules) == afAKProforma + 1);
    return modules[document.Ust.FtIrSip];
}

QString PrintKeyOf(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    return QString("<YERKODU>%1</YERKODU>%2<TIP>%3</TIP><NO>%4</NO><CARI>%5</CARI>")
        .arg(QString::number(u.Sube), document.EFaturaCarisiMi() ? "<EFATURA>1</EFATURA>" : "",
            QString(AltFatKod[u.FtIrSip]), QString(u.FatIrs_No), QString(u.Cari.Kod));
}

namespace {
QString PrintedCurrencyName(int currency)
{
    if (currency <= 0)
        return {};
    const auto currencies = GetCachedParamQueryBySQL("KUR");
    for (int i = 0; i < currencies->RowCount(); i++)
        if (currencies->Integer("SIRA", i) == currency)
            return currencies->Text("ISIM", i);
    return QString::number(currency);
}

// "10" in place of "10,000", but all of a column alike, so that its digits stand below each other.
void DropNeedlessDecimals(std::vector<TDesignRow>& rows, const char* field, int needed)
{
    const auto numberOf = [&](TDesignRow& row) -> TDesignNumber& {
        return std::get<TDesignNumber>(std::ranges::find(row, field, &TDesignField::Name)->Value);
    };
    for (TDesignRow& row : rows) {
        const auto [value, most] = numberOf(row);
        while (needed < most && RoundToDecimals(value, needed) != RoundToDecimals(value, most))
            needed++;
    }
    for (TDesignRow& row : rows)
        numberOf(row).Decimals = needed;
}

// What pieces of the document's stocks cost on the day on which they moved. Each stock is read once, and only if a
// design asks.
class PrintedCosts {
public:
    PrintedCosts(const QDate& documentDay, int priceDecimals) : day(documentDay), decimals(priceDecimals) {}
    TDesignNumber Cost(const QString& stock, int key, const QString& way)
    {
        static const QStringList ways{
            "songiris", "songirisbrut", "agirlikli", "hareketli", "alis", "lifo", "fifo", "aylik"};  // as TCostMethod
        const qsizetype known = ways.indexOf(way);
        const TCostMethod method = known < 0 ? TCostMethod::Weighted : TCostMethod(known);
        const TCostScope scope = ScopeOfCosts(method, TCostScope::Branch);
        auto found = stocks.find({stock, scope});
        if (found == stocks.end())
            found = stocks.emplace(std::pair(stock, scope), TCostSource{.stock = stock, .scope = scope}).first;
        return {found->second.Cost(method, found->second.DayOfGoods(key, day)).price, decimals};
    }
private:
    const QDate day;
    const int decimals;
    std::map<std::pair<QString, TCostScope>, TStockCosts> stocks;
};

class DocumentFields {
public:
    explicit DocumentFields(const TGnlFat& d) : document(d), u(d.Ust), lines(d.FGnlKalemler) {}

    TDesignData Make(const TGnlKalem* onlyLine)
    {
        data.Title = Title() + ' ' + u.FatIrs_No;
        data.LogKey = PrintKeyOf(document);
        AddCompanyFields(data.Values, u.Sube < 0 ? NeededSession().Branch() : u.Sube);
        ReadPlaceInHouse();
        const bool stays = Kind() == afLokalDepo && u.Cari.Kod == kWalkIn;  // goods on their way through the own house
        Party("Cari.", place ? *place : stays ? TCariMas() : u.Cari);
        Party("Teslim.", u.TesCari);
        TakeSentParties();
        Header();
        Instalments();
        Sources();
        Currency();
        Totals();
        VatRates();
        std::vector<TDesignRow>& rows = data.Lists["Kalemler"];
        if (onlyLine)
            rows.push_back(Line(*onlyLine, 0));
        for (int i = 0; !onlyLine && i < lines.KalemAdedi(); i++)
            rows.push_back(Line(*lines.GetKalem(i), i));
        DropNeedlessDecimals(rows, "Miktar", 0);
        DropNeedlessDecimals(rows, "Fiyat", 2);
        return std::move(data);
    }
private:
    void Add(std::initializer_list<TDesignField> fields) { data.Values.insert(data.Values.end(), fields); }
    TDesignNumber Number(double value, TNDSType kind) const { return {value, document.NDSVal[kind]}; }
    TDesignNumber Money(long double value) const { return Number(document.TutarYuvarla(double(value)), ndstTutar); }
    TAltFat Kind() const { return u.FtIrSip; }
    QString Title() const
    {
        if (!electronic.Title.isEmpty())
            return electronic.Title;
        if (OneOf(Kind(), {afSProforma, afAProforma, afAKProforma}))
            return Msg(26038, "Proforma invoice");
        if (DesignModuleOf(document) == 3 || Kind() == afSBirIrs)
            return Msg(26030, "Delivery note");
        if (Kind() == afLokalDepo)
            return Msg(4703, "Local depot transfer");
        return GetAltFatCaption(DesignModuleOf(document) == 4 ? afAIrs : Kind());
    }

    void Party(const std::string& role, const TCariMas& card)
    {
        Add({{role + "Kod", card.Kod}, {role + "Unvan", card.EBelgeUnvan.isEmpty() ? card.Isim : card.EBelgeUnvan},
            {role + "Adres", card.Adres}, {role + "Ilce", card.Ilce}, {role + "Il", card.Il},
            {role + "PostaKodu", card.POSTAKODU}, {role + "Telefon", card.Tel},
            {role + "VergiDairesi", card.Vergi_Dairesi}, {role + "VKN", card.Vergi_Numarasi},
            {role + "TCKN", card.TCKimlikNo}});
    }

    // Cards have changed since: what was sent stays.
    void TakeSentParties()
    {
        for (TDesignField& field : data.Values) {
            const bool named = field.Name.starts_with("Cari.") ? !place && !u.Cari.Kod.isEmpty()
                : field.Name.starts_with("Teslim.")
                ? !u.TesCari.Kod.isEmpty()
                : true;
            if (const auto sent = electronic.Parties.find(field.Name); named && sent != electronic.Parties.end())
                field.Value = sent->second;
        }
    }

    // A line may stand in the e-document together with another of the same goods.
    QString NameOfGoods(const TGnlKalem& line) const
    {
        const QStringList sent = electronic.Goods.value(line.STra_KOD);
        if (sent.isEmpty())
            return line.MALADI;
        qsizetype before = 0;
        for (int i = 0; i < lines.KalemAdedi() && lines.GetKalem(i) != &line; i++)
            before += lines.GetKalem(i)->STra_KOD == line.STra_KOD;
        return sent[std::min(before, sent.size() - 1)];
    }

    // When and by whom. An object that has just been saved has not read its row.
    std::pair<QDateTime, QString> Written() const
    {
        if (u.KayitTarihi.isValid())
            return {u.KayitTarihi, u.KayitYapanKullanici};
        const CachedRows row(Database().run(Sql("Select KAYITTARIHI, KAYITYAPANKUL From %1 Where SUBE_KODU = %2 And "
                                                "FTIRSIP = %3 And FATIRS_NO = %4 And CARI_KODU = %5",
            SqlPiece{AltFatUstTablo[u.FtIrSip]}, u.Sube, AltFatKod[u.FtIrSip], QString(u.FatIrs_No),
            QString(u.Cari.Kod))
                                                .toStdString()));
        if (!row.Found())
            return {QDateTime::currentDateTime(), NeededSession().State().KorvanUserName};
        return {row.Date("KAYITTARIHI"), row.Text("KAYITYAPANKUL")};
    }

    // A slip may name a cost centre, a stock or a group in the place of a customer.
    void ReadPlaceInHouse()
    {
        TXQuery q;
        QString named;  // "code :  account : name"
        if (!IsSlip(Kind()) || u.CikisYeri == 'F' || !GetMasrafAciklama(q, u.CikisYeri, u.Cari.Kod, true, named))
            return;
        place.emplace();
        place->Kod = u.Cari.Kod;
        place->Isim = named.section(" : ", -1).trimmed();
    }

    QString PartyRole() const
    {
        if (place)
            return u.CikisYeri == 'M' ? Msg(1038, "Expense")
                : u.CikisYeri == 'S'  ? Msg(500, "Stock code")
                : u.CikisYeri == 'A'  ? Msg(3227, "Main group")
                                      : Msg(3228, "Group");
        if (IsTransfer(Kind()))  // nothing is sold
            return Msg(26029, "Other party");
        return GoesOut(Kind()) ? Msg(26031, "Buyer") : Msg(26032, "Seller");
    }

    void Header()
    {
        const bool unapproved = !IsApproved(u.OnayTipi);
        const bool unsaved = u.Update_Kodu == 'Y' && !unapproved;  // one that waits for approval has that mark too
        const bool ordered = IsOrder(Kind()) || IsRequestOrOffer(Kind());
        const bool shipped = DesignModuleOf(document) == 3 || DesignModuleOf(document) == 4 || IsTransfer(Kind());
        const auto [written, writer] = Written();
        const QString official = electronic.Number.isEmpty() ? QString(u.Gib_Fatirs_No) : electronic.Number;
        Add({{"Baslik", Title()}, {"No", u.FatIrs_No},
            {"ResmiNo", official == QString(u.FatIrs_No) ? QString() : official}, {"Ettn", electronic.Ettn},
            {"Karekod", electronic.SquareCode}, {"EBelgeUyarisi", electronic.Warning}, {"Tarih", u.Tarih},
            {"Saat", written.time() == QTime(0, 0) ? QDateTime() : written},
            {"Vade", IsInvoice(Kind()) ? u.OdemeTarihi : QDateTime()},
            {"TeslimTarihi", ordered ? u.Siparis_Test : QDateTime()},
            {"SevkTarihi",
                !shipped                       ? QDateTime()
                    : IsZeroDate(u.FiiliTarih) ? u.Tarih
                                               : u.FiiliTarih},
            {"CariRolu", PartyRole()}, {"CariDegil", DesignFlag(place.has_value())},
            {"Iade", DesignFlag(IsReturn(u.Tipi))}, {"Kaydedilmedi", DesignFlag(unsaved)},
            {"Onaylanmadi", DesignFlag(unapproved)}, {"KdvDahil", DesignFlag(u.KDV_Dahilmi)},
            {"Istisna", u.EfatOzelKod ? QString::number(u.EfatOzelKod) + ' ' + u.EfatOzelKodAciklama : QString()},
            {"Proje", u.Proje_Kodu}, {"Plasiyer", u.Pla_Kodu}, {"Aciklama", u.Aciklama}, {"Duzenleyen", writer},
            {"KalemAdedi", QString::number(lines.KalemAdedi())}});
        Shipment();
        std::vector<TDesignRow>& notes = data.Lists["Notlar"];
        const bool import = HoldsImportCosts(u.ExternalRefId);
        for (int i = 1; i <= int(document.Ek.Acik.items.size()); i++)
            if (const QString& note = document.Ek.Acik[i]; !note.isEmpty() && !(import && i >= 4 && i <= 8))
                notes.push_back({{"Not", note}});  // those hold the figures of the import
    }

    void Shipment()
    {
        const TEIrsEkBilgiler& typed = document.EIrsEkBilgiler;
        const auto sentOr = [](const QString& sent, const QString& own) { return sent.isEmpty() ? own : sent; };
        Add({{"SevkZamani", electronic.Departure.isValid() ? electronic.Departure : typed.SEVKTAR},
            {"AracPlakasi", sentOr(electronic.Plate, typed.LICENSEPLATEID)},
            {"Tasiyici", sentOr(electronic.Carrier, typed.CARRIERNAME)},
            {"Sofor",
                sentOr(electronic.Drivers, (typed.DPERSON1FIRSTNAME + ' ' + typed.DPERSON1FAMILYNAME).trimmed())}});
    }

    // Waybills with their dates, and orders.
    void Sources()
    {
        QStringList waybills, orders;
        for (const TGnlKalemPtr& line : lines.KlmList()) {
            if (IsInvoice(u.FtIrSip) && !line->Irsaliyeno.isEmpty())
                waybills += (line->Irsaliyeno + ' ' + DateText(line->Irsaliyetar)).trimmed();
            if (!line->STra_SIPNUM.isEmpty())
                orders += line->STra_SIPNUM;
        }
        waybills.removeDuplicates();
        orders.removeDuplicates();
        if (waybills.isEmpty())
            waybills = document.Waybills.EskiIrsListe;
        const bool movesGoods = std::ranges::any_of(lines.KlmList(),
            [&](const TGnlKalemPtr& line) { return MovesStock(document, *line) && line->STra_GCMIK > 0; });
        Add({{"Irsaliyeler", waybills.join(", ")},
            {"IrsaliyeYerine", DesignFlag(Kind() == afSFat && waybills.isEmpty() && movesGoods)},
            {"Siparisler", orders.join(", ")}, {"IadeEdilenler", ReturnedInvoices().join(", ")}});
    }

    // Whose goods come back, as their seller calls them.
    QStringList ReturnedInvoices() const
    {
        QStringList invoices;
        if (!IsReturn(u.Tipi))
            return invoices;
        const QHash<QString, QString> official = OfficialNumbersOfReturned(document);
        for (const TGnlKalemPtr& line : lines.KlmList())
            if (const QString number = line->KalemDetay.IadeFaturaNo; !number.isEmpty())
                invoices +=
                    (official.value(number, number) + ' ' + DateText(line->KalemDetay.IadeFaturaTarihi)).trimmed();
        invoices.removeDuplicates();
        return invoices;
    }

    // When the customer's account expects its parts. One alone is the due date above.
    void Instalments()
    {
        std::vector<TDesignRow>& dues = data.Lists["Vadeler"];
        if (!IsInvoice(Kind()))
            return;
        const CachedRows rows(Database().run(Bind(
            "Select ODEMEGUNU, Sum(TUTAR) TUTAR From TBLFATUVADE Where SUBE_KODU = %1 And FKOD = %2 And FATIRSNO = %3"
            " And CKOD = %4 Group By ODEMEGUNU Order By ODEMEGUNU",
            u.Sube, AltFatKod[u.FtIrSip], u.FatIrs_No, u.Cari.Kod)));
        for (int i = 0; rows.RowCount() > 1 && i < rows.RowCount(); i++)
            dues.push_back(
                {{"Vade", u.Tarih.addDays(rows.Integer("ODEMEGUNU", i))}, {"Tutar", Money(rows.Float("TUTAR", i))}});
        if (!dues.empty())
            std::ranges::find(data.Values, "Vade", &TDesignField::Name)->Value = QString();
    }

    // "TEVKİFAT 9/10 (606)": whoever pays less VAT has to see which share.
    QString WithheldName(const QString& name) const
    {
        QStringList shares;
        const auto add = [&](double part, double whole, const QString& code) {
            const double tenths = whole != 0 ? 10 * part / whole : 0;
            if (tenths <= 0)
                return;
            QString share = std::abs(tenths - std::round(tenths)) < 0.05
                ? QString("%1/10").arg(std::round(tenths))
                : '%' + FormatAmount(RoundToDecimals(10 * tenths, 2));
            if (TTevkifatManager& codes = document.Withholding.TevkifatQ; !code.trimmed().isEmpty() && code != QChar()
                && codes.FindKey(u.Sube, code, u.Tarih) && codes.FAktifTevKod.FEDevletTevKod)
                share += QString(" (%1)").arg(codes.FAktifTevKod.FEDevletTevKod);
            if (!shares.contains(share))
                shares += share;
        };
        if (!IsSatirBaziTevkifat(Kind())) {
            const TWithheldShare share = WithheldShareOf(document);
            add(share.part, share.whole, QString(u.Kod2));
        } else {
            for (const TGnlKalemPtr& line : lines.KlmList())
                if (document.Withholding.KalemTevkifatGecerli(*line)
                    && document.Withholding.TevkifatTop.Find(line->TDKod2))
                    add(line->KalemDetay.Withheld.part ? line->KalemDetay.Withheld.part : 9,
                        line->KalemDetay.Withheld.whole ? line->KalemDetay.Withheld.whole : 10, line->TDKod2);
        }
        return (name + ' ' + shares.join(", ")).trimmed();
    }

    // Lines in several currencies have no common total.
    void Currency()
    {
        const TGnlKalem* first = nullptr;
        bool alike = true;
        for (const TGnlKalemPtr& line : lines.KlmList()) {
            if (!first && document.Totals.DovizliKalem(*line))
                first = line.get();
            alike &= document.Totals.DovizliKalem(*line) && line->STra_DOVTIP == first->STra_DOVTIP;
        }
        const double rate = !first ? 0
            : first->KalemDetay.Sthar_Kur > 0
            ? first->KalemDetay.Sthar_Kur
            : first->STra_BF / ForeignPriceOf(document, *first);
        Add({{"Doviz", PrintedCurrencyName(first ? first->STra_DOVTIP : 0)}, {"Kur", Number(rate, ndstKur)},
            {"DovizToplam", Number(first && alike ? u.DovizTut : 0, ndstDovTutar)}});
    }

    // Extra costs below zero are withheld by the buyer. What the grand total holds beyond its parts is its rounding.
    void Totals()
    {
        std::vector<TDesignRow>&discounts = data.Lists["GenelIskontolar"], &costs = data.Lists["EkMaliyetler"],
        &withheld = data.Lists["Kesintiler"];
        for (const TGenIsk& discount : u.Gen_Isk.items)
            if (discount.Tutar != 0)
                discounts.push_back(
                    {{"Oran", TDesignNumber{RoundToDecimals(discount.Oran, 2), -1}}, {"Tutar", Money(discount.Tutar)}});
        long double beforeWithholding = (long double)u.GenelToplam - u.OTVTevTutar;
        const double owedToOthers = HoldsImportCosts(u.ExternalRefId) ? u.Fat_AltM[1] : 0;
        for (int k = 1; k <= 3; k++) {
            const double cost = k == 1 && owedToOthers != 0 ? 0 : u.Fat_AltM[k];
            const QString name = CostName(document.Prm, k);
            const bool vat = k == 2 && name == u"TEVKİFAT";
            if (cost != 0)
                (cost < 0 ? withheld : costs)
                    .push_back({{"Ad", vat ? WithheldName(name) : name}, {"Tutar", Money(cost)}});
            beforeWithholding -= std::min(cost, 0.0);
        }
        const double payable = OdenecekTutar(document);
        Add({{"SatirToplami", Money(lines.ToplamTutar(false))}, {"Brut", Money(u.BrutTutar)},
            {"MalFazlasiIskontosu", Money(u.MFaz_IskT)}, {"SatirIskontosu", Money(u.Sat_IskT)},
            {"AraToplam", Money(document.Totals.IskDusulmusTop(false, true))}, {"Otv", Money(u.OTV)},
            {"OtvTevkifati", Money(u.OTVTevTutar)}, {"Gekap", Money(u.GekapTutar)}, {"Kdv", Money(u.KDV)},
            {"Yuvarlama",
                Money((long double)u.GenelToplam + owedToOthers - document.Totals.IskDusulmusTop(true, false) - u.KDV)},
            {"VergilerDahil", Money(beforeWithholding)},
            {"KesintiVar", DesignFlag(Money(beforeWithholding).Value != Money(payable).Value)},
            {"GenelToplam", Money(u.GenelToplam)}, {"IhracKayitli", DesignFlag(payable != Money(u.GenelToplam).Value)},
            {"TahsilEdilmeyen", Money((long double)payable - u.GenelToplam)}, {"Odenecek", Money(payable)},
            {"Yaziyla", YaziIleParaWithFraction(payable).trimmed()}});
    }

    void VatRates()
    {
        std::vector<TDesignRow>& rates = data.Lists["Kdvler"];
        const auto add = [&](double rate, long double base, double vat) {
            if (base != 0 || vat != 0)
                rates.push_back({{"Oran", TDesignNumber{rate, -1}}, {"Matrah", Money(base)}, {"Tutar", Money(vat)}});
        };
        for (const TKdvDetay& rate : u.KDVDetay.items)
            if (rate.Oran != 0)
                add(rate.Oran, rate.Matrah, rate.Tutar);
        long double untaxed = 0;
        for (const TGnlKalemPtr& line : lines.YedKlmList())
            if (line->STra_KDV == 0)
                untaxed += (long double)line->STra_NF * lines.HesMik(*line);
        add(0, untaxed, 0);
    }

    // "%10 + %5"; the first one may be an amount for each unit.
    QString Discounts(const TGnlKalem& line, double ratio) const
    {
        QStringList all;
        const bool amount = line.Isk_Flag == itTutar;
        if (amount && line.STra_SatIsk != 0)
            all += FormatNDSValue(line.STra_SatIsk / ratio, document.NDSVal[ndstTutar]);
        for (const double rate : {amount ? 0 : line.STra_SatIsk, line.STra_SatIsk2, line.STra_SatIsk3,
                 line.STra_SatIsk4, line.STra_SatIsk5, line.STra_SatIsk6})
            if (rate != 0)
                all += '%' + FormatAmount(RoundToDecimals(rate, 4));
        return all.join(" + ");
    }

    // Quantity and price are those of the unit in which the line was entered.
    TDesignRow Line(const TGnlKalem& line, int index) const
    {
        const bool ownUnit = line.Olcubr >= 2 && line.Olcubr <= 5 && lines.KlmCvr(line.Olcubr, line) > 0;
        const double ratio = ownUnit ? lines.KlmCvr(line.Olcubr, line) : 1;
        const double quantity =
            line.KoliStok ? line.STra_GCMIK2 + line.KKMalF : line.STra_GCMIK + line.STra_MALFISK + line.Stra_Exportmik;
        const double amount = quantity == 0 && lines.HesMik(line) == 1 ? line.STra_BF : lines.KalemTutar(line);
        const bool named = line.Ekalanneden == '1' && !line.Ekalan.isEmpty(),
                   foreign = document.Totals.DovizliKalem(line);
        QStringList notes;
        for (const QString& note : line.KalemSatirAc.Aciklamalar.items)
            if (!note.isEmpty())
                notes += note;
        return {{"Sira", QString::number(index + 1)}, {"Kod", line.STra_KOD},
            {"Ad", named ? QString(line.Ekalan) : NameOfGoods(line)},
            {"Yapilandirma", line.YapAcik.isEmpty() ? QString(line.Yapkod) : QString(line.YapAcik)},
            {"Not", notes.join(' ')}, {"Miktar", Number(quantity * ratio, ndstMiktar)},
            {"MalFazlasi", Number(line.STra_MALFISK * ratio, ndstMiktar)},
            {"Birim", line.OBR[ownUnit ? line.Olcubr : 1]}, {"Fiyat", Number(line.STra_BF / ratio, ndstFiyat)},
            {"DovizFiyat", Number(foreign ? ForeignPriceOf(document, line) / ratio : 0, ndstDovFiyat)},
            {"Doviz", PrintedCurrencyName(foreign ? line.STra_DOVTIP : 0)}, {"Iskonto", Discounts(line, ratio)},
            {"KdvOrani", TDesignNumber{line.STra_KDV, -1}}, {"Tutar", Money(amount)},
            {"Depo", QString::number(line.DEPO_KODU)},
            {"GirisDeposu", line.Gir_Depo_Kodu && IsTransfer(Kind()) ? QString::number(line.Gir_Depo_Kodu) : QString()},
            {"TeslimTarihi", line.STra_testar}, {"Siparis", line.STra_SIPNUM}, {"EkAlan", line.Ekalan},
            {"Proje", line.ProjeKodu},
            {"Maliyet",
                TDesignRead([costs = costs, stock = QString(line.STra_KOD), key = line.IncKeyNo](const QString& way) {
                    return costs->Cost(stock, key, way);
                })}};
    }

    const TGnlFat& document;
    const TUstBilgiler& u;
    const TGnlKalemler& lines;
    const TPrintedEDocument electronic = EDocumentOf(document);
    std::optional<TCariMas> place;
    const std::shared_ptr<PrintedCosts> costs = std::make_shared<PrintedCosts>(
        u.Tarih.date(), document.NDSVal[ndstFiyat]);
    TDesignData data;
};
}

TDesignData DesignDataOf(const TGnlFat& document, const TGnlKalem* onlyLine)
{
    const TWordsOnPaper turkish;
    return DocumentFields(document).Make(onlyLine);
}
