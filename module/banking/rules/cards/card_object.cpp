// The rows of a payment in memory: the run, descriptions, cash and the customer's account.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/shared_params.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/ledger/own_texts.h"

// Cheques, notes and transfers are posted by their own programs.
static bool IsPostedHere(const TTahsilatList& line) { return line.TahTipi == ttNakit || line.TahTipi == ttKrediKarti; }

// Everything goes at once: input, flags, made rows, cashMoves, written and the voucher. Read what
// is still needed before calling it.
void TKKObject::Yenile() { *this = {}; }

void TKKObject::KKKayitlariOlustur(bool FirmaKK)
{
    company = FirmaKK;
    cash.clear();
    bank.clear();
    customer.clear();
    ledger.clear();
    companyCards.clear();
    customerName =
        ReadRows("select cari_isim from casabit where cari_kod=$1", {TextCell(FInputRec.CKod)}).Text("CARI_ISIM");
    // The order counts. MakeCash settles KrediKasaIslensin, MakeCustomer needs the bank rows for
    // OrtalamaVade, and MakeLedger reads the cash, bank and customer rows. The name read above
    // goes into the descriptions.
    CardStep(Msg(37, 2236, "The cash movements could not be made."), [this] { MakeCash(); });
    CardStep(Msg(37, 2231, "The bank movements could not be made."), [this] { MakeBank(); });
    CardStep(Msg(37, 2233, "The customer's movements could not be made."), [this] { MakeCustomer(); });
    CardStep(Msg(37, 2238, "The ledger lines could not be made."), [this] { MakeLedger(); });
}

void TKKObject::IadeNoGuncelle(int SourceID, int FirmaIncKey)
{
    // SourceID is an index into FInputList, as Satir and SOURCELISTIND are. The rows must have
    // been made and not yet written, or the number reaches no table.
    const QString key = QString::number(FirmaIncKey);
    // Cut from the left to 15 characters: 000000000012345 with key 678 makes 19 characters, of
    // which 00000012345-678 stay.
    const QString number = (FInputRec.BelgeNo + '-' + key).right(15);  // a long number loses its leading zeros
    for (TKasaSatiri& row : cash)
        if (row.Satir == SourceID)
            row.FISNO = number;
    for (TCariSatiri& row : customer)
        if (row.Satir == SourceID)
            row.Hareket.BELGE_NO = number;
    for (TBnkHesTraRec& row : bank)
        if (row.Satir == SourceID)
            row.BELGENO = number;
    for (Enteg_rec& line : ledger)
        if (line.SOURCELISTIND == SourceID)
            line.yedek1 = key;
}

// ---- Descriptions

// What a library of the company calls a row. It sees the ways to pay; for the customer's row of an invoice, its header.
QString TKKObject::OwnText(uint8_t kind, const QString& text) const
{
    if (!HasOwnTexts())
        return text;
    constexpr uint8_t ofCustomer = 9;
    TXQuery rows;
    rows.RecSQL(kind == ofCustomer && IsFatura()
            ? Sql("Select * From FATUIRS Where FTIRSIP = %1 And FATIRS_NO = %2 And CARI_KODU = %3",
                FInputRec.GirisCikis == gcCikis ? '1' : '2', FInputRec.BelgeNo, FInputRec.CKod)
            : Sql("Select * From %1 Where ENTEGREFKEY = %2", SqlPiece{company ? "ODEME" : "TAHSILAT"},
                FInputRec.Entegrefkey));
    return GetCariMuhAciklama(kind, rows, text);
}

static QString Worded(QStringList parts)
{
    // Empty parts go first, so that a missing contract or card leaves no double blank.
    parts.removeAll(QString());
    return parts.join(' ');
}

QString TKKObject::AciklamaOlustur(const TTahsilatList& line, TDbRecordTbl table, const QString& extra,
    std::initializer_list<uint8_t> ledgerKinds) const
{
    const QString typed = QuickCashNotes.IsOn() ? line.Aciklama : QString();
    // KeepAsBooked looks for the contract's code and the number of instalments side by side in the
    // stored text, so nothing may come between them. Code A1, 3 instalments and a card ending in
    // 1234 give "A1 3 1234".
    const QString way = Worded({line.SozKodu, QString::number(line.TaksitSay), extra, line.KartNo.right(4)});
    const QString document = Worded({"FT.:" + FInputRec.BelgeNo, way});
    QString text = Worded({customerName, document});
    switch (table) {
    case droCahar: {
        // The customer's text is returned here, with the typed note in front and already seen by
        // OwnText. The other tables get the note at the end, after the OwnText calls of this
        // method.
        const QString deed = !company ? "TAHSİLAT" : line.PuanKullan ? "ÖDEME PUAN" : "ÖDEME";
        return OwnText(9, Worded({typed, deed, RegisterOf(line), way}));
    }
    case droKasa: text = OwnText(24, text); break;
    case droBnkHesTra:  // the name gets what is left of 50 characters
        // A document of 30 characters leaves 19 for the name: 19 + 1 + 30 = 50. The max is needed
        // because left() with a negative length returns the whole string.
        text = OwnText(14, Worded({customerName.left(std::max<qsizetype>(49 - document.size(), 0)), document}));
        break;
    case droMuhagec:
        for (const uint8_t kind : ledgerKinds)
            text = OwnText(kind, text);
    }
    return Worded({text, typed});
}

// ---- Cash

void TKKObject::MakeCash()
{
    std::map<QString, CachedRows> registers;
    // References into a std::map stay valid while others are added, so box below may be held
    // across calls. Each register is read once, and one that does not exist raises.
    const auto registerOf = [&](const QString& code) -> const CachedRows& {
        if (!registers.contains(code))
            registers.emplace(code, ReadRows("select * from kasamas where ksmas_kod=$1", {TextCell(code)}));
        if (!registers.at(code).Found())
            RaiseWarning(Msg(37, 2234, "There is no cash register %s.").replace("%s", code));
        return registers.at(code);
    };
    // The document's own register must exist even if no way to pay uses it.
    registerOf(FInputRec.KsKodu);
    KrediKasaIslensin = CardParameters()->Text("YEDEK1") != "H" && !company;
    for (int i = 0; i < LineCount(); i++) {
        const TTahsilatList& line = Line(i);
        if (line.TahTipi != ttNakit && !(line.TahTipi == ttKrediKarti && KrediKasaIslensin))
            continue;
        const CachedRows& box = registerOf(RegisterOf(line));
        // A foreign amount is kept only where the register is in the currency that was paid. With
        // any mismatch currency, rate and foreign amount are 0 and TUTAR alone counts.
        const bool foreign = box.IsOn("DOVIZLI") && box.Integer("DOVIZTIPI") == line.DovTip && line.DovTutar != 0;
        // The sign moves into IO: -50 on a plain collection makes GoesOut true, so the row says
        // "C" with 50.
        cash.push_back({.KSMAS_KOD = RegisterOf(line),
            .IO = GoesOut(line) ? "C" : "G",
            .FISNO = FInputRec.BelgeNo,
            .ACIKLAMA = AciklamaOlustur(line, droKasa),
            .PLASIYER_KODU = line.PlasiyerKodu,
            .PROJE_KODU = line.ProjeKodu,
            .MUH_KOD = box.Text("MUH_KOD"),
            .TUTAR = std::abs(line.Tutar),
            .DOVIZTUT = foreign ? std::abs(line.DovTutar) : 0,
            .KUR = foreign ? line.Kur : 0,
            .DOVIZTIPI = foreign ? line.DovTip : 0,
            .KRTSOZMASINCKEYNO = line.KrtSozMasIncKeyNo,
            .TAKSIT = line.TaksitSay,
            .Satir = i});
    }
}

// ---- The customer's account

QDateTime TKKObject::OrtalamaVade() const  // the mean due date of all bank rows
{
    // A plain mean that does not weigh amounts: rows due in 30, 60 and 91 days give 181 / 3 =
    // 60.33, hence 60. Without bank rows the document's date comes back and nothing is divided by
    // zero.
    long double days = 0;
    for (const TBnkHesTraRec& row : bank)
        days += FInputRec.BelgeTarih.daysTo(row.VADETARIH);
    return FInputRec.BelgeTarih.addDays(bank.empty() ? 0 : qint64(RoundToDecimals(days / bank.size(), 0)));
}

// With CARIDOVIZ the user has converted each way to pay into the customer's currency, else only what he has not paid in
// it.
void TKKObject::SetCurrency(TCariHareketRecord& movement, const TTahsilatList& line, const CachedRows& card) const
{
    const bool converted = CashInOwnCurrency.IsOn();
    const bool inForeign = card.IsOn("DOVIZLIMI");
    const int own = inForeign ? card.Integer("DOVIZ_TIPI") : 0;
    // For a customer in currency 1 who pays 100 in currency 2, asPaid is false, and a
    // CariDovizTutar of 90 in currency 1 is booked. One without a fixed currency, own = 0, is
    // booked in what was paid, unless CashInOwnCurrency is on and CariDovTip differs.
    const bool asPaid = inForeign && line.DovTutar != 0 && (own == 0 || own == line.DovTip);
    if (asPaid && !(converted && line.CariDovTip != line.DovTip)) {
        movement.DOVIZ_TURU = line.DovTip;
        movement.DOVIZ_TUTAR = std::abs(line.DovTutar);
    } else if (converted || (own && line.CariDovTip == own && line.CariDovizTutar != 0)) {
        movement.DOVIZ_TURU = line.CariDovTip;
        movement.DOVIZ_TUTAR = std::abs(line.CariDovizTutar);
    } else if (own && !line.StaysInLira())
        RaiseWarning(Msg(37, 2232, "The currency of customer %s is not that").replace("%s", FInputRec.CKod));
}

static const TSpecialParam cardMeanDueDate{
    "BANKA", "CARIORTVADE", 44021, "A card payment in instalments reaches the account"};

void TKKObject::MakeCustomer()
{
    if (FInputRec.CKod == kWalkIn)
        return;
    const CachedRows card = ReadRows(
        "select dovizlimi, doviz_tipi from casabit where cari_kod=$1", {TextCell(FInputRec.CKod)});
    if (!card.Found())
        RaiseWarning(FInputRec.CKod + " kodlu cari tanımsız!...");
    // Comes after the check above, so an invoice that leaves the account alone still needs a
    // customer that exists.
    if (IsFatura() && !FaturaCariyeYaz)
        return;
    for (int i = 0; i < LineCount(); i++) {
        const TTahsilatList& line = Line(i);
        if (!IsPostedHere(line))
            continue;
        const bool meanDue = line.TahTipi == ttKrediKarti && !line.PuanKullan && line.Tutar > 0
            && cardMeanDueDate.IsOn();
        TCariHareketRecord m;
        m.CARI_KOD = FInputRec.CKod;
        m.TARIH = FInputRec.BelgeTarih;
        m.VADE_TARIHI = meanDue ? OrtalamaVade() : m.TARIH;
        m.BELGE_NO = FInputRec.BelgeNo;
        m.ACIKLAMA = AciklamaOlustur(line, droCahar);
        (GoesOut(line) ? m.BORC : m.ALACAK) = std::abs(line.Tutar);
        SetCurrency(m, line, card);
        m.RAPOR_KODU = line.CRapKod1.isEmpty() ? QChar() : line.CRapKod1[0];
        m.RAPOR_KODU2 = line.CRapKod2;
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
