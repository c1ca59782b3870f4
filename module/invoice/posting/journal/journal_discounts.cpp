// Discounts on accounts of their own. The totals left each line its shares, which add up to the header.
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/posting/journal/journal_steps.h"

static constexpr TSatirTuru kIskonto{1, 1525, 'I'}, kBelgeIskontosu{1, 1527, 'I'};

static const TSpecialParam returnFollowsPurchases{
    "FATURA", "ALISIADEISKENTEGRE", 43742, "Whether discounts of returned purchases are posted apart"},
    tobaccoDiscountApart{"FATURA", "SIGARAISKONTO", 43743, "Discounts of tobacco invoices are posted apart, too."};

static const TSpecialParam salesReturnDiscount{
    "FATURA", "ALISIADEISK", 43744, "Discounts of returned sales go to the account of sales discounts."},
    purchaseReturnDiscount{
        "FATURA", "SATISIADEISK", 43745, "Discounts of returned purchases go to the account of purchase"};

bool JournalBuilder::IskontoEntegreMi() const
{
    const TFatura_entegre& ent = Sirket.Ent_F;
    const bool returned = IsReturn(Ust.Tipi);
    const bool purchaseRule = Direction == 'G'
        ? !(returned && Fat.IsFatura() && salesReturnDiscount.IsOn())  // which takes the accounts of sales
        : returned && ent.SalesDiscountIntegration && returnFollowsPurchases.IsOn();
    return (purchaseRule ? ent.PurchaseDiscountIntegration : ent.SalesDiscountIntegration)
        && (tobaccoDiscountApart.IsOn() || !SigaraKalemVar(Fat));
}

bool JournalBuilder::MalBazindaIskonto() const
{
    const TFatura_entegre& ent = Sirket.Ent_F;
    const bool returned = IsReturn(Ust.Tipi), incoming = Direction == 'G';
    return ent.ItemBasedDiscount
        && (returned       ? ent.SalesReturnDiscountItemBased || (incoming && ent.PurchaseReturnDiscountItemBased)
                : incoming ? ent.PurchaseDiscountItemBased
                           : ent.SalesDiscountItemBased);
}

// 1 to 6 are the discounts of the line, 7 to 9 its shares of the general ones; 0 where the discount is part of the
// price.
double JournalBuilder::AyriIskonto(const TGnlKalem& Kalem, int Sira) const
{
    const TGnlKalemDetay& d = Kalem.KalemDetay;
    const double amounts[] = {
        d.SatIsk1, d.SatIsk2, d.SatIsk3, d.SatIsk4, d.SatIsk5, d.SatIsk6, d.GenIsk1, d.GenIsk2, d.GenIsk3};
    return !IskontoAyri || (Sira == 1 && Eczaci) ? 0 : amounts[Sira - 1];
}

// The account of a discount: 1 lines, 2 free goods, 3 to 5 the general discounts. Accounts may vary with the document's
// special code 2; a code without a row has those of documents without one.
QString JournalBuilder::IskontoHesabi(int Tur, bool Alis)
{
    const TFatura_entegre& ent = Sirket.Ent_F;
    if (IskontoHesaplari.empty()) {
        const QString code = Ust.Kod2 > ' ' ? QString(Ust.Kod2) : QString();
        const bool found = ent.SpecialCode2Change
            && Fat.FQuery.RecSQL(
                QString("select * from tblfatuisk where sube_kodu=%1 order by coalesce(btrim(ozelkod2degeri),'')=%2 "
                        "desc, coalesce(btrim(ozelkod2degeri),'')")
                    .arg(Fat.FSube_Kodu)
                    .arg(code.isEmpty() ? QString("''") : QuotedSQLStr(code)));
        for (int k = 1; k <= 5; k++)
            if (!ent.SpecialCode2Change)
                IskontoHesaplari.emplace_back(ent.PurchaseAccCode[k], ent.SalesDiscountAccCode[k]);
            else if (found)
                IskontoHesaplari.emplace_back(Fat.FQuery.FieldByName("ALIS_HES_KOD_" + QString::number(k)).AsString(),
                    Fat.FQuery.FieldByName("VERISK_HES_KOD_" + QString::number(k)).AsString());
            else
                IskontoHesaplari.emplace_back();
    }
    const auto& [purchase, sales] = IskontoHesaplari[size_t(Tur - 1)];
    return Alis ? purchase : sales;
}

// A kind that the user chose goes first.
QString JournalBuilder::SecilenIskontoHesabi(int Tur, int Tip)
{
    if (Tip)
        return Fat.FQuery.RecSQL("select muhasebekodu from iskontip where iskontotip=" + QString::number(Tip))
            ? Fat.FQuery.Fields(0).AsString()
            : QString();
    const bool returned = Fat.IsFatura() && IsReturn(Ust.Tipi);
    return IskontoHesabi(
        Tur, Direction == 'G' ? !(returned && salesReturnDiscount.IsOn()) : returned && purchaseReturnDiscount.IsOn());
}

// All discounts of the header; the lines only share them out. A pharmacist's first one is part of the price.
double JournalBuilder::IskontoToplami() const
{
    long double total = (long double)Ust.Sat_IskT + Ust.MFaz_IskT;
    for (const TGenIsk& discount : Ust.Gen_Isk.items)
        total += discount.Tutar;
    for (const TGnlKalemPtr& line : Kalemler)
        total -= Eczaci ? line->KalemDetay.SatIsk1 : 0;
    return Yuvarla(total);
}

void JournalBuilder::IskontoSatirlari()
{
    if (!IskontoAyri)
        return;
    if (MalBazindaIskonto()) {
        StokIskontoSatirlari();
        return;
    }
    std::map<std::pair<int, int>, QString> accounts;
    const auto account = [&](int kind, int type) -> const QString& {
        const auto [known, isNew] = accounts.try_emplace({kind, type});
        if (isNew)
            known->second = SecilenIskontoHesabi(kind, type);
        return known->second;
    };
    TKovalar shares;
    for (const TGnlKalemPtr& line : Kalemler)
        for (int k = 1; k <= 6; k++)
            if (const double amount = AyriIskonto(*line, k); amount != 0)
                shares.Ekle(Yer(account(1, line->Sat_IskTipleri[k]), line->ReferansKodu, Ust.Proje_Kodu), amount);
    const auto ofDocument = [&](const QString& place) {
        return Yer(place, Kalemler[0]->ReferansKodu, Kalemler[0]->ProjeKodu);
    };
    if (Ust.MFaz_IskT != 0)
        shares.Ekle(ofDocument(account(2, 0)), Ust.MFaz_IskT);
    for (int k = 1; k <= 3; k++)
        if (Ust.Gen_Isk[k].Tutar != 0)
            shares.Ekle(ofDocument(account(k + 2, Ust.Gen_Isk[k].Tip)), Ust.Gen_Isk[k].Tutar);
    Satirlar(kIskonto, shares.Yuvarla(IskontoToplami(), Ondalik, RoundingOfLines()), -1);
}

// ---- By stock: the accounts stand in the ledger detail of the stocks

QString JournalBuilder::StokIskontoHesabi(const TGnlKalem& Kalem)
{
    const TFatura_entegre& ent = Sirket.Ent_F;
    const QChar choice = Direction == 'G'
        ? (IadeMi() ? ent.PurchaseReturnDiscountSalesCode : ent.PurchaseDiscountSalesCode)
        : (IadeMi() ? ent.SalesReturnDiscountSalesCode : ent.SalesDiscountSalesCode);
    const TSDetay& detail = StokDetayi(Kalem);
    return choice == '1' ? QString(detail.Satis_Kodu)
        : choice >= '2' && choice <= '9'
        ? QString(detail.Sat_Hes_Kod[choice.digitValue() - 1])
        : QString();
}

// Where no kind has an account of its own, all go to the first, and those of a return to that of the other side.
QString JournalBuilder::BelgeIskontoHesabi(int Tur)
{
    const bool incoming = Direction == 'G';
    for (int kind = 2; kind <= 5; kind++)
        if (const QString account = IskontoHesabi(kind, incoming);
            !account.isEmpty() && account != IskontoHesabi(1, incoming))
            return IskontoHesabi(Tur, incoming);
    return IskontoHesabi(1, incoming != IadeMi());
}

// The company chooses what goes by stock: all discounts (G), those of the lines (S), or the first general one (F). The
// rest goes by document.
void JournalBuilder::StokIskontoSatirlari()
{
    const QChar which = Sirket.Ent_F.WhichDiscount;
    const auto byStock = [&](int k) { return which == 'G' || (which == 'F' ? k == 7 : k <= 6); };
    TKovalar ofStocks, ofDocument;
    long double ofLines = 0;
    for (const TGnlKalemPtr& line : Kalemler) {
        long double amount = which == 'G' ? (long double)line->ToplamMalFIsk * Fat.FGnlKalemler.HesMik(*line) : 0;
        for (int k = 1; k <= 9; k++) {
            amount += byStock(k) ? AyriIskonto(*line, k) : 0;
            ofLines += k <= 6 ? AyriIskonto(*line, k) : 0;
        }
        if (amount != 0) {
            TFisYeri place = Yer(StokIskontoHesabi(*line), line->ReferansKodu, line->ProjeKodu);
            place.Detay = DetayAnahtari(*line);
            ofStocks.Ekle(place, amount);
        }
    }
    double left = IskontoToplami();
    const auto add = [&](int kind, double amount) {
        if (amount != 0)
            ofDocument.Ekle(BelgeYeri(BelgeIskontoHesabi(kind)), amount);
        left -= amount;
    };
    if (which == 'F')
        add(1, Yuvarla(ofLines));
    if (which != 'G')
        add(2, Ust.MFaz_IskT);
    for (int k = 1; k <= 3; k++)
        if (!byStock(k + 6))
            add(k + 2, Ust.Gen_Isk[k].Tutar);
    Satirlar(kIskonto, ofStocks.Yuvarla(Yuvarla(left), Ondalik, RoundingOfLines()), -1);
    Satirlar(kBelgeIskontosu, ofDocument.Yuvarla(0, Ondalik, 0), -1);
}
