// The rows of a payment in memory: cash, bank, customer and ledger.
#include "module/banking/card_object.h"
#include "module/banking/card_terms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"

// Turns one payment, held in FInputRec and the ways to pay in FInputList, into rows in memory for
// four tables. KKKayitlariOlustur runs the steps in a fixed order: cash, bank, customer, ledger.
// The customer step averages the due dates of the bank rows, and the ledger step reads the rows of
// the three steps before it, so the order can't be changed. Each row carries in Satir the index of
// its way to pay, which leads later steps back to FInputList. The tables are only read here; an
// undefined card, contract, account or register raises a warning.
enum : uint8_t { OfCash, OfCustomer, OfBank, OfLedger };  // whose description

static CachedRows Read(const std::string& sql, std::initializer_list<db::Cell> values)
{
    return CachedRows(NeededSession().Connection().run(sql, values));
}
// Other kinds of payment may stand in FInputList, but they get no row in the cash, the customer's
// account or the bank.
static bool IsRecorded(const TTahsilatList& line) { return line.TahTipi == ttNakit || line.TahTipi == ttKrediKarti; }
static bool HasDeductionCorrection() { return ReadSettingBool("BANKA", "BANKA_KESINTI_DUZELTME_FARKI"); }
static std::shared_ptr<const CachedRows> BankParameters() { return GetCachedParamQuery(PRM_BANKA_SUBE); }

// Empties input and results, so that the object can take another payment. FaturaCariyeYaz isn't
// touched and keeps its value for the next one.
void TKKObject::Yenile()
{
    FInputRec = {};
    FInputList.clear();
    cash.clear(), customer.clear(), bank.clear(), ledger.clear();
    written.clear();
    companyCards.clear();
    AlisIadeBosGecilsin = false;
}

// Can be called again after the input has changed, because it drops the rows of an earlier call
// first. Input and written stay as they are.
void TKKObject::KKKayitlariOlustur(bool FirmaKK)
{
    cash.clear(), customer.clear(), bank.clear(), ledger.clear();
    companyCards.clear();
    // The customer code made of zeros stands for a payment without a customer, so nothing is
    // looked up for it.
    if (HasCustomer()) {
        const CachedRows card = Read("select cari_isim from casabit where cari_kod=$1", {FInputRec.CKod.toStdString()});
        if (!card.Found())
            RaiseWarning(FInputRec.CKod + " kodlu cari tanımsız!...");
        // Kept for Description, which puts the name before the document in the texts for cash,
        // bank and ledger.
        customerName = card.Text("CARI_ISIM");
    }
    MakeCash(FirmaKK);
    MakeBank(FirmaKK);
    MakeCustomer(FirmaKK);
    MakeLedger(FirmaKK);
}

// Builds the text from parts and drops the empty ones, so a missing code or count leaves no double
// space. The customer's text starts with the typed remark and the kind of payment; the other
// tables start with the customer's name and end with the remark. The extra part is the code of a
// deduction.
QString TKKObject::Description(const TTahsilatList& line, int table, bool company, const QString& extra) const
{
    const bool withOwn = ReadSettingBool("KASA", "HIZLIKASAACIK") && !line.Aciklama.isEmpty();
    // A count of 0 becomes an empty part, and only the last four characters of the card number get
    // into a text.
    const QString count = line.TaksitSay ? QString::number(line.TaksitSay) : QString(), digits = line.KartNo.right(4);
    const auto join = [](QStringList parts) { return parts.removeAll(QString()), parts.join(' '); };
    if (table == OfCustomer)
        return join(
            {withOwn ? line.Aciklama : QString(), company ? line.PuanKullan ? "ÖDEME PUAN" : "ÖDEME" : "TAHSİLAT",
                RegisterOf(line), line.SozKodu, count, digits});
    const QString document = join({"FT.:" + FInputRec.BelgeNo, line.SozKodu,
        table == OfBank || extra.isEmpty() ? count : QString(), extra, digits});
    // WriteBank cuts the text at 50 characters, so the name gives way to the document. With a
    // document part of 30 characters the name keeps 19, which makes 19 + 1 + 30 = 50. A document
    // part of 49 or more leaves no name.
    const QString name =
        table == OfBank ? customerName.left(std::max<qsizetype>(49 - document.size(), 0)) : customerName;
    return join({name, document, withOwn ? line.Aciklama : QString()});
}

// ---- Cash

void TKKObject::MakeCash(bool company)
{
    std::map<QString, CachedRows> registers;
    // A customer's card payment goes either through the cash register or to the bank. With 'H' the
    // card lines are skipped here, and MakeBank marks its rows for writing on the same flag.
    // Company cards don't pass through the cash.
    const QChar throughCash = company ? QChar('H') : BankParameters()->Flag("YEDEK1");
    for (int i = 0; i < int(FInputList.size()); i++) {
        const TTahsilatList& line = FInputList[size_t(i)];
        const QString code = RegisterOf(line);
        if (!IsRecorded(line) || (line.TahTipi == ttKrediKarti && throughCash == 'H'))
            continue;
        const CachedRows& box =
            registers.try_emplace(code, Read("select * from kasamas where ksmas_kod=$1", {code.toStdString()}))
                .first->second;
        if (!box.Found())
            RaiseWarning(Msg(9110, "There is no cash register %s.").replace("%s", code));
        // The foreign amount counts only if the register is kept in the very currency of the line.
        // Otherwise amount, rate and currency are all 0 and the row has just its local amount.
        const bool foreign = box.IsOn("DOVIZLI") && box.Integer("DOVIZTIPI") == line.DovTip && line.DovTutar > 0;
        // Amounts are positive, the direction stands in IO. A plain collection (both flags false)
        // gives "G", a return or a payment by company card gives "C", and a return on a company
        // card is "G" again. MakeBank and MakeCustomer choose their sides by the same test, so the
        // three must change together.
        cash.push_back({.KSMAS_KOD = code,
            .IO = FInputRec.IadeMi != company ? "C" : "G",
            .FISNO = FInputRec.BelgeNo,
            .ACIKLAMA = Description(line, OfCash, company),
            .PLASIYER_KODU = line.PlasiyerKodu,
            .PROJE_KODU = line.ProjeKodu,
            .MUH_KOD = box.Text("MUH_KOD"),
            .TUTAR = std::abs(line.Tutar),
            .DOVIZTUT = foreign ? line.DovTutar : 0,
            .KUR = foreign ? line.Kur : 0,
            .DOVIZTIPI = foreign ? line.DovTip : 0,
            .KRTSOZMASINCKEYNO = line.KrtSozMasIncKeyNo,
            .TAKSIT = line.TaksitSay,
            .Satir = i});
    }
}

// ---- Bank

static void CheckAccount(const CachedRows& card, const char* code)
{
    // The account comes from a left join, so a null here means that the code on the card or
    // contract has no bank account behind it. The parameter names the column with that code, for
    // the message.
    if (card.IsNull("KORHESKODU"))
        RaiseWarning(card.Text(code) + " kodlu banka hesap kodu tanımsız!...");
}

// Makes one row for each instalment of each card line. Company cards take account and dates from
// the card, customers' cards from the contract and its detail, and only the latter have
// deductions.
void TKKObject::MakeBank(bool company)
{
    const std::string day = FormatDateStr(FInputRec.BelgeTarih).toStdString();
    for (int i = 0; i < int(FInputList.size()); i++) {
        const TTahsilatList& line = FInputList[size_t(i)];
        if (line.TahTipi != ttKrediKarti)
            continue;
        // A line without a number of instalments is paid in one.
        int count = std::max(line.TaksitSay, 1);
        std::vector<QDateTime> due;
        TBnkHesTraRec row{.BA = FInputRec.IadeMi != company ? 'A' : 'B',
            .BELGENO = FInputRec.BelgeNo,
            .PLASIYERKODU = line.PlasiyerKodu,
            .PROJEKODU = line.ProjeKodu,
            .Satir = i};
        int currency = 0;
        // For an additional card the main card gives the code and the days of statement and
        // payment, while holder, limit and bank account are those of the card that was used.
        if (company) {
            // An additional card books on its main card.
            const CachedRows card = Read(
                "select k.*, coalesce(m.krtkodu,k.krtkodu) anakart, coalesce(m.heskesimgunu,k.heskesimgunu) kesim, "
                "coalesce(m.odemegunu,k.odemegunu) odeme, b.korheskodu, b.doviztipi, b.kormuhkodu"
                " from krtmasfirma k left join krtmasfirma m on k.ekkart='E' and m.krtkodu=k.baglikartno left join "
                "bnkhessabit b on b.korheskodu=k.kredikartbankahes where k.krtkodu=$1",
                {line.SozKodu.toStdString()});
            if (!card.Found())
                RaiseWarning("Kart kodu geçersiz!...");
            CheckAccount(card, "KREDIKARTBANKAHES");
            // WriteStatements and KeepStatements look the card up by this index and expect an
            // entry for each line that isn't paid with points.
            companyCards[i] = {card.Text("ANAKART"), card.Integer("KESIM"), card.Text("VERILENPERSONEL"),
                card.IsOn("LIMITKONTROL"), card.Float("KARTLIMITI")};
            due = FirmaKartiVadeleri(card.Integer("KESIM"), card.Integer("ODEME"),
                ReadSettingBool("BANKA", "FIRMAKKHESOZHAFTASONU"), FInputRec.BelgeTarih, count);
            row.KORHESKODU = card.Text("KORHESKODU");
            // Points are booked on another ledger account of the same card.
            row.KORMUHKODU = line.PuanKullan ? card.Text("V_YEDEK1") : card.Text("KORMUHKODU");
            currency = card.Integer("DOVIZTIPI");
        } else {
            // The detail is matched inside the join and not in the where clause. So a contract
            // without that detail still gives a row, with DETAY null, and can be told from a
            // contract that is unknown or not valid on the document's day. An empty start or end
            // date means no limit on that side.
            const CachedRows terms = Read(
                "select m.bankakorheskodu, b.korheskodu, b.doviztipi, b.kormuhkodu, t.inckeyno detay, t.tahsilatsekli, "
                "t.vadeatlama, t.blokajgun, t.blokajgunilavegun, t.vadegun, t.vadegunilavegun, t.f_yedek1"
                " from krtsozmas m left join bnkhessabit b on b.korheskodu=m.bankakorheskodu left join krtsoztra t on "
                "t.krtsozmasinckeyno=m.inckeyno and t.inckeyno=$2"
                " where m.inckeyno=$1 and (m.bastar is null or m.bastar<=$3) and (m.bittar is null or m.bittar>=$3)",
                {std::to_string(line.KrtSozMasIncKeyNo), std::to_string(line.KrtSozTraIncKeyNo), day});
            if (!terms.Found())
                RaiseWarning("Tahsilat tipi geçersiz!...");
            CheckAccount(terms, "BANKAKORHESKODU");
            if (terms.IsNull("DETAY"))
                RaiseWarning("Sözleşme detay bilgileri tanımsız!...");
            // Has to come before the due dates and the split, since both work with count. A sale
            // in 6 instalments then becomes one row with the whole amount.
            if (terms.Integer("TAHSILATSEKLI"))
                count = 1;  // the bank pays in one sum
            due = MusteriKartiVadeleri(
                {terms.Integer("VADEATLAMA"), terms.Integer("BLOKAJGUN"), terms.Integer("BLOKAJGUNILAVEGUN"),
                    terms.Integer("VADEGUN"), terms.Integer("VADEGUNILAVEGUN"), terms.Integer("F_YEDEK1")},
                FInputRec.BelgeTarih, count);
            row.KORHESKODU = terms.Text("KORHESKODU");
            row.KORMUHKODU = terms.Text("KORMUHKODU");
            row.Yaz = BankParameters()->Flag("YEDEK1") == 'H';
            currency = terms.Integer("DOVIZTIPI");
        }
        // The account must be kept in the line's currency, otherwise the rows carry local amounts
        // only.
        const bool foreign = currency > 0 && currency == line.DovTip && line.DovTutar > 0;
        // Due dates, local and foreign amounts are read by the same index below, so the three must
        // be made with the same count.
        const std::vector<double> amounts = Taksitler(std::abs(line.Tutar), count, FInputRec.FNDSVal[ndstTutar]),
                                  foreigns = Taksitler(
                                      foreign ? line.DovTutar : 0, count, FInputRec.FNDSVal[ndstDovTutar]);
        row.DOVIZTIPI = foreign ? currency : 0;
        row.KUR = foreign ? line.Kur : 0;
        row.ACIKLAMA = Description(line, OfBank, company);
        // Marks where the rows of this line begin. AddDeductions rebuilds the rows from here to
        // the end, so it has to run before the next line adds its own.
        const size_t first = bank.size();
        for (int k = 0; k < count; k++) {
            row.VADETARIH = due[size_t(k)];
            row.TUTAR = amounts[size_t(k)];
            row.DOVIZTUTAR = foreigns[size_t(k)];
            row.Taksit = k;
            bank.push_back(row);
        }
        if (!company)
            AddDeductions(line, first);
    }
}

// What the bank keeps: with the first instalment or with each, of the whole or of what earlier deductions left.
void TKKObject::AddDeductions(const TTahsilatList& line, size_t first)
{
    // The order of the rules matters, because a rule may take its rate from what the rules before
    // it left.
    const CachedRows rules = Read(
        "select m.*, k.c_yedek1 kalandan from bnkkstmas m join krtsozkst k on k.bnkkstinckeyno=m.inckeyno where "
        "k.krtsoztrainckeyno=$1 order by k.i_yedek1, m.inckeyno",
        {std::to_string(line.KrtSozTraIncKeyNo)});
    if (!rules.Found())
        return;
    const bool correction = HasDeductionCorrection();
    const int decimals = FInputRec.FNDSVal[ndstTutar], foreignDecimals = FInputRec.FNDSVal[ndstDovTutar];
    // The instalments are taken out and put back one by one, each followed by its deductions.
    // WriteBank relies on this order to find the instalment that a deduction belongs to.
    std::vector<TBnkHesTraRec> instalments(
        std::make_move_iterator(bank.begin() + long(first)), std::make_move_iterator(bank.end()));
    bank.resize(first);
    double leftOfLine = std::abs(line.Tutar), foreignOfLine = line.DovTutar;
    for (TBnkHesTraRec& instalment : instalments) {
        const TBnkHesTraRec gross = instalment;
        double left = gross.TUTAR, foreignLeft = gross.DOVIZTUTAR, kept = 0, foreignKept = 0;
        // An index and not a reference, as the deductions pushed below may move the vector's
        // memory.
        const size_t place = bank.size();
        bank.push_back(gross);
        for (int i = 0; i < rules.RowCount(); i++) {
            // KSTZAMANI 1 takes the deduction from each instalment, 0 once, with the first
            // instalment. Rules with another value are skipped.
            const bool each = rules.Integer("KSTZAMANI", i) == 1, ofRest = rules.Text("KALANDAN", i) == "1";
            if (!each && (rules.Integer("KSTZAMANI", i) != 0 || gross.Taksit))
                continue;
            const long double rate = rules.Float("KSTORANI", i) / 100.0L;
            TBnkHesTraRec deduction = gross;
            deduction.HARTURU = 6;
            // A deduction with Mahsup stands on the instalment's side and is taken out of its
            // amount further down, so the two add up to the gross. Without it the instalment stays
            // gross and the deduction gets the opposite side.
            deduction.Mahsup = correction || rules.Integer("I_YEDEK1", i) == 1;
            deduction.BA = deduction.Mahsup == (gross.BA == 'B') ? 'B' : 'A';
            // A deduction for each instalment takes its base from the instalment, one made once
            // from the whole line. For an instalment of 500 with 2% and then 1% of the rest, the
            // first is 10.00 and the second 1% of 490, which is 4.90.
            deduction.TUTAR = RoundToDecimals(
                (each            ? ofRest ? left : gross.TUTAR
                        : ofRest ? leftOfLine
                                 : std::abs(line.Tutar))
                    * rate,
                decimals);
            deduction.DOVIZTUTAR = gross.DOVIZTIPI
                ? RoundToDecimals((each            ? ofRest ? foreignLeft : gross.DOVIZTUTAR
                                          : ofRest ? foreignOfLine
                                                   : line.DovTutar)
                        * rate,
                    foreignDecimals)
                : 0;
            deduction.BNKKSTINCKEYNO = rules.Integer("INCKEYNO", i);
            deduction.KstKodu = rules.Text("KSTKODU", i);
            deduction.MasrafMuhKodu = rules.Text("MASRAFMUHKODU", i);
            deduction.TahakkukMuhKodu = rules.Text("TAHAKKUKMUHKODU", i);
            deduction.ACIKLAMA = Description(line, OfBank, false, deduction.KstKodu);
            // Both rests go down with each deduction, whether or not it has Mahsup; only those
            // with Mahsup count as kept.
            left -= deduction.TUTAR, leftOfLine -= deduction.TUTAR;
            foreignLeft -= deduction.DOVIZTUTAR, foreignOfLine -= deduction.DOVIZTUTAR;
            if (deduction.Mahsup)
                kept += deduction.TUTAR, foreignKept += deduction.DOVIZTUTAR;
            bank.push_back(std::move(deduction));
        }
        // Done after the last rule, so that rules on the gross still see the full amount. In the
        // example with 10.00 and 4.90, both with Mahsup, the instalment ends at 485.10.
        bank[place].TUTAR = RoundToDecimals(gross.TUTAR - kept, decimals);
        bank[place].DOVIZTUTAR = RoundToDecimals(gross.DOVIZTUTAR - foreignKept, foreignDecimals);
    }
}

// ---- The customer's account

void TKKObject::MakeCustomer(bool company)
{
    // A receipt is always shown in the account of its customer, the payment of an invoice only on
    // request. MakeLedger tests the same before it books the customer's side.
    if (!HasCustomer() || (IsFatura() && !FaturaCariyeYaz))
        return;
    const CachedRows card = Read(
        "select dovizlimi, doviz_tipi from casabit where cari_kod=$1", {FInputRec.CKod.toStdString()});
    const bool byCustomer = ReadSettingBool("KASA", "CARIDOVIZ");
    const int own = card.IsOn("DOVIZLIMI") ? card.Integer("DOVIZ_TIPI") : 0;
    for (int i = 0; i < int(FInputList.size()); i++) {
        const TTahsilatList& line = FInputList[size_t(i)];
        if (!IsRecorded(line))
            continue;
        TCariHareketRecord m;
        m.CARI_KOD = FInputRec.CKod;
        m.TARIH = m.VADE_TARIHI = FInputRec.BelgeTarih;
        // The due date becomes the average of the line's instalments, weighted by their amounts:
        // 100 after 30 days and 100 after 60 give 9000 / 200 = 45 days. Deductions are left out by
        // HARTURU, and without amounts the date stays that of the document.
        if (line.TahTipi == ttKrediKarti && !line.PuanKullan && ReadSettingBool("BANKA", "CARIORTVADE")) {
            long double days = 0, amounts = 0;
            for (const TBnkHesTraRec& row : bank)
                if (row.HARTURU == 4 && row.Satir == i)
                    days += (long double)FInputRec.BelgeTarih.daysTo(row.VADETARIH) * row.TUTAR, amounts += row.TUTAR;
            m.VADE_TARIHI = FInputRec.BelgeTarih.addDays(amounts > 0 ? qint64(RoundToDecimals(days / amounts, 0)) : 0);
        }
        m.BELGE_NO = FInputRec.BelgeNo;
        m.ACIKLAMA = Description(line, OfCustomer, company);
        (FInputRec.IadeMi != company ? m.BORC : m.ALACAK) = std::abs(line.Tutar);
        // A line in the customer's own currency brings its foreign amount along, unless CARIDOVIZ
        // is on and another currency was typed for the customer. With CARIDOVIZ the typed currency
        // and amount are used instead. Without it, a customer kept in another currency than the
        // line raises, and one without a currency gets no foreign amount.
        if (own && (own == line.DovTip) && line.DovTutar > 0 && !(byCustomer && line.CariDovTip != line.DovTip)) {
            m.DOVIZ_TURU = line.DovTip;
            m.DOVIZ_TUTAR = line.DovTutar;
        } else if (byCustomer) {
            m.DOVIZ_TURU = line.CariDovTip;
            m.DOVIZ_TUTAR = line.CariDovizTutar;
        } else if (own) {
            RaiseWarning(Msg(9114, "The currency of customer %s is not that").replace("%s", FInputRec.CKod));
        }
        m.RAPOR_KODU = line.CRapKod1.isEmpty() ? QChar() : line.CRapKod1[0];
        m.RAPOR_KODU2 = line.CRapKod2;
        // TakeBack finds the customer's rows by this letter together with the document's key.
        m.HAREKET_TURU = 'D';
        m.SUBE_KODU = NeededSession().Branch();
        m.PLASIYER_KODU = line.PlasiyerKodu;
        m.PROJE_KODU = line.ProjeKodu;
        m.ENT_REF_KEY = FInputRec.Entegrefkey;
        m.ONAYTIPI = FInputRec.OnayTipi;
        m.ONAYNUM = FInputRec.OnayNum;
        m.BAGLANTI_NO = std::max(FInputRec.BaglantiNo, 0);
        customer.push_back({std::move(m), i});
    }
}

// ---- Ledger

// Debits above 0. On the side of sales the providers take them as negative amounts.
Enteg_rec TKKObject::LedgerLine(const TTahsilatList& line, bool company, const QString& account, double debit,
    int currency, double foreign, const char* paidBy) const
{
    // Only an invoice that goes out turns the sign of the amount. Callers pass debits above 0 and
    // needn't know about it.
    const bool sales = IsFatura() && FInputRec.GirisCikis == gcCikis;
    Enteg_rec r;
    r.MGecDK = !IsFatura() ? "DD" : sales ? "CB" : "CA";
    r.Ks_Kod = RegisterOf(line);
    r.Tarih = r.EvrakTarihi = FInputRec.BelgeTarih;
    r.Kod = account;
    r.Aciklama = Description(line, OfLedger, company);
    r.Tutar = sales ? -debit : debit;
    r.Kull_Id = int16_t(NeededSession().User());
    r.MuhRefKod = line.ReferansKodu;
    r.RefKod = company ? "HO" : "HT";
    r.EntegrefKey = FInputRec.Entegrefkey;
    r.Doviz_Tipi = uint8_t(foreign > 0 ? currency : 0);
    r.DovTut = foreign;
    r.proje_kodu = line.ProjeKodu;
    r.yontem = 'E';
    r.OnayTipi = FInputRec.OnayTipi;
    r.OnayNum = FInputRec.OnayNum;
    r.Odeme_Turu = paidBy;
    r.Belge_Tipi = !IsFatura() ? QString("Kasa")
        : FInputRec.IadeMi     ? QString("Gider Pusulası")
        : FInputRec.ZRaporu    ? QString("Z Raporu")
        : FInputRec.OKCBelge   ? FInputRec.OKCBelgeTuru
                               : QString("Fatura");
    // The number of a Z report goes first, then the GIB number if there is one, then the
    // document's own.
    r.Belge_No = FInputRec.ZRaporu ? FInputRec.ZRaporBelgeNo
        : FInputRec.GibBelgeNo.isEmpty()
        ? FInputRec.BelgeNo
        : FInputRec.GibBelgeNo;
    r.Belge_Tarih = FInputRec.GibBelgeTarih.isValid() ? FInputRec.GibBelgeTarih : FInputRec.BelgeTarih;
    // The index comes from the address, so line must be an element of FInputList itself. A copy
    // would give a meaningless number.
    r.SOURCELISTIND = int(&line - FInputList.data());
    return r;
}

// Makes the lines from the finished cash, customer and bank rows. Unless the company's MhHesEnt is
// 'E' the ledger stays empty, and PostLedger then has nothing to do.
void TKKObject::MakeLedger(bool company)
{
    if (NeededSession().Company().MhHesEnt != 'E')
        return;
    // The reference points into the vector and holds only until the next line is added.
    const auto add = [&](int source, const QString& account, double debit, int currency, double foreign,
                         const char* paidBy) -> Enteg_rec& {
        return ledger.emplace_back(
            LedgerLine(FInputList[size_t(source)], company, account, debit, currency, foreign, paidBy));
    };
    for (const TKasaSatiri& row : cash)
        add(row.Satir, row.MUH_KOD, row.IO == "G" ? row.TUTAR : -row.TUTAR, row.DOVIZTIPI, row.DOVIZTUT, "Nakit");
    if (FaturaCariyeYaz || !IsFatura()) {
        QString account = FInputRec.CariHesap;
        if (account.isEmpty())
            GetCariHesapKodlari(FInputRec.CKod, FInputRec.BaglantiNo, account);
        // Without rows for the customer a missing account does no harm, so it raises only when
        // there is something to book.
        if (account.isEmpty() && !customer.empty())
            RaiseWarning(Msg(1512, "The customer has no ledger account."));
        for (const TCariSatiri& row : customer)
            add(row.Satir, account, row.Hareket.BORC - row.Hareket.ALACAK, row.Hareket.DOVIZ_TURU,
                row.Hareket.DOVIZ_TUTAR, FInputList[size_t(row.Satir)].TahTipi == ttNakit ? "Nakit" : "Kredi Kartı");
    }
    const auto prm = BankParameters();
    const bool expenses = prm->IsOn("KRTMSRFENT"), together = prm->IsOn("KRTMSRFTOPLUENT"),
               onTheWay = ReadSettingBool("KREDIKART", "YOLDAKIHESAP");
    std::map<QString, std::pair<size_t, size_t>> sums;  // one pair of lines for equal deductions
    for (const TBnkHesTraRec& row : bank) {
        if (!row.Yaz)
            continue;
        const double debit = row.BA == 'B' ? row.TUTAR : -row.TUTAR;
        // Instalments and the deductions taken out of them are both booked on the bank's own
        // account, and so make up the gross there.
        if (row.HARTURU == 4 || row.Mahsup) {
            add(row.Satir, row.KORMUHKODU, debit, row.DOVIZTIPI, row.DOVIZTUTAR, "Kredi Kartı");
            continue;
        }
        if (!expenses)
            continue;
        const int days = int(FInputRec.BelgeTarih.daysTo(row.VADETARIH));
        // Without KRTMSRFTOPLUENT the position of the row is part of the key, so no two deductions
        // are equal. With it, those that agree in accounts, reference, project, currency and days
        // share one pair of lines.
        const QString key = QStringList{together ? QString() : QString::number(&row - bank.data()), row.MasrafMuhKodu,
            row.TahakkukMuhKodu, FInputList[size_t(row.Satir)].ReferansKodu, row.PROJEKODU,
            QString::number(row.DOVIZTIPI), QString::number(days)}
                                .join('|');
        // The expense is known, the bank keeps it later. On the way: out of the bank's account, into what is on the
        // way.
        if (const auto found = sums.find(key); found != sums.end()) {
            // The helper line has the sign of the pair's first line, hence the plus there and the
            // minus on the second. Foreign amounts carry no sign and are added on both. A
            // deduction of 5 that joins one of 20 makes the pair 25 and -25.
            const Enteg_rec more = LedgerLine(
                FInputList[size_t(row.Satir)], company, {}, onTheWay ? debit : -debit, 0, row.DOVIZTUTAR, "");
            ledger[found->second.first].Tutar += more.Tutar, ledger[found->second.first].DovTut += more.DovTut;
            ledger[found->second.second].Tutar -= more.Tutar, ledger[found->second.second].DovTut += more.DovTut;
            continue;
        }
        // For a collection the deduction is a credit, say debit = -20. Normally the expense
        // account gets 20 and the accrual account -20; with YOLDAKIHESAP the bank's account gets
        // -20 and the accrual account 20. The pair sums to 0 either way.
        add(row.Satir, onTheWay ? row.KORMUHKODU : row.MasrafMuhKodu, onTheWay ? debit : -debit, row.DOVIZTIPI,
            row.DOVIZTUTAR, "Kredi Kartı")
            .VadeGunu = int16_t(days);
        add(row.Satir, row.TahakkukMuhKodu, onTheWay ? -debit : debit, row.DOVIZTIPI, row.DOVIZTUTAR, "Kredi Kartı");
        // Positions are kept because they stay right while the vector grows, which references
        // wouldn't.
        sums[key] = {ledger.size() - 2, ledger.size() - 1};
    }
}
