/*
 * Lists the movements of customer accounts as TGridKayit rows with their closed and open amounts.
 * The listing functions fill a TRowQuery with side, conditions and sorting and hand it to
 * TOpenRowReader, which makes one SQL statement of it, runs it on construction and converts the
 * cells in Read. The reader keeps a reference to the query and string views into the result, so
 * both must outlive the reading. Cells are found by position alone: the select list in Statement
 * and the reads in Row have to change together.
 */
#include "module/banking/engine/open_items/open_rows.h"
#include "module/banking/engine/open_items/matching.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/key_list.h"
#include "module/ui/approval/process.h"
#include <charconv>
#include <map>

namespace {
// One own row with this project is enough for ListCounterRows to drop its project condition.
const QString kUndeterminedProject = "99999999";
const char* const kClosedOfRow = "Coalesce(CAHAR.KAPATILMIS_TUTAR, 0)";

SqlPiece SideColumn(bool debit) { return {debit ? "CAHAR.BORC" : "CAHAR.ALACAK"}; }
QString DateColumn(TRowDate date) { return date == TRowDate::Due ? "CAHAR.VADE_TARIHI" : "CAHAR.TARIH"; }

// A foreign currency is that of a row only on an account that is kept in one.
SqlPiece RowCurrency() { return {Sql("Case When %1 Then CAHAR.DOVIZ_TURU Else 0 End", SqlPiece{kForeignMovement})}; }

QString OpenAmount(bool debit) { return OpenItemAmount(debit) + " - " + kClosedOfRow; }

// Less than a kuruş counts as closed.
QString StateCondition(const QString& open, TBalanceState state)
{
    // With 99.995 of 100 closed, 0.005 is left and the row is closed. A row closed 5 too far is
    // closed as well, since -5 < 0.01, unless the caller passes the absolute value.
    return state == TBalanceState::All ? QString() : open + (state == TBalanceState::Open ? " >= 0.01" : " < 0.01");
}

struct TRowQuery {
    bool debit;
    TFilterConditions where;
    TRowDate sortedBy = TRowDate::Due;
    QString order{};         // SQL, in its place
    bool storedDays = true;  // payment days as the row has them; else, and without them, from its two dates
    // ListClosedAgainst replaces both: the closed amount then comes from the joined pair, not from
    // the row's own total.
    QString closed = kClosedOfRow, join{};
};

// A customer may have tens of thousands of rows: columns are read by their place, and what repeats is made once. A text
// or a date that the row above has, too, is shared with it.
class TOpenRowReader {
public:
    // Members are set in the order of their declaration. Statement() already reads query while
    // result is being made, so query must stay declared before result.
    explicit TOpenRowReader(const TRowQuery& wanted) : query(wanted), result(Database().run(Statement().toStdString()))
    {}

    TOpenRows Read()
    {
        TOpenRows rows;
        rows.reserve(result->rows());
        for (at = 0; at < result->rows(); at++)
            rows.push_back(Row());
        if (query.order.isEmpty())
            SortByDate(rows);
        return rows;
    }
private:
    // Most rows were written in the order of their days, which costs less to see here than to sort in the database.
    void SortByDate(TOpenRows& rows) const
    {
        // Compared from left to right: false sorts before true, so dated rows lead, then the
        // earlier day, then the lower key. Rows 8 and 5 of the same day come out as 5, 8.
        const auto place = [&](const std::unique_ptr<TGridKayit>& row) {
            const QDate day = (query.sortedBy == TRowDate::Due ? row->VadeTarihi : row->Tarih).date();
            return std::tuple(!day.isValid(), day, row->IncKeyNo);  // those without a date come last
        };
        if (!std::ranges::is_sorted(rows, {}, place))
            std::ranges::sort(rows, {}, place);
    }

    QString Statement() const
    {
        // A row belongs to the wanted side if that side's column is above zero; null or zero
        // leaves it out. An order given by the caller gets the key as its last term, so that ties
        // are settled as in SortByDate.
        return Sql("Select CAHAR.INC_KEY_NUMBER, %1, %2, %3, CAHAR.TARIH,"
                   " CAHAR.VADE_TARIHI, CAHAR.ODEME_GUNU, CAHAR.CARI_KOD, CAHAR.BELGE_NO, %8 ACIKLAMA,"
                   " CAHAR.PROJE_KODU, CAHAR.RAPOR_KODU2, CAHAR.PLASIYER_KODU, CAHAR.ENT_REF_KEY, CAHAR.HAREKET_TURU,"
                   " CAHAR.SUBE_KODU, CAHAR.BAGLANTI_NO"
                   " From TBLCAHAR CAHAR Join TBLCASABIT C On C.CARI_KOD = CAHAR.CARI_KOD %4"
                   " Where %5 > 0 And %6%7",
            SqlPiece{OpenItemAmount(query.debit)}, SqlPiece{query.closed}, RowCurrency(), SqlPiece{query.join},
            SideColumn(query.debit), query.where.Text(),
            SqlPiece{query.order.isEmpty() ? QString() : " Order By " + query.order + ", CAHAR.INC_KEY_NUMBER"},
            WFObjProcess::MarkedDescription("CAHAR"));
    }

    std::unique_ptr<TGridKayit> Row()
    {
        auto row = std::make_unique<TGridKayit>();
        column = 0;
        row->BA = query.debit ? 'B' : 'A';
        row->IncKeyNo = Next<int>();
        // Declarators are evaluated from left to right, so the amount is read before the closed
        // part, as the select list has them.
        const double amount = Next<double>(), closed = Next<double>();
        (query.debit ? row->Borc : row->Alacak) = RoundToDecimals(amount, decimals);
        row->KapatilmisTutar = RoundToDecimals(closed, decimals);
        // Rounded once, from the unrounded figures. At two decimals, 10.004 less 3.006 gives 6.998
        // and so 7.00; the rounded parts 10.00 and 3.01 would give 6.99.
        row->Bakiye = RoundToDecimals(static_cast<long double>(amount) - closed, decimals);
        row->DovTip = Next<int>();
        const TDay &recorded = NextDay(recordedAbove), &due = NextDay(dueAbove);
        row->Tarih = recorded.time;
        row->VadeTarihi = due.time;
        const int days = Next<int>();
        // Zero stored days count as none. From 1 March to 31 March makes 30; if either date is
        // missing, daysTo gives 0.
        row->VadeGunu = query.storedDays && days ? days : int(recorded.date.daysTo(due.date));
        // Texts and slots are paired by position: another text in this list needs another slot in
        // textsAbove and another column in the select.
        TAbove<QString>* above = textsAbove;
        for (QString* text : {&row->CariKod, &row->BelgeNo, &row->Aciklama, &row->ProjeKodu, &row->RaporKodu2,
                 &row->PlasiyerKodu, &row->EntRefKey})
            *text = Next(*above++, [](std::string_view cell) { return QString::fromUtf8(cell); });
        const std::string_view kind = NextCell();
        row->HareketTuru = kind.empty() ? QChar() : QChar(kind[0]);
        row->SubeKodu = Next<int>();
        row->BaglantiNo = Next<int>();
        AddWords(*row);
        return row;
    }

    void AddWords(TGridKayit& row)
    {
        row.BelgeTipi = Remembered(kinds, row.HareketTuru, BelgeTipiGetir);
        row.DovIsim = Remembered(currencies, row.DovTip, DovizIsmiGetir);
        if (row.KapatilmisTutar != 0)
            row.KapatilmisTutarGosterim = FormatNDSValue(row.KapatilmisTutar, decimals, zeros);
    }

    struct TDay {
        QDate date;
        QDateTime time;
    };
    template <class V> struct TAbove {  // a column's value in the row above
        std::string_view cell;
        V value;
    };
    template <class V> const V& Next(TAbove<V>& above, const auto& make)
    {
        // Before the first row a slot holds an empty cell and a default value, so a column that
        // starts empty yields an empty text or an invalid date without calling make. The reference
        // returned holds until the next call for the same slot.
        if (const std::string_view cell = NextCell(); cell != above.cell)
            above = {cell, make(cell)};
        return above.value;
    }
    const TDay& NextDay(TAbove<TDay>& above)
    {
        // The slot catches a day equal to the one in the row above, the map one met earlier in
        // either date column. The first ten characters count: 2024-03-15 00:00:00 is read as
        // 2024-03-15.
        return Next(above, [this](std::string_view cell) {
            return Remembered(dates, cell, [](std::string_view text) {
                const QDate day = QDate::fromString(QString::fromUtf8(text.substr(0, 10)), Qt::ISODate);
                return TDay{day, QDateTime(day, QTime(0, 0))};
            });
        });
    }
    std::string_view NextCell() { return result->text(at, column++).value_or(""); }
    template <class T> T Next()
    {
        const std::string_view text = NextCell();
        T value{};
        // Where there is no number to read, from_chars leaves the value at 0; this is how null and
        // empty cells become 0.
        std::from_chars(text.data(), text.data() + text.size(), value);
        return value;
    }
    template <class K, class V> static const V& Remembered(std::map<K, V>& known, const K& key, const auto& make)
    {
        // References into a std::map stay good while more is added, so callers may hold on to
        // them.
        const auto found = known.find(key);
        return found != known.end() ? found->second : known.emplace(key, make(key)).first->second;
    }

    const TRowQuery& query;
    const std::unique_ptr<db::Result> result;
    const int decimals = OpenItemDecimals();
    const TNDSOndalikTipi zeros = GetNDSOndalikTipi();
    size_t at = 0, column = 0;
    TAbove<QString> textsAbove[7];
    TAbove<TDay> recordedAbove, dueAbove;
    std::map<std::string_view, TDay> dates;
    std::map<QChar, QString> kinds;
    std::map<int, QString> currencies;
};

QString OneOfValues(const char* column, const QStringList& values)
{
    return values.isEmpty() ? QString() : Sql("%1 In %2", SqlPiece{column}, values);
}

QString OneOfCurrencies(const QList<int>& currencies)
{
    return currencies.isEmpty() ? QString() : RowCurrency().text + " In " + KeyList(currencies);
}

QString CurrencyCondition(const QStringList& currencies)
{
    QList<int> numbers;
    // Expects bare numbers such as "1": toInt makes 0 of other text, "1-USD" included.
    for (const QString& currency : currencies)
        numbers += currency.toInt();
    return OneOfCurrencies(numbers);
}

// The head office closes for its branches; a branch its own rows, and all of customers whose accounts it keeps.
QString OfOpenBranches()
{
    if (NeededSession().Company().MerkezMi)
        return "CAHAR.SUBE_KODU In (Select SUBE_KODU From RAPORSUBELER)";
    return Sql("CAHAR.SUBE_KODU = %1 Or Exists (Select From TBLCASABITEK E Where E.CARI_KOD = CAHAR.CARI_KOD"
               " And E.I_YEDEK1 = %1)",
        NeededSession().Branch());
}

// The key of an invoice's row has its kind in the third place.
QString NoExchangeDifference(const QStringList& customers)
{
    // The list of customers restricts nothing further, as ListCustomerRows puts the same one on
    // CAHAR; it narrows the invoices to look through.
    return Sql("Not Exists (Select 1 From TBLFATUIRS F Where F.CARI_KODU In %1 And F.EXTERNALREFID Like %2"
               " And F.SUBE_KODU = CAHAR.SUBE_KODU And F.CARI_KODU = CAHAR.CARI_KOD And F.FATIRS_NO = CAHAR.BELGE_NO"
               " And F.FTIRSIP = Substring(CAHAR.ENT_REF_KEY, 3, 1))",
        customers, "%fgKurFarkiFat%");
}

// A foreign row that lacks its foreign amount is judged by its lira.
TRowQuery DocumentSide(const TDocumentRows& document, bool debit)
{
    TRowQuery query{.debit = debit, .where = {}, .sortedBy = document.SortedBy, .storedDays = false};
    query.where.Add(Sql("CAHAR.CARI_KOD = %1", document.Customer));
    // A foreign row of 500 lira with no foreign amount and nothing closed is open, since 500 - 0
    // >= 0.01. No absolute value is taken here, so a row closed too far does not pass as open.
    if (document.State != TBalanceState::All)
        query.where.Add(Sql("%1 Or (%2 And Coalesce(CAHAR.DOVIZ_TUTAR, 0) = 0 And %3)",
            SqlPiece{StateCondition(OpenAmount(debit), document.State)}, SqlPiece{kForeignMovement},
            SqlPiece{StateCondition(SideColumn(debit).text + " - " + kClosedOfRow, document.State)}));
    return query;
}
}

TOpenRows ListCustomerRows(const TCustomerRowFilter& filter, bool debit)
{
    TRowQuery query{.debit = debit, .where = {}, .sortedBy = filter.SortedBy, .order = filter.Order};
    // The state is judged by the absolute open amount: a row closed 5 too far is listed among the
    // open ones, unlike in DocumentSide.
    query.where.Add(Sql("CAHAR.CARI_KOD In %1", filter.Customers))
        .Add(OfOpenBranches())
        .Add(debit ? NoExchangeDifference(filter.Customers) : QString())
        .Equal("CAHAR.RAPOR_KODU2", filter.RaporKodu2)
        .Add(CurrencyCondition(filter.Currencies))
        .Add(OneOfValues("CAHAR.PROJE_KODU", filter.Projects))
        .Add(OneOfValues("CAHAR.PLASIYER_KODU", filter.Salespeople))
        .Within(DateColumn(filter.RangeOf), filter.Range)
        .Add(StateCondition("Abs(" + OpenAmount(debit) + ')', filter.State))
        .Add(filter.Restriction);
    return TOpenRowReader(query).Read();
}

TOpenRows ListDocumentRows(const TDocumentRows& document)
{
    TRowQuery query = DocumentSide(document, document.Debit);
    query.where.Add("CAHAR.INC_KEY_NUMBER In " + KeyList(document.Keys));
    return TOpenRowReader(query).Read();
}

TOpenRows ListCounterRows(const TDocumentRows& document, const TOpenRows& own)
{
    // The document gives customer, state and sorting; its keys play no part on this side. If own
    // is empty, the project, contract and currency conditions all drop out.
    QStringList projects;
    QList<int> currencies;
    for (const auto& row : own) {
        projects += row->ProjeKodu.trimmed();
        currencies += row->DovTip;
    }
    projects.removeDuplicates();
    TRowQuery query = DocumentSide(document, !document.Debit);
    // A null project would match no In list, hence the Coalesce.
    if (ClosesByProject() && !projects.contains(kUndeterminedProject))
        query.where.Add(OneOfValues("Coalesce(CAHAR.PROJE_KODU, '')", projects));
    // The first own row speaks for all of them; a contract number of 0 sets no condition.
    if (!own.empty() && own.front()->BaglantiNo > 0)
        query.where.Add(Sql("CAHAR.BAGLANTI_NO = %1", own.front()->BaglantiNo));
    if (ClosesByCurrency())
        query.where.Add(OneOfCurrencies(currencies));
    // Without Coalesce, a row that has no description would compare as null and drop out.
    query.where.Add(Sql("Coalesce(CAHAR.ACIKLAMA, ' ') <> %1", Msg(-6974, "EXCHANGE DIFFERENCE INVOICE")));
    return TOpenRowReader(query).Read();
}

TOpenRows ListClosedAgainst(const TGridKayit& row)
{
    // This is the side of the rows to be listed. For a credit with key 7, the pairs with
    // P.ALACAKNO = 7 are taken, each joined to its debit through P.BORCNO, with P.TUTAR as the
    // closed amount. A debit of 100 that this pair closes by 30 shows 70 open, whatever other
    // pairs have closed.
    const bool debit = !row.IsDebit();
    TRowQuery query{.debit = debit,
        .where = {},
        .closed = debit ? "P.TUTAR" : "P.TUTAR_ALACAK",
        .join = Sql("Join OZELHESAP P On %1 = CAHAR.INC_KEY_NUMBER", SqlPiece{debit ? "P.BORCNO" : "P.ALACAKNO"})};
    query.where.Add(Sql("%1 = %2", SqlPiece{debit ? "P.ALACAKNO" : "P.BORCNO"}, row.IncKeyNo));
    return TOpenRowReader(query).Read();
}

bool KapatilacakHareketVar(const TDocumentRows& document)
{
    const TItemCustomer customer = TItemCustomer::Read(document.Customer);
    const TOpenRows own = customer.KeepsItems ? ListDocumentRows(document) : TOpenRows();
    if (own.empty())
        return false;
    // Rows that were closed too far count against it.
    const QString currency = ClosesByCurrency() ? " And " + OneOfCurrencies({own.front()->DovTip}) : QString();
    // The sum spans that whole side of the account, not just the document's keys. An open row of
    // 100 beside one closed 100 too far makes 0, and the answer is no.
    const QString sum = Sql(
        "Select Sum(%1) As ACIK From TBLCAHAR CAHAR Join TBLCASABIT C On C.CARI_KOD = CAHAR.CARI_KOD"
        " Where CAHAR.CARI_KOD = %2 And %3 > 0%4",
        SqlPiece{OpenAmount(document.Debit)}, document.Customer, SideColumn(document.Debit), SqlPiece{currency});
    return CachedRows(Database().run(sum.toStdString())).Float("ACIK") > 0;
}

TItemCustomer TItemCustomer::Read(const QString& code)
{
    const CachedRows card(Database().run(
        "Select CARI_ISIM, HESAPTUTMASEKLI, DOVIZ_TIPI, CM_BORCT, CM_ALACT, DOVIZLIMI From CASABIT Where CARI_KOD = $1",
        {code.toStdString()}));
    return {.Found = card.Found(),
        .KeepsItems = card.Flag("HESAPTUTMASEKLI") == 'K',
        .Foreign = card.IsOn("DOVIZLIMI"),
        .Name = card.Text("CARI_ISIM"),
        .Currency = card.Integer("DOVIZ_TIPI"),
        .Debit = card.Float("CM_BORCT"),
        .Credit = card.Float("CM_ALACT")};
}

QString DovizIsmiGetir(int currency)
{
    const QString name = CurrencyNameOf(currency);
    return QString::number(currency) + (name.isEmpty() ? name : '-' + name);
}

QString BelgeTipiGetir(QChar kind)
{
    // The captions are numbered in one run: 'C' gives 487 + 2 = 489, and 'L' ends at 498. Other
    // kinds, the null one included, have an empty caption.
    constexpr int firstCaption = 487;
    return kind >= 'A' && kind <= 'L' ? GetModuleMessageText(firstCaption + kind.unicode() - 'A', 5) : QString();
}
