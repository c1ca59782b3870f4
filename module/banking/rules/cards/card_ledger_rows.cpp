// The ledger lines of a payment: one for each cash row, customer row and instalment, one or two for the deductions.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/text_helpers.h"

// Customers have accounts of their own or share one; so do suppliers. A contract may have one, too.
QString TKKObject::CariMuhasebeKodu() const
{
    // The left join keeps the customer's row when no contract applies. A contract whose status is
    // not 'A', one with kasaanacariisle 'E' or one with an empty alishesapkodu leaves HESAP at the
    // customer's own m_kod.
    const CachedRows card = ReadRows(
        "select c.cari_tip, coalesce(nullif(b.alishesapkodu,''), c.m_kod) hesap from casabit c"
        " left join baglanti b on b.baglantino=$2 and b.status='A'"
        " and coalesce(b.kasaanacariisle,'H')<>'E' where c.cari_kod=$1",
        {TextCell(FInputRec.CKod), WholeCell(FInputRec.BaglantiNo)});
    if (!card.Found())
        RaiseWarning(Msg(-4252, "There is no customer %s.").replace("%s", FInputRec.CKod));
    const TCari_entegre& posting = NeededSession().Company().Ent_C;
    const bool supplier = card.Flag("CARI_TIP") == 'M' || card.Flag("CARI_TIP") == 'S';
    const bool own = supplier ? posting.SupplierAccDetail : posting.CustomerAccDetail;
    const QString shared = supplier ? posting.SupplierAccCode : posting.CustomerAccCode;
    // HESAP counts only where accounts are kept in detail. A supplier with SupplierAccDetail off
    // gets SupplierAccCode, even if the contract names an account.
    const QString account = own ? card.Text("HESAP") : shared;
    if (account.isEmpty())
        RaiseWarning(Msg(-4253, "Customer %s has no ledger account.").replace("%s", FInputRec.CKod));
    return account;
}

static const TSpecialParam cashPostedAsCash{
    "KASA", "HIZLIKASANAKITENTEGRE", 43703, "Cash of quick collections is posted to the ledger as a cash"};

// The lines of an invoice stand with its own; those of a receipt are a voucher, or a cash voucher.
QString TKKObject::LedgerSource(const TTahsilatList& line) const
{
    // LedgerLine hands this code to IsCreditSource, so a change here can also turn the sign of the
    // line's amount.
    if (IsFatura())
        return FInputRec.GirisCikis == gcCikis ? "CB" : "CA";
    return line.TahTipi == ttNakit && cashPostedAsCash.IsOn() ? "KB" : "DD";
}

QString TKKObject::LedgerText(TSide side, const TTahsilatList& line, const QString& extra) const
{
    if (FInputRec.IadeMi && side != TSide::Deduction)  // "gider pusulası": the slip of a return
        return DateText(FInputRec.BelgeTarih) + '/' + FInputRec.ZRaporBelgeNo + " GID.P";
    const ProgramScope asReceipt(6, 15);
    switch (side) {
    // Two passes through OwnText: AciklamaOlustur gives the text to kind 16 and appends the typed
    // note, then kind 24 gets the result. The customer's text goes through 6 and 100 in the same
    // way.
    case TSide::Cash: return OwnText(24, AciklamaOlustur(line, droMuhagec, {}, {16}));
    case TSide::Customer: return OwnText(100, AciklamaOlustur(line, droMuhagec, {}, {6}));
    case TSide::Bank:
        return OwnText(14, AciklamaOlustur(line, droMuhagec)) + (company && line.PuanKullan ? " PUAN" : "");
    default: return AciklamaOlustur(line, droMuhagec, extra);
    }
}

static const TSpecialParam registerSalesNamed{
    "KREDIKART", "OKCSATISLARI", 43704, "Card payments of a Z report are called \"ÖKC SATISLARI\""};

void TKKObject::NameDocument(Enteg_rec& line) const  // for the electronic ledger
{
    const TKrediObjInputRec& source = FInputRec;
    line.Belge_No = source.BelgeNo;
    line.Belge_Tarih = source.BelgeTarih;
    line.Belge_Tipi = "Kasa";
    line.KaynakDovKurBilgisi = GetDovizKurTipi(!IsFatura() ? afDepo : source.GirisCikis == gcCikis ? afSFat : afAFat);
    if (!IsFatura())
        return;
    line.Belge_Tipi = source.IadeMi ? QString("Gider Pusulası")
        : source.ZRaporu            ? QString("Z Raporu")
        : source.OKCBelge           ? source.OKCBelgeTuru
                                    : QString("Fatura");
    // The early return keeps the report's number: GibBelgeNo and GibBelgeTarih are not looked at
    // for a Z report.
    if (source.ZRaporu) {
        line.Belge_No = source.ZRaporBelgeNo;
        if (!source.OKCBelge && registerSalesNamed.IsOn())
            line.Aciklama = "ÖKC SATISLARI";
        return;
    }
    if (!source.GibBelgeNo.isEmpty())
        line.Belge_No = source.GibBelgeNo;
    if (source.GibBelgeTarih.isValid())
        line.Belge_Tarih = source.GibBelgeTarih;
}

Enteg_rec TKKObject::LedgerLine(TSide side, const TLedgerAmount& amount, const QString& extra) const
{
    const TTahsilatList& way = Line(amount.source);
    const bool ofBank = side == TSide::Bank || side == TSide::Deduction;
    Enteg_rec line;
    line.MGecDK = LedgerSource(way);
    line.Ks_Kod = ofBank ? FInputRec.KsKodu : RegisterOf(way);
    line.Tarih = FInputRec.BelgeTarih;
    line.Kod = amount.account;
    line.Aciklama = LedgerText(side, way, extra);
    // Tutar is signed as seen from its source. With a credit source a debit of 100 becomes -100,
    // and a credit, which comes in as -100, becomes 100.
    line.Tutar = IsCreditSource(line.MGecDK) ? -amount.debit : amount.debit;
    line.Kull_Id = int16_t(NeededSession().User());
    line.MuhRefKod = way.ReferansKodu;
    line.RefKod = company ? "HO" : "HT";
    line.EntegrefKey = FInputRec.Entegrefkey;
    line.Doviz_Tipi = uint8_t(amount.foreign > 0 ? amount.currency : 0);
    line.DovTut = amount.foreign;
    line.proje_kodu = way.ProjeKodu;
    line.OnayTipi = FInputRec.OnayTipi;
    line.OnayNum = FInputRec.OnayNum;
    line.Odeme_Turu = side == TSide::Cash || way.TahTipi == ttNakit ? "Nakit" : "Kredi Kartı";
    line.SOURCELISTIND = amount.source;
    // Must follow the setting of Aciklama, which NameDocument may replace for a Z report.
    NameDocument(line);
    SetPostingRecordEntered(line);
    return line;
}

static double BankDebit(const TBnkHesTraRec& row) { return row.BA == 'B' ? row.TUTAR : -row.TUTAR; }

static const TSpecialParam deductionsInTransit{
    "KREDIKART", "YOLDAKIHESAP", 43705, "Deductions on card payments go to the bank's account"};

// A netted deduction stays on the bank's account. Any other is an expense that the bank will keep later; "on the way",
// it leaves the bank's account instead. Posted in bulk, deductions that agree in everything share their lines.
void TKKObject::AddDeductionLines()
{
    const auto parameters = CardParameters();
    const bool inBulk = parameters->IsOn("KRTMSRFTOPLUENT");
    // The tuple holds references into the row and FInputList. It is compared and dropped before
    // groups grows, so none of them can dangle.
    const auto alike = [&](const TBnkHesTraRec& r) {
        return std::tie(r.MasrafMuhKodu, r.TahakkukMuhKodu, Line(r.Satir).ReferansKodu, r.PROJEKODU, r.DOVIZTIPI,
            r.VADETARIH, r.KORMUHKODU, r.Mahsup, r.BA);
    };
    std::vector<TBnkHesTraRec> groups;
    for (const TBnkHesTraRec& row : bank) {
        if (!row.Yaz || row.HARTURU == 4 || !(row.Mahsup || parameters->IsOn("KRTMSRFENT")))
            continue;
        // Without bulk posting the search is skipped and every row becomes a group of its own. In
        // bulk the first row of a group lends it Satir, and thus the way to pay that LedgerLine
        // reads.
        const auto group = inBulk ? std::ranges::find(groups, alike(row), alike) : groups.end();
        if (group == groups.end()) {
            groups.push_back(row);
            continue;
        }
        // Rounded at each addition so that binary remainders do not pile up: with 2 decimals, 0.1
        // + 0.2 is kept as 0.3.
        group->TUTAR = RoundToDecimals(group->TUTAR + row.TUTAR, FInputRec.FNDSVal[ndstTutar]);
        group->DOVIZTUTAR = RoundToDecimals(group->DOVIZTUTAR + row.DOVIZTUTAR, FInputRec.FNDSVal[ndstDovTutar]);
    }
    for (const TBnkHesTraRec& group : groups) {
        const auto add = [&](const QString& account, double debit) -> Enteg_rec& {
            return ledger.emplace_back(LedgerLine(TSide::Deduction,
                {group.Satir, account, debit, group.DOVIZTIPI, group.DOVIZTUTAR}, inBulk ? QString() : group.KstKodu));
        };
        // Take a credit of 3, so BankDebit is -3. Netted, the bank's account gets the one line of
        // -3. As an expense, MasrafMuhKodu gets 3 and TahakkukMuhKodu -3. In transit, KORMUHKODU
        // gets -3 and TahakkukMuhKodu 3. Both pairs add up to 0.
        const bool ofBank = group.Mahsup || deductionsInTransit.IsOn();
        const double debit = ofBank ? BankDebit(group) : -BankDebit(group);
        Enteg_rec& first = add(ofBank ? group.KORMUHKODU : group.MasrafMuhKodu, debit);
        // Set before the second add: emplace_back may move the ledger's elements, and first would
        // then refer to freed memory. The second line gets no VadeGunu here.
        first.VadeGunu = int16_t(FInputRec.BelgeTarih.daysTo(group.VADETARIH));
        if (!group.Mahsup)
            add(group.TahakkukMuhKodu, -debit);
    }
}

void TKKObject::MakeLedger()
{
    if (NeededSession().Company().MhHesEnt != 'E')
        return;
    for (const TKasaSatiri& row : cash) {
        const double debit = row.IO == "G" ? row.TUTAR : -row.TUTAR;
        ledger.push_back(LedgerLine(TSide::Cash, {row.Satir, row.MUH_KOD, debit, row.DOVIZTIPI, row.DOVIZTUT}));
    }
    // Asked for only when there are customer rows, because it raises for a customer without an
    // account. A walk-in payment has no such rows and goes through.
    const QString account = customer.empty() ? QString() : CariMuhasebeKodu();
    // MakeCustomer fills one side of each row, so a collection of 100 stands in ALACAK and becomes
    // 0 - 100 = -100, a credit.
    for (const auto& [m, source] : customer)
        ledger.push_back(
            LedgerLine(TSide::Customer, {source, account, m.BORC - m.ALACAK, m.DOVIZ_TURU, m.DOVIZ_TUTAR}));
    for (const TBnkHesTraRec& row : bank)
        if (row.Yaz && row.HARTURU == 4)
            ledger.push_back(
                LedgerLine(TSide::Bank, {row.Satir, row.KORMUHKODU, BankDebit(row), row.DOVIZTIPI, row.DOVIZTUTAR}));
    AddDeductionLines();
}
