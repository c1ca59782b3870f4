// Where money lies: banks with their branches, the company's accounts there and those of customers, cash registers, and
// cards, with what banks agree to about them.
#include "module/core/format/card_numbers.h"
#include "module/core/format/iban.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "suite/cards/card_form.h"
#include <QRegularExpression>

// Those of other countries pass as they are.
static bool IsIban(const QString& iban)
{
    // Two letters, eight digits and sixteen letters or digits make 26 characters. Small letters
    // and spaces do not match, which is why CheckIban takes them out before it asks.
    static const QRegularExpression turkish("^TR\\d{8}[0-9A-Z]{16}$");
    // An empty text does not begin with TR and so passes; callers that need a number test for
    // emptiness themselves. The shape is tested before the check digits, so IBANCheckDigitsFit is
    // asked about Turkish numbers of the right length alone.
    return !iban.startsWith("TR") || (iban.contains(turkish) && IBANCheckDigitsFit(iban));
}

// Banks print the number in groups of four.
static void CheckIban(TCardForm& card)
{
    TField& field = card.Field("IBANNO");
    // A number that nobody touched is not judged again, so a card stored with one that fails the
    // test can still be changed elsewhere. An empty one is allowed here.
    if (!card.Changed("IBANNO") || field.AsString().isEmpty())
        return;
    const QString iban = field.AsString().remove(' ').toUpper();
    if (!IsIban(iban))
        card.RefuseValue("IBANNO", Msg(30519, "Is not a valid IBAN."));
    // The field keeps the bare form: "tr12 3456" is stored as "TR123456". BankOfIban cuts by
    // position and would read the wrong digits if the spaces stayed.
    field.Set(iban);
}

// "102-01-001" gives "102-01-002"; empty when the main account has no number left.
static QString NextAccount(const QString& last, const char* main)
{
    static const QRegularExpression number("[0-9]+$");
    // For "102-01-001" the digits are "001" and the rest is "102-01-"; 1 + 1 gives "2", which is
    // filled up to "002". Keeping the width matters because the last account is found with max
    // over text, where "9" would stand behind "10".
    const QString digits = number.match(last).captured(),
                  next = last.chopped(digits.size())
        + QString::number(digits.toLongLong() + 1).rightJustified(digits.size(), '0');
    // A longer result means that the digits ran over: "102-01-999" would become "102-01-1000". A
    // code with no digits at its end, or no code at all, also grows by one character and gives
    // empty. The prefix test catches a step out of the main account, as from "102" to "103".
    return next.size() == last.size() && next.startsWith(main) ? next : QString();
}

// Each place of money has a ledger account of its own: the first of its main account that no other one has, else the
// next, which is opened under its name.
static void GiveLedgerAccount(
    TCardForm& card, const char* column, const char* name, const char* main, const char* taken)
{
    // An account that was typed or is stored already stays, so saving a card again does not move
    // it to another one.
    if (!card.Field(column).AsString().isEmpty())
        return;
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // One query brings both answers: the lowest account that is not taken, and the highest there
    // is. The text in taken becomes a subquery and has to leave out nulls, as both callers do: a
    // single null in it would make "not in" unknown for the accounts that are not listed, and none
    // would count as free. Without accounts under main, both values come back empty.
    const CachedRows accounts(
        database.run("select min(hesap_kodu) filter (where hesap_kodu not in (" + std::string(taken)
                + ")) as free, max(hesap_kodu) as last from muplan where agm = 'M' and hesap_kodu like $1 || '%'",
            {std::string(main)}));
    if (const QString free = accounts.Text("FREE"); !free.isEmpty())
        return card.Field(column).Set(free);
    const QString last = accounts.Text("LAST"), next = NextAccount(last, main);
    // Empty means that the numbers have run out or that main has no account to continue from. The
    // insert below takes next as it is, so control must not get past this refusal.
    if (next.isEmpty())
        card.RefuseValue(column, Msg(22, 167, "Must not be empty"));
    // Opening an account is asked for under the program of the ledger accounts, not that of this
    // card. The question comes after the search for a free one, so a user who may not open
    // accounts can still save cards while free accounts are left.
    if (!CheckDateLockForDate(lookups::Accounts.program, poRecord))
        card.RefuseValue(column, Msg(30560, "Other cards have all accounts of %1").arg(main));
    // The new account takes its group, type and other properties from the last one; just the code
    // and the name are its own. After "102-01-004" comes "102-01-005", with the name from the
    // card. The value and the statement are handed over together, because the field would
    // otherwise name an account that is not in the ledger.
    card.SetWithRow(column, next,
        {"insert into tblmuplan (hesap_kodu, hs_adi, agm, hs_grkod, calis_tip, calis_bag, hs_blkz, isletme_kodu,"
         " sube_kodu) select $1, $2, agm, hs_grkod, calis_tip, calis_bag, hs_blkz, isletme_kodu, sube_kodu"
         " from tblmuplan where hesap_kodu = $3",
            {next.toStdString(), card.Field(name).AsString().toStdString(), last.toStdString()}});
}

// What moved would stand in a currency that it never had.
static void KeepCurrency(TCardForm& card, const char* column, const std::string& movements, const char* key)
{
    // The text in movements is a table and "where" with a column, to which " = $1 limit 1" is
    // added, so it has to end with the column name. It is written into the statement as it stands
    // and must stay a constant of this file; the code of the card goes in as a parameter. Changed
    // is asked first and spares the query on most saves.
    if (card.Changed(column)
        && NeededSession()
               .Connection()
               .run("select 1 from " + movements + " = $1 limit 1", {card.Field(key).AsString().toStdString()})
               ->rows())
        card.RefuseValue(column, Msg(34080, "An account with movements keeps its currency."));
}

// Asks for movements as KeepCurrency does, but raises a doubt instead of a refusal, since a ledger
// account may change while documents exist. A card that had no account before has nothing to tell,
// hence the test of the stored value, which is also the account that the message names.
static void TellEarlierAccount(TCardForm& card, const char* column, const std::string& movements, const char* key)
{
    if (card.Changed(column) && !card.Stored(column).isEmpty()
        && NeededSession()
               .Connection()
               .run("select 1 from " + movements + " = $1 limit 1", {card.Field(key).AsString().toStdString()})
               ->rows())
        card.Doubt(column, Msg(30023, "Earlier documents stay on %1 until they are").arg(card.Stored(column)));
}

static QString BankOfIban(const QString& iban)  // "TR", two digits for checking, and the bank in five
{
    // Positions 4 to 8 hold the bank in five digits, and the cut starts at 5 because the bank
    // table is searched with four: "TR9900123..." gives "0123". Numbers of other countries give
    // empty, and so no bank is proposed for them.
    return iban.startsWith("TR") ? iban.mid(5, 4) : QString();
}

// What nobody has typed: the bank stands in the IBAN, also in one that is put right.
static void CheckBankAccount(TCardForm& card)
{
    // Comes first because the bank is cut out of the IBAN further down, and that needs the form
    // without spaces.
    CheckIban(card);
    KeepCurrency(card, "DOVIZTIPI", "tblbnkhestra where korheskodu", "KORHESKODU");
    TellEarlierAccount(card, "KORMUHKODU", "tblbnkhestra where korheskodu", "KORHESKODU");
    // True when the stored bank is the one that the old IBAN names and the user changed the IBAN
    // alone. With "0123" stored from the old number, a new one of bank "0456" brings "0456". A
    // stored bank that differs from its IBAN was chosen by somebody, and one typed just now counts
    // as changed; neither is replaced.
    const bool ofOldIban = card.Changed("IBANNO") && !card.Changed("TCMBBANKAKODU")
        && card.Stored("TCMBBANKAKODU") == BankOfIban(card.Stored("IBANNO"));
    if (card.Field("TCMBBANKAKODU").AsString().isEmpty() || ofOldIban) {
        const CachedRows bank(
            NeededSession().Connection().run("select bankakodu from tcmbanasabit where bankakodu = $1",
                {BankOfIban(card.Field("IBANNO").AsString()).toStdString()}));
        // The bank has to exist in the bank table before it is put on the card. If it does not, a
        // field that is filled stays as it is, and an empty one is refused.
        if (bank.Found())
            card.Field("TCMBBANKAKODU").Set(bank.Text("BANKAKODU"));
        else if (card.Field("TCMBBANKAKODU").AsString().isEmpty())
            card.RefuseValue("TCMBBANKAKODU", Msg(22, 167, "Must not be empty"));
    }
    // Stands last because it may open a new ledger account, which should not happen for a card
    // that one of the tests above turns down.
    GiveLedgerAccount(
        card, "KORMUHKODU", "ACIKLAMA", "102", "select kormuhkodu from tblbnkhessabit where kormuhkodu is not null");
}

// Looks at the lines alone, since this card has no fields besides its key. A line needs an IBAN or
// an account number, and not more than one line may be proposed for transfers.
static void CheckCustomersAccounts(TCardForm& card)
{
    int proposed = 0;
    for (int line = 0; line < card.Lines().Count(); line++) {
        const QString iban = card.Lines().Value(line, "IBANNO").toString();
        if (!IsIban(iban))
            card.Lines().Refuse(line, "IBANNO", Msg(30519, "Is not a valid IBAN."));
        if (iban.isEmpty() && card.Lines().Value(line, "BANKAHESNO").toString().isEmpty())
            card.Lines().Refuse(line, "IBANNO", Msg(22, 167, "Must not be empty"));
        // The counter is raised after it is read, and only for ticked lines: the first tick reads
        // 0 and passes, the second reads 1 and is refused. A customer without a proposed account
        // is accepted.
        if (card.Lines().Value(line, "DEFAULTMU").toString() == "E" && proposed++)
            card.Lines().Refuse(line, "DEFAULTMU", Msg(34860, "One account is proposed for transfers."));
    }
}

static void CheckCompanyCard(TCardForm& card)
{
    // What is stored has been through KartNoKodla already. Without the test, each save of the card
    // would send it through once more.
    if (card.Changed("KRTNUMARA"))
        card.Field("KRTNUMARA").Set(KartNoKodla(card.Field("KRTNUMARA").AsString()));
    // A tick makes another field necessary, which .required in the definition cannot say because
    // it holds whatever the tick is.
    const auto needs = [&](const char* tick, const char* field) {
        if (card.Field(tick).AsString() == "E" && card.Field(field).AsString().isEmpty())
            card.RefuseValue(field, Msg(22, 167, "Must not be empty"));
    };
    needs("EKKART", "BAGLIKARTNO");
    needs("C_YEDEK1", "V_YEDEK1");
    // A card ticked as EKKART needs no days of its own. For others both must be above 0; the upper
    // limits of 31 and 60 stand in the definition.
    for (const char* day : {"HESKESIMGUNU", "ODEMEGUNU"})
        if (card.Field("EKKART").AsString() != "E" && card.Field(day).AsInteger() <= 0)
            card.RefuseValue(day, Msg(22, 167, "Must not be empty"));
}

static void CheckCardContract(TCardForm& card)
{
    // The last day may stay open, so null is tested before the dates are compared; an empty date
    // must not count as one before BASTAR.
    if (!card.Field("BITTAR").IsNull() && card.Field("BITTAR").AsDateTime() < card.Field("BASTAR").AsDateTime())
        card.RefuseValue("BITTAR", Msg(30700, "Lies before the first day."));
    TCardLines& terms = card.Lines();
    const auto number = [&](int line, const char* column) { return terms.Value(line, column).toInt(); };
    for (int line = 0; line < terms.Count(); line++) {
        // Equal numbers pass, so a line may stand for one number of instalments, as 3 to 3. An
        // empty number counts as 0.
        if (number(line, "TAKSITBIT") < number(line, "TAKSITBAS"))
            terms.Refuse(line, "TAKSITBIT", Msg(34861, "Is less than the first number."));
        for (int other = 0; other < line; other++)
            if (number(line, "TAKSITBAS") <= number(other, "TAKSITBIT")
                && number(other, "TAKSITBAS") <= number(line, "TAKSITBIT"))
                terms.Refuse(line, "TAKSITBAS", Msg(30803, "Stands in line %1 already.").arg(other + 1));
    }
}

static void CheckCashRegister(TCardForm& card)
{
    // Currency 0 is the initial value and counts as none chosen, so a register that is ticked for
    // foreign currency needs another number.
    if (card.Field("DOVIZLI").AsString() == "E" && !card.Field("DOVIZTIPI").AsInteger())
        card.RefuseValue("DOVIZTIPI", Msg(22, 167, "Must not be empty"));
    // The tick and the currency are both kept once there are movements, because taking the tick
    // away would change what the amounts mean just as much as another currency.
    for (const char* column : {"DOVIZLI", "DOVIZTIPI"})
        KeepCurrency(card, column, "kasa where ksmas_kod", "KSMAS_KOD");
    TellEarlierAccount(card, "MUH_KOD", "kasa where ksmas_kod", "KSMAS_KOD");
    GiveLedgerAccount(card, "MUH_KOD", "KSMAS_NAME", "100", "select muh_kod from tblkasamas where muh_kod is not null");
}

// A .usedIn entry names a table and the columns that hold the key, in the order of .keys: a branch
// is found by "BANKAKODU SUBEKODU". Where a table stores INCKEYNO instead of the code, a join
// leads back to the code, as for the deductions. The customer's accounts have one table for card
// and lines, so the group is empty and the lines hold the data. The lines of a card contract carry
// its code and first day, matching its two keys.
std::vector<TCardDef> MoneyCards()
{
    using namespace lookups;
    // Static, since the definitions point to them after the return. The cards take program and
    // table from the same lookups, so a card and the search for it cannot drift apart. A company
    // card also looks up its own kind, for BAGLIKARTNO.
    static constexpr TCardLookup deductions{"BNKKSTMAS", "KSTKODU", "ACIKLAMA", {37, 991}, "KSTKODU"},
        companyCards{"KRTMASFIRMA", "KRTKODU", "ACIKLAMA", {37, 990}, "KRTKODU", "", true};
    // Shared by the day rules of BLOKAJGUN and VADEGUN, so that both offer the same four choices.
    static const std::vector<TCardChoice> dayRules{{"0", 34862}, {"1", 34863}, {"2", 34864}, {"3", 34865}};
    // clang-format off
    return {
        {.program = Banks.program, .name = "BankaFrm", .title = 30500, .table = Banks.table,
            .keys = {{.column = "BANKAKODU", .label = 30504}},
            .groups = {{0, 0, {{.column = "BANKAADI", .label = 30505, .chars = 40, .required = true}}}},
            .usedIn = {{"TCMBSUBESABIT", "BANKAKODU"}, {"TBLBNKHESSABIT", "TCMBBANKAKODU"}, {"TBLCABNKSABIT", "BANKAKODU"}}},
        {.program = BankBranches.program, .name = "BankaSubeFrm", .title = 30501, .table = BankBranches.table,
            .keys = {{.column = "BANKAKODU", .label = 30504, .lookup = &Banks}, {.column = "SUBEKODU", .label = 30506}},
            .groups = {{0, 0, {
                {.column = "SUBEADI", .label = 30507, .chars = 40, .required = true},
                {.column = "SEHIRADI", .label = 30110},
                {.column = "ULKEADI", .label = 30508},
                {.column = "SWIFTCODE", .label = 30509},
                {.column = "DURUM", .label = 30510, .choices = {{"0", 539}, {"1", 538}}, .initial = "0"}}}},
            .usedIn = {{"TBLBNKHESSABIT", "TCMBBANKAKODU TCMBSUBEKODU"}, {"TBLCABNKSABIT", "BANKAKODU SUBEKODU"}}},
        {.program = BankAccounts.program, .name = "BankaHesapFrm", .title = 30502, .table = BankAccounts.table,
            .ofBranch = true, .codesOfCompany = true,
            .keys = {{.column = "KORHESKODU", .label = 30197, .linkName = BankAccounts.control}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "IBANNO", .label = 30518, .chars = 34},
                {.column = "HESAPTIPI", .label = 30247, .choices = {{"0", 30511}, {"1", 30512}, {"7", 30513},
                    {"14", 30514}, {"19", 30515}}, .initial = "0"},
                {.column = "DOVIZTIPI", .label = 30132, .lookup = &Currencies, .initial = "0"},
                {.column = "KORMUHKODU", .label = 30129, .lookup = &Accounts}}},
                {0, 30516, {
                {.column = "TCMBBANKAKODU", .label = 30504, .lookup = &Banks},
                {.column = "TCMBSUBEKODU", .label = 30506, .lookup = &BankBranches, .groupField = "TCMBBANKAKODU"},
                {.column = "BANKAHESNO", .label = 30517},
                {.column = "BANKAMUSTERINO", .label = 30520}}},
                {0, 0, {
                {.column = "DURUM", .label = 30510, .choices = {{"0", 539}, {"1", 538}}, .initial = "0"},
                {.column = "KILIT", .label = 30161, .tick = true}}}},
            .usedIn = {{"TBLBNKHESTRA", "KORHESKODU"}, {"TBLBNKLOGTRA", "KORHESKODU"}, {"TBLKRTSOZMAS", "BANKAKORHESKODU"},
                {"TBLKRTMAS", "KORBANKAKODU"}},
            .check = CheckBankAccount},
        {.program = CashRegisters.program, .name = "KasaTanimFrm", .title = 30503, .table = CashRegisters.table,
            .ofBranch = true,
            .keys = {{.column = "KSMAS_KOD", .label = 30197, .linkName = CashRegisters.control}},
            .groups = {{0, 0, {
                {.column = "KSMAS_NAME", .label = 30196, .chars = 40, .required = true},
                {.column = "MUH_KOD", .label = 30129, .lookup = &Accounts},
                {.column = "DOVIZLI", .label = 30521, .tick = true},
                {.column = "DOVIZTIPI", .label = 30132, .lookup = &Currencies, .initial = "0"}}},
                {0, 30154, {
                {.column = "KONTROLTURU", .label = 30522, .choices = {{"H", 30523}, {"E", 30524}, {"L", 30525},
                    {"G", 30526}}, .initial = "H"},
                {.column = "GELIRLIMTUTAR", .label = 30527, .nds = ndstTutar},
                {.column = "GIDERLIMTUTAR", .label = 30528, .nds = ndstTutar},
                {.column = "KONTROLPOLITIKA", .label = 30215, .choices = {{"U", 4008}, {"D", 30199}}, .initial = "U"}}}},
            .usedIn = {{"TBLKASA", "KSMAS_KOD"}, {"TBLFATUIRS", "KS_KODU"}, {"TBLSIPAMAS", "KS_KODU"},
                {"TBLTEKLIFMAS", "KS_KODU"}, {"TBLMUSTAHSI", "KASA_KODU"}, {"TBLTAHSILAT", "KASA_KOD"},
                {"TBLODEME", "KASA_KOD"}},
            .check = CheckCashRegister},

        {.program = {5, 83}, .name = "CariBankaFrm", .title = 34866, .table = "CABNKSABIT",
            .keys = {{.column = "CARIKODU", .label = 30106, .lookup = &Customers, .linkName = "CARI_KOD"}},
            .groups = {{}},
            .check = CheckCustomersAccounts,
            .lines = {{.table = "CABNKSABIT", .keys = {"CARIKODU"}, .fields = {
                {.column = "IBANNO", .label = 30518, .chars = 32, .grouped = true, .once = true},
                {.column = "BANKAKODU", .label = 30504, .chars = 8, .lookup = &Banks, .named = true},
                {.column = "SUBEKODU", .label = 30506, .chars = 8},
                {.column = "BANKAHESNO", .label = 30517, .once = true},
                {.column = "DEFAULTMU", .label = 34867, .chars = 10, .tick = true},
                {.column = "DURUM", .label = 30510, .chars = 8, .choices = {{"0", 539}, {"1", 538}}, .initial = "0"}}}}},
        {.program = companyCards.program, .name = "FirmaKartFrm", .title = 34868, .table = companyCards.table,
            .ofBranch = true,
            .keys = {{.column = "KRTKODU", .label = 30197}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "KRTNUMARA", .label = 34869, .chars = 20},
                {.column = "KREDIKARTBANKAHES", .label = 34870, .required = true, .lookup = &BankAccounts},
                {.column = "VERILENPERSONEL", .label = 34871}}},
                {0, 34872, {
                {.column = "HESKESIMGUNU", .label = 34873, .chars = 6, .most = 31, .initial = "1"},
                {.column = "ODEMEGUNU", .label = 34874, .chars = 6, .most = 60, .initial = "10"},
                {.column = "KARTLIMITI", .label = 34875, .nds = ndstTutar},
                {.column = "LIMITKONTROL", .label = 34876, .tick = true}}},
                {0, 0, {
                {.column = "EKKART", .label = 34877, .tick = true},
                {.column = "BAGLIKARTNO", .label = 34878, .lookup = &companyCards},
                {.column = "C_YEDEK1", .label = 34879, .tick = true},
                {.column = "V_YEDEK1", .label = 34880, .lookup = &Accounts}}}},
            .usedIn = {{"TBLODEME", "KRTKODU"}, {"TBLKARTODEMETRA", "KARTKODU"}, {"TBLKRTMASFIRMA", "BAGLIKARTNO"}},
            .check = CheckCompanyCard},
        {.program = deductions.program, .name = "BankaKesintiFrm", .title = 34881, .table = deductions.table,
            .keys = {{.column = "KSTKODU", .label = 30197}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "KSTORANI", .label = 34882, .chars = 10, .nds = ndstOran, .required = true, .most = 100},
                {.column = "KSTZAMANI", .label = 34883, .choices = {{"0", 34884}, {"1", 34885}}, .initial = "1"},
                {.column = "MASRAFMUHKODU", .label = 34886, .required = true, .lookup = &Accounts},
                {.column = "TAHAKKUKMUHKODU", .label = 34887, .required = true, .lookup = &Accounts},
                {.column = "I_YEDEK1", .label = 30461, .choices = {{"0", 30760}, {"1", 30761}}, .initial = "0"}}}},
            .usedIn = {{"TBLKRTSOZKST S JOIN TBLBNKKSTMAS K ON K.INCKEYNO = S.BNKKSTINCKEYNO", "K.KSTKODU"}}},
        {.program = {37, 42}, .name = "KartSozlesmeFrm", .title = 34888, .table = "KRTSOZMAS",
            .ofBranch = true,
            .keys = {{.column = "SOZKOD", .label = 30197, .linkName = "SOZLESMENO"}, {.column = "BASTAR", .label = 30584}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "BANKAKORHESKODU", .label = 34870, .required = true, .lookup = &BankAccounts},
                {.column = "BITTAR", .label = 30713}}}},
            .usedIn = {{"(SELECT * FROM TBLTAHSILAT WHERE TAHTIP = 1) T", "SOZKODU"}},
            .check = CheckCardContract,
            .lines = {{.table = "KRTSOZTRA", .keys = {"SOZLESMEKODU", "SOZLESMETARIHI"}, .fields = {
                {.column = "TAKSITBAS", .label = 34889, .chars = 8, .once = true},
                {.column = "TAKSITBIT", .label = 34890, .chars = 8, .required = true},
                {.column = "TAHSILATSEKLI", .label = 34891, .chars = 14, .choices = {{"0", 34892}, {"1", 34893}}, .initial = "0"},
                {.column = "BLOKAJGUN", .label = 34894, .chars = 8},
                {.column = "BLOKAJGUNILAVEGUN", .label = 34895, .chars = 14, .choices = dayRules, .initial = "1"},
                {.column = "VADEGUN", .label = 34896, .chars = 8},
                {.column = "VADEGUNILAVEGUN", .label = 34897, .chars = 14, .choices = dayRules, .initial = "1"},
                {.column = "F_YEDEK1", .label = 34898, .chars = 8, .nds = ndstMiktar},
                {.column = "VADEATLAMA", .label = 34899, .chars = 8},
                {.column = "KESINTILER", .label = 34881, .chars = 16, .lookup = &deductions, .several = true}},
                .usedIn = {{"TBLTAHSILAT", "KRTSOZTRAINCKEYNO"}}}}}};
    // clang-format on
}
