/*
 * Two question forms collect ranges, kinds and states, and each starts its report with a copy of
 * these options. The report turns them into a query and declares columns whose functions read the
 * fields of the current record. Invoices and waybills share most columns and most questions
 * through a base class on either side; the derived classes add the query, the field names and the
 * program that opens a document. The waybill report can also load the answered lines beforehand
 * and write them below their record.
 */
#include "module/edoc/screens/answers/answer_report_forms.h"
#include "module/core/format/calendar.h"
#include "module/core/format/numbers.h"
#include "module/core/text/text.h"
#include "module/edoc/engine/records/texts.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/reports/screens/module_report.h"
#include <QJsonDocument>
#include <QJsonObject>

// ---- The reports

namespace {
class TAnswerReport : public TFaturaRaporThread {
protected:
    using TFaturaRaporThread::TFaturaRaporThread;

    // What a record leads to: the name of its kind, the program that opens it and the key for that
    // program. An empty first part of the key means that there is nothing to open.
    struct TDocumentKind {
        QString text;
        TKorLinkAction program;
        QStringList key;
    };
    virtual TDocumentKind KindOfRecord() const = 0;

    // The two queries name the customer's fields differently, so the shared columns get the names
    // from here. The order matters, since both callers fill it by position.
    struct TColumnsOfKind {
        QString idTitle;
        const char *name, *taxNumber, *identity;
        bool withAnswerId;
    };
    void DocumentColumns(const TColumnsOfKind& of)
    {
        TextColumn(Msg(3442, "Kind of document"), [this] { return KindOfRecord().text; });
        TextColumn(Msg(3927, "Envelope id"), TextOf("FATURA_ZARFID"));
        TextColumn(of.idTitle, TextOf("FATURA_ID"));
        TextColumn(Msg(3785, "Official document no"), TextOf("GIB_FATIRS_NO"), [this]() -> TBasisRaporForm::TLinkMaker {
            const TDocumentKind kind = KindOfRecord();
            // value(0) gives an empty text for an empty list as well, so the test needs no check
            // of the size. The empty function returned means no link.
            if (kind.key.value(0).isEmpty())  // no document was made of it
                return {};
            // The kind is captured by value, so the link keeps its own program and key and does
            // not depend on the record that is current when it is followed.
            return [kind] { return TKorFormlinkFactory::GetKorLink(kind.program, kind.key); };
        });
        TextColumn(Msg(503, "Date"), DateOf("FATURA_TARIH"));
        TextColumn(Msg(-1551, "Date of record"), DateOf("FATURA_KAYIT_TARIHI"));
        TextColumn(Msg(1122, "Customer name"), TextOf(of.name));
        // The fields are looked up once, when the column is declared, and read for each record.
        // The tax number goes first; the identity number stands in where that is empty.
        TextColumn("Vergi No / TC Kimlik No", [&tax = Field(of.taxNumber), &identity = Field(of.identity)] {
            return tax.AsString().isEmpty() ? identity.AsString() : tax.AsString();
        });
        TextColumn(Msg(3049, "Status"), [&state = Field("DURUM")] { return AnswerText(state.AsString()); });
        if (of.withAnswerId)
            TextColumn(Msg(3940, "Id of the answer"), TextOf("YANITID"));
        TextColumn(Msg(3944, "Envelope of the answer"), TextOf("YANIT_ZARFID"));
        TextColumn(Msg(3946, "State of the answer's envelope"),
            [&status = Field("YANIT_ZARF_DURUMU"), &remark = Field("YANIT_ZARF_ACIKLAMA")] {
                // A state of 0 leaves the cell empty instead of naming a state.
                return status.AsInteger() == 0 ? QString() : YanitZarfDurumText(status.AsInteger(), remark.AsString());
            });
    }
    void RecordColumns()
    {
        TextColumn(Msg(-1551, "Date of record"), [&recorded = Field("KAYITTARIHI")] {
            // A zero date stands for no date and would otherwise be printed as a real day.
            return IsZeroDate(recorded.AsDateTime()) ? QString() : DateText(recorded.AsDateTime());
        });
        TextColumn(Msg(-1550, "Who saved"), TextOf("KAYITYAPANKUL"));
    }
    QString TextIn(const char* field) const { return Field(field).AsString(); }
};

class TInvoiceAnswerReport : public TAnswerReport {
public:
    TInvoiceAnswerReport(TRaporForm& form, TYanitBazliFaturaParam chosen)
        : TAnswerReport(form), options(std::move(chosen))
    {}
private:
    QString Statement() const override
    {
        return InvoiceAnswersQuery(RapFrm.Data, options).Text("FTIRSIP, FATURA_TARIH, GIB_FATIRS_NO");
    }
    void DeclareColumns() override
    {
        RapFrm.SetCaption(Msg(3945, "Invoices and their answers"));
        DocumentColumns(
            {Msg(3941, "Invoice id"), "CARI_ISIM", "CARI_VERGINUMARASI", "CARI_TCKIMLIKNO", options.YaniIdGoster});
        RecordColumns();
    }
    // One that was entered as a voucher leads there.
    TDocumentKind KindOfRecord() const override
    {
        const QStringList document{TextIn("FATIRS_NO"), TextIn("CARI_KODU")};
        // Text that is empty or no JSON gives an empty object, hence an empty series, and the
        // record is treated as an ordinary invoice. With FDekSeri "FT" and FDekNo 12 the key is
        // {"FT", "12"} and leads to the expense invoice program; another series leads to the
        // general voucher program.
        const QJsonObject voucher = QJsonDocument::fromJson(TextIn("YEDEK10").toUtf8()).object();
        if (const QString series = voucher["FDekSeri"].toString(); !series.isEmpty())
            return {Msg(1747, "Purchase invoice"), series == "FT" ? ActGenelGiderCariHesapFatura : ActGenelDekont,
                {series, voucher["FDekNo"].toVariant().toString()}};
        // Any type other than "1" is taken as a purchase.
        if (TextIn("FTIRSIP") == "1")
            return {Msg(1746, "Sales invoice"), ActSatFat, document};
        return {Msg(1747, "Purchase invoice"), ActAlisFat, document};
    }
    const TYanitBazliFaturaParam options;
};

class TWaybillAnswerReport : public TAnswerReport {
public:
    TWaybillAnswerReport(TRaporForm& form, TYanitBazliIrsaliyeParam chosen)
        : TAnswerReport(form), options(std::move(chosen))
    {}
private:
    QString Statement() const override
    {
        return WaybillAnswersQuery(RapFrm.Data, options).Text("FTIRSIP, FATURA_TARIH, GIB_FATIRS_NO");
    }
    void ReadMore() override;
    void DeclareColumns() override
    {
        RapFrm.SetCaption(Msg(4861, "Waybills and their answers"));
        DocumentColumns({Msg(4860, "Waybill id"), "CUST_CARI_ISIM", "CUST_CARI_VERGINUMARASI", "CUST_CARI_TCKIMLIKNO",
            options.YaniIdGoster});
        TextColumn(Msg(3443, "Answer"), TextOf("YEDEK9"));
        RecordColumns();
    }
    TDocumentKind KindOfRecord() const override
    {
        const QString kind = TextIn("FTIRSIP");
        // Type 9 is looked up as type 8. The program found, not the type, then chooses the name,
        // and whatever matches none of the three is called a depot transfer.
        const TKorLinkAction program = DocumentLinkAction(kind == "9" ? "8" : kind, TextIn("YEDEK"));
        return {program == ActSatIrs       ? Msg(23, "Sales waybill")
                : program == ActAlisIrs    ? Msg(25, "Purchase waybill")
                : program == ActAmbarCikis ? Msg(1177, "Warehouse issue slip")
                                           : Msg(1754, "Depot transfer"),
            program, {TextIn("FATIRS_NO"), TextIn("CARI_KODU")}};
    }
    void WriteRecord() override;
    void WriteLines(const std::vector<QStringList>& answered);

    const TYanitBazliIrsaliyeParam options;
    // Filled by ReadMore and read by WriteRecord. It stays empty when quantities are not asked
    // for, and then the records stand alone.
    QHash<QString, std::vector<QStringList>> lines;  // by the answer's id
};

void TWaybillAnswerReport::ReadMore()
{
    if (!options.MiktarGoster)
        return;
    TXQuery query;
    // One statement fetches the lines of all answers, instead of one for each record. The report's
    // own query selects the ids, so the same limits apply. It goes in unordered because the outer
    // order decides: lines arrive by number within each answer and are appended in that order.
    query.RecSQL(Sql("SELECT * FROM EIRSYANITKALEM WHERE REFYANITID IN (SELECT YANITID FROM (%1) LISTED) "
                     "ORDER BY REFYANITID, KALEM_SIRANO",
        SqlPiece{WaybillAnswersQuery(RapFrm.Data, options).Unordered()}));
    for (; !query.Eof(); query.Next()) {
        QStringList cells;
        const auto text = [&](const char* field) { cells << query.FieldByName(field).AsString(); };
        const auto quantity = [&](const char* amount, const char* unit) {
            cells << FormatAmount(query.FieldByName(amount).AsFloat()) << query.FieldByName(unit).AsString();
        };
        // The order of these fifteen cells must match the titles in WriteLines: three texts, five
        // quantities with a unit each, the remark and the state.
        text("KALEM_SIRANO");
        text("STOK_KODU");
        text("STOK_ISIM");
        quantity("IRSALIYE_MIKTAR", "IRSALIYE_OLCUBR");
        quantity("TESLIM_MIKTAR", "TESLIM_OLCUBR");
        quantity("RET_MIKTAR", "RET_OLCUBR");
        quantity("EKSIK_MIKTAR", "EKSIK_OLCUBR");
        quantity("FAZLA_MIKTAR", "FAZLA_OLCUBR");
        text("KALEM_ACIKLAMA");
        cells << AnswerText(query.FieldByName("DURUM").AsString());
        lines[query.FieldByName("REFYANITID").AsString()].push_back(cells);
    }
}

void TWaybillAnswerReport::WriteRecord()
{
    WriteLine();
    // constFind adds no entry for an answer without lines; such a record is written without titles
    // below it.
    if (const auto answered = lines.constFind(TextIn("YANITID")); answered != lines.cend())
        WriteLines(*answered);
}

// They stand from the second column on.
void TWaybillAnswerReport::WriteLines(const std::vector<QStringList>& answered)
{
    const auto write = [this](const QStringList& texts) {
        // The one empty cell at the start shifts the texts by a column.
        std::vector<TFreeCell> cells(1);
        for (const QString& text : texts)
            cells.push_back({text});
        // The row is taken before the line is written, so that the caller can format the line just
        // put there.
        const int row = SatirNo;
        WriteFreeLine(cells);
        return row;
    };
    const int titles = write({Msg(5009, "Line"), Msg(500, "Stock code"), Msg(923, "Stock name"),
        Msg(4796, "Waybill quantity"), Msg(5223, "Unit of the waybill"), "Teslim Miktar", "Teslim Ölçü Br.",
        "Ret Miktarı", "Ret Ölçü Br.", "Eksik Miktar", "Eksik Ölçü Br.", "Fazla Miktar", "Fazla Ölçü Br.", "Açıklama",
        "Durum"});
    // Fifteen titles from the second column on end in column 16. A further title needs a change of
    // this range too.
    RapFrm.RenkAyari(titles, 2, titles, 16, TColor(0x800000));
    for (const QStringList& line : answered) {
        const int row = write(line);
        RapFrm.RaporBook->SetSelection(row, 1, row, RapFrm.RaporBook->LastCol());
        RapFrm.RaporBook->SetFontItalic(true);
    }
}
}

// ---- What they ask for

TYanitBazliForm::TYanitBazliForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId,
    const char* listedView, TChoices offeredKinds, TChoices offeredStates)
    : TFaturaRap_OnSorguForm(owner, name, caption, reportUnqId, fsNone), view(listedView),
      kinds(std::move(offeredKinds)), states(std::move(offeredStates))
{
    // The general pages of the base form are hidden, since the questions of these reports stand on
    // a page of their own.
    for (TTabSheet* page : {GenelKisit0.get(), KisitTabSheet.get(), SiralamaTabSheet.get()})
        page->SetTabVisible(false);
    tsYanitBazliFat->SetPageIndex(0);
    // Ties each lookup button to its edit field; ResmiBelgeNo_Click writes the chosen number
    // through this link.
    ResmiBelgeNo_1->LUCustomEdit = ResmiBelgeNo__1.get();
    ResmiBelgeNo_2->LUCustomEdit = ResmiBelgeNo__2.get();
    for (TKorMaskEdit* day : {TarihAraligi__1.get(), TarihAraligi__2.get()})
        day->SetEditMask(GetDateEditMask());
    // The period starts as the whole current year.
    TarihAraligi__1->SetDate(LocalizationConvert::GetFirstDayDateofYear(Today()));
    TarihAraligi__2->SetDate(LocalizationConvert::GetLastDayDateOfYear(Today()));
    for (const auto& [list, choices] : {std::pair{cbTip.get(), &kinds}, {cbDurumu.get(), &states}}) {
        list->SetStyle(csDropDownList);
        // The entries are added in the order of the choices, because ReadOptions uses the chosen
        // index to find the value. A sorted list would break that.
        for (const TChoice& choice : *choices)
            list->Items.Add(InvoiceText(choice.text));
        list->SetItemIndex(0);
    }
}

void TYanitBazliForm::FormCreate(TComponent* sender)
{
    TFaturaRap_OnSorguForm::FormCreate(sender);
    OnSorguPCont->SetActivePage(tsYanitBazliFat);
}

static QString OfficialNumber(const QString& typed)
{
    const QString number = typed.trimmed();
    // An empty field must stay empty; padded, it would become sixteen zeros and look like a
    // number. "123" becomes thirteen zeros followed by 123.
    return number.isEmpty() ? number : PadLeftChar(number, 16, '0');
}

void TYanitBazliForm::ResmiBelgeNo_1Exit(TComponent*)
{
    ResmiBelgeNo__1->SetText(OfficialNumber(ResmiBelgeNo__1->Text()));
    // A single number typed becomes a range of one. An upper end that is already filled is kept.
    if (ResmiBelgeNo__2->Text().isEmpty())
        ResmiBelgeNo__2->SetText(ResmiBelgeNo__1->Text());
}

void TYanitBazliForm::ResmiBelgeNo_2Exit(TComponent*)
{
    const QString typed = ResmiBelgeNo__2->Text();
    // An emptied upper end falls back to the lower one, so leaving this field cannot open the
    // range while a lower number stands there.
    ResmiBelgeNo__2->SetText(OfficialNumber(typed.isEmpty() ? ResmiBelgeNo__1->Text() : typed));
}

void TYanitBazliForm::ResmiBelgeNo_Click(TComponent* button)
{
    // The view is a plain character pointer. Wrapping it in a QString compares the text, where ==
    // on two pointers would compare addresses.
    const bool invoices = QString(view) == "YANITBAZLIFAT_RAP";
    const auto row = ShowTablePicker({.table = view,
        .columns = {{"GIB_FATIRS_NO", "#3785"}, {invoices ? "CARI_ISIM" : "CUST_CARI_ISIM", "#1122"},
            {"FATURA_TARIH", "#503"}, {"FATURA_ID", invoices ? "#3941" : "#4860"}},
        .caption = Msg(3785, "Official document no")});
    // Without a choice the edit field keeps its text. The cast requires that this handler is
    // connected to lookup buttons only.
    if (row)
        static_cast<TRehberBtn*>(button)->LUCustomEdit->SetText(row->Key());
}

void TYanitBazliForm::ReadOptions(TYanitBazliFaturaParam& options) const
{
    // Tested before anything is stored, so a missing day leaves the options untouched and no
    // report starts.
    if (!TarihAraligi__1->Date().isValid() || !TarihAraligi__2->Date().isValid())
        RaiseWarning(Msg(27579, "Enter the first and the last day of the report."));
    options.ResmiBelgeNo1 = ResmiBelgeNo__1->Text();
    options.ResmiBelgeNo2 = ResmiBelgeNo__2->Text();
    options.Tarih1 = TarihAraligi__1->Date();
    options.Tarih2 = TarihAraligi__2->Date();
    options.ZarfId = ZarfId->Text();
    options.FaturaId = FaturaId->Text();
    options.YanitId = YanitId->Text();
    // The index counts within the choices given to the constructor. With nothing selected it would
    // be -1, which at() answers with an exception instead of reading outside the vector.
    options.Tipi = kinds.at(size_t(cbTip->ItemIndex())).value;
    options.Durumu = states.at(size_t(cbDurumu->ItemIndex())).value;
    options.YaniIdGoster = chkYanitIdGetir->Checked();
    options.SadeceBasariliZarflar = chkSadeceBasariDurumlar->Checked();
}

TYanitBazliFatura_Form::TYanitBazliFatura_Form(TComponent* owner)
    : TYanitBazliForm(owner, "YanitBazliFatura_Form", 3945, "702CC5E4-881F-4E28-BECC-BF76D34C9267", "YANITBAZLIFAT_RAP",
        {{1175, "-1"}, {19, "1"}, {21, "2"}}, {{1175, "-1"}, {3737, "0"}, {3738, "1"}, {4452, "2"}, {3942, "3"}})
{}

void TYanitBazliFatura_Form::RaporBtn1Click(TComponent*)
{
    TYanitBazliFaturaParam options;
    ReadOptions(options);
    // The report gets its own copy of the options and does not depend on this form's fields
    // afterwards.
    TRaporThread::Start(std::make_unique<TInvoiceAnswerReport>(NewRaporForm(), options));
}

TYanitBazliIrsaliye_Form::TYanitBazliIrsaliye_Form(TComponent* owner)
    : TYanitBazliForm(owner, "YanitBazliIrsaliye_Form", 4861, "6EC026E5-5C69-42E6-B2EB-AF72846F269E",
        "YANITBAZLIIRS_RAP", {{1175, "-1"}, {23, "3"}, {25, "4"}, {1177, "8"}, {1754, "8"}},
        {{1175, "-1"}, {3737, "0"}, {3738, "1"}, {4452, "2"}, {4872, "3"}, {3942, "4"}})
{
    // The shared form is built for invoices; the label of this field gets the message number of
    // the waybill id instead.
    FindComponent("FaturaId_L")->Tag = 4860;
}

void TYanitBazliIrsaliye_Form::RaporBtn1Click(TComponent*)
{
    // The place of 1177 in the kinds above, counted from zero: 1175, 23, 25, 1177. It must move
    // along when an entry is put before it.
    constexpr int issueSlips = 3;  // of cbTip
    TYanitBazliIrsaliyeParam options;
    ReadOptions(options);
    options.AmbarCikis = cbTip->ItemIndex() == issueSlips;
    options.MiktarGoster = chkMiktarGoster->Checked();
    TRaporThread::Start(std::make_unique<TWaybillAnswerReport>(NewRaporForm(), options));
}
