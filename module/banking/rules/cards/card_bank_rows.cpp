// The bank's side of a payment by card: a row an instalment, each followed by what the bank keeps of it.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/card_terms.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"
#include "module/ui/framework/neighbours.h"

// The accounts are joined with a left join, so a card or contract whose account does not exist
// still yields a row, with KORHESKODU null. The column in named holds the code that was searched
// for, which the message shows.
static void NeedBankAccount(const CachedRows& card, const char* named)
{
    if (card.IsNull("KORHESKODU"))
        RaiseWarning(card.Text(named) + " kodlu banka hesap kodu tanımsız!...");
}

static const TSpecialParam statementOnWeekday{
    "BANKA", "FIRMAKKHESOZHAFTASONU", 44019, "The statement day of a company's credit card moves"};

// An additional card books on its main card, and has that one's statements.
TKKObject::TCardAccount TKKObject::CompanyCardAccount(int index)
{
    const TTahsilatList& line = Line(index);
    // Code, statement day and payment day come from the main card if there is one: an additional
    // card with day 10 under a main card with day 15 gets 15. The bank account, the limit and the
    // person remain those of the card itself.
    const CachedRows card = ReadRows(
        "select k.*, coalesce(m.krtkodu,k.krtkodu) anakart, coalesce(m.heskesimgunu,k.heskesimgunu) kesim,"
        " coalesce(m.odemegunu,k.odemegunu) odeme, b.korheskodu, b.doviztipi, b.kormuhkodu from krtmasfirma k"
        " left join krtmasfirma m on k.ekkart='E' and m.krtkodu=k.baglikartno"
        " left join bnkhessabit b on b.korheskodu=k.kredikartbankahes where k.krtkodu=$1",
        {TextCell(line.SozKodu)});
    if (!card.Found())
        RaiseWarning("Kart kodu geçersiz!...");
    NeedBankAccount(card, "KREDIKARTBANKAHES");
    // Kept by line index as a side effect, which is why this method is not const while
    // ContractAccount is.
    companyCards[index] = {card.Text("ANAKART"), card.Integer("KESIM"), card.Text("VERILENPERSONEL"),
        card.IsOn("LIMITKONTROL"), card.Float("KARTLIMITI")};
    // The number of due dates decides how many rows Instalments makes, so a TaksitSay of 0 is
    // raised to 1. A payment with points books on the ledger account in V_YEDEK1.
    return {.code = card.Text("KORHESKODU"),
        .ledgerAccount = card.Text(line.PuanKullan ? "V_YEDEK1" : "KORMUHKODU"),
        .currency = card.Integer("DOVIZTIPI"),
        .due = FirmaKartiVadeleri(card.Integer("KESIM"), card.Integer("ODEME"), statementOnWeekday.IsOn(),
            FInputRec.BelgeTarih, std::max(line.TaksitSay, 1))};
}

TKKObject::TCardAccount TKKObject::ContractAccount(const TTahsilatList& line) const
{
    // The contract must be in force on the day of the document; a null start or end leaves that
    // side open. One out of its dates is refused like one that does not exist.
    const CachedRows terms = ReadRows(
        "select m.bankakorheskodu, b.korheskodu, b.doviztipi, b.kormuhkodu, t.* from krtsozmas m"
        " left join bnkhessabit b on b.korheskodu=m.bankakorheskodu"
        " left join krtsoztra t on t.krtsozmasinckeyno=m.inckeyno and t.inckeyno=$2"
        " where m.inckeyno=$1 and (m.bastar is null or m.bastar<=$3) and (m.bittar is null or m.bittar>=$3)",
        {WholeCell(line.KrtSozMasIncKeyNo), WholeCell(line.KrtSozTraIncKeyNo), DayCell(FInputRec.BelgeTarih)});
    if (!terms.Found())
        RaiseWarning("Tahsilat tipi geçersiz!...");
    NeedBankAccount(terms, "BANKAKORHESKODU");
    // INCKEYNO here is that of the detail row, as the contract's own is not selected. It is null
    // when the detail is missing or belongs to another contract.
    if (terms.IsNull("INCKEYNO"))
        RaiseWarning("Sözleşme detay bilgileri tanımsız!...");
    // Then the bank pays once: a line with 6 instalments gets one due date and so one row.
    const bool inOneSum = terms.Integer("TAHSILATSEKLI") != 0;
    return {.code = terms.Text("KORHESKODU"),
        .ledgerAccount = terms.Text("KORMUHKODU"),
        .currency = terms.Integer("DOVIZTIPI"),
        .due = MusteriKartiVadeleri(
            {terms.Integer("VADEATLAMA"), terms.Integer("BLOKAJGUN"), terms.Integer("BLOKAJGUNILAVEGUN"),
                terms.Integer("VADEGUN"), terms.Integer("VADEGUNILAVEGUN"), terms.Integer("F_YEDEK1")},
            FInputRec.BelgeTarih, inOneSum ? 1 : std::max(line.TaksitSay, 1))};
}

std::vector<TBnkHesTraRec> TKKObject::Instalments(int index, const TCardAccount& account) const
{
    const TTahsilatList& line = Line(index);
    const bool foreign = account.currency > 0;
    // An account in foreign currency needs a line in that currency with a foreign amount. A lira
    // account takes any line, and its rows carry 0 as rate and foreign amount.
    if (foreign && (line.DovTip != account.currency || line.DovTutar == 0))
        RaiseWarning(Msg(37, 2230, "Bank account %s takes only its own currency.").replace("%s", account.code));
    const int count = int(account.due.size());
    // Amounts are split without their sign, since the direction is in BA.
    const std::vector<double> amounts = Taksitler(std::abs(line.Tutar), count, FInputRec.FNDSVal[ndstTutar]);
    const std::vector<double> foreigns = Taksitler(
        foreign ? std::abs(line.DovTutar) : 0, count, FInputRec.FNDSVal[ndstDovTutar]);
    // All rows start as the same record; the loop below sets what differs between instalments.
    std::vector<TBnkHesTraRec> rows(size_t(count),
        {.KORHESKODU = account.code,
            .KORMUHKODU = account.ledgerAccount,
            .BA = GoesOut(line) ? 'A' : 'B',
            .KUR = foreign ? line.Kur : 0,
            .DOVIZTIPI = account.currency,
            .ACIKLAMA = AciklamaOlustur(line, droBnkHesTra),
            .BELGENO = FInputRec.BelgeNo,
            .PLASIYERKODU = line.PlasiyerKodu,
            .PROJEKODU = line.ProjeKodu,
            .Yaz = !KrediKasaIslensin,
            .Satir = index});
    for (size_t k = 0; k < rows.size(); k++) {
        rows[k].VADETARIH = BankaVadeBul(account.code, 0, false, account.due[k]);
        rows[k].TUTAR = amounts[k];
        rows[k].DOVIZTUTAR = foreigns[k];
        // Counts from 0, and AddWithDeductions relies on it: 0 marks the first instalment.
        rows[k].Taksit = int(k);
    }
    return rows;
}

namespace {
struct TDeductionBase {           // in one currency
    double line, instalment = 0;  // gross
    int decimals;
    // Initialised from line, so line must stay declared before it. It runs on through all
    // instalments, whereas Begin resets the rest of the instalment.
    double leftOfLine = line, leftOfInstalment = 0;

    void Begin(double amount) { instalment = leftOfInstalment = amount; }
    // With an instalment of 500.00, 2 percent of it takes 10.00; a further 1 percent of the rest
    // takes 4.90 of 490.00, not 5.00. Both rests shrink by each amount, whichever base it was
    // taken from.
    double Deduct(double percent, bool ofInstalment, bool ofRest)
    {
        const double whole = ofInstalment ? instalment : line;
        const double rest = ofInstalment ? leftOfInstalment : leftOfLine;
        const double amount = RoundToDecimals((ofRest ? rest : whole) * (percent / 100.0L), decimals);
        leftOfInstalment -= amount;
        leftOfLine -= amount;
        return amount;
    }
};
}

static const TSpecialParam deductionsNetted{
    "BANKA", "BANKA_KESINTI_DUZELTME_FARKI", 44020, "Deductions on card payments are taken off the instalment"};

// The bank keeps a part of each instalment, or with the first one a part of the whole; some parts are taken of what
// the earlier ones left. One that is netted (Mahsup) is missing in the instalment, and stands beside it on its side.
void TKKObject::AddWithDeductions(const TTahsilatList& line, const std::vector<TBnkHesTraRec>& instalments)
{
    // The order matters because a deduction from the rest depends on those before it. Sorting uses
    // the i_yedek1 of krtsozkst, while the I_YEDEK1 read in the loop is that of bnkkstmas.
    const CachedRows rules = ReadRows(
        "select m.*, k.c_yedek1 kalandan from bnkkstmas m join krtsozkst k on k.bnkkstinckeyno=m.inckeyno"
        " where k.krtsoztrainckeyno=$1 order by k.i_yedek1, m.inckeyno",
        {WholeCell(line.KrtSozTraIncKeyNo)});
    const bool allNetted = deductionsNetted.IsOn();
    TDeductionBase local{.line = std::abs(line.Tutar), .decimals = FInputRec.FNDSVal[ndstTutar]};
    // Reads the first instalment, so the list must not be empty. For a lira account the base is 0,
    // and so are all foreign deductions.
    TDeductionBase foreign{
        .line = instalments[0].DOVIZTIPI ? std::abs(line.DovTutar) : 0, .decimals = FInputRec.FNDSVal[ndstDovTutar]};
    for (const TBnkHesTraRec& gross : instalments) {
        // An index and not a reference, because the rows added below may move the vector's
        // contents.
        const size_t place = bank.size();
        bank.push_back(gross);
        local.Begin(gross.TUTAR);
        foreign.Begin(gross.DOVIZTUTAR);
        for (int i = 0; i < rules.RowCount(); i++) {
            const bool each = rules.Integer("KSTZAMANI", i) == 1;
            const bool ofRest = rules.Text("KALANDAN", i) == "1";
            // KSTZAMANI 1 applies to each instalment, 0 to the whole line but just once, with
            // instalment 0; rules with another value are passed over.
            if (!each && (rules.Integer("KSTZAMANI", i) != 0 || gross.Taksit))
                continue;
            TBnkHesTraRec& kept = bank.emplace_back(gross);
            kept.HARTURU = 6;
            kept.Mahsup = allNetted || rules.Integer("I_YEDEK1", i) == 1;
            // A netted part takes the side of its instalment, any other the opposite one: for an
            // instalment in B that is B when netted and A when not.
            kept.BA = kept.Mahsup == (gross.BA == 'B') ? 'B' : 'A';
            kept.TUTAR = local.Deduct(rules.Float("KSTORANI", i), each, ofRest);
            kept.DOVIZTUTAR = foreign.Deduct(rules.Float("KSTORANI", i), each, ofRest);
            kept.BNKKSTINCKEYNO = rules.Integer("INCKEYNO", i);
            kept.KstKodu = rules.Text("KSTKODU", i);
            kept.MasrafMuhKodu = rules.Text("MASRAFMUHKODU", i);
            kept.TahakkukMuhKodu = rules.Text("TAHAKKUKMUHKODU", i);
            kept.ACIKLAMA = AciklamaOlustur(line, droBnkHesTra, kept.KstKodu);
            if (!kept.Mahsup)
                continue;
            // An instalment of 500.00 with 10.00 netted becomes 490.00 beside a row of 10.00,
            // together still 500.00. The bases in local and foreign stay gross, so later
            // percentages are not affected by this.
            bank[place].TUTAR = RoundToDecimals(bank[place].TUTAR - kept.TUTAR, local.decimals);
            bank[place].DOVIZTUTAR = RoundToDecimals(bank[place].DOVIZTUTAR - kept.DOVIZTUTAR, foreign.decimals);
        }
    }
}

void TKKObject::MakeBank()
{
    for (int i = 0; i < LineCount(); i++) {
        if (Line(i).TahTipi != ttKrediKarti)
            continue;
        // Checks and split are done before anything is added to bank, so a line that is refused
        // here leaves no rows of its own.
        const std::vector<TBnkHesTraRec> rows = Instalments(
            i, company ? CompanyCardAccount(i) : ContractAccount(Line(i)));
        // Marks where this line's rows begin, as deductions make their number unknown beforehand.
        const size_t first = bank.size();
        // Payments with the company's own cards get their instalments alone; the deductions belong
        // to contracts with customers' cards.
        if (company)
            bank.insert(bank.end(), rows.begin(), rows.end());
        else
            CardStep("Kesinti kayıtları oluşturulamadı!...", [&] { AddWithDeductions(Line(i), rows); });
        // Gets this line's rows with netting already done. The span points into bank, and the rows
        // of the next line may move them.
        KeepAsBooked(Line(i), std::span(bank).subspan(first));
    }
}
