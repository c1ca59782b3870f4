// Which e-document belongs to a document. Only kinds that can have one ask the database.
#include "module/invoice/document/links/edocument_records.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/invoice/params/param_record.h"

// The one-character code under which the tables keep a kind, made a string so that it can be bound
// as a parameter.
static std::string Letter(TAltFat kind) { return std::string(1, AltFatKod[kind]); }

// Runs on the connection of the session, which has to exist. The values fill $1, $2 and so on in
// the order given.
static std::unique_ptr<db::Result> Read(const std::string& sql, std::initializer_list<db::Cell> values)
{
    return NeededSession().Connection().run(sql, values);
}
// Takes what follows "from", so a caller can pass a table, a join or a subselect together with its
// condition. That text goes into the statement as it stands, so what the user typed belongs in the
// values.
static bool Exists(const std::string& from, std::initializer_list<db::Cell> values)
{
    return Read("select 1 from " + from, values)->rows() > 0;
}
// No row, a null and an empty text all come back as the same empty string.
static QString First(const std::string& sql, std::initializer_list<db::Cell> values)
{
    const auto row = Read(sql, values);
    return row->rows() ? QString::fromUtf8(row->text(0, 0).value_or("")) : QString();
}

// ---- Records

// The e-invoice of an export is made of its waybill, and stays that one's record when the invoice has its number.
bool IsEfaturaRecord(
    const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat, bool TabloKullan, const TCariKodu& CariKod2)
{
    // Other kinds and documents without a number are answered here, before the database is asked.
    if (!OneOf(AltFat, {afSFat, afAFat, afSIrs, afSProforma}) || No.isEmpty())
        return false;
    const TProfiled timing("Fatura.IsEfaturaRecord");
    // A sales invoice also accepts a row filed under '3', its waybill's. Rows of '3' with yedek4=3
    // are left out, because those are the ones AreEIrsaliyeRecords looks for. The coalesce keeps
    // rows where yedek4 is null, which a bare <> would drop.
    return Exists(std::string(TabloKullan ? "tblefatura" : "efatura") + " where ftirsip"
            + (AltFat == afSFat ? " in ($1,'3')" : "=$1") + " and fatirs_no=$2 and cari_kodu in ($3,$4)"
            + (OneOf(AltFat, {afSFat, afSIrs}) ? " and (ftirsip<>'3' or coalesce(yedek4,0)<>3)" : ""),
        {Letter(AltFat), No.toStdString(), CariKod.toStdString(), CariKod2.toStdString()});
}

// Slips and transfers to a customer go out under his code, the second one of the document.
bool IsEIrsaliyeRecord(
    const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat, const QString& IrsTipi, const TCariKodu& CariKod2)
{
    // One number goes through the query for many, so the rules stand in one place. The emptiness
    // test is needed here, since a list with one empty number is not an empty list.
    return !No.isEmpty() && AreEIrsaliyeRecords({No}, CariKod, AltFat, IrsTipi, CariKod2);
}

bool AreEIrsaliyeRecords(const QStringList& Numbers, const TCariKodu& CariKod, TAltFat AltFat, const QString& IrsTipi,
    const TCariKodu& CariKod2)
{
    if (!OneOf(AltFat, {afSIrs, afAIrs, afDepo, afLokalDepo, afAmbarG, afAmbarC}) || Numbers.isEmpty())
        return false;
    const TProfiled timing("Fatura.IsEIrsaliyeRecord");
    // Decides whose code the record is filed under. A local transfer takes the second customer,
    // and so does afAmbarC unless its type is "F"; the others take the first. A sales waybill
    // accepts either of the two, which the last parameter provides for.
    const bool second = AltFat == afLokalDepo || (AltFat == afAmbarC && IrsTipi != "F");
    // Both incoming kinds are looked up under '4', whatever their own letter is, and without the
    // yedek4=3 that marks the outgoing ones.
    const bool received = AltFat == afAIrs || AltFat == afAmbarG;
    return Exists(std::string("efatura where ftirsip=$1 and fatirs_no=any($2::text[]) and cari_kodu in ($3,$4)")
            + (received ? "" : " and yedek4=3"),
        {received ? "4" : Letter(AltFat), ArrayCell(Numbers), (second ? CariKod2 : CariKod).toStdString(),
            AltFat == afSIrs ? CariKod2.toStdString() : std::string()});
}

bool IsEArsivRecord(const TGnlFatNo& No, TAltFat AltFat, bool Tip1Haric)
{
    if (AltFat != afSFat || No.isEmpty())
        return false;
    const TProfiled timing("Fatura.IsEArsivRecord");
    // One query counts all records and those with tip '1'. With Tip1Haric a single record of tip
    // '1' is enough for the answer no: counts of 3 and 1 give true without the flag and false with
    // it.
    const auto rows = Read(
        "select count(*), count(case when tip='1' then 1 end) from earsiv where ftirsip='1' and fatirs_no=$1",
        {No.toStdString()});
    return rows->text(0, 0) != "0" && !(Tip1Haric && rows->text(0, 1) != "0");
}

int NumberTakenMessage(TAltFat kind, const TGnlFatNo& number)
{
    // The e-archive is asked first and with its records of tip '1' included, so 4026 wins over
    // 21920 if both would apply.
    if (IsEArsivRecord(number, kind, false))
        return 4026;
    // The refusal is found through the uuid that the answer refers to. The customer is not part of
    // the condition, so a refused number stays taken for other customers too.
    const bool refused = OneOf(kind, {afSFat, afSIrs}) && !number.isEmpty()
        && Exists(
            "efatyanit y join tblefatura e on e.uuid=y.refzarfid where y.durum=1 and e.ftirsip=$1 and e.fatirs_no=$2",
            {Letter(kind), number.toStdString()});
    return refused ? 21920 : 0;
}

bool EArsivKaydiMevcut(const TGnlFatNo& No, const TCariKodu& CariKod)
{
    // The join demands that the document is still there under the same number, with the customer
    // as its first or second code. A record counts once it has a state but no earsivid yet.
    return Exists(
        "earsiv e join fatuirs f on f.ftirsip=e.ftirsip and f.fatirs_no=e.fatirs_no and e.cari_kodu in "
        "(f.cari_kodu,f.cari_kod2)"
        " where e.ftirsip='1' and e.cari_kodu=$1 and e.fatirs_no=$2 and e.durum is not null and e.earsivid is null",
        {CariKod.toStdString(), No.toStdString()});
}

bool CameWithEDocument(const TGnlFat& purchase, const TGnlKalem& line)
{
    // The former header is used, because the number or customer in Ust may have been edited since
    // the e-document was linked.
    const TUstBilgiler& stored = purchase.EskiUst;
    const bool waybill = purchase.FAltFat == afAIrs;  // or an export-registered invoice that was entered as one
    // A waybill also matches rows of '2' whose yedek2 is '4'. An invoice may have come as an
    // e-invoice or an e-archive invoice, so both tables are searched as one. A line with an empty
    // Ekalan is turned away without a query.
    return (waybill || purchase.FAltFat == afAFat) && !line.Ekalan.isEmpty()  // what he calls them
        && Exists(waybill ? "efatura where (ftirsip='4' or (ftirsip='2' and yedek2='4')) and fatirs_no=$1 and "
                            "cari_kodu=$2"
                          : "(select fatirs_no, cari_kodu from efatura where ftirsip='2' union all select fatirs_no, "
                            "cari_kodu from earsiv where ftirsip='2') e where fatirs_no=$1 and cari_kodu=$2",
            {stored.FatIrs_No.toStdString(), stored.Cari.Kod.toStdString()});
}

bool CameWithEInvoice(const TGnlFat& purchase, const TGnlKalem& line)
{
    return purchase.FAltFat == afAFat && CameWithEDocument(purchase, line);
}

std::optional<TAskedTotal> AskedByEInvoice(const TGnlFat& purchase)
{
    const TUstBilgiler& u = purchase.Ust;
    // Unlike CameWithEDocument this goes by the present header and by the branch. The currency of
    // the e-invoice is read as 0 when it has none.
    const CachedRows rows(Database().run(
        Sql("select m.geneltoplam as total, coalesce(m.doviztip,0) as currency from tblefatura e join tblefatmas m on "
            "m.efatinckeyno=e.inckeyno where e.sube_kodu=%1 and e.ftirsip='2' and e.fatirs_no=%2 and e.cari_kodu=%3",
            int(u.Sube), u.FatIrs_No, u.Cari.Kod)
            .toStdString()));
    if (!rows.Found())
        return {};
    TAskedTotal total{rows.Float("total"), u.GenelToplam, rows.Integer("currency")};
    // In lira the general total of the purchase, set above as owed, can be compared as it is.
    if (!total.currency)
        return total;
    const TKalemListesi& lines = purchase.FGnlKalemler.KlmList();
    const auto isInIt = [&](const TGnlKalemPtr& line) { return line->STra_DOVTIP == total.currency; };
    const auto first = std::ranges::find_if(lines, isInIt);
    // Without a line in that currency there is no rate to convert by, and a price of zero could
    // not be divided by.
    if (first == lines.end() || (*first)->STra_BF == 0)
        return {};
    // If the whole purchase is in that currency, its own foreign total is taken. Otherwise the
    // lira total is converted at the rate of the first such line: 3600 in total, with a line
    // priced 360 in lira and 10 abroad, gives 3600 / 360 * 10 = 100.
    total.owed = std::ranges::all_of(lines, isInIt)
        ? u.DovizTut
        : double((long double)u.GenelToplam / (*first)->STra_BF * (*first)->STra_DOVFIAT);
    return total;
}

bool WaitsForUnit(const TGnlFat& purchase, const TGnlKalem& line)
{
    // Placeholder goods are left out here, since FiktifEfatStokVar reports them and the unit
    // depends on the card that is yet to be named.
    return OneOf(purchase.FAltFat, {afAFat, afAIrs}) && !purchase.Onaylandimi()
        && !line.KalemDetay.UnknownUnit().isEmpty() && line.STra_KOD != kTemporaryStock
        && !IsHizmetKodu(line.STra_KOD);  // nobody counts services
}

bool HasUnknownGoods(const TGnlFat& stored)
{
    // Placeholders settle the answer first. The query for goods without a size runs only in a
    // company with EsnekYap, and looks at saved lines whose card has yapilandir 'E' but which
    // carry no yapkod.
    return FiktifEfatStokVar(stored)
        || (OneOf(stored.FAltFat, {afAFat, afAIrs}) && NeededSession().Company().EsnekYap
            && Exists("sthar l join stsabit s on s.stok_kodu=l.stok_kodu where l.fisno=$1 and l.sthar_ftirsip=$2 and "
                      "l.sthar_aciklama=$3 and s.yapilandir='E' and coalesce(l.yapkod,'')=''",
                {stored.Ust.FatIrs_No.toStdString(), Letter(stored.FAltFat), stored.Ust.Cari.Kod.toStdString()}));
}

int LineWithUnknownGoods(const TGnlFat& purchase, bool sizesOnly)
{
    if (!OneOf(purchase.Ust.FtIrSip, {afAFat, afAIrs}) || purchase.Onaylandimi())
        return -1;
    const TKalemListesi& lines = purchase.FGnlKalemler.KlmList();
    // FiktifEfatStokVar would ask the database about an empty list and might say yes, yet there
    // would be no line to point at.
    if (lines.empty())
        return -1;
    const bool unknown = !sizesOnly && FiktifEfatStokVar(purchase), sizes = NeededSession().Company().EsnekYap;
    const auto open = std::ranges::find_if(lines, [&](const TGnlKalemPtr& line) {
        // An assortment code or KoliStok stands in for the size, so such lines are not open.
        return unknown ? line->STra_KOD.trimmed() == kTemporaryStock
                       : sizes && line->Yapilandir == 'E' && line->Yapkod.isEmpty() && line->AsortiKod.isEmpty()
                && !line->KoliStok;
    });
    return open == lines.end() ? -1 : int(open - lines.begin());
}

bool EfatYanitVar(const QString& YanitNo)
{
    return Exists("tblefatyanit y join tblefatzarf z on z.zarfid=y.zarfid where y.yedek9=$1 and z.profileid=4 and "
                  "z.ftirsip=4 and z.zarftip=1 and z.tip=2",
        {YanitNo.toStdString()});
}

bool EfatYanitDurum(const TGnlFatNo& No, const TCariKodu& CariKod, TAltFat AltFat)
{
    // Rows with yedek4=3 are e-waybills and do not count here; a null there does not exclude a
    // row.
    return OneOf(AltFat, {afSFat, afSIrs, afSProforma})
        && Exists("efatyanit y join tblefatura e on e.uuid=y.refzarfid where y.durum=1 and e.ftirsip=$1 and "
                  "e.cari_kodu=$2 and e.fatirs_no=$3 and coalesce(e.yedek4,0)<>3",
            {Letter(AltFat), CariKod.toStdString(), No.toStdString()});
}

int GetEfatZarfDurum(const TGnlFatNo& No, TAltFat AltFat)
{
    const auto row = Read("select zarfid, durum from efatura where ftirsip=$1 and fatirs_no=$2 and yedek4=3",
        {Letter(AltFat), No.toStdString()});
    // 0 means no e-waybill record, 2 an envelope in state "2". Everything between is 1: a record
    // without an envelope, or with another state or none.
    return !row->rows() ? 0 : row->text(0, 0).value_or("").empty() || row->text(0, 1) != "2" ? 1 : 2;
}

int UnsentMessage(const TGnlFatNo& waybill, const PARAM& prm)
{
    // A record that has not got through stops the invoice in each company (5153). Having no record
    // at all stops it only where IRSTASLAK is set (5265).
    const int envelope = GetEfatZarfDurum(waybill, afSIrs);
    return envelope == 1 ? 5153 : envelope == 0 && prm.IRSTASLAK ? 5265 : 0;
}

bool EfatZarfsizKayitVar(const TGnlFatNo& No, TAltFat AltFat)
{
    return Exists("efatura where ftirsip=$1 and fatirs_no=$2 and durum=1 and coalesce(zarfid,'')=''",
        {Letter(AltFat), No.toStdString()});
}

bool GibNoEfaturadaVar(TAltFat AltFat, const QString& GibNo)
{
    return !GibNo.isEmpty()
        && Exists("efatura where ftirsip=$1 and gib_fatirs_no=$2", {Letter(AltFat), GibNo.toStdString()});
}

int GetEnvelopeKey(const QString& ZarfId)
{
    // An envelope id can occur more than once, and the row with the lowest tip is taken. An
    // unknown id gives an empty text, which toInt turns into 0.
    return First("select inckeyno from tblefatzarf where zarfid=$1 order by tip", {ZarfId.toStdString()}).toInt();
}

// K accepted, P in part, R refused, - not answered yet; empty: no e-waybill. Nobody refuses one after eight days.
static QString AnswerTo(const TGnlFatNo& No, const TCariKodu& CariKod)
{
    // The left joins keep a waybill whose e-document or envelope is not found, so it reads as not
    // answered. No row at all means that it is no e-waybill. The profile is tested in the join for
    // the same reason: in the where clause it would drop the waybill.
    const auto row = Read("select eirsdurum(z.zarfid,e.uuid,e.ftirsip), e.fatirs_no from fatuirs f left join efatura e "
                          "on e.ftirsip=f.ftirsip and e.fatirs_no=f.fatirs_no and e.cari_kodu=f.cari_kodu"
                          " left join efatzarf z on z.zarfid=e.zarfid and z.profileid in (4,5) where f.ftirsip='3' and "
                          "f.fatirs_no=$1 and f.cari_kodu=$2 and f.ebelge=1",
        {No.toStdString(), CariKod.toStdString()});
    if (!row->rows())
        return {};
    const std::string_view state = row->text(0, 0).value_or("");
    // State 0 means accepted only if the second column holds the number, that is, if the
    // e-document itself was found. Otherwise it falls through to "-", as unknown states do.
    return (state == "0" && row->text(0, 1) == No.toStdString()) || state == "2" ? "K"
        : state == "3"                                                           ? "P"
        : state == "1"                                                           ? "R"
                                                                                 : "-";
}

// By the number of the line. The answer counts the lines from 1, as they stand on the waybill; goods in a parcel go
// with it. A line that was invoiced in part stands there twice.
static QHash<int, QString> AnswersToLines(const TGnlFatNo& No, const TCariKodu& CariKod)
{
    const auto rows = Read(
        "select l.kn, k.durum from tblefatura e join efatyanit y on y.refzarfid=e.uuid join eirsyanitkalem "
        "k on k.refyanitid=y.yanitid join (select stra_irskont kn, row_number() over (order by min(sira), "
        "stra_irskont) place from tblsthar where fisno=$1 and sthar_aciklama=$2 and sthar_ftirsip in "
        "('3','A','E','Z') and coalesce(l_yedek9,0)<=0 and sube_kodu=$3 group by stra_irskont) l on "
        "l.place=k.kalem_sirano"
        " where e.ftirsip='3' and e.fatirs_no=$1 and e.cari_kodu=$2",
        {No.toStdString(), CariKod.toStdString(), std::to_string(NeededSession().Branch())});
    QHash<int, QString> answers;
    for (size_t row = 0; row < rows->rows(); row++) {
        const int line = QByteArray::fromStdString(std::string(rows->text(row, 0).value_or(""))).toInt();
        const std::string_view state = rows->text(row, 1).value_or("");
        // The first answer read for a line stays. A state not listed is kept as an empty answer,
        // against which MessageOf has nothing to say.
        if (!answers.contains(line))
            answers[line] = state == "0" ? "K" : state == "1" ? "R" : state == "3" ? "P" : "";
    }
    return answers;
}

static QString AnswerTo(const TGnlFatNo& No, const TCariKodu& CariKod, int KN)
{
    // A line without an answer of its own shares that of the whole waybill. This reads the answers
    // anew for each call; TAnswerMessages spares that for many lines.
    const QHash<int, QString> answers = AnswersToLines(No, CariKod);
    return answers.contains(KN) ? answers[KN] : AnswerTo(No, CariKod);
}

// Outside callers get no "-", so waiting looks like a refusal to them. MessageOf needs the
// difference and is given the raw answer.
static QString OrRefused(const QString& answer) { return answer == "-" ? "R" : answer; }
void GetEIrsDurum(const TGnlFatNo& No, const TCariKodu& CariKod, QString& Durum)
{
    Durum = OrRefused(AnswerTo(No, CariKod));
}
void GetEIrsYanitKalemDurum(const TGnlFatNo& No, const TCariKodu& CariKod, int KN, QString& Durum)
{
    Durum = OrRefused(AnswerTo(No, CariKod, KN));
}

static int MessageOf(const QString& answer, const PARAM& prm)
{
    // A refusal counts in every company. No answer yet (5225) and acceptance in part (5226) count
    // only under IRSKABUL. "K" and the empty answer give 0.
    return answer == "R" || (prm.IRSKABUL && answer == "-") ? 5225 : prm.IRSKABUL && answer == "P" ? 5226 : 0;
}

int AnswerMessage(const TGnlFatNo& waybill, const TCariKodu& customer, const PARAM& prm, int line)
{
    return MessageOf(line ? AnswerTo(waybill, customer, line) : AnswerTo(waybill, customer), prm);
}

TAnswerMessages::TAnswerMessages(const TGnlFatNo& waybill, const TCariKodu& customer, const PARAM& prm)
    : ofWhole(MessageOf(AnswerTo(waybill, customer), prm))
{
    // Lines that were answered one by one get their own message, even if it is 0; Of falls back to
    // ofWhole for the rest.
    for (const auto& [line, answer] : AnswersToLines(waybill, customer).asKeyValueRange())
        ofLines[line] = MessageOf(answer, prm);
}

// ---- What a document will be

static bool IsExport(const TGnlFat& fat, TAltFat kind, TFatTip type)
{
    // Waybills and orders share this test but name export by different types, which the two
    // functions below pass in.
    return fat.Ust.FtIrSip == kind && fat.Prm.EFATIHRACAT && fat.Ust.Tipi == type && fat.Ust.Exporttype != ftIhrKayit
        && fat.Ust.Exporttype != ftIhrKurFarki;
}
bool IsIhracatKayitli(const TGnlFat& Fat) { return IsExport(Fat, afSIrs, ftIhracat); }
bool IsIhracatSiparisKayitli(const TGnlFat& Fat) { return IsExport(Fat, afSSip, ftYurtDisi); }

int ProposedExemptionCode(const TGnlFat& fat)
{
    const TUstBilgiler& u = fat.Ust;
    if (u.Tipi != ftIhracat || u.Exporttype == ftIhrKayit || u.Exporttype == ftIhrKurFarki)
        return GetIstisnaOnDeger();
    // Of the codes that can be set, 338 and 302 are accepted. Anything else, an empty setting
    // included, becomes 301.
    const int wished = ExportExemptionCode.Value().toInt();
    return wished == 338 || wished == 302 ? wished : 301;
}

int MissingExemptionCode(const TGnlFat& fat)
{
    // A withholding amount in the second sum below the document lifts the need for a code, but
    // only if the company has given that sum this very name.
    const bool withheld = fat.Ust.Fat_AltM[2] != 0 && fat.Prm.FAT_ALTM2_TANIM == "TEVKİFAT";
    return IsEArsivDocument(fat) && !withheld && fat.FGnlKalemler.KalemAdedi() && GetLineExemptionCode(fat, -1) <= 0
            && IstisnaGerekli(fat)
        ? ProposedExemptionCode(fat)
        : 0;
}

bool HasNeedlessExemptionCode(const TGnlFat& fat)
{
    // Only 351 is reported. Another code was chosen on purpose as far as this check can tell, and
    // stays.
    return GetLineExemptionCode(fat, -1) == 351 && !IstisnaGerekli(fat);
}

void SetExemptionCode(TGnlFat& fat, int code)
{
    // Both line lists get the code, so that they do not disagree about it. The flag is set even if
    // there are no lines.
    for (const TKalemListesi* list : {&fat.FGnlKalemler.KlmList(), &fat.FGnlKalemler.YedKlmList()})
        for (const TGnlKalemPtr& line : *list)
            line->KalemDetay.ExemptionCode = code;
    fat.Flagler += fgKalemDetay;
}

bool IsEArsivDocument(const TGnlFat& Fat)
{
    const bool sale = Fat.Ust.FtIrSip == afSFat, registered = Fat.EFaturaCarisiMi();
    // For a registered customer UBLVERSION alone decides, and the e-archive settings below are not
    // reached.
    if (Fat.EFaturaVar && registered && (Fat.IsFatura() || IsIhracatKayitli(Fat)))
        return Fat.Prm.UBLVERSION == 1;
    // An export waybill that gets here counts as e-archive regardless of those settings.
    return (sale && ((!registered && Fat.Prm.EARSIVUYGULANSIN == 'E') || Fat.Prm.GIBEArsiv == 'E'))
        || IsIhracatKayitli(Fat);
}

TEBelge GetEBelge(const TGnlFat& Fat)
{
    const TAltFat kind = Fat.Ust.FtIrSip;
    const bool registered = Fat.EFaturaVar && Fat.EFaturaCarisiMi();
    // A registered customer gets an e-invoice or nothing and never falls back to the e-archive.
    // For others the company's own e-archive comes before the portal.
    if (kind == afSFat)
        return registered                     ? (Fat.Prm.EFATUYGULANSIN == 'E' ? ebEFatura : ebYok)
            : Fat.Prm.EARSIVUYGULANSIN == 'E' ? ebEArsiv
            : Fat.Prm.GIBEArsiv == 'E'        ? ebPortal
                                              : ebYok;
    // Such a document becomes an e-waybill only if it is marked for it itself and the company uses
    // them.
    return OneOf(kind, {afSIrs, afDepo, afLokalDepo, afAmbarC}) && Fat.Ust.EBelgeKont == 1 && Fat.Prm.EIRSALIYE
        ? ebEIrsaliye
        : ebYok;
}

// A received e-document whose goods nobody has named yet.
bool FiktifEfatStokVar(const TGnlFat& Fat)
{
    if (!OneOf(Fat.FAltFat, {afAFat, afAIrs}))
        return false;
    const TProfiled timing("Fatura.FiktifEfatStokVar");
    const TGnlKalemler& lines = Fat.FGnlKalemler;
    // Lines in memory are newer than the saved ones and settle the question alone. The database is
    // asked only when no lines are loaded.
    if (!lines.KlmList().empty())
        return std::ranges::any_of(
            lines.KlmList(), [](const TGnlKalemPtr& line) { return line->STra_KOD.trimmed() == kTemporaryStock; });
    return Exists("sthar where fisno=$1 and sthar_ftirsip=$2 and sthar_aciklama=$3 and trim(stok_kodu)='EFATURA_STOK'",
        {Fat.Ust.FatIrs_No.toStdString(), Letter(Fat.FAltFat), Fat.Ust.Cari.Kod.toStdString()});
}

// ---- Series: the first three characters of a number

static bool HasUnit(const QString& number, const QString& unit)
{
    // Without the first test an empty unit would match each number, because every string starts
    // with the empty one.
    return !unit.isEmpty() && number.startsWith(unit, Qt::CaseInsensitive);
}

bool IsEfatSeri(const PARAM& Prm, const TGnlFatNo& No, const QStringList* Seriler, bool EArsiv, bool IkinciTur,
    bool Ihracat, bool IhracatKisayoluYok)
{
    // Either switch lets all numbers pass, before the series are looked at.
    if (IsNumaraKontrolYapma() || (Ihracat && !IhracatKisayoluYok && IsIhracatNumaraKontrol()))
        return true;
    // The unit code is a series of its own that need not be in the table. It does not hold for the
    // second kind of e-archive series, nor for exports.
    if (EArsiv ? !IkinciTur && HasUnit(No, Prm.EARSIVBIRIMKOD) : !Ihracat && HasUnit(No, Prm.EFATBIRIMKOD))
        return true;
    // A caller that has read the series already passes them, and the table is not asked.
    if (Seriler)
        return Seriler->contains(No.left(3));
    // Completes the condition on c_yedek1 begun below. A plain e-invoice ends up with
    // coalesce(c_yedek1,' ')<>'A' and coalesce(c_yedek2,' ')<>'I'. Without the coalesce, rows with
    // a null would drop out of the <> tests.
    const std::string family = EArsiv
        ? std::string("='A' and coalesce(c_yedek2,' ')") + (IkinciTur ? "='E'" : "<>'E'")
        : std::string("<>'A' and coalesce(c_yedek2,' ')") + (Ihracat ? "='I'" : "<>'I'");
    return Exists("efatseri where seri=$1 and coalesce(c_yedek1,' ')" + family, {No.left(3).toStdString()});
}

bool IsEfatIhracatSeri(const QString& Seri)
{
    return Exists("efatseri where seri=$1 and c_yedek2='I' and coalesce(c_yedek1,' ')<>'A'", {Seri.toStdString()});
}

bool CheckEArchiveSeries(const QString& Seri)
{
    const QString unit = GetCachedParamQuery(PRM_EARSIV)->Text("BIRIMKOD");
    // A company without a unit code has no e-archive series here, even if the table lists some.
    // The whole series is compared, not the start of a number.
    return !unit.isEmpty()
        && (unit.compare(Seri, Qt::CaseInsensitive) == 0
            || Exists("efatseri where seri=$1 and c_yedek1='A'", {Seri.toStdString()}));
}

bool IsEIrsSeri(const TGnlFatNo& No, const QStringList* Seriler)
{
    // Series marked 'E' are for answers and may not number a waybill; IsEIrsYanitSeri accepts just
    // those.
    return Seriler ? Seriler->contains(No.left(3))
                   : Exists("eirsseri where seri=$1 and coalesce(c_yedek1,' ')<>'E'", {No.left(3).toStdString()});
}
bool IsEIrsYanitSeri(const QString& No)
{
    return Exists("eirsseri where seri=$1 and c_yedek1='E'", {No.left(3).toStdString()});
}
// Without an answer series min gives one row with a null, and Seri becomes empty.
void GetEIrsYanitSeri(QString& Seri) { Seri = First("select min(seri) from eirsseri where c_yedek1='E'", {}); }
void GetDocumentSeri(const PARAM& Prm, QString& Seri) { Seri = Prm.EFATBIRIMKOD; }

// ---- Registered customers

// Both sides send e-invoices from the later of their two registrations on. Each is as old as its first mailbox.
static bool IsRegistered(const char* column, const QString& value, const QDateTime& date)
{
    if (value.isEmpty() || !date.isValid())
        return false;
    // The query always gives one row: the first day of the customer, the first day of the company
    // by the tax numbers of its branch, and how many mailboxes the customer has.
    const TBasisClass& session = NeededSession();
    const auto row = Read(
        std::string("with own as (select vno, tcno from tblsubeler where sube_kodu=$2 and isletme_kodu=$3) "
                    "select to_char(min(efattarih),'YYYY-MM-DD'), (select to_char(min(efattarih),'YYYY-MM-DD') "
                    "from efatcariekr where efatvergi in ((select vno from own),(select tcno from own))), count(*) "
                    "from efatcariekr where ")
            + column + "=$1",
        {value.toStdString(), std::to_string(session.Branch()), std::to_string(session.Company().IsletmeKodu)});
    const std::string day = FormatDateStr(date).toStdString();
    // The days are compared as text, which works because year, month and day stand in that order.
    // With 2020-03-01 for the customer and 2021-07-01 for the company, 2020-12-31 fails and
    // 2021-07-01 passes. A missing day reads as empty and sorts before all others, so the count
    // has to show that there is a mailbox.
    return row->text(0, 2) != "0" && row->text(0, 0).value_or("") <= day && row->text(0, 1).value_or("") <= day;
}
bool GetEfatCariTarih(const TCariKodu& CariKod, const QDateTime& Tarih)
{
    return IsRegistered("korcari", CariKod, Tarih);
}
bool GetEfatVergiTarih(const QString& VergiNo, const QDateTime& Tarih)
{
    return IsRegistered("efatvergi", VergiNo, Tarih);
}
bool GetEfatCariTarih(const TCariMas& Cari, const QDateTime& Tarih)
{
    // Walk-in customers share one code, so it says nothing about the buyer, and either of his two
    // numbers may be the registered one.
    return Cari.Kod == kWalkIn
        ? GetEfatVergiTarih(Cari.Vergi_Numarasi, Tarih) || GetEfatVergiTarih(Cari.TCKimlikNo, Tarih)
        : GetEfatCariTarih(Cari.Kod, Tarih);
}
