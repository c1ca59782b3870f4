// The serials that a line may take: what the tables know of them, and which are picked or offered.
#include "module/stock/serials/serial_entry.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"

// The line's own movement and the one tied to it stay out of the balances, so what they have
// booked does not count against the line while it is edited. Keys of 0 belong to movements that
// are not stored yet and are skipped.
TSeriSorgusu TSeriGirisi::Query() const
{
    TSeriSorgusu query{.StokKodu = line.StokKodu,
        .YapKod = line.YapKod,
        .Depo = line.Depo,
        .HucreKodu = line.HucreKodu,
        .Tarih = line.Tarih,
        .without = line.Bekleyenler};
    for (const int key : {line.Inckeyno, line.BagIncKeyNo})
        if (key > 0)
            query.without += key;
    return query;
}

// Takes its own copy of the quantities and uses it up, because several rows may share a serial.
// With rows of 3 and 4 and 5 taken, the first row goes and the second keeps 2. What exceeds the
// stock is dropped.
static void Deduct(std::vector<TSeriBakiye>& stock, TSeriMiktar taken, int decimals)
{
    if (taken.isEmpty())
        return;
    for (TSeriBakiye& each : stock) {
        double& open = taken[each.serial.SeriNo];
        const double part = std::min(each.serial.Miktar, open);
        open -= part;
        // Rounding clears the tiny remainders of binary fractions, which would otherwise keep a
        // used-up serial in the list.
        each.serial.Miktar = RoundToDecimals((long double)each.serial.Miktar - part, decimals);
    }
    std::erase_if(stock, [](const TSeriBakiye& each) { return each.serial.Miktar <= 0; });
}

// Other variants take their own pieces of a lot first.
static TSeriMiktar TakenElsewhere(const TSeriKalemi& line, const std::vector<TSeriBakiye>& stock)
{
    // If lines of other variants take 7 of a lot and 5 of it belong to others, 2 are left to come
    // out of this variant's share.
    TSeriMiktar taken = line.Verilenler, rest = line.DigerYapilar;
    for (const TSeriBakiye& each : stock)
        if (const auto others = rest.find(each.serial.SeriNo); others != rest.end())
            *others = std::max(0.0, *others - each.others);
    for (auto serial = rest.cbegin(); serial != rest.cend(); ++serial)
        taken[serial.key()] += serial.value();
    return taken;
}

// Read once, on first use. The positions are noted after the deduction, since that erases rows and
// would shift them.
const std::vector<TSeriBakiye>& TSeriGirisi::Stock()
{
    if (!stock) {
        stock = ReadSerialBalances(Query());
        Deduct(*stock, TakenElsewhere(line, *stock), decimals);
        for (size_t i = 0; i < stock->size(); i++)
            placeInStock.insert((*stock)[i].serial.SeriNo, i);
    }
    return *stock;
}

const TSeri_Rec* TSeriGirisi::InStock(const QString& serial)
{
    // Has to come before the search, as this call fills placeInStock. The pointer that is returned
    // leads into the cached list.
    const auto& all = Stock();
    const auto place = placeInStock.constFind(serial);
    return place == placeInStock.cend() ? nullptr : &all[*place].serial;
}

const TSeriMiktar& TSeriGirisi::Linked()
{
    if (!linked) {
        linked.emplace();
        for (const TSeri_Rec& serial : LoadLineSerials(line.Inckeyno2))
            (*linked)[serial.SeriNo] += serial.Miktar;
    }
    return *linked;
}

void TSeriGirisi::ReadHistory(const QStringList& serials)
{
    QStringList unknown;
    for (const QString& serial : serials)
        if (!history.contains(serial)) {
            // An empty entry goes in before the query, so a serial that the tables do not know is
            // not asked for again, and one that is named twice is asked for once.
            history.insert(serial, {});
            unknown += serial;
        }
    if (!unknown.isEmpty())
        history.insert(ReadSerialHistory(Query(), unknown));
}

TSeriGecmisi TSeriGirisi::History(const QString& serial)
{
    ReadHistory({serial});
    return history.value(serial);
}

// ---- Picked and offered

void TSeriGirisi::Pick(TPickOrder order)
{
    // Rows that are not filled go first; what the others hold is then taken off a copy of the
    // stock, so the cached list stays whole for later calls.
    std::erase_if(Rows, [this](const TSeri_Rec& row) { return !IsFilledRow(row); });
    TSeriMiktar taken;
    for (const TSeri_Rec& row : Rows)
        taken[row.SeriNo] += row.Miktar;
    std::vector<TSeriBakiye> left = Stock();
    Deduct(left, std::move(taken), decimals);
    // Fifo does no sorting in PickSerials, so the order set for the company survives from the
    // query.
    if (!SerialPickOrder().isEmpty())
        order = TPickOrder::Fifo;  // as they were read
    const auto allowed = [&](const QString& serial) { return line.Inckeyno2 < 1 || Linked().contains(serial); };
    // Only the quantity still missing is picked. A serial that already has a row with the same
    // note is added to that row, so it does not appear twice.
    for (TSeri_Rec& serial : PickSerials(left, line.Miktar - Entered(), order, decimals, allowed))
        if (const int row = FindSerialRow(serial.SeriNo, serial.SeriAcik); row >= 0)
            Rows[size_t(row)].Miktar = Rounded((long double)Rows[size_t(row)].Miktar + serial.Miktar);
        else
            Rows.push_back(std::move(serial));
}

static const TSpecialParam secondSerialIgnored{
    "STOK", "SERINO_2BAKMA", 43838, "Lists of serials do not tell them apart by the second number."},
    serialsByAllFields{
        "STOK", "SERIREHBAK_EKALANLAR", 43839, "Lists of serials tell them apart by notes, expiry dates"},
    serialsWithoutPrice{"FATURA", "SERIREHBERFIYATSIZ", 43840, "Lists of serials show no price, and open faster."},
    storedSerialsHidden{"STOK", "SERIREHBER9041", 43841, "Lists of serials leave out those that the line has stored."};

TSeriSorgusu TSeriGirisi::PickerQuery() const
{
    TSeriSorgusu query = Query();
    query.bySecondNumber = !secondSerialIgnored.IsOn();
    query.byAllFields = serialsByAllFields.IsOn();
    query.withPrice = !serialsWithoutPrice.IsOn();
    query.order = "seri_no";
    if (storedSerialsHidden.IsOn())  // what the line has stored stays out of the list
        query.without.removeAll(line.Inckeyno);
    // The line's own key is normally still in "without", which leaves the linked movement alone to
    // be listed. When stored serials are hidden the key was removed above, and the two movements
    // are set off against each other. The depot is opened, as the linked movement may be in
    // another one.
    if (line.Inckeyno2 > 0) {
        query.only = {line.Inckeyno, line.Inckeyno2};
        query.Depo = -1;
        if (!Outgoing())
            query.HucreKodu.clear();
    } else if (line.Duzeltme && !line.Toplama) {
        query.only = {line.Inckeyno};
        // The list still holds the line's own key, and the same key in "only" and "without" would
        // find nothing.
        query.without.clear();
    }
    return query;
}

std::vector<TSeriBakiye> TSeriGirisi::NotTaken(std::vector<TSeriBakiye> offered) const
{
    TSeriMiktar taken = TakenElsewhere(line, offered);
    for (const TSeri_Rec& row : Filled())
        taken[row.SeriNo] += row.Miktar;
    Deduct(offered, taken, decimals);
    // Done last, so that picked quantities are first set against the rows that are not allowed,
    // too.
    std::erase_if(offered, [](const TSeriBakiye& each) { return !each.allowed; });
    return offered;
}
