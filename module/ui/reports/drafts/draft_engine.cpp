/*
 * Reads the drafts through one select and turns its rows into records, either for a single number
 * or for the whole list. The filling methods and AuthorisedDraft narrow their condition to the
 * session's user and then drop drafts whose program is refused to him, while FindRaporTaslakBilgi
 * looks a draft up without asking for rights. Saving and deleting run under one lock and in one
 * transaction, read the stored draft again there, and bring UserRaporTaslakBilgiList into step
 * only after the commit.
 */
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/scope.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/reports/web/publishing.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"
#include "platform/database/app_lock.h"
#include <set>

using enum TTaslakBilgiKayitResultMessageReasonType;

// Whether an entry that names the user or his group must also be for the session's branch, or for
// all branches, to count.
enum class TBranchTest : uint8_t { No, Yes };

// The condition, narrowed to what the session's user may use. The same user number may be somebody else in another
// branch, so an owner is known by his name as well. Branch -1 stands for all.
static QString Authorised(const QString& condition, TBranchTest branches)
{
    const TBasisClass& session = NeededSession();
    // An administrator gets the condition as it came. The program check in UsableDrafts still
    // applies to him.
    if (session.State().AdminKullanici)
        return condition;
    const SqlPiece inBranch{
        branches == TBranchTest::Yes ? Sql("And Y.S_YEDEK1 In (%1, '-1')", QString::number(session.Branch())) : ""};
    // The numbers 1, 2 and 3 are the values of TRaporTaslakYetkilendirmeTipi, so the enum's order
    // is part of the stored data. The condition stands unbracketed before And: a caller that joins
    // its parts with Or must bracket them itself, or the narrowing would bind to the last part
    // only. The aliases RT and KL come from BuildRaporTaslakSelect, so the text works only inside
    // that select.
    return Sql("%1 And ((RT.KULNO = %2 And KL.KULLANICI_ISIM = %3) Or RT.YETKI_TIPI = 1 Or Exists ("
               "Select 1 From RAPORTASLAKYETKILILER Y Where Y.RAPORTASLAKBILGI_ID = RT.INCKEYNO %4 "
               "And ((RT.YETKI_TIPI = 3 And Y.YETKILI = %2) Or (RT.YETKI_TIPI = 2 And Y.YETKILI = %5))))",
        SqlPiece{condition}, session.User(), session.State().KorvanUserName, inBranch, session.State().KorvanGroupId);
}

// A row for each authorised entry; those of one draft follow each other.
static QString BuildRaporTaslakSelect(const QString& condition)
{
    const auto common = [](const char* table) { return SqlPiece{QualifiedTableName("KORVAN", table)}; };
    // The inner join leaves out a draft whose pre-query is gone; the left joins keep one that has
    // no entries, no default or no module name. The lateral join gives at most one owner, so that
    // it cannot double the entry rows. For a draft common to all branches whose pre-query was
    // filed in branch 3, it looks at branches -1 and 3, and the descending order prefers 3.
    return Sql(
        "Select RT.KULNO RAPORTASLAK_KULNO, RT.INCKEYNO, RT.YETKI_TIPI, RTV.VARSAYILAN, RT.MODUL_NO, "
        "RT.PROGRAM_NO, RT.TASLAK_TIPI, RT.MODUL_RAPORUNA_EKLE, RT.RAPORUNA_EKLENEN_MODULNO, "
        "RT.RAPORUNA_EKLENEN_PROGNO, RT.S_YEDEK1, RT.I_YEDEK1, RT.DBOBJECT_NAME, RT.DINAMIKTARIH, "
        "RT.SUBE_KODU, RT.RAPVIEWTYPE, RT.GRIDLAYOUT, RT.PIVOTLAYOUT, "
        "RFD.SIRANO, RFD.PRGNO, RFD.SIRKET, RFD.SUBE, RFD.RAPNO, RFD.KULNO, RFD.TARIH, RFD.ACIKLAMA, "
        "RFD.YTL1, RFD.YTL2, RFD.YTL3, RFD.YTL4, "
        "RTY.YETKILI, RTY.S_YEDEK1 SUBEISYERI, M.MODUL_AD, P.PROGRAM_AD, KL.KULLANICI_ISIM "
        "From RAPORTASLAK RT Inner Join %1 RFD On RFD.SIRANO = RT.RAPFORDATA_SIRANO "
        "Left Join RAPORTASLAKYETKILILER RTY On RTY.RAPORTASLAKBILGI_ID = RT.INCKEYNO "
        "Left Join RAPORTASLAKVARSAYILAN RTV On RTV.RAPORTASLAKBILGI_ID = RT.INCKEYNO And RTV.KULNO = %2 "
        "Left Join %3 M On M.MODUL_NO = RT.MODUL_NO "
        "Left Join %4 P On P.MODUL_NO = RT.MODUL_NO And P.PROGRAM_NO = RT.PROGRAM_NO "
        "Left Join Lateral (Select KULLANICI_ISIM From KULLANP K Where K.KULLANICI_NO = RT.KULNO And K.SUBE_KODU In "
        "(-1, Case RT.SUBE_KODU When -1 Then Cast(RFD.SUBE As Integer) Else RT.SUBE_KODU End) "
        "Order By K.SUBE_KODU Desc Limit 1) KL On 1 = 1 "  // of that branch, or of all
        "Where %5 Order By RT.RAPFORDATA_SIRANO, RTY.INCKEYNO",
        common("RAPFORDATA"), NeededSession().User(), common("MODUL"), common("PROGRAM"), SqlPiece{condition});
}

static TRaporTaslakBilgi DraftOfRow(TXQuery& q)
{
    const auto text = [&](const char* name) { return q.FieldByName(name).AsString(); };
    const auto number = [&](const char* name) { return q.FieldByName(name).AsInteger(); };
    const auto flag = [&](const char* name) { return text(name).toUpper() == "E"; };
    // The name columns hold message numbers, not text; 0 gives an empty name.
    const auto named = [&](const char* name) { return number(name) ? GetModuleMessageText(number(name), 0) : ""; };
    // The constructor fills in the session's user and program; the lines below replace them with
    // the stored ones.
    TRaporTaslakBilgi draft(TRaporTaslakTipi(number("TASLAK_TIPI")));
    draft.Inckeyno = number("INCKEYNO");
    draft.KullaniciNo = number("RAPORTASLAK_KULNO");
    draft.KullaniciAdi = text("KULLANICI_ISIM");
    draft.YetkilendirmeTipi = TRaporTaslakYetkilendirmeTipi(number("YETKI_TIPI"));
    // The join takes only the default row of the session's user, so the same draft can read
    // differently for another user.
    draft.VarsayilanTaslak = flag("VARSAYILAN");
    draft.SubelerOrtak = number("SUBE_KODU") == -1;
    draft.ModulNo = number("MODUL_NO");
    draft.ProgramNo = number("PROGRAM_NO");
    draft.ModulAd = named("MODUL_AD");
    draft.ProgramAd = named("PROGRAM_AD");
    draft.RapForDataSirano = number("SIRANO");
    draft.RapForDataPrgno = number("PRGNO");
    draft.RapForDataSirket = text("SIRKET");
    draft.RapForDataSube = text("SUBE");
    draft.RapForDataRapno = text("RAPNO");
    draft.RapForDataKulno = number("KULNO");
    draft.RapForDataTarih = q.FieldByName("TARIH").AsDateTime();
    draft.RapForDataAciklama = text("ACIKLAMA");
    draft.RapForDataYtl1 = flag("YTL1");
    draft.RapForDataYtl2 = flag("YTL2");
    draft.RapForDataYtl3 = flag("YTL3");
    draft.RapForDataYtl4 = flag("YTL4");
    draft.ModulRaporunaEkle = flag("MODUL_RAPORUNA_EKLE");
    draft.ModulRaporunaEklenecekModulNo = number("RAPORUNA_EKLENEN_MODULNO");
    draft.ModulRaporunaEklenecekProgNo = number("RAPORUNA_EKLENEN_PROGNO");
    draft.GrupAciklama = text("S_YEDEK1");
    draft.WebNavigatorRaportId = number("I_YEDEK1");
    draft.DbObjectName = text("DBOBJECT_NAME");
    draft.DinamikTarih = TRaporTaslakDinamikTarihList::Deserialize(text("DINAMIKTARIH"));
    draft.RaporViewType = TRaporViewType(number("RAPVIEWTYPE"));
    // Only the layout of the stored view type is read. The pre-query and the link data are not
    // read here either, as the record fetches them when they are asked for.
    if (draft.RaporViewType != rvtSheet)
        draft.Layout = q.FieldByName(draft.RaporViewType == rvtGrid ? "GRIDLAYOUT" : "PIVOTLAYOUT").AsBytes();
    return draft;
}

static std::vector<TRaporTaslakBilgi> ReadDrafts(const QString& condition)
{
    std::vector<TRaporTaslakBilgi> drafts;
    TXQuery q;
    for (q.RecSQL(BuildRaporTaslakSelect(condition)); !q.Eof(); q.Next()) {
        // Rows of one draft must be adjacent, which the select's order ensures. A draft with three
        // entries arrives as three rows: the first makes the record, and each of them adds one
        // entry to it.
        if (drafts.empty() || drafts.back().RapForDataSirano != q.FieldByName("SIRANO").AsInteger())
            drafts.push_back(DraftOfRow(q));
        // Entries count only for the two kinds that use a list; rows left from an earlier kind are
        // passed over. A draft without entries still has one row, with a null YETKILI.
        if (drafts.back().YetkilendirmeTipiListelimi() && !q.FieldByName("YETKILI").IsNull())
            drafts.back().YetkiliKullanicilar.push_back(
                {q.FieldByName("YETKILI").AsInteger(), q.FieldByName("SUBEISYERI").AsString()});
    }
    return drafts;
}

static std::vector<TRaporTaslakBilgi> UsableDrafts(const QString& condition, TBranchTest branches)
{
    std::vector<TRaporTaslakBilgi> drafts = ReadDrafts(Authorised(condition, branches));
    // SQL cannot answer this check, so it runs on the records read. Drafts of module reports are
    // not tested for their program here.
    std::erase_if(drafts, [](const TRaporTaslakBilgi& draft) {
        return draft.RaporTaslakTipi == rttRaporModulu
            && !CheckDateLockForDate({draft.ModulNo, draft.ProgramNo}, poOther);
    });
    return drafts;
}

void TRaporTaslakEngine::FillUserRaporTaslakBilgiListForModulRaporlari(const QString& reportNumber)
{
    // TASLAK_TIPI 0 is rttModulRaporlari, and 1 in the next method is rttRaporModulu. Each filling
    // replaces the list as a whole.
    UserRaporTaslakBilgiList = UsableDrafts(
        Sql("RT.TASLAK_TIPI = 0 And RFD.RAPNO = %1 And RT.MODUL_NO Is Not Null And RT.PROGRAM_NO Is Not Null",
            reportNumber),
        TBranchTest::Yes);
}

void TRaporTaslakEngine::FillUserRaporTaslakBilgiListForRaporModulu()
{
    UserRaporTaslakBilgiList = UsableDrafts("RT.TASLAK_TIPI = 1", TBranchTest::Yes);
}

void TRaporTaslakEngine::FillUserRaporTaslakBilgiListForJustModulNoProgNo(int module, int program, bool wholeModule)
{
    // Without the branch test, an entry for the user or his group counts whatever branch it was
    // made for.
    UserRaporTaslakBilgiList = UsableDrafts(
        wholeModule ? Sql("RT.MODUL_NO = %1", module) : Sql("RT.MODUL_NO = %1 And RT.PROGRAM_NO = %2", module, program),
        TBranchTest::No);
}

void TRaporTaslakEngine::LoadModuleFreeReports(int module)
{
    // This goes by the module a draft was added to, which need not be the module it was made in.
    UserRaporTaslakBilgiList = UsableDrafts(
        Sql("RT.MODUL_RAPORUNA_EKLE = 'E' And RT.RAPORUNA_EKLENEN_MODULNO = %1", module), TBranchTest::Yes);
}

bool TRaporTaslakEngine::KullaniciListesindeVarMi(int number) const
{
    return std::ranges::count(UserRaporTaslakBilgiList, number, &TRaporTaslakBilgi::RapForDataSirano) > 0;
}

std::optional<TRaporTaslakBilgi> TRaporTaslakEngine::FindRaporTaslakBilgi(int number)
{
    // An unsaved draft has number 0, so saving a new one finds nothing stored here and needs no
    // query.
    if (number <= 0)
        return std::nullopt;
    const std::vector<TRaporTaslakBilgi> found = ReadDrafts(Sql("RT.RAPFORDATA_SIRANO = %1", number));
    return found.empty() ? std::nullopt : std::optional(found.front());
}

TRaporTaslakBilgi TRaporTaslakEngine::AuthorisedDraft(int number)
{
    // A draft that is missing and one that is refused both come back as an empty result, hence the
    // single message for both.
    const auto found = UsableDrafts(Sql("RT.RAPFORDATA_SIRANO = %1", number), TBranchTest::Yes);
    if (found.empty())
        RaiseWarning(Msg(27500, "Draft %1 does not exist, or you may not use it.").arg(number));
    return found.front();
}

// Drafts are changed by one user at a time: numbers of user reports stay unique, and what was read stays true.
static void ChangeDrafts(const std::function<void()>& work)
{
    // The lock is declared before the transaction and therefore released after it: the next user
    // gets in only when the changes are committed or rolled back.
    const db::AppLock lock(Database(), "RAPORTASLAK");
    db::Transaction transaction(Database());
    work();
    transaction.commit();
}

TRaporTaslakBilgiKayitResult TRaporTaslakEngine::RaporTaslakBilgiKaydet(TRaporTaslakBilgi& draft)
{
    TRaporTaslakBilgi saved = draft;  // a failure leaves the caller no keys of rows that were rolled back
    try {
        ChangeDrafts([&] {
            const auto stored = FindRaporTaslakBilgi(saved.RapForDataSirano);
            // Ownership is judged by the stored draft, not by the caller's record. AuthorisedDraft
            // raises if the user may not use the draft, and the handler below turns that into
            // krtNotOK.
            if (stored && !stored->IsMine()) {
                saved.Inckeyno = AuthorisedDraft(saved.RapForDataSirano).Inckeyno;
                saved.SaveSharedChoices();
                return;
            }
            if (stored)  // only publishing and withdrawing change it
                saved.WebNavigatorRaportId = stored->WebNavigatorRaportId;
            // A draft that is not common to all branches keeps only entries for the session's
            // branch or for all. With the session in branch 3, entries for 3 and -1 stay and one
            // for 5 goes.
            std::erase_if(saved.YetkiliKullanicilar, [&](const TTaslakYetkilisi& entry) {
                return !saved.SubelerOrtak && entry.branch != "-1"
                    && entry.branch != QString::number(NeededSession().Branch());
            });
            saved.SaveToDB();
        });
    } catch (const std::exception& error) {
        return {krtNotOK, Msg(43, 606, "It could not be saved.") + "\r\n" + error.what(), rmrtError};
    }
    draft = saved;
    std::vector<TRaporTaslakBilgi>& list = UserRaporTaslakBilgiList;
    // A user has one default for a report, so the others in the list lose the mark. This must come
    // before the saved record is put in, since the loop may also reach that record's old copy.
    for (TRaporTaslakBilgi& other : list)
        if (saved.VarsayilanTaslak && other.SameReport(saved))
            other.VarsayilanTaslak = false;
    // A known number replaces its entry, a new one is appended.
    const auto listed = std::ranges::find(list, saved.RapForDataSirano, &TRaporTaslakBilgi::RapForDataSirano);
    (listed == list.end() ? list.emplace_back() : *listed) = saved;
    return {.MessageString = Msg(27501, "The draft was saved.")};
}

// Without its draft nobody could refresh or withdraw a web report. A service that is gone keeps no draft from going.
static void WithdrawWithDraft(TRaporTaslakBilgi& deleted)
try {
    if (deleted.WebNavigatorReport())
        DeleteNavigatorReport(deleted, false);
} catch (const EKorvanWarning& error) {
    ShowMessageDialog(Msg(33721, "The draft is deleted, but not its web report %1").arg(deleted.WebNavigatorRaportId)
            + '\n' + error.what(),
        mkWarning);
}

TRaporTaslakBilgiKayitResult TRaporTaslakEngine::RaporTaslakBilgiSil(const TRaporTaslakBilgi& draft)
{
    std::optional<TRaporTaslakBilgi> stored;  // it may have been published since it was listed
    try {
        if (const Verdict right = CheckDateLockForDate({draft.ModulNo, draft.ProgramNo}, poDelete); !right)
            return {krtNotOK, right.reason, rmrtEksikYetki};
        if (!draft.IsMine())
            return {krtNotOK, Msg(14, 6470, "Only its owner can delete a draft."), rmrtEksikYetki};
        ChangeDrafts([&] {
            // Read before the row goes, because the web report's number is needed afterwards.
            stored = FindRaporTaslakBilgi(draft.RapForDataSirano);
            draft.DeleteFromDB();
        });
    } catch (const std::exception& error) {
        return {krtNotOK, Msg(-6166, "The record could not be deleted.") + "\r\n" + error.what(), rmrtError};
    }
    // The key is copied because the draft may itself be an element of this list; a reference into
    // it would change while elements are moved. For the same reason the draft is not used after
    // this.
    std::erase_if(UserRaporTaslakBilgiList,
        [key = draft.Inckeyno](const TRaporTaslakBilgi& listed) { return listed.Inckeyno == key; });
    // Withdrawing waits until the deletion is committed, so a failure at the web service cannot
    // roll it back.
    if (stored)
        WithdrawWithDraft(*stored);
    return {};
}

TRaporTaslakBilgiKayitResult TRaporTaslakEngine::TumRaporTaslakBilgileriniSil()
{
    TRaporTaslakBilgiKayitResult all;
    // Runs over a copy, because each deletion takes its draft out of the list. A refusal does not
    // stop the loop: if the second and fourth of five are refused, the other three go and the
    // second's result is returned.
    for (const TRaporTaslakBilgi& draft : std::vector(UserRaporTaslakBilgiList))
        if (const TRaporTaslakBilgiKayitResult one = RaporTaslakBilgiSil(draft); all && !one)
            all = one;
    return all;
}

bool TReportExectionList::IsInExectionList(int module, int program)
{
    static const std::map<int, std::set<int>> programs{{1, {24, 123}}, {4, {244, 246}}, {5, {44}}, {6, {10, 12}},
        {7, {35}}, {8, {35}}, {9, {35}}, {10, {35}},
        {12, {100, 238, 240, 250, 253, 256, 267, 278, 279, 280, 283, 287, 289, 293, 296}}, {14, {90}}, {16, {90, 97}},
        {21, {8}}, {27, {3, 7}}, {28, {34}}, {30, {1, 78, 81, 86, 87, 88, 89, 90, 91, 92, 93, 94, 95, 96, 97, 98}},
        {35, {36}}, {40, {22}}, {43, {17, 18, 19, 20, 21, 25, 27, 30}}, {48, {46}}};
    // Modules without an entry are tested first, since at() would throw for them. Module 6 with
    // program 12 gives true; module 6 with program 11, or module 2 with any program, gives false.
    return programs.contains(module) && programs.at(module).contains(program);
}
