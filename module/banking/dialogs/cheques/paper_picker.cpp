/*
 * Lets the user find one cheque or note: a modal window gathers what he knows, tamamClick turns it
 * into an SQL condition, and a table picker then lists the rows that meet it. CekSenetSec drives
 * the whole: it builds the window, calls Propose before showing it, and reads the condition and
 * the column choices once OK has closed it. The constructor fits the fields to the kind of paper,
 * and the visibility it sets decides later which texts AddTexts uses. Positions in the radio
 * groups are tied to the letters in places and states, so items and letters must change together.
 */
#include "module/banking/dialogs/cheques/paper_picker.h"
#include "module/banking/dialogs/accounts/bank_pickers.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/modal.h"
#include <QRegularExpression>
#include <deque>

const TPickerDef Tsc_rehber::Currencies{"KUR", {{"SIRA", "#-200"}, {"ISIM", "#-201"}, {"BIRIM", "#-202"}}, "#-200"};
const TPickerDef Tsc_rehber::Receivers{"CARIMUHREHBER", {{"KOD", "#497"}, {"ISIM", "#1122"}}, "#943"};
static const TPickerDef kGivers{"CASABIT", {{"CARI_KOD", "#497"}, {"CARI_ISIM", "#1122"}}, "#943"};

// The constructor stores the answer once, so the condition built in AddTexts and the column chosen
// in ColumnsFor rest on the same value for the life of the window.
static bool BankIsEnteredAsCode(int mdl)
{
    return mdl == mdBorcCek && NeededSession().Company().BankaEntegre != 'E'
        && GetCachedParamQuery(PRM_BCEK)->IsOn("BANKA_KOD");
}

Tsc_rehber::Tsc_rehber(TComponent* owner, const QString& table, int module, int branch)
    : TKorForm(owner, "sc_rehber", {.border = bsDialog, .catalogue = 100}), tname(table), mdl(module), fsube(branch),
      FBankaGir(BankIsEnteredAsCode(module))
{
    const auto text = [](int number) { return GetModuleMessageText(number, 100); };
    const bool note = SenetMi(mdl), cheque = mdl == mdMusteriCek || mdl == mdBorcCek;
    Position = poScreenCenter;
    SetCaption(text(note ? 317 : 319));
    yer_kodu->Items.AddStrings({text(332), text(334), text(336), text(338), text(1077), text(350)});
    yer_kodu->SetColumns(6);
    durum_kodu->Items.AddStrings({text(344), text(346), text(348)});
    // Letter and item are added together and before the closing item, so index and letter stay in
    // step. With it states is BOPI and the closing item has index 4; without it, 3.
    if (ReturnedPapers.IsOn()) {
        states += 'I';
        durum_kodu->Items.Add(text(1077));
    }
    durum_kodu->Items.Add(text(350));
    durum_kodu->SetColumns(5);
    rgDoviz->Items.AddStrings({text(cheque ? 1072 : 1147), text(cheque ? 1073 : 1148), text(1074)});
    rgDoviz->SetColumns(1);
    // Starts with the choice that leaves the currency open.
    rgDoviz->ShowItemIndex(2);
    DovizTipi->TypeOfField = taInteger;
    DovizTipi->SetText("0");
    for (TKorEdit* amount : {mintutar.get(), maxtutar.get()})
        amount->TypeOfField = taDouble;
    for (TKorMaskEdit* day : {min_Tarih.get(), max_tarih.get()})
        day->SetEditMask(GetDateEditMask());

    auto& givers = dynamic_cast<TRehberBtn&>(*FindComponent("verenk_rehber"));
    // With BankaEntegre 'E' the giver of an own cheque is picked through the bank account list; in
    // the other cases it comes from the CASABIT table.
    if (mdl == mdBorcCek && NeededSession().Company().BankaEntegre == 'E')
        givers.OnClick = Method(this, &Tsc_rehber::verenk_rehberClick);
    else
        givers.Lookup(kGivers);
    const bool smallHost = NeededSession().State().KorvanUrunNumarasi == 3;  // it knows no foreign currencies
    rgDoviz->SetVisible(!smallHost);
    ShowField(*DovizTipi, !smallHost, "NRDovizTipi");
    // Hiding a field also takes it out of the search, because AddTexts skips what is not visible.
    // So yeri and banka, which can both test the column yeri, do not do so in the same window.
    ShowField(*yeri, !cheque);
    for (TKorEdit* ofCheques : {banka.get(), numara.get(), cekseri.get()})
        ShowField(*ofCheques, cheque);
    banka_bas->SetVisible(cheque);
    ShowField(*hesapno, mdl == mdMusteriCek);
    // Brings the currency field and its button in line with the starting choice. The handler
    // ignores its argument, so null will do.
    rgDovizClick(nullptr);
    tamam->SetKorButtonType(kbtnOk);
    iptal->SetKorButtonType(kbtnCancel);
    MakeCancelButton(*iptal);
}

// A letter without a choice of its own stands for all.
void Tsc_rehber::Propose(QChar place, QChar state, const QString& giver)
{
    // A letter that is not found gives the length of the list, which is the index of the closing
    // item. In PCTEI a 'T' gives 2 and a blank gives 5.
    const auto choice = [](const QString& letters, QChar letter) {
        const qsizetype at = letters.indexOf(letter);
        return int(at < 0 ? letters.size() : at);
    };
    yer_kodu->ShowItemIndex(choice(places, place));
    durum_kodu->ShowItemIndex(choice(states, state));
    verenk->SetText(giver);
}

// Days and amounts are proposed at showing, after Propose has run, which leaves these fields
// alone. The 0 sets no lower limit; the fifteen nines fill the field's length and do become an
// upper limit.
void Tsc_rehber::DoShow()
{
    TKorForm::DoShow();
    ProposeDays();
    mintutar->SetText("0");
    maxtutar->SetText("999999999999999");
}

// Serves twice: as the proposed start when the table gives no date, and in tamamClick, where a
// start that is not later than this day sets no condition.
static const QDateTime& FirstDay()  // stands for "from the beginning"
{
    static const QDateTime day = DateOf(1900, 1, 1);
    return day;
}

void Tsc_rehber::ProposeDays()
{
    // Min and Max without grouping yield one row even from an empty table, so the fields are read
    // without asking whether a row was found. The zero date tests then fill in a missing bound.
    TXQuery range;
    range.RecSQL(Sql("Select Min(VADETRH), Max(VADETRH) From %1", SqlPiece{tname}));
    const QDateTime first = range.Fields(0).AsDateTime(), last = range.Fields(1).AsDateTime();
    min_Tarih->SetDate(IsZeroDate(first) ? FirstDay() : first);
    max_tarih->SetDate(IsZeroDate(last) ? Today() : last);
}

void Tsc_rehber::verenk_rehberClick(TComponent*)
{
    if (const QString account = BankaHesapRehberKisit(); !account.isEmpty())
        verenk->SetText(account);
}

void Tsc_rehber::rgDovizClick(TComponent*)
{
    DovizTipi->SetEnabled(ForeignOnes());
    static_cast<TControl*>(FindComponent("NRDovizTipi"))->SetEnabled(ForeignOnes());
}

// Zero and negative numbers pass without a query; a positive one must be a SIRA in KUR.
bool Tsc_rehber::KnownCurrency() const
{
    const int currency = DovizTipi->AsInteger();
    return currency <= 0 || TXQuery().RecSQL(Sql("Select ISIM From KUR Where SIRA = %1", currency));
}

void Tsc_rehber::DovizTipiExit(TComponent*)
{
    // A click on iptal takes the focus and so causes this exit. Without the exception a wrong
    // currency would keep the user from cancelling.
    if (ActiveControl() != iptal.get() && !KnownCurrency())
        FocusLater(DovizTipi);
}

// ---- The restriction

void Tsc_rehber::AddTexts(QStringList& conditions) const
{
    // The field counts if it is visible and not blank. What stands in behind is joined to the text
    // before it becomes a value, so "%" makes a search by beginning: AB finds what starts with AB.
    const auto add = [&](const TKorEdit& field, const char* condition, const QString& behind = {}) {
        if (const QString typed = field.Text().trimmed(); field.Visible() && !typed.isEmpty())
            conditions += Sql(condition, typed + behind);
    };
    add(*verenk, "sc_verenk = %1");
    add(*verilenk, "sc_verilenk = %1");
    add(*yeri, "yeri = %1");
    // The bank is sought where the paper keeps it: by the beginning of yeri for own cheques
    // without a bank code, in sc_verenk for those with one, and as the exact yeri for
    // mdMusteriCek.
    if (mdl == mdBorcCek && !FBankaGir)
        add(*banka, "yeri like %1", "%");
    else
        add(*banka, mdl == mdMusteriCek ? "yeri = %1" : "sc_verenk = %1");
    add(*numara, "c_numara = %1");
    add(*cekseri, "cekseri like %1", "%");
    add(*hesapno, "c_numara = %1");
}

void Tsc_rehber::tamamClick(TComponent*)
{
    if (ForeignOnes() && (!IsIntegerText(DovizTipi->Text()) || !KnownCurrency()))
        return FocusLater(DovizTipi);
    // A date that is not valid is accepted when the field holds no digit, and then sets no bound.
    // A half typed one has digits and is sent back.
    for (TKorMaskEdit* day : {min_Tarih.get(), max_tarih.get()})
        if (!day->Date().isValid() && day->Text().contains(QRegularExpression("\\d")))
            return FocusLater(day);
    // The tables are views of what the session may see.
    QStringList conditions{fsube == OturumunSubesi ? QString("1 = 1") : Sql("sube_kodu = %1", fsube)};
    if (const double least = mintutar->AsFloat(); least > 0)
        conditions += Sql("tutar >= %1", least);
    // An upper limit of 0 means no limit.
    if (const double most = maxtutar->AsFloat(); most > 0)
        conditions += Sql("tutar <= %1", most);
    // The closing item's index equals the number of letters, so it fails this test and adds
    // nothing.
    if (const int place = yer_kodu->ItemIndex(); place < places.size())
        conditions += Sql("sc_yeri = %1", places[place]);
    if (const int state = durum_kodu->ItemIndex(); state < states.size())
        conditions += Sql("sc_sondur = %1", states[state]);
    AddTexts(conditions);
    if (const QDateTime from = min_Tarih->Date(); from.isValid() && from > FirstDay())
        conditions += Sql("vadetrh >= %1", from);
    if (const QDateTime to = max_tarih->Date(); to.isValid())
        conditions += Sql("vadetrh <= %1", to);
    // Item 0 asks for the typed currency, item 1 for dovtip 0, and item 2 is passed over.
    if (rgDoviz->ItemIndex() < 2)
        conditions += Sql("dovtip = %1", ForeignOnes() ? DovizTipi->AsInteger() : 0);
    // The list holds at least the branch condition or "1 = 1", so the joined text is not empty.
    kosul = conditions.join(" and ");
    ModalResult = mrOk;
}

// ---- The list

static std::vector<TPickerColumn> ColumnsFor(const Tsc_rehber& asked, int mdl, std::deque<QByteArray>& titles)
{
    // The title's bytes are put into titles, which gives the pointer from constData() an owner in
    // the caller. The last member is true for titles 251 and 445, the two amount columns.
    const auto column = [&](const char* field, int title, int module = 100) {
        titles.push_back(GetModuleMessageText(title, module).toUtf8());
        return TPickerColumn{field, titles.back().constData(), title == 251 || title == 445};
    };
    const bool bank = asked.banka_bas->Visible() && asked.banka_bas->Checked();
    std::vector<TPickerColumn> columns{column("SC_NO", 250)};
    // A ticked banka_bas puts the bank in the place of another column, so the list keeps five: for
    // own cheques it replaces the giver, for mdMusteriCek the SC_VERILENK.
    if (mdl == mdBorcCek && bank)
        columns.insert(columns.end(),
            {column(asked.BankaGir() ? "SC_VERENK" : "YERI", 362), column("SC_VERILENK", 358), column("VADETRH", 359),
                column("TUTAR", 251)});
    else
        columns.insert(columns.end(),
            {column("SC_VERENK", 357), mdl == mdMusteriCek && bank ? column("YERI", 362) : column("SC_VERILENK", 358),
                column("VADETRH", 359), asked.ForeignOnes() ? column("DOVTUT", 445) : column("TUTAR", 251)});
    return columns;
}

QString CekSenetSec(const QString& Tablo, int mdl, QChar Yer, QChar Durum, const QString& VerenKod, int Sube)
{
    const auto asked = NewDialog<Tsc_rehber>(nullptr, Tablo, mdl, Sube);
    asked->Propose(Yer, Durum, VerenKod);
    if (asked->ShowModal() != mrOk)
        return {};
    // Must live until the picker has returned, as the columns are built from pointers into it.
    // Elements of a deque stay in place while more are added.
    std::deque<QByteArray> titles;
    std::vector<TPickerColumn> columns = ColumnsFor(*asked, mdl, titles);
    // CARI_ISIM is asked of these two tables alone; the column must exist in the table that is
    // listed.
    const bool named = Tablo == "MCEKCARIREHBER" || Tablo == "MSENCARIREHBER";
    if (named) {
        titles.push_back(Msg(9, 605, "Name of the giver").toUtf8());
        columns.push_back({"CARI_ISIM", titles.back().constData()});
    }
    const auto row = ShowTablePicker({.table = Tablo,
        .columns = columns,
        .restriction = {asked->Kosul(), {}},
        .caption = Msg(100, 249, "Cheques and notes")});
    // A closed list gives the same empty text as a cancelled window; the caller cannot tell them
    // apart.
    return row ? row->Key().trimmed() : QString();
}
