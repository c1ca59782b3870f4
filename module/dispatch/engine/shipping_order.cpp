// The header of a shipping order, its number, and its reading.
#include "module/dispatch/engine/shipping_order.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_series.h"

// The reason is kept beside the text, so a handler can react to the kind of refusal without
// reading the message.
EQuantityRefused::EQuantityRefused(TKontrolHataTipi why)
    : EKorvanWarning(KontrolHataMetni(why).toStdString()), kind(why)
{}

ESourceNotOpen::ESourceNotOpen() : EKorvanWarning(Msg(2836, "The line was not saved").toStdString()) {}

ENotInStock::ENotInStock(const QString& stock) : EKorvanWarning((stock + ' ' + InvoiceText(5288)).toStdString()) {}

QString TShippingOrder::Where() const
{
    // Fits both TBLSEVKMAS and TBLSEVKTRA, which share these columns. It follows the number in
    // Ust, so it must be built after StoreNewHeader has settled that number.
    return Sql("SUBE_KODU = %1 And TIP = %2 And BELGENO = %3", NeededSession().Branch(), int(Tip), Ust.BELGENO);
}

// ---- Numbers

static QChar SeriesKindOf(TSevkTip tip) { return tip == stSevk ? 'S' : 'Y'; }
static bool IsSeriesLetter(QChar series) { return series >= 'A' && series <= 'Z'; }

static QString SeriesRow(TSevkTip tip, QChar series)
{
    // All series that are not a letter from A to Z share the one row with an empty SERI; a
    // comparison with = would not find it.
    return Sql("SUBE_KODU = %1 And TIP = %2 And ", NeededSession().Branch(), SeriesKindOf(tip))
        + (IsSeriesLetter(series) ? Sql("SERI = %1", series) : "SERI Is Null");
}

// A number belongs to one document of the company, whichever branch has it.
QString TShippingOrder::FreeNumber(const QString& wanted) const
{
    TXQuery q;
    // The wanted number must not be empty, as its first character decides the series. The branch
    // is left out of both queries on purpose, since the number must be free in all of them.
    if (!q.RecSQL(Sql("Select BELGENO From TBLSEVKMAS Where TIP = %1 And BELGENO = %2", int(Tip), wanted)))
        return wanted;
    // Numbers that end in a letter cannot be counted on from, so they are not considered for the
    // highest.
    q.RecSQL(Sql("Select Max(BELGENO) From TBLSEVKMAS Where TIP = %1 And Substr(BELGENO, 1, 1) = %2"
                 " And Right(BELGENO, 1) Between '0' And '9'",
        int(Tip), wanted.front()));
    const QString last = q.Fields(0).AsString();
    // The first character is kept and the rest filled up to 14 places before counting on: A12
    // becomes A, twelve zeros and 12, and the next number ends in 13.
    return IncBelgeNo15(wanted.left(1) + PadLeftChar(last.mid(1), 14, '0'));
}

QString TShippingOrder::NextNumber(QChar series) const
{
    TXQuery q;
    const bool used = q.RecSQL("Select NUMARA From TBLFATUNO Where " + SeriesRow(Tip, series));
    // A series without a counter starts from its character and 14 zeros, so the first number is
    // the one after that.
    QString next = IncBelgeNo15(used ? q.Fields(0).AsString() : series + QString(14, '0'));
    // The counter can lag behind numbers typed by hand, so the result is checked against the
    // stored documents. This is a proposal; StoreNewHeader checks it again when the document is
    // written.
    return FreeNumber(next.startsWith(' ') ? next.replace(0, 1, '0') : next);
}

void TShippingOrder::KeepLastNumber()
{
    if (!Ust.BELGENO.back().isDigit())  // no number follows it
        return;
    // Without series in the parameters all numbers count in the row with the empty SERI, which the
    // character 0 leads to, whatever the number begins with.
    const QChar series = Prm.FATURADA_SERI_VARMI == 'E' ? Ust.BELGENO.front() : QChar('0');
    const QString row = SeriesRow(Tip, series);
    TXQuery q;
    if (q.RecSQL("Select NUMARA From TBLFATUNO Where " + row))
        q.Execute(Sql("Update TBLFATUNO Set NUMARA = %1 Where %2", Ust.BELGENO, SqlPiece{row}));
    else
        q.Execute(Sql("Insert Into TBLFATUNO (SUBE_KODU, TIP, NUMARA, SERI) Values (%1, %2, %3, %4)",
            NeededSession().Branch(), SeriesKindOf(Tip), Ust.BELGENO,
            SqlPiece{IsSeriesLetter(series) ? SqlValue(series) : "NULL"}));
}

// ---- Reading

void TShippingOrder::Clear()
{
    Ust = {};
    lines.clear();
    stored = false;
}

TShippingOrder::TOpened TShippingOrder::Open(const QString& number)
{
    // The old document is dropped first, so a search that fails leaves no lines of it behind.
    Clear();
    TXQuery q;
    // Searched without the branch, because a number taken elsewhere cannot be used here either.
    // Such a document is reported as foreign, and the header stays blank.
    stored = q.RecSQL(Sql("Select * From TBLSEVKMAS Where TIP = %1 And BELGENO = %2", int(Tip), number));
    if (stored && q.FieldByName("SUBE_KODU").AsInteger() != NeededSession().Branch()) {
        stored = false;
        return TOpened::OfOtherBranch;
    }
    // For a number not yet used these two fields are all that is prepared; the row itself is
    // written with the first line.
    Ust.BELGENO = number;
    Ust.TARIH = Today();
    if (!stored)
        return TOpened::New;

    const auto text = [&](const QString& name) { return q.FieldByName(name).AsString(); };
    Ust.TARIH = q.FieldByName("TARIH").AsDateTime();
    Ust.KOD1 = text("KOD1");
    Ust.KOD2 = text("KOD2");
    for (int note = 1; note <= 10; note++)
        Ust.ACIK[note] = text(QString("ACIK%1").arg(note));
    Ust.KAMYONNO = text("KAMYONNO");
    Ust.SOFORISIM = text("SOFORISIM");
    // An empty state reads as Y, so a header without one counts as not completed.
    Ust.UPDATEKODU = FirstCharOrDefault(text("UPDATEKODU"), 'Y');
    ReadLines();
    return TOpened::Found;
}

static TSevkTra ShippingLineOf(TXQuery& row)
{
    const auto text = [&](const char* name) { return row.FieldByName(name).AsString(); };
    const auto number = [&](const char* name) { return row.FieldByName(name).AsFloat(); };
    const auto whole = [&](const char* name) { return row.FieldByName(name).AsInteger(); };
    // The initialisers must keep the order in which TSevkTra declares its members, or C++ rejects
    // them. The CLC columns come from the view, not from TBLSEVKTRA. What is available is goods in
    // less goods out less distributed, so 100, 60 and 15 give 25; a view without CLC_TOPGIRMIK
    // gives 0.
    return {.INCKEYNO = whole("INCKEYNO"),
        .SUBE_KODU = whole("SUBE_KODU"),
        .TIP = TSevkTip(whole("TIP")),
        .BELGENO = text("BELGENO"),
        .SIRA = whole("SIRA"),
        .SIPNO = text("SIPNO"),
        .SIPKONT = whole("SIPKONT"),
        .TESCARI = text("TESCARI"),
        .NAKLIYESEKLI = whole("NAKLIYESEKLI"),
        .TESLIMATYERI = whole("TESLIMATYERI"),
        .IRSFLAG = whole("IRSFLAG"),
        .STOKKODU = text("STOKKODU"),
        .YAPKOD = text("YAPKOD"),
        .DEPO = whole("DEPO"),
        .MIKTAR = number("MIKTAR"),
        .MALFISK = number("MALFISK"),
        .ACIK1 = text("ACIK1"),
        .ACIK2 = text("ACIK2"),
        .C_YEDEK1 = FirstCharOrDefault(text("C_YEDEK1"), {}),
        .C_YEDEK2 = FirstCharOrDefault(text("C_YEDEK2"), {}),
        .I_YEDEK1 = whole("I_YEDEK1"),
        .F_YEDEK1 = number("F_YEDEK1"),
        .I_YEDEK2 = whole("I_YEDEK2"),
        .F_YEDEK2 = number("F_YEDEK2"),
        .StokAdi = text("CLC_STOK_ADI"),
        .YapAcik = text("CLC_YAPACIK"),
        .TesCariAdi = text("CLC_CARI_ISIM"),
        .SiparisNo = text("CLC_SIPNO"),
        .KosulKodu = text("CLC_KOSULKODU"),
        .SiparisKey = whole("CLC_SIPINCKEYNO"),
        .TesTar = row.FieldByName("CLC_TESTAR").AsDateTime(),
        .OlcuBr = whole("CLC_OLCUBR"),
        .Cevrim = number("CLC_CEVRIM"),
        .SevkMiktar = number("CLC_MIKTAR"),
        .SevkMalFisk = number("CLC_MALFISK"),
        .Kullanilabilir = row.FindField("CLC_TOPGIRMIK")
            ? number("CLC_TOPGIRMIK") - number("CLC_TOPCIKMIK") - number("CLC_STOKDAGITIM")
            : 0};
}

void TShippingOrder::ReadLines()
{
    // The view decides which calculated columns the lines have; the special one is for dispatch
    // orders when goods are set aside from stock there.
    const QString view = Tip == stSevk && IsStoktanAyirmaSevkte() ? "SEVKTRAEKRDAG" : GetSevkTraTable();
    TXQuery q;
    q.RecSQL(Sql("Select * From %1 Where %2 Order By SIRA", SqlPiece{view}, SqlPiece{Where()}));
    lines.clear();
    for (; !q.Eof(); q.Next())
        lines.push_back(ShippingLineOf(q));
}

// ---- Writing

// The work answers false when nothing is to be kept. What was not committed leaves no trace in this object.
void TShippingOrder::Write(const std::function<bool()>& work)
{
    // The work may change these three members before it fails, for example when a new number is
    // given. Lines are not saved here because they are read again or cleared at the end.
    const auto before = std::tuple(Ust, stored, lostNumber);
    try {
        // Inside a transaction of the caller none is opened here, and the commit is left to that
        // caller. An own one that leaves this block without a commit is given up.
        std::optional<db::Transaction> own;
        if (!Database().inTransaction())
            own.emplace(Database());
        if (!work())
            std::tie(Ust, stored, lostNumber) = before;
        else if (own)
            own->commit();
    } catch (...) {
        std::tie(Ust, stored, lostNumber) = before;
        throw;
    }
    // Runs on success and when the work declined, so callers can look up fresh keys in lines right
    // after Write.
    if (stored)
        ReadLines();
    else
        lines.clear();
}

void TShippingOrder::LockOrStoreHeader()
{
    if (!stored)
        return StoreNewHeader();
    // The header may have gone since it was opened. Raising here keeps lines from being written
    // under a number that has no header.
    if (!TXQuery().RecSQL("Select BELGENO From TBLSEVKMAS Where " + Where(), "TBLSEVKMAS", Where()))
        RaiseWarning(Msg(32001, "Somebody deleted the document meanwhile."));
}

void TShippingOrder::StoreNewHeader()
{
    if (Ust.BELGENO.isEmpty())
        RaiseWarning(Msg(2837, "The header of the document was not saved."));
    // Numbers are given one at a time, and to all branches together: the rows of the parameters stand for them.
    TXQuery q;
    // The lock lasts until the transaction ends, so a second session waits here and then sees the
    // number just given. The fixed order of branches keeps two sessions from waiting for each
    // other.
    q.RecSQL("Select SUBE_KODU From TBLSFATUPRM Order By SUBE_KODU For No Key Update");
    // Somebody may have used the number since it was proposed. If 12 is taken and is the highest,
    // the document becomes 13 and lostNumber keeps 12, so the change can be told.
    if (const QString free = FreeNumber(Ust.BELGENO); free != Ust.BELGENO)
        lostNumber = std::exchange(Ust.BELGENO, free);
    // A bare row is enough, as UpdateHeader fills in the rest and needs the row to exist.
    q.Execute(Sql("Insert Into TBLSEVKMAS (SUBE_KODU, TIP, BELGENO, KAYITYAPANKUL, KAYITTARIHI)"
                  " Values (%1, %2, %3, %4, Current_Timestamp)",
        NeededSession().Branch(), int(Tip), Ust.BELGENO, NeededSession().State().KorvanUserName.left(12)));
    UpdateHeader('Y');
    KeepLastNumber();
    // Set last: while it is false, UpdateHeader leaves out the stamps for a later change.
    stored = true;
}

// A document that somebody completed meanwhile stays so.
void TShippingOrder::UpdateHeader(QChar state)
{
    const auto text = [](const QString& column, const QString& value) {
        // Empty text is stored as Null, so the columns have one way of being empty.
        return Sql("%1 = NullIf(%2, '')", SqlPiece{column}, value);
    };
    // Y is written only where no state stands yet. If one user completes the document while
    // another has it open, saving the other's header leaves the E in place.
    QStringList columns{Sql("TARIH = %1", Ust.TARIH), text("KOD1", Ust.KOD1), text("KOD2", Ust.KOD2),
        text("KAMYONNO", Ust.KAMYONNO), text("SOFORISIM", Ust.SOFORISIM),
        state == 'E' ? "UPDATEKODU = 'E'" : "UPDATEKODU = Coalesce(UPDATEKODU, 'Y')"};
    // Notes count from 1 to 10, as their columns do, and are cut at 100 characters.
    for (int note = 1; note <= 10; note++)
        columns += text(QString("ACIK%1").arg(note), Ust.ACIK[note].left(100));
    if (stored)
        columns << text("DUZELTMEYAPANKUL", NeededSession().State().KorvanUserName.left(12))
                << "DUZELTMETARIHI = Current_Timestamp";
    TXQuery().Execute(Sql("Update TBLSEVKMAS Set %1 Where %2", SqlPiece{columns.join(", ")}, SqlPiece{Where()}));
}

void TShippingOrder::SaveHeader()
{
    // A header alone is not stored; it goes to the database with the first line, through SaveLine.
    if (!stored)
        return;
    Write([&] {
        LockOrStoreHeader();
        UpdateHeader(Ust.UPDATEKODU);
        return true;
    });
}

void TShippingOrder::Complete()
{
    if (!stored)
        RaiseWarning(Msg(2837, "The header of the document was not saved."));
    Write([&] {
        LockOrStoreHeader();
        // The state is set inside the work, so Write puts the old one back if the update or the
        // commit fails.
        UpdateHeader(Ust.UPDATEKODU = 'E');
        return true;
    });
}
