/*
 * Holds the rows of serials for one stock line and decides, while they are entered, what is
 * refused and why. A single row goes through SetSerial, SetSecondSerial and SetQuantity; ranges,
 * pasted lines and new picked serials become offered rows that Add checks in turn, while Generate
 * appends its rows without those checks. A refusal comes back as a TSeriRed with a text, and an
 * empty one means accepted. The checks draw on stock balances and history kept in the object, so
 * UpdateExpiry has to drop what it makes stale. Rows may be unfinished in between, so CloseCheck
 * judges them as a whole.
 */
#include "module/stock/serials/serial_entry.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/core/text/text.h"
#include "module/data/cards/stock_codes.h"
#include "module/stock/serials/serial_numbers.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include <QSet>
#include <cmath>

// Members are initialised in the order the class declares them, so line must stay declared before
// card: the card is read by line.StokKodu, since the parameter has been moved from by then.
TSeriGirisi::TSeriGirisi(TSeriKalemi of, TSeriListesi given)
    : line(std::move(of)), card(ReadSerialCard(line.StokKodu)), decimals(GetNDSVal()[ndstMiktar]),
      Rows(std::move(given)), zeroCounts(SerialsWithoutQuantity.IsOn())
{}

// Sums and differences are carried as long double and come through here before they are compared,
// so that a trace of binary fraction does not count as a shortage or an excess.
double TSeriGirisi::Rounded(long double value) const { return RoundToDecimals(value, decimals); }

// A serial with quantity 0 is a filled row only where zeroCounts is on; a quantity without a
// serial is not one in either case.
bool TSeriGirisi::IsFilledRow(const TSeri_Rec& row) const
{
    return !row.SeriNo.isEmpty() && (row.Miktar != 0 || zeroCounts);
}

// Row numbers start at 0, so the default of -1 leaves no row out. Callers that are about to
// replace a row's quantity pass its index, else the old quantity would count as well.
double TSeriGirisi::Entered(int without) const
{
    long double sum = 0;
    for (int i = 0; i < std::ssize(Rows); i++)
        if (i != without && IsFilledRow(Rows[size_t(i)]))
            sum += Rows[size_t(i)].Miktar;
    return Rounded(sum);
}

TSeriListesi TSeriGirisi::Filled() const
{
    TSeriListesi filled;
    std::ranges::copy_if(Rows, std::back_inserter(filled), [this](const TSeri_Rec& row) { return IsFilledRow(row); });
    return filled;
}

// ---- Checks

int TSeriGirisi::FindSerialRow(const QString& serial, const QString& second, int without) const
{
    // The serial and its second number together make a row distinct: the same serial may stand in
    // several rows as long as the second numbers differ.
    for (int i = 0; i < std::ssize(Rows); i++)
        if (i != without && Rows[size_t(i)].SeriNo == serial && Rows[size_t(i)].SeriAcik == second)
            return i;
    return -1;
}

// Goes by the serial alone, whatever the second number, because the rows of one serial draw on the
// same balance.
double TSeriGirisi::OtherRowsOf(const QString& serial, int without) const
{
    long double sum = 0;
    for (int i = 0; i < std::ssize(Rows); i++)
        if (i != without && Rows[size_t(i)].SeriNo == serial)
            sum += Rows[size_t(i)].Miktar;
    return double(sum);
}

static TSeriRed EnteredTwice(const QString& serial) { return {Msg(24002, "%1 stands in another row").arg(serial)}; }

static TSeriRed NotEnough(const QString& serial)
{
    return {serial + ": " + Msg(4, 1008, "There is not enough of this serial"), true};
}

TSeriRed TSeriGirisi::ValidateSerial(const QString& serial)
{
    if (serial.size() > MostCharacters)
        return {Msg(24003, "A serial or a note has at most %1").arg(MostCharacters)};
    // Inckeyno2 is -1 unless another line restricts the choice, and then this test is skipped.
    if (line.Inckeyno2 > 0 && !Linked().contains(serial))
        return {Msg(24004, "%1 is no serial of the linked line").arg(serial)};
    // The balance matters only for outgoing lines of a card that keeps one, and here only if the
    // card also has atReceipt or single set. Other cards pass at this point and meet the balance
    // in CheckSerialQuantity.
    if (!ChecksBalance() || (!card.atReceipt && !card.single) || InStock(serial))
        return {};
    // Not in stock has two causes with different messages: the serial was received and is used up,
    // or it never came in. Both are marked as shortages.
    if (History(serial).received)
        return NotEnough(serial);
    return {serial + ' ' + Msg(4, 1005, "was never received"), true};
}

// besides: what other rows take of the same serial
TSeriRed TSeriGirisi::CheckSerialQuantity(const QString& serial, double quantity, double besides)
{
    if (card.single && quantity > 1)
        return {Msg(24005, "%1 is a single piece").arg(serial)};
    // What is there comes from the stock where balances are checked, else from the linked line;
    // with neither there is nothing to compare and the quantity passes. With 10 there and 4 in
    // other rows, 6 leaves 0 and passes, while 7 leaves -1 and is refused.
    double there = 0;
    if (ChecksBalance())
        there = InStock(serial) ? InStock(serial)->Miktar : 0;
    else if (line.Inckeyno2 > 0 && Linked().contains(serial))
        there = Linked().value(serial);
    else
        return {};
    return Rounded((long double)there - besides - quantity) < 0 ? NotEnough(serial) : TSeriRed();
}

TSeriRed TSeriGirisi::CheckLimit(long double total) const
{
    // A line without a quantity takes it from its serials, so it sets no limit.
    if (line.Miktar == 0 || Rounded(total) <= Rounded(line.Miktar))
        return {};
    return {Msg(4, 2184, "The serials would be more than")};
}

// A serial has one expiry date and one barcode.
TSeriRed TSeriGirisi::CheckConsistency() const
{
    const bool dates = SerialFieldInUse(ssSKT), barcodes = SerialFieldInUse(ssBarkod);
    // Points into Rows, so the loop must not add or remove rows. Each later row of a serial is
    // compared with its first one.
    QHash<QString, const TSeri_Rec*> first;
    for (const TSeri_Rec& row : Rows) {
        if (row.SeriNo.isEmpty())
            continue;
        // Asked of incoming rows only, and before the comparison, so that a missing barcode is
        // reported as missing and not as a different one.
        if (barcodes && card.barcodeRequired && !Outgoing() && row.Barkod.trimmed().isEmpty())
            return {row.SeriNo + ' ' + Msg(4, 3268, "needs a barcode")};
        const TSeri_Rec* earlier = first.value(row.SeriNo);
        // Dates are compared by day; the time of day may differ.
        if (!earlier)
            first.insert(row.SeriNo, &row);
        else if (dates && earlier->SKT.date() != row.SKT.date())
            return {row.SeriNo + ' ' + Msg(4, 2937, "has two different expiry dates")};
        else if (barcodes && !SameCode(earlier->Barkod, row.Barkod))
            return {row.SeriNo + ' ' + Msg(4, 3266, "has two different barcodes")};
    }
    return {};
}

static const TSpecialParam serialsAreRequired{
    "STOK", "SERISIZKAYITYAPMA", 43835, "Stocks with serial numbers are not saved without them."};

TSeriRed TSeriGirisi::CloseCheck(bool quantities)
{
    const double entered = Entered();
    const bool required = serialsAreRequired.IsOn() || SerialParameter("SERIZORUNLU");
    // Entering nothing is refused only where serials are required. Once something is entered it
    // must match the line exactly: for a line of 5, a total of 4 is refused, and so is 6.
    if (entered == 0 ? required : line.Miktar > 0 && entered != Rounded(line.Miktar))
        return {Msg(4, 1007, "The serials do not add up")};
    if (entered == 0)
        return {};
    // Without quantities the result of the consistency check is the answer, and it is empty if
    // nothing was found.
    if (const TSeriRed refusal = CheckConsistency(); refusal || !quantities)
        return refusal;
    // Holds what the rows before the current one took of a serial. With 10 in stock and rows of 6
    // and 5, the first leaves 4 and the second is refused, as 10 - 6 - 5 is below 0.
    TSeriMiktar taken;
    for (const TSeri_Rec& row : Filled()) {
        if (const TSeriRed refusal = CheckSerialQuantity(row.SeriNo, row.Miktar, taken.value(row.SeriNo)))
            return refusal;
        taken[row.SeriNo] += row.Miktar;
    }
    return {};
}

// ---- One row

bool TSeriGirisi::ExpiresByShelfLife() const
{
    return !Outgoing() && card.shelfLife > 0 && SerialParameter("SKT_RISKE_GORE_HESAPLANSIN");
}

bool TSeriGirisi::ExpiryIsFixed() const { return ExpiresByShelfLife() && SerialParameter("SKT_DEGISTIRILEMESIN"); }

// What the tables know of a serial holds over what was given.
void TSeriGirisi::FillKnownFields(TSeri_Rec& row)
{
    // A date known from earlier movements replaces even one that was typed. The shelf life comes
    // second and fills only a blank date, so it never overrides either of them.
    if (SerialFieldInUse(ssSKT)) {
        if (const QDateTime known = History(row.SeriNo).SKT; !IsZeroDate(known))
            row.SKT = known;
        else if (IsZeroDate(row.SKT) && ExpiresByShelfLife())
            row.SKT = card.GetRiskExpiry(line.Tarih);
    }
    if (SerialFieldInUse(ssBarkod))
        if (const QString known = History(row.SeriNo).Barkod; !known.isEmpty())
            row.Barkod = known;
}

void TSeriGirisi::TakeReceiptDetails(TSeri_Rec& row)
{
    const TSeri_Rec* receipt = InStock(row.SeriNo);
    if (!receipt)
        return;
    // An empty field of the receipt leaves the row's own text alone.
    const auto take = [&](QString TSeri_Rec::*field) {
        if (!(receipt->*field).isEmpty())
            row.*field = receipt->*field;
    };
    // With the parameter off, only the second number is taken, and only into a blank field. With
    // it on, the receipt's texts replace what the row had.
    if (!SerialParameter("CIKISHARSERIACIKGETIR")) {
        if (row.SeriAcik.isEmpty())
            take(&TSeri_Rec::SeriAcik);
        return;
    }
    for (const auto field : {&TSeri_Rec::SeriAcik, &TSeri_Rec::SeriNo3, &TSeri_Rec::SeriNo4, &TSeri_Rec::SeriAciklama1,
             &TSeri_Rec::SeriAciklama2, &TSeri_Rec::Aciklama4, &TSeri_Rec::Aciklama5})
        take(field);
}

TSeriRed TSeriGirisi::SetSerial(int index, const QString& typed)
{
    TSeri_Rec& row = Rows.at(size_t(index));
    // What was typed may be a barcode; if a serial belongs to it, that serial is used as it is
    // stored. Otherwise the text itself is the serial, trimmed and in upper case.
    const QString scanned =
        SerialFieldInUse(ssBarkod) && !typed.isEmpty() ? GetSeriNoByBarkod(line.StokKodu, typed.trimmed()) : QString();
    const QString serial = scanned.isEmpty() ? UpperCaseForDB(typed.trimmed()) : scanned;
    if (serial != row.SeriNo && !row.SeriNo.isEmpty()) {  // what was typed stays, what the other one had goes with it
        // A date or barcode equal to what is known of the old serial is taken to have come from it
        // and is cleared, so that it does not pass to the new serial. A different value counts as
        // typed and stays.
        const TSeriGecmisi other = History(row.SeriNo);
        const bool itsOwn = Outgoing() || other.received;  // else it went out by what was typed here
        if (itsOwn && row.SKT == other.SKT)
            row.SKT = {};
        if (itsOwn && row.Barkod == other.Barkod)
            row.Barkod.clear();
    }
    row.SeriNo = serial;
    if (serial.isEmpty())
        return {};
    // Must come before the search for a twin: it may fill in the second number, which is half of
    // what FindSerialRow compares.
    if (Outgoing())
        TakeReceiptDetails(row);
    TSeriRed refusal = FindSerialRow(serial, row.SeriAcik, index) >= 0 ? EnteredTwice(serial) : ValidateSerial(serial);
    // A single piece will get quantity 1 below, so the limit is tested with that 1 in place of
    // whatever the row held.
    if (!refusal && card.single)
        refusal = CheckLimit(Entered(index) + 1.0L);
    if (refusal) {
        // The serial stays visible, but with quantity 0. SetSecondSerial and SetQuantity recognise
        // a refused row by that 0.
        row.Miktar = 0;
        return refusal;
    }
    if (card.single)
        row.Miktar = 1;
    else if (Outgoing()) {  // as much as the lot has and the line needs
        // With 10 in the lot, 3 of them in other rows, and a line of 5 that has 2 entered, the row
        // gets min(7, 3) = 3. The max below turns an overdrawn lot or an overfilled line into 0.
        // An incoming lot keeps the quantity it had.
        const double there = InStock(serial) ? InStock(serial)->Miktar - OtherRowsOf(serial, index) : 0;
        row.Miktar = std::max(0.0, Rounded(std::min(there, line.Miktar - Entered(index))));
    }
    FillKnownFields(row);
    return {};
}

TSeriRed TSeriGirisi::SetSecondSerial(int index, const QString& second)
{
    TSeri_Rec& row = Rows.at(size_t(index));
    // Rows without a serial are not compared, since several blank ones may stand side by side.
    const bool twice = !row.SeriNo.isEmpty() && FindSerialRow(row.SeriNo, second, index) >= 0;
    row.SeriAcik = twice ? QString() : second;
    if (twice)
        return EnteredTwice(row.SeriNo);
    // It may be what tells a refused row from its twin.
    return row.Miktar == 0 && card.single ? SetSerial(index, row.SeriNo) : TSeriRed();
}

TSeriRed TSeriGirisi::SetQuantity(int index, double quantity)
{
    TSeri_Rec& row = Rows.at(size_t(index));
    // The sign is dropped: -3 is entered as 3. The direction of the movement is the line's, not
    // the row's.
    quantity = Rounded(std::abs(quantity));
    TSeriRed refusal = CheckLimit((long double)Entered(index) + quantity);
    // A twin is looked for only while the row has no quantity, the state in which a refused
    // duplicate is left. Typing a quantity must not bring such a row in by the back door.
    if (!refusal && !row.SeriNo.isEmpty())
        refusal = FindSerialRow(row.SeriNo, row.SeriAcik, index) >= 0 && row.Miktar == 0
            ? EnteredTwice(row.SeriNo)
            : ValidateSerial(row.SeriNo);
    if (!refusal)
        refusal = CheckSerialQuantity(row.SeriNo, quantity, OtherRowsOf(row.SeriNo, index));
    // A refusal also wipes the quantity that was there before. AddPicked relies on this and puts
    // the old one back itself.
    row.Miktar = refusal ? 0 : quantity;
    return refusal;
}

TSeriRed TSeriGirisi::FillAutoSerial(int row, const QString& prefix)
{
    // The number takes the same path as a typed one. If it is refused it is removed again, because
    // nobody typed it and there is nothing to correct.
    const TSeriRed refusal = SetSerial(row, NextSerialNumber({prefix, line.StokKodu, line.Tarih}));
    if (refusal)
        Rows[size_t(row)].SeriNo.clear();
    return refusal;
}

// An outgoing serial takes a date only if none is known for it; an incoming one does unless the
// shelf life fixes it. A row without a serial is open to entry.
bool TSeriGirisi::MayEnterExpiry(int row)
{
    const QString serial = Rows.at(size_t(row)).SeriNo;
    return serial.isEmpty() || (Outgoing() ? IsZeroDate(History(serial).SKT) : !ExpiryIsFixed());
}

bool TSeriGirisi::MayEnterBarcode(int row)
{
    const QString serial = Rows.at(size_t(row)).SeriNo;
    return serial.isEmpty() || (!Outgoing() && History(serial).Barkod.isEmpty());
}

void TSeriGirisi::UpdateExpiry(const QString& serial, const QDateTime& date)
{
    // The tables are written first, then the cached history and balances go, so that the next
    // check reads the new date. placeInStock refers to stock and must be emptied together with it.
    UpdateExpiryDate(Query(), {serial}, date);
    history.remove(serial);
    stock.reset();
    placeInStock.clear();
    for (TSeri_Rec& row : Rows)
        if (row.SeriNo == serial)
            row.SKT = date;
}

// ---- Many rows

void TSeriGirisi::DropBlankRows()
{
    // Rows that have a serial but no quantity yet remain.
    std::erase_if(Rows, [](const TSeri_Rec& row) { return row.SeriNo.isEmpty(); });
}

// Takes a long double so that a quotient from a tiny lot size can be compared without first being
// forced into an integer.
static void RequireRoomFor(long double rows)
{
    if (rows > TSeriGirisi::MostRows)
        RaiseWarning(Msg(24006, "A line takes at most %1 serials").arg(FormatAmount(TSeriGirisi::MostRows)));
}

static bool HasLongNote(const TSeri_Rec& row)
{
    return std::ranges::any_of(std::array{&row.SeriAcik, &row.SeriNo3, &row.SeriNo4, &row.SeriAciklama1,
                                   &row.SeriAciklama2, &row.Aciklama4, &row.Aciklama5, &row.Barkod},
        [](const QString* text) { return text->size() > TSeriGirisi::MostCharacters; });
}

std::vector<TSeriRed> TSeriGirisi::Add(TSeriListesi offered)
{
    // Stands before the first change, so that a list that is too long leaves the rows as they
    // were.
    RequireRoomFor(Rows.size() + offered.size());
    QStringList serials;
    for (TSeri_Rec& row : offered) {
        // An outgoing serial that is found in stock exactly as given keeps its spelling; changing
        // its case could turn it into one that does not exist.
        if (!Outgoing() || !InStock(row.SeriNo))
            row.SeriNo = UpperCaseForDB(row.SeriNo.trimmed());
        row.Miktar = Rounded(row.Miktar);
        serials += row.SeriNo;
    }
    // Asks for the history of the whole list in one call, before the loop below needs it serial by
    // serial.
    ReadHistory(serials);
    DropBlankRows();
    // These two and the running total stand for the contents of Rows, so that a long list does not
    // search every row for each new one. They must be updated whenever a row is accepted.
    QSet<std::pair<QString, QString>> present;
    TSeriMiktar taken;
    for (const TSeri_Rec& row : Rows) {
        present.insert({row.SeriNo, row.SeriAcik});
        taken[row.SeriNo] += row.Miktar;
    }
    long double entered = Entered();
    const auto check = [&](const TSeri_Rec& row) -> TSeriRed {
        if (!IsFilledRow(row) || row.Miktar < 0)
            return {Msg(24007, "A row needs a serial and a quantity")};
        if (HasLongNote(row))
            return {Msg(24003, "A serial or a note has at most %1").arg(MostCharacters)};
        if (present.contains({row.SeriNo, row.SeriAcik}))
            return EnteredTwice(row.SeriNo);
        if (TSeriRed refusal = ValidateSerial(row.SeriNo))
            return refusal;
        // The total includes the rows accepted so far. For a line of 5 and three offered rows of
        // 2, the third would make 6 and is refused; a later row of 1 would still fit.
        if (TSeriRed refusal = CheckLimit(entered + row.Miktar))
            return refusal;
        return CheckSerialQuantity(row.SeriNo, row.Miktar, taken.value(row.SeriNo));
    };
    std::vector<TSeriRed> answers;
    for (TSeri_Rec& row : offered) {
        // An answer is stored for accepted rows too, an empty one, so that answers and offered
        // rows keep the same order.
        if (answers.emplace_back(check(row)))
            continue;
        FillKnownFields(row);
        present.insert({row.SeriNo, row.SeriAcik});
        taken[row.SeriNo] += row.Miktar;
        entered += row.Miktar;
        // Comes last, since the row is moved from and the lines above still read it.
        Rows.push_back(std::move(row));
    }
    return answers;
}

// Full lots, then the rest.
static std::vector<double> Lots(double quantity, double lot, int decimals)
{
    // The lot must be above 0, else the loop would not end; the callers see to that. A quantity of
    // 25 in lots of 10 gives 10, 10 and 5. Rounding after each step keeps a leftover fraction from
    // becoming a lot of its own.
    RequireRoomFor(quantity / lot);
    std::vector<double> lots;
    for (double left = quantity; left > 0; left = RoundToDecimals((long double)left - lot, decimals))
        lots.push_back(std::min(lot, left));
    return lots;
}

void TSeriGirisi::Generate(bool advanceCounter)
{
    if (line.Miktar <= 0)
        return;
    long double open = (long double)line.Miktar - Entered();
    // If the rows exceed the line, they go from the end until they no longer do. With a line of 10
    // and rows of 6, 3 and 4, open starts at -3; dropping the 4 makes it 1, and a new number
    // covers that 1.
    for (; Rounded(open) < 0; Rows.pop_back())
        open += Rows.back().Miktar;
    const double quantity = Rounded(open);
    if (quantity == 0)
        return;
    // A card of single pieces gets one number per piece, others one number for the whole quantity,
    // unless a lot size found below splits it.
    double lot = card.single ? 1 : quantity;
    const TBasisClass& session = NeededSession();
    const bool production = session.Module() == 16 && (session.Program() == 2 || session.Program() == 15);
    if (!card.single && production && SerialParameter(Outgoing() ? "CIKISLARI_OTOMATIK_BOL" : "GIRISLERI_OTOMATIK_BOL"))
        if (const double size = Rounded(GetLotSize(line.StokKodu, SerialParameter("YAPKODSERI") ? line.YapKod : ""));
            size > 0)
            lot = size;
    const std::vector<double> lots = Lots(quantity, lot, decimals);
    // One number for each lot, in the same order; the loop below pairs them by index.
    const QStringList numbers = NextSerialNumbers(
        {card.prefix, line.StokKodu, line.Tarih, advanceCounter}, int(lots.size()));
    ReadHistory(numbers);
    for (size_t i = 0; i < lots.size(); i++) {
        Rows.push_back({.SeriNo = numbers[qsizetype(i)], .Miktar = lots[i]});
        FillKnownFields(Rows.back());
    }
}

TAddedSerials TSeriGirisi::AddRange(const TSeriAraligi& range)
{
    bool isNumber = false;
    const qlonglong first = range.first.toLongLong(&isNumber);
    if (!isNumber || first < 0 || range.count < 1)
        RaiseWarning(Msg(24008, "A range needs a first number"));
    // Tested after rounding, because a size that rounds to 0 would keep Lots from ending.
    if (range.lot && Rounded(*range.lot) <= 0)
        RaiseWarning(Msg(24009, "The size of a lot must be above 0"));
    RequireRoomFor(range.count);
    // Lots share whatever is open. Where serials may lack a quantity, only the rows beyond the line's are left out.
    if (!zeroCounts && (!range.lot || Complete()))
        if (const TSeriRed refusal = CheckLimit((long double)Entered() + range.count))
            RaiseWarning(refusal.text);
    const std::vector<double> quantities = range.lot
        ? Lots(Rounded((long double)line.Miktar - Entered()), Rounded(*range.lot), decimals)
        : std::vector<double>(size_t(range.count), 1);

    // Only where a serial may not come in twice are those in stock set aside. They keep their
    // place in the count: if A0099 is in stock, a range of three from A0098 offers A0098 and
    // A0100.
    const bool unique = !Outgoing() && (SerialParameter("URUN_BAZINDA") || (card.single && card.keepsBalance))
        && !SerialsComeAgain.IsOn() && !SerialsMayRepeat.IsOn();
    const QString prefix = UpperCaseForDB(range.prefix.trimmed());
    TSeriListesi offered;
    QStringList used;
    for (size_t i = 0; i < quantities.size(); i++) {
        // Padded to the width of the first number as typed: after 0099 comes 0100. A number that
        // outgrows the width is not cut, so 9999 is followed by 10000.
        const QString serial = prefix + QString::number(first + qlonglong(i)).rightJustified(range.first.size(), '0');
        if (unique && InStock(serial))
            used += serial;
        else
            offered.push_back({.SeriNo = serial, .Miktar = quantities[i]});
    }
    return {used, Add(std::move(offered))};
}

static TSeri_Rec PastedSerial(QStringList fields)
{
    // Takes the next field only if its column is in use; an unused column consumes nothing, so the
    // order of the calls below is the order of the pasted columns. Once the fields run out, the
    // rest stay empty.
    const auto next = [&](TSeriSaha field = ssAlways) {
        return SerialFieldInUse(field) && !fields.isEmpty() ? fields.takeFirst().trimmed() : QString();
    };
    TSeri_Rec row{.SeriNo = next()};
    row.SeriAcik = next();
    row.SeriNo3 = next(ssSeriNo3);
    row.SeriNo4 = next(ssSeriNo4);
    const double quantity = ParseAmount(TClipboard::NumberIn(next()));
    // A missing quantity, or one of 0, counts as one piece.
    row.Miktar = quantity == 0 ? 1 : quantity;
    row.Miktar2 = ParseAmount(TClipboard::NumberIn(next(ssMiktar2)));
    row.SeriAciklama1 = next();
    row.SeriAciklama2 = next();
    row.Aciklama4 = next(ssAciklama4);
    row.Aciklama5 = next(ssAciklama5);
    row.SKT = ParseDate(next(ssSKT)).value_or(QDateTime());
    row.Barkod = next(ssBarkod);
    return row;
}

std::vector<TSeriRed> TSeriGirisi::Paste(const std::vector<QStringList>& lines)
{
    TSeriListesi offered;
    // Lines without a serial are skipped and get no answer, so the answers match the rows that
    // were offered, not the pasted lines.
    for (const QStringList& fields : lines)
        if (!fields.value(0).trimmed().isEmpty())
            offered.push_back(PastedSerial(fields));
    return Add(std::move(offered));
}

std::vector<TSeriRed> TSeriGirisi::AddPicked(const TSeriListesi& picked)
{
    // Goes further than DropBlankRows: a row with a serial but no quantity would otherwise be
    // found as the serial's row, or block it as a duplicate.
    std::erase_if(Rows, [this](const TSeri_Rec& row) { return !IsFilledRow(row); });
    std::vector<TSeriRed> answers;
    TSeriListesi fresh;
    // With no quantity on the line, infinity lets the picked quantities through uncut.
    long double open = line.Miktar == 0 ? HUGE_VALL : (long double)line.Miktar - Entered();
    for (TSeri_Rec serial : picked) {
        if (SerialParameter("MIKTARBIR"))
            serial.Miktar = 1;
        // For a line of 10, picks of 6 and 7 become 6 and 4. Once nothing is open a pick keeps its
        // quantity, so that the limit refuses it with a message instead of it arriving as 0.
        if (open > 0)  // of a large lot what the line needs
            serial.Miktar = Rounded(std::min<long double>(serial.Miktar, open));
        open -= serial.Miktar;
        if (const int row = FindSerialRow(serial.SeriNo, serial.SeriAcik); row < 0)
            fresh.push_back(std::move(serial));
        else if (const double before = Rows[size_t(row)].Miktar;
                 answers.emplace_back(SetQuantity(row, before + serial.Miktar)))
            Rows[size_t(row)].Miktar = before;
    }
    // The answers for serials that already had a row come first, then those for the new ones, so
    // their order may differ from that of the picks.
    std::ranges::move(Add(std::move(fresh)), std::back_inserter(answers));
    return answers;
}

TSeri_Rec SerialRecordFromBarcode(const QString& SerialNo, const QString& StockCode, double Quantity)
{
    // Asks without a warehouse, so movements in any of them count. A serial without history gives
    // an empty date and barcode.
    const TSeriGecmisi known = ReadSerialHistory({.StokKodu = StockCode}, {SerialNo}).value(SerialNo);
    return {.SeriNo = SerialNo,
        .Miktar = Quantity,
        .SKT = SerialFieldInUse(ssSKT) ? known.SKT : QDateTime(),
        .Barkod = SerialFieldInUse(ssBarkod) ? known.Barkod : QString(),
        .GcKodu = 'C'};
}
