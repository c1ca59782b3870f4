/*
 * Changes one field on many lines of a document in a single pass, working on copies of those
 * lines. The constructor fills Lines and originals in parallel, so one index means the same line
 * in both. Apply tests the value, changes a second set of copies and takes them over only if no
 * line was refused; Revert returns ticked lines to their originals. Follow keeps prices, rates and
 * due dates consistent after each change, and Changed hands back the lines that differ from the
 * start.
 */
#include "module/invoice/dialogs/lines/bulk_update.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/dialogs/lines/line_codes.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "platform/base/errors.h"

std::vector<TBulkMethod> MethodsOf(TBulkKind kind)
{
    using enum TBulkMethod;
    // Percentages, multiplying and dividing make sense for numbers only. A code can just be
    // replaced, while dates and days can also be moved.
    if (kind == TBulkKind::Number)
        return {RaisePercent, LowerPercent, Multiply, Add, Subtract, Set, Divide};
    return kind == TBulkKind::Code ? std::vector{Set} : std::vector{Add, Subtract, Set};
}

QString NameOf(TBulkMethod method)
{
    // Indexed by the value of the method, so the order must match the declaration of TBulkMethod.
    static constexpr int messages[] = {6258, 6259, 6260, 6261, 6262, 2126, 7432};
    return GetModuleMessageText(messages[int(method)], 255);
}

// Gives the unrounded result, which Change rounds where the column asks for it. Raising 200 by 10
// percent gives 220. Dividing relies on Fits, which lets only an x above 0 through.
static long double Calculated(long double value, TBulkMethod method, long double x)
{
    switch (method) {
    case TBulkMethod::RaisePercent: return value + value * x / 100;
    case TBulkMethod::LowerPercent: return value - value * x / 100;
    case TBulkMethod::Multiply: return value * x;
    case TBulkMethod::Add: return value + x;
    case TBulkMethod::Subtract: return value - x;
    case TBulkMethod::Divide: return value / x;
    case TBulkMethod::Set: break;
    }
    return x;
}

static std::vector<TBulkField> BulkFieldsOf(const TGnlFat& document)
{
    using enum TBulkKind;
    const PARAM& prm = document.Prm;
    const TG_VClass& company = NeededSession().Company();
    const TAltFat kind = document.Ust.FtIrSip;
    // The comparison with afAIrs depends on the numeric order of TAltFat.
    const bool ordered = IsOrder(kind) || IsRequestOrOffer(kind), trade = kind <= afAIrs || ordered,
               deliveries = ordered && prm.SIPHERTES == 'E', plain = !IsTransfer(kind) && !IsOrder(kind),
               price = PricesMayChange(prm, kind), foreign = price && prm.DOVIZ_TAKIP == 'E',
               terms = TermsMayChange(prm, kind);
    // The last value of an entry tells whether settings and document kind open the field. Closed
    // fields stay in the list, so Changed also notices a value that moved along with another one.
    // Due days and due date are not open together, as they need opposite settings of vade_tar.
    std::vector<TBulkField> fields{{"FMiktar", -623, Number, company.SeriTakibi != 'E'},
        {"FMiktar2", -6249, Number,
            prm.IKINCI_MIKTAR_GIRILS == 'E' || company.KarmaKoli == 'E' || prm.OlcuBirimiTablodan == 'D'},
        {"FFiyat", -1713, Number, price}, {"FDovFiyat", -1714, Number, foreign}, {"FDovTip", 1613, Code, foreign},
        {"FMuhRefKodu", -6250, Code, prm.RefSor == 'E'}, {"FDepoKodu", -5240, Code, company.LocalDepo == 'E'},
        {"FGirisDepoKodu", 666, Code, IsTransfer(kind)},
        {"FProjeKodu", -1851, Code, NeededSession().State().ProjeUygulamasiVar == 'E'},
        {"FVadeGunu", -2105, Days, terms && prm.vade_gun == 'E' && prm.vade_tar != 'E'},
        {"FVadeTarihi", -619, Date, terms && prm.vade_tar == 'E' && trade},
        {"FKosulKodu", -6251, Code, !document.Ust.KosulKodu.isEmpty() && prm.satirbazikosul == 'E'},
        {"FKDVOrani", -6252, Code, prm.KDVDEGIS == 'E' && plain},
        {"FTeslimCari", -6253, Code, prm.FARKLI_TESLIM_YERI == 'E' && trade && prm.SATIRBAZITESLIMCARI == 'E'},
        {"FFiiliTarih", -6254, Date, kind <= afDepo || IsSlip(kind) || deliveries},
        {"FYuklemeTarih", -5063, Date, deliveries}, {"FSipTesTarih", -6255, Date, deliveries}};
    const bool discounts = terms && prm.MAL_BAZI_ISKONTOSU == 'E' && (plain || prm.DEPODA_ISKONTO == 'E');
    // The first discount needs only the general permission, the others a KADEMELI of at least
    // their number: 3 opens FIsk[1] to FIsk[3]. The messages run from -7332 to -7337.
    for (int n = 1; n <= 6; n++)
        fields.push_back({QString("FIsk[%1]").arg(n), -7331 - n, Number, discounts && (n == 1 || prm.KADEMELI >= n)});
    fields.push_back({"FMuhasebeKodu", -7439, Code, prm.ServicesHaveAccounts() && trade});
    return fields;
}

static const TGridField& BulkColumn(const QString& member)
{
    // The null pointer only selects the column list by its type. The member must be one of those
    // columns, because the search result is dereferenced untested.
    return *std::ranges::find_if(GridFieldsOf(static_cast<const TBulkLine*>(nullptr)),
        [&](const TGridField& column) { return member == column.name; });
}

TBulkUpdate::TBulkUpdate(TGnlFat& changed, const QHash<int, double>& typedQuantities)
    : Fields(BulkFieldsOf(changed)), document(changed)
{
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (!line->IsInParcel()) {
            // Refers to the element just added, and is used only before the next one can move the
            // vector's storage.
            TBulkLine& copy = originals.emplace_back(CopyOf(*line));
            // A quantity typed but not yet in the line takes precedence, found by FSira. It also
            // goes into originals, so it counts as the starting value and not as a change.
            copy.FMiktar = typedQuantities.value(copy.FSira, copy.FMiktar);
            Lines.push_back(std::make_unique<TBulkLine>(copy));
        }
}

double TBulkUpdate::Rounded(long double value, TNDSType kind) const
{
    return RoundToDecimals(value, document.NDSVal[kind]);
}

double TBulkUpdate::Rate(std::optional<int> kind, int currency, const TBulkLine& copy)
{
    // The line's own date decides the rate; the document date steps in if there is none.
    const QDateTime day = copy.FFiiliTarih.isValid() ? copy.FFiiliTarih : document.Ust.Tarih;
    // Each combination of rate kind, currency, customer and day is read once and then reused,
    // which spares a read for every further line that shares it.
    const auto [place, isNew] = rates.try_emplace({kind, currency, copy.FTeslimCari, day});
    if (isNew)
        place->second = RateOn({.currency = currency, .day = day, .customer = copy.FTeslimCari, .kind = kind});
    return place->second;
}

TBulkLine TBulkUpdate::CopyOf(const TGnlKalem& line)
{
    TBulkLine copy{TKalemData::Of(line)};
    copy.StokKodu = (line.KoliStok ? "--" : "") + QString(line.STra_KOD);
    copy.StokAdi = line.MALADI;
    copy.YapKod = line.Yapkod;
    copy.YapAcik = line.YapAcik;
    // Points into the document, so the copies must not be used after the line is gone. Applies and
    // Follow read values through it that the copy does not follow.
    copy.line = &line;
    // The rate is taken from the two prices if there is a foreign one: 700 against 20 gives 35.
    // Without it, the rate comes from Rate.
    if (copy.FDovTip)
        copy.DovizKur =
            copy.FDovFiyat ? Rounded((long double)copy.FFiyat / copy.FDovFiyat, ndstKur) : Rate({}, copy.FDovTip, copy);
    return copy;
}

// ---- One pass

struct TBulkUpdate::TStep {
    const TBulkField& field;
    const TBulkMethod method;
    const QString text;
    // This initialiser reads field, and those below read method, text and isNumber. Members are
    // initialised in the order of declaration, so that order must be kept.
    const TGridField& column = BulkColumn(field.member);
    const bool setsDate = field.kind == TBulkKind::Date && method == TBulkMethod::Set;
    // Empty text is excluded here, so a blank input is not taken for 0.
    const bool isNumber = IsFloatText(text) && !text.isEmpty();
    const double x = isNumber ? ParseAmount(text) : 0;

    // Discounts keep their decimals, as do columns without a number kind.
    bool IsRounded() const { return column.show.nds != ndstNone && !field.member.startsWith("FIsk"); }
    bool Fits() const
    {
        // Codes are left to IsKnown, which can look them up.
        if (field.kind == TBulkKind::Code)
            return true;
        if (setsDate)
            return ParseDate(text).has_value();
        // Days must be whole and at most 32767: 7.5 is refused for them but fits a number field.
        // Negative input does not fit, since there are methods for lowering a value.
        const bool whole = x == std::floor(x) && x <= 32767;
        return isNumber && (method == TBulkMethod::Divide ? x > 0 : x >= 0)
            && (field.kind == TBulkKind::Number || whole);
    }
};

// Once for all lines.
bool TBulkUpdate::IsKnown(const TStep& step) const
{
    const QString& member = step.field.member;
    const TUstBilgiler& header = document.Ust;
    // The limit keeps the later casts to int16_t from overflowing. Fits does not test codes, so
    // the range has to be tested here.
    const bool whole = step.isNumber && step.x == std::floor(step.x) && std::abs(step.x) <= 32767;
    // Empty text is not a known code, so these fields cannot be cleared in bulk.
    const auto known = [&](TLineCode kind) {
        return !step.text.isEmpty() && IsKnownLineCode(kind, step.text, document);
    };
    TXQuery q;
    // 0 is accepted as no currency; Follow then clears foreign price and rate.
    if (member == "FDovTip")
        return whole && (step.x == 0 || GetDovizIsim(q, int(step.x)));
    if (member == "FDepoKodu")
        return whole
            && document.FGnlKalemler.GetLocalDepo(q, int16_t(step.x), document.FSube_Kodu, false,
                IsSiparisVeyaTeklif(header.FtIrSip) && NeededSession().Company().MerkezMi, false);
    // The receiving depot is looked up under the header's Giris code, the other depot under the
    // document's own FSube_Kodu.
    if (member == "FGirisDepoKodu")
        return whole
            && document.FGnlKalemler.GetLocalDepo(
                q, int16_t(step.x), header.GirisCikisKod.Giris, header.FtIrSip == afDepo, false, false);
    if (member == "FKDVOrani")
        return step.isNumber && step.x >= 0 && step.x <= 100;
    // An order, request or offer may go without an account; elsewhere the empty code has to pass
    // CheckAccountCode like others.
    if (QString code = step.text, name; member == "FMuhasebeKodu")
        return (code.isEmpty() && (document.IsSiparis() || document.IsTalepTeklif()))
            || CheckAccountCode(code, name, &q, false);
    static const QHash<QString, TLineCode> listed{{"FMuhRefKodu", TLineCode::Reference},
        {"FProjeKodu", TLineCode::Project}, {"FKosulKodu", TLineCode::Condition}, {"FTeslimCari", TLineCode::Customer}};
    // A member outside the table, such as a price or date, needs no lookup and passes.
    return !listed.contains(member) || known(listed[member]);
}

bool TBulkUpdate::Applies(const TStep& step, const TBulkLine& copy) const
{
    const QString& member = step.field.member;
    if (member == "FMiktar")  // a parcel counts in its second quantity, and what comes free follows what is paid for
        return !copy.line->KoliStok && (copy.line->STra_GCMIK != 0 || copy.line->STra_MALFISK == 0);
    // Asks the document's line and not the copy, so a currency that an earlier pass set to 0 can
    // be set again.
    if (member == "FDovFiyat" || member == "FDovTip")
        return copy.line->STra_DOVTIP != 0;
    return member != "FMuhasebeKodu" || IsHizmetKodu(copy.line->STra_KOD);
}

bool TBulkUpdate::Change(const TStep& step, TBulkLine& copy)
{
    // Cases run from special to general. A date can be moved only if the line has one; starting
    // from 0, subtracting 5 gives -5 days. A code in a text column is taken as typed, while one in
    // a numeric column goes through Calculated with Set.
    QVariant value = step.column.get(&copy);
    if (step.setsDate)
        value = *ParseDate(step.text);
    else if (step.field.kind == TBulkKind::Date && !value.isValid())
        return false;
    else if (step.field.kind == TBulkKind::Date)
        value = value.toDateTime().addDays(qint64(Calculated(0, step.method, step.x)));
    else if (step.column.kind == gcText)
        value = step.text;
    else if (const long double result = Calculated(value.toDouble(), step.method, step.x); step.IsRounded())
        value = Rounded(result, step.column.show.nds);
    else
        value = double(result);
    // Must come before Follow, which reads the new value from the copy.
    step.column.set(&copy, value);
    return Follow(step.field.member, copy);
}

// What depends on the value that was changed. False: the line cannot have it.
bool TBulkUpdate::Follow(const QString& member, TBulkLine& copy)
{
    // Due days and due date are each derived from the other, counted from header.Tarih. Discounts
    // may not exceed 100, but FIsk[1] is held to that only if the line's Isk_Flag is itOran.
    const TUstBilgiler& header = document.Ust;
    if (member == "FFiyat" && copy.FDovTip && copy.FFiyat > 0 && copy.DovizKur > 0) {
        if (header.Sabitlensin == 0) {  // the rate is kept
            // With the rate kept at 35, a new price of 700 gives a foreign price of 20.
            copy.FDovFiyat = double((long double)copy.FFiyat / copy.DovizKur);
            copy.FFiyatEsasi = PriceBasis::Lira;
        } else if (header.Sabitlensin == 1 && copy.FDovFiyat != 0) {  // the foreign price is kept
            // With the foreign price kept at 20, a new price of 720 gives a rate of 36.
            copy.DovizKur = Rounded((long double)copy.FFiyat / copy.FDovFiyat, ndstKur);
            copy.FFiyatEsasi = {};
        }
    } else if ((member == "FFiyat" || member == "FDovTip") && !copy.FDovTip) {
        // A line without a currency keeps neither a foreign price nor a rate.
        copy.DovizKur = copy.FDovFiyat = 0;
        copy.FFiyatEsasi = {};
    } else if (member == "FDovTip" || member == "FDovFiyat") {
        // A new currency needs a new rate, whereas a new foreign price is converted at the rate
        // the line already has.
        if (member == "FDovTip")
            copy.DovizKur = Rate(document.Prm.DOVIZ_TAKIP_HANGISI, copy.FDovTip, copy);
        if (member == "FDovTip" || !copy.FFiyatEsasi.isNull())  // else at a rate of its own, which stays
            copy.FFiyatEsasi = PriceBasis::Foreign;
        // The foreign price leads here: 20 at a rate of 35 sets the price to 700.
        copy.FFiyat = Rounded((long double)copy.FDovFiyat * copy.DovizKur, ndstFiyat);
        // Without a rate the price would come out as 0, so the line is refused.
        return copy.DovizKur > 0;
    } else if (member == "FVadeGunu")
        copy.FVadeTarihi = header.Tarih.addDays(copy.FVadeGunu);
    else if (member == "FVadeTarihi")
        copy.FVadeGunu = int(header.Tarih.daysTo(copy.FVadeTarihi));
    else if (member.startsWith("FIsk") && (member != "FIsk[1]" || copy.line->Isk_Flag == itOran))
        return BulkColumn(member).get(&copy).toDouble() <= 100;
    return true;
}

void TBulkUpdate::Apply(const QString& member, TBulkMethod method, const QString& value)
{
    // The member must be in Fields, as the result of the search is used untested. Spaces around
    // the value are dropped before any test.
    const TStep step{*std::ranges::find(Fields, member, &TBulkField::member), method, value.trimmed()};
    // The form of the value is tested before IsKnown, which may query the database.
    if (!step.Fits())
        RaiseWarning(Msg(-6256, "The value does not fit the field and the method."));
    const QString refusal =
        Msg(-6270, "%s could not be updated").replace("%s", GetModuleMessageText(step.field.message, 1));
    if (!IsKnown(step))
        RaiseWarning(refusal);
    // All lines are worked out here first. The first refused line ends the pass with a warning
    // that names it, and Lines still holds the state from before. Lines that are not ticked, or to
    // which the field does not apply, are copied unchanged.
    std::vector<TBulkLine> result;
    for (const auto& line : Lines)
        if (TBulkLine& copy = result.emplace_back(*line); copy.Secim && Applies(step, copy) && !Change(step, copy))
            RaiseWarning(refusal + QString("\r\n%1: %2").arg(copy.FSira).arg(copy.StokKodu));
    // Assigned into the existing objects, so pointers to the lines stay valid.
    for (size_t i = 0; i < result.size(); i++)
        *Lines[i] = result[i];
}

void TBulkUpdate::Revert()
{
    for (size_t i = 0; i < Lines.size(); i++)
        if (Lines[i]->Secim) {
            *Lines[i] = originals[i];
            // The original carries the tick from the start, so it is set again to keep the
            // selection.
            Lines[i]->Secim = true;
        }
}

// ---- Differences

QVariant TBulkUpdate::Original(int index, const QString& member) const
{
    return BulkColumn(member).get(&originals[size_t(index)]);
}

bool TBulkUpdate::Differs(int index, const QString& member) const
{
    // The tick is a selection and not data, so it does not make a line count as changed.
    return member != "Secim" && BulkColumn(member).get(Lines[size_t(index)].get()) != Original(index, member);
}

std::vector<TKalemData> TBulkUpdate::Changed() const
{
    std::vector<TKalemData> changed;
    // Compares with the start and not with the last pass, so a line that was changed and then set
    // back is left out. Only the TKalemData part of a copy is returned.
    for (int i = 0; i < int(Lines.size()); i++)
        if (std::ranges::any_of(Fields, [&](const TBulkField& field) { return Differs(i, field.member); }))
            changed.push_back(*Lines[size_t(i)]);
    return changed;
}
