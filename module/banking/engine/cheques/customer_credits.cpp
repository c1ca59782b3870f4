/*
 * Turns the items of a locked slip into credit movements, which go back to the caller as records.
 * Both ways of doing so start from Common, which fills the fields that do not depend on an item,
 * and both put each item through the two currency checks before it counts, so an unfit currency
 * ends the work with a warning and no list. The first way makes one movement per item; the second
 * adds the items up in groups on the giver's account. The class only refers to the TBordroIsi and
 * its slip, so both must outlive it.
 */
#include "module/banking/engine/cheques/customer_credits.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/payment_papers.h"
#include "platform/base/errors.h"

namespace {
constexpr uint8_t txtSlipCredit = 9;  // under which a company's own library words the movements

class TBordroCariIslemi {
public:
    explicit TBordroCariIslemi(const TBordroIsi& work) : work(work), params(work.Params), slip(work.Bordro) {}
    std::vector<TCariHareketRecord> ForEachPaper();
    std::vector<TCariHareketRecord> ForTheSlip();
private:
    struct TForeign {
        int currency = 0;
        double amount = 0;
    };
    struct TSlipGroup {  // of one project and currency
        TCariHareketRecord movement;
        TOrtalamaVade due;
    };
    void NeedFittingCurrency(const TBordroKalemi& item) const;
    void NeedAccountCurrency(const QString& customer, int currency) const;
    TForeign Foreign(const TBordroKalemi& item) const;
    TCariHareketRecord Common() const;
    int Contract(const TBordroKalemi& item) const;
    QString DescribePaper(const TBordroKalemi& item);
    QString DescribePart(const TBordroKalemi& item, const QString& text);
    QString SerialOf(const QString& paper) const;

    const TBordroIsi& work;
    const TBordroParametreleri& params;
    TKilitliBordro& slip;
    // Must stay below params and slip: members are initialised in the order of their declaration,
    // and this one reads both. Due days are counted from it, so it decides ODEME_GUNU as well as
    // TARIH.
    const QDateTime day = params.kayitTar == 'E' ? slip.Ilk().SC_GIRTRH : params.AdatTarihi;
};

[[noreturn]] void RaiseUnfitCurrency(const QString& customer)
{
    RaiseWarning(customer + ' ' + Msg(100, 464, "is kept in another currency: give the slip its currency and rate"));
}

// An account in a foreign currency takes that one, and lira where the slip has a rate for it.
void TBordroCariIslemi::NeedFittingCurrency(const TBordroKalemi& item) const
{
    const int own = work.Cariler[item.CariKod].DovizTipi;
    const bool converted = params.DovizVar() && params.dovtip == own;
    // With an account in currency 1, an item in currency 1 passes, an item in lira passes only if
    // the slip's own currency is 1, and an item in currency 2 is refused even then. An account
    // with no currency of its own takes any item here.
    if (own > 0 && item.DovTip != own && !(item.DovTip <= 0 && converted))
        RaiseUnfitCurrency(item.CariKod);
}

// The currency is the one that Foreign worked out, so a lira item converted at the slip's rate is
// judged by the slip's currency. Plain lira comes as 0 and passes.
void TBordroCariIslemi::NeedAccountCurrency(const QString& customer, int currency) const
{
    const int only = work.Cariler[customer].YurtIciDovTip;
    if (only > 0 && currency > 0 && only != currency)
        RaiseWarning(customer + ' ' + Msg(100, 467, "takes movements in its own foreign currency only"));
}

TBordroCariIslemi::TForeign TBordroCariIslemi::Foreign(const TBordroKalemi& item) const
{
    // The item's own currency goes before the slip's. Otherwise the lira amount is converted: 3000
    // at a DovKur of 30 gives 100 in dovtip. With neither, currency and amount are both 0.
    if (item.DovTip > 0)
        return {item.DovTip, item.DovTut};
    return params.DovizVar() ? TForeign{params.dovtip, double((long double)item.Tutar / params.DovKur)} : TForeign{};
}

TCariHareketRecord TBordroCariIslemi::Common() const
{
    TCariHareketRecord movement;
    movement.TARIH = day;
    movement.HAREKET_TURU = CariHareketTuru(slip.mdl);
    movement.SUBE_KODU = NeededSession().Branch();
    // The ledger lines carry the same key in EntegrefKey, which ties the two postings of a slip
    // together.
    movement.ENT_REF_KEY = work.Anahtar();
    movement.ONAYTIPI = work.OnayTipi;
    movement.ONAYNUM = work.OnayNum;
    return movement;
}

int TBordroCariIslemi::Contract(const TBordroKalemi& item) const
{
    const int ofPaper = slip.Satirlar[item.Satir].YEDEK9;
    // The contract on the paper belongs to the giver, so a part credited to another customer does
    // not get it. A negative answer from Baglanti becomes 0.
    if (item.CariKod == slip.VerenKod() && ofPaper > 0 && ChequesServeContracts.IsOn())
        return ofPaper;
    return std::max(work.Baglanti(item), 0);
}

// ---- A movement for each

QString TBordroCariIslemi::SerialOf(const QString& paper) const
{
    // The slip's rows are searched first, which spares a query; a part may also name a paper that
    // is not on this slip. If that is not found either, the empty result makes WithSerial leave
    // the text as it is.
    for (const TCekSenetSatiri& row : slip.Satirlar)
        if (row.SC_NO == paper)
            return row.CEKSERI;
    TXQuery q;
    return q.RecSQL(Sql("Select CEKSERI From %1 Where SC_NO = %2", SqlPiece{CekSenetTabloAdi(slip.mdl)}, paper))
        ? q.Fields(0).AsString()
        : QString();
}

static QString WithSerial(const QString& text, const QString& serial)
{
    return serial.isEmpty() ? text : text + ' ' + serial;
}

QString TBordroCariIslemi::DescribePaper(const TBordroKalemi& item)
{
    const TCekSenetSatiri& row = slip.Satirlar[item.Satir];
    const QString usual = IslemTipiAciklama(SenetMi(slip.mdl) ? 1 : 5);
    QString text = params.HarAcikList.value(row.SC_NO, usual);
    // The serial is added only to the standard wording. A text from HarAcikList that differs from
    // it stays as given, and parts get their serial in DescribePart.
    if (!item.Parca && !SenetMi(slip.mdl) && params.FCekSeriYaz && text == usual)
        text = WithSerial(text, row.CEKSERI);
    // The company's own wording comes after the serial, so it receives the text with the serial in
    // it, and before DescribePart, which may still replace it.
    text = slip.KendiMetni(txtSlipCredit, item.Satir, text);
    return item.Parca ? DescribePart(item, text) : text;
}

// The first match decides: the part's own text, then the plain text if serials are switched off,
// then the serial of the paper that the part names. Only a part that names none falls back on the
// serial of the slip's row.
QString TBordroCariIslemi::DescribePart(const TBordroKalemi& item, const QString& text)
{
    const TParcalama& part = *item.Parca;
    if (!part.Cari_Acik.isEmpty())
        return part.Cari_Acik;
    if (!params.FCekSeriYaz)
        return text;
    if (!part.CekSenNo.isEmpty())
        return WithSerial(text, SerialOf(part.CekSenNo));
    // Anything but these standard texts has been worded by someone, so no serial is put behind it.
    const bool usual = text == IslemTipiAciklama(5) || text == IslemTipiAciklama(6) || text == "ÇEK İADE";
    return usual ? WithSerial(text, slip.Satirlar[item.Satir].CEKSERI) : text;
}

std::vector<TCariHareketRecord> TBordroCariIslemi::ForEachPaper()
{
    std::vector<TCariHareketRecord> movements;
    for (const TBordroKalemi& item : work.Kalemler) {
        NeedFittingCurrency(item);
        const TForeign foreign = Foreign(item);
        NeedAccountCurrency(item.CariKod, foreign.currency);

        const TCekSenetSatiri& row = slip.Satirlar[item.Satir];
        const bool partHasDate = item.Parca && !IsZeroDate(item.Parca->VadeTrh);
        TCariHareketRecord movement = Common();
        movement.CARI_KOD = item.CariKod;
        // A part may stand for a paper of its own, with its own number and due date. What it
        // leaves empty comes from the row it belongs to.
        movement.BELGE_NO = item.Parca && !item.Parca->CekSenNo.isEmpty() ? item.Parca->CekSenNo : row.SC_NO;
        movement.VADE_TARIHI = partHasDate ? item.Parca->VadeTrh : row.VADETRH;
        // Negative where the paper fell due before the day of the movement.
        movement.ODEME_GUNU = int(day.daysTo(movement.VADE_TARIHI));
        movement.ACIKLAMA = DescribePaper(item);
        movement.C_YEDEK1 = '0';
        movement.ALACAK = item.Tutar;
        movement.DOVIZ_TURU = foreign.currency;
        movement.DOVIZ_TUTAR = foreign.amount;
        movement.PROJE_KODU = item.ProjeKodu;
        movement.PLASIYER_KODU = item.PlasiyerKodu;
        // A row with this code leaves both report codes of the movement unset.
        if (row.RAP_KOD != SharedOutCode) {
            if (NeededSession().Company().Crapkod == 'E' && !row.RAPOR_KODU.trimmed().isEmpty())
                movement.RAPOR_KODU = row.RAPOR_KODU[0];
            movement.RAPOR_KODU2 = row.RAP_KOD;
        }
        movement.BAGLANTI_NO = Contract(item);
        movements.push_back(movement);
    }
    return movements;
}

// ---- One for the slip

std::vector<TCariHareketRecord> TBordroCariIslemi::ForTheSlip()
{
    const QString& giver = slip.VerenKod();
    // Stricter than the check of single items: an account in a foreign currency needs the slip
    // itself to have that currency, even if all its cheques are in it already.
    if (const int own = work.Cariler[giver].DovizTipi; own > 0 && !(params.DovizVar() && params.dovtip == own))
        RaiseUnfitCurrency(giver);
    TCariHareketRecord common = Common();
    common.CARI_KOD = giver;
    common.BELGE_NO = slip.BordroNo;
    common.ACIKLAMA = slip.KendiMetni(txtSlipCredit, 0, IslemTipiAciklama(SenetMi(slip.mdl) ? 3 : 7));
    common.C_YEDEK1 = '6';
    if (const QString code = params.RaporKodu.trimmed(); NeededSession().Company().Crapkod == 'E' && !code.isEmpty())
        common.RAPOR_KODU = code[0];
    common.RAPOR_KODU2 = params.RapKod;
    // There is one contract for all groups, that of the first item. A slip without rows is refused
    // when it is locked, so there is a first one.
    common.BAGLANTI_NO = Contract(work.Kalemler.front());

    std::map<std::pair<QString, int>, TSlipGroup> groups;
    for (const TBordroKalemi& item : work.Kalemler) {
        NeedFittingCurrency(item);
        const TForeign foreign = Foreign(item);
        NeedAccountCurrency(giver, foreign.currency);
        // A new pair of project and currency starts as a copy of common; a known one is added to.
        // Items of project A in lira, A in currency 1 and A in lira again give two movements, the
        // first with the sum of two items. The map hands them out in order of project, then
        // currency.
        auto& [movement, due] = groups.try_emplace({item.ProjeKodu, foreign.currency}, common).first->second;
        movement.PROJE_KODU = item.ProjeKodu;
        movement.DOVIZ_TURU = foreign.currency;
        movement.ALACAK += item.Tutar;
        movement.DOVIZ_TUTAR += foreign.amount;
        // The first salesperson found in the group stays, even if later items name another.
        if (movement.PLASIYER_KODU.isEmpty())
            movement.PLASIYER_KODU = item.PlasiyerKodu;
        const TCekSenetSatiri& row = slip.Satirlar[item.Satir];
        // Worked out anew with each row, so what the last row of the group leaves is the result.
        // The due date follows from the same number of days and so agrees with it.
        movement.ODEME_GUNU = due.AddWeightedDueDay(int(day.daysTo(row.VADETRH)), row.TUTAR);
        movement.VADE_TARIHI = day.addDays(movement.ODEME_GUNU);
    }
    std::vector<TCariHareketRecord> movements;
    for (const auto& [key, group] : groups)
        movements.push_back(group.movement);
    return movements;
}
}

std::vector<TCariHareketRecord> BordroCariHareketleri(const TBordroIsi& Is)
{
    TBordroCariIslemi credits(Is);
    // Parts may belong to customers other than the giver, while ForTheSlip books everything on the
    // giver. A slip that is shared out therefore goes item by item whatever carid says.
    return Is.Params.ParcalamaOK || Is.Params.carid == 'E' ? credits.ForEachPaper() : credits.ForTheSlip();
}
