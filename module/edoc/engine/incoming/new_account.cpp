#include "module/edoc/engine/incoming/new_account.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/database/joined_transaction.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "platform/database/errors.h"

namespace {
using TColumnValues = std::vector<std::pair<const char*, QVariant>>;

void InsertRow(const QString& table, const TColumnValues& values)  // through a dataset, so that the log hears of it
{
    TXQuery row;
    row.TableName = table;
    row.RecSQL(Sql("Select * From %1 Where 1 = 2", SqlPiece{table}));
    row.Insert();
    for (const auto& [column, value] : values)
        row.FieldByName(column).Set(value);
    row.Post();
}

bool HasRow(const char* table, const char* column, const QString& key)
{
    return TXQuery().RecSQL(Sql("Select %2 From %1 Where %2 = %3", SqlPiece{table}, SqlPiece{column}, key));
}

// ---- The ledger

bool FitsLevels(const QStringList& levels)
{
    const TMuhRec& chart = NeededSession().Company().AccountRecord;
    if (levels.size() < 2 || levels.size() != chart.LevelCount)
        return false;
    for (int i = 1; i <= chart.LevelCount; i++)
        if (levels[i - 1].size() != chart.Seviyeler[i])
            return false;
    return true;
}

// Where a setting says so, accounts made by the whole company or its head office belong to all below it.
TColumnValues WithOwner(TColumnValues values)
{
    const TG_VClass& company = NeededSession().Company();
    const bool shared = CardsAreShared.IsOn(), whole = company.IsletmeKodu == 0;
    values.emplace_back("ISLETME_KODU", shared && whole ? -1 : company.IsletmeKodu);
    values.emplace_back("SUBE_KODU", shared && (whole || company.MerkezMi) ? -1 : NeededSession().Branch());
    return values;
}

QString WorkingTypeOf(const QString& account)
{
    TXQuery q;
    const bool found = q.RecSQL(Sql("Select CALIS_TIP From MUPLAN Where HESAP_KODU = %1", account));
    return found && !q.Fields(0).AsString().isEmpty() ? q.Fields(0).AsString() : "B";
}

void InsertAccount(const QStringList& levels, qsizetype level, const QString& name)
{
    const QString code = levels.first(level).join('-');
    const bool last = level == levels.size();
    const QString kind = level == 1 ? "A" : last ? "M" : "G";  // main, detail, or a group between them
    try {
        InsertRow("TBLMUPLAN",
            WithOwner({{"HESAP_KODU", code}, {"AGM", kind}, {"HS_ADI", last ? name.left(100) : QString()},
                {"HS_GRKOD", code.left(2)}, {"HS_BLKZ", "A"},
                {"CALIS_TIP", WorkingTypeOf(levels.first(level - 1).join('-'))}, {"CALIS_BAG", "H"}, {"DOVIZLIMI", "H"},
                {"DOVIZ_TIPI", 0}, {"DOVIZKONTROL", "H"}, {"UPDATE_KODU", "X"}, {"YEDEK5", "H"}, {"YEDEK6", "H"}}));
    } catch (const EDuplicateKeyError&) {
        TXQuery holder;
        if (!holder.RecSQL(Sql("Select SUBE_KODU From TBLMUPLAN Where HESAP_KODU = %1", code)))
            throw;
        throw EDuplicateHesapKoduErr(
            Msg(12, 3076, "The account %1 exists in branch %2.").arg(code, holder.Fields(0).AsString()));
    }
}
}

void CreateAccountCode(const QString& code, const QString& name)
{
    if (!CheckDateLockForDate({12, 2}, poRecord))
        throw EHakErr("Hesap planına kayıt yetkiniz olmadığı için hesap kodu oluşturulamamıştır.");
    const QStringList levels = code.split('-');
    if (!FitsLevels(levels))
        throw EHesapKoduSeviyeErr("Hesap kodu tanımı seviye takibine uymadığı için hesap kodu oluşturulamamıştır.");

    db::JoinedTransaction whole(Database());
    if (const QString group = levels[0].left(2); !HasRow("MUGRUP", "GRUP_KOD", group))
        InsertRow("TBLMUGRUP", WithOwner({{"GRUP_KOD", group}}));
    for (qsizetype level = 1; level <= levels.size(); level++) {
        const QString account = levels.first(level).join('-');
        if (!HasRow("MUPLAN", "HESAP_KODU", account))
            InsertAccount(levels, level, name);
        if (!HasRow("MUPLANEK", "KOD", account))
            InsertRow("TBLMUPLANEK", WithOwner({{"KOD", account}}));
    }
    whole.commit();
}

// ---- The card

QString NextCardCode(QChar type)
{
    const CachedRows last(Database().run(
        Sql("with own as (select regexp_replace(cari_kod, '[0-9]+$', '') series, substring(cari_kod from '[0-9]+$') "
            "number from tblcasabit where cari_tip = %1 and cari_kod ~ '(^|[^0-9])[0-9]{1,6}$') select series, "
            "max(number::int) last, max(length(number)) digits from own group by series order by count(*) desc, series "
            "limit 1",
            type)
            .toStdString()));
    const QString series = last.Found() ? last.Text("series") : QString(type == 'A' ? "M" : "S");
    const int digits = last.Found() ? last.Integer("digits") : 3;
    QString code;
    for (int number = last.Found() ? last.Integer("last") + 1 : 1;
         code.isEmpty() || HasRow("TBLCASABIT", "CARI_KOD", code); number++)
        code = series + QString::number(number).rightJustified(digits, '0');
    return code;
}

TLedgerCodeRule LedgerCodeRule()
{
    const int rule = GetCachedParamQuery(PRM_CARI)->Integer("OTO_MUHKOD");
    return rule == 1 || rule == 2 ? TLedgerCodeRule(rule) : TLedgerCodeRule::Existing;
}

static void InsertCard(const TCariMas& card)
{
    const TBasisClass& session = NeededSession();
    const auto text = [](const QString& value) { return QVariant(value); };
    const auto letter = [](QChar value) { return value.isNull() ? QString() : QString(value); };
    const QVariant user = session.State().KorvanUserName, now = QDateTime::currentDateTime();
    InsertRow("TBLCASABIT",
        {{"ISLETME_KODU", session.Company().IsletmeKodu}, {"SUBE_KODU", session.Branch()}, {"CARI_KOD", text(card.Kod)},
            {"CARI_ISIM", card.Isim}, {"CARI_TIP", letter(card.Tip)}, {"CARI_ADRES", text(card.Adres)},
            {"CARI_ILCE", text(card.Ilce)}, {"CARI_IL", text(card.Il)}, {"ULKE_KODU", text(card.ULKE_KODU)},
            {"POSTAKODU", text(card.POSTAKODU)}, {"VERGI_DAIRESI", text(card.Vergi_Dairesi)},
            {"VERGI_NUMARASI", text(card.Vergi_Numarasi)}, {"C_YEDEK1", "A"}, {"DOVIZLIMI", card.DovizliMi ? "E" : "H"},
            {"DOVIZ_TIPI", int(card.DOVIZ_TIPI)}, {"M_KOD", text(card.M_KOD)},
            {"HESAPTUTMASEKLI", letter(card.hesaptutmasekli)}, {"GRUP_KODU", text(card.Grup_Kodu)},
            {"RAPOR_KODU1", text(card.Rapor_Kodu1)}, {"RAPOR_KODU2", text(card.Rapor_Kodu2)},
            {"RAPOR_KODU3", text(card.Rapor_Kodu3)}, {"RAPOR_KODU4", text(card.Rapor_Kodu4)},
            {"RAPOR_KODU5", text(card.Rapor_Kodu5)}, {"CM_BORCT", 0}, {"CM_ALACT", 0}, {"KAYITYAPANKUL", user},
            {"KAYITTARIHI", now}});
    InsertRow("TBLCASABITEK",
        {{"CARI_KOD", text(card.Kod)}, {"TCKIMLIKNO", text(card.TCKimlikNo)}, {"EBELUNVAN", card.EBelgeUnvan},
            {"KURFARKIBORC", text(card.KURFARKIBORC)}, {"KURFARKIALAC", text(card.KURFARKIALAC)},
            {"KAYITYAPANKUL", user}, {"KAYITTARIHI", now}});
}

void SaveNewAccount(TCariMas& card, TLedgerAccount ledger)
{
    if (const Verdict right = CheckDateLockForDate({5, 2}, poRecord); !right)
        RaiseWarning(right.reason);
    db::JoinedTransaction whole(Database());
    if (ledger == TLedgerAccount::MadeWhenMissing && NeededSession().Company().AccountRecord.FixedLevels) {
        QString code = card.M_KOD, name;
        if (!GetAccountName(code, name))  // which also puts the separators in
            CreateAccountCode(code, card.Isim);
        card.M_KOD = code;
    }
    try {
        InsertCard(card);
    } catch (const EDuplicateKeyError&) {
        RaiseWarning("Cari Daha Önce Tanımlanmış!..");
    }
    whole.commit();
}
