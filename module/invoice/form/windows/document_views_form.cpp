/*
 * Shows the document lists as tabs and runs the commands that a user picks on a row. FormCreate
 * reads the settings, merges the user's stored lists with those of BuildNldvCatalogue and makes a
 * tab for each list that the user may see; the grid of a tab comes into being when the tab is
 * first refreshed. Two collections must be kept in step: lists is what DoClose stores, pages is
 * what is on screen, and both point to the same list objects. Commands arrive in ItemAction with
 * their values by position, and most of those on documents pass through KindOf, which settles kind
 * and rights.
 */
#include "module/invoice/form/windows/document_views_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/scope.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/windows/document_views.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/framework/user_values.h"
#include "module/invoice/document/links/after_save.h"
#include "module/reports/rules/print/stored_documents.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"

static const char* const Settings = "NLDV";

TNLDVForm::TNLDVForm(TComponent* owner) : TFormChild(owner, "NLDVForm", {.tag = -5949, .width = 1000, .height = 620})
{
    // The order gives the image numbers used below: 0 refresh, 1 add, 2 configure. An icon put in
    // between would shift those after it.
    for (const char* icon : {"view-refresh", "list-add", "configure", "office-report"})
        ImageList1->AddMasked(icon);
    ToolBar1->SetImages(ImageList1);
    ToolBar1->SetShowCaptions(true);
    btnRefresh->SetImageIndex(0);
    btnEkrehber->SetImageIndex(1);
    btnEkrehber->SetStyle(tbsDropDown);
    btnEkrehber->DropdownMenu = PopUpEkRehber.get();
    ToolButton3->SetImageIndex(2);
    // With both tabs hidden, the user cannot switch between lists and settings by himself; the
    // code does it through SetActivePage.
    TsMain->SetTabVisible(false);
    TsSetting->SetTabVisible(false);
    PcSettings->SetActivePage(TsMain);
    neMin->TypeOfField = taInteger;
    PcMain->OnChange = Method(this, &TNLDVForm::PcMainChange);
    Timer1->OnTimer = Method(this, &TNLDVForm::Timer1Timer);
}

void TNLDVForm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    ReadSettings();
    // The order counts: pages are made from lists, and FillOwnLists ticks its menu items by
    // looking through the pages. A list whose page AddPage refuses stays in lists, and so is
    // stored again at closing.
    lists = StoredLists();
    for (const auto& list : lists.Rehber)
        AddPage(list);
    FillOwnLists();
    PcMainChange(this);
}

// --- settings

void TNLDVForm::ReadSettings()
{
    chkKaydet->SetChecked(TUserValues::Read(Settings, "NLDVSAVEALLWAYS") == "1");
    chkAutoRehfesh->SetChecked(TUserValues::Read(Settings, "NLDVREFRESH") == "1");
    // With nothing stored the text is empty, toInt gives 0 and the rate becomes 1 minute; 5000
    // would become 1440, a day.
    neMin->SetText(QString::number(std::clamp(TUserValues::Read(Settings, "NLDVREFRESHRATE").toInt(), 1, 1440)));
    UseRate();
}

void TNLDVForm::UseRate()
{
    neMin->SetEnabled(chkAutoRehfesh->Checked());
    // Limited once more, as the user can type any number into the field. The longest interval,
    // 1440 minutes, is 86,400,000 milliseconds and fits an int.
    Timer1->SetInterval(std::clamp(neMin->AsInteger(), 1, 1440) * 60'000);
    Timer1->SetEnabled(chkAutoRehfesh->Checked());
}

void TNLDVForm::btnKaydetClick(TComponent*)
{
    TUserValues::Write(Settings, "NLDVSAVEALLWAYS", chkKaydet->Checked() ? "1" : "0");
    TUserValues::Write(Settings, "NLDVREFRESH", chkAutoRehfesh->Checked() ? "1" : "0");
    // With refreshing switched off the field is disabled, and the rate stored earlier stays as it
    // was.
    if (chkAutoRehfesh->Checked())
        TUserValues::Write(Settings, "NLDVREFRESHRATE", neMin->Text());
    UseRate();
    PcSettings->SetActivePage(TsMain);
}

// The programs of invoices and of offers have lists of their own.
static QString ListsOf(int module) { return module == 1 ? QString("NLDVXML") : QString("NLDVXML%1").arg(module); }

// The list as the program makes it today, with the order of columns, the searches and the sorting that the user left.
static std::shared_ptr<TRehberType> Renewed(const TRehberType& stored, std::shared_ptr<TRehberType> today)
{
    // Works on today's object in place. Columns before next already stand in the user's order;
    // each stored column is looked for from there on and moved up to that border. Today A B C D
    // with stored C A becomes C A B D: new columns end up behind, and stored ones that the view
    // has lost are passed over.
    std::vector<TKolonType>& columns = today->Kolonlar.Kolon;
    auto next = columns.begin();
    for (const TKolonType& kept : stored.Kolonlar.Kolon)
        if (const auto same = std::find_if(
                next, columns.end(), [&](const TKolonType& column) { return column.FieldName() == kept.FieldName(); });
            same != columns.end()) {
            // Has to come before the rotation, after which same points to another column.
            same->Filter = kept.Filter;
            std::rotate(next, same, same + 1);
            next++;
        }
    // If the column is gone from the view, the sorting of the new list stands: TARIH, newest
    // first.
    const QString& sorted = stored.Kolonlar.IlkSiralama;
    if (std::ranges::any_of(columns, [&](const TKolonType& column) { return column.FieldName() == sorted; })) {
        today->Kolonlar.IlkSiralama = sorted;
        today->Kolonlar.IlkSiralamaType = stored.Kolonlar.IlkSiralamaType;
    }
    return today;
}

// The user's lists as he left them: without them, or when they are damaged, those of the database.
TKorvanRehberType TNLDVForm::StoredLists() const
{
    const TKorvanRehberType today = BuildNldvCatalogue();
    const QString stored = TUserValues::Read(Settings, ListsOf(KorMdlNo));
    if (stored.isEmpty())
        return today;
    try {
        TKorvanRehberType definition = LoadKorvanRehber(stored);
        std::vector<std::shared_ptr<TRehberType>> lists;
        for (const auto& list : definition.Rehber) {
            // Lists of the installation's own have no counterpart in today's catalogue, so they
            // are checked and kept as stored. Those of the program are matched by view name, and
            // one whose view is missing from the catalogue is dropped.
            if (list->type != NldvSystem) {
                CheckPicker(*list);
                lists.push_back(list);
            } else if (const auto same = std::ranges::find_if(
                           today.Rehber, [&](const auto& view) { return view->ViewName == list->ViewName; });
                       same != today.Rehber.end())
                lists.push_back(Renewed(*list, *same));
        }
        definition.Rehber = std::move(lists);
        return definition;
    } catch (const EKorvanWarning& damaged) {
        // A damaged definition must not keep the window from opening: the failure is logged and
        // the lists of the database are shown.
        LogError("document views", damaged.what());
        return today;
    }
}

void TNLDVForm::DoClose(TCloseAction& action)
{
    // The box decides as it stands at closing, whether or not btnKaydet was pressed. The lists go
    // under the key that StoredLists reads, NLDVXML for module 1 and NLDVXML40 for module 40,
    // while size and position share one set of keys for all modules.
    if (chkKaydet->Checked()) {
        TUserValues::Write(Settings, ListsOf(KorMdlNo), lists.XML());
        for (const auto& [name, value] : {std::pair{"Width", Width()}, {"Height", Height()}, {"Left", Left()},
                 {"Top", Top()}, {"State", int(WindowState())}})
            TUserValues::Write(Settings, name, QString::number(value));
    }
    TFormChild::DoClose(action);
}

// --- pages

TNLDVForm::TPage* TNLDVForm::AddPage(const std::shared_ptr<TRehberType>& list)
{
    // Null means that the user has no right to the program, so callers must test for it. The check
    // is skipped for list types above NldvSystem and for a negative module number. Use the
    // returned pointer at once: a later change of pages can make it invalid.
    const TProgramNo program{list->NDSModulNo, list->NDSProgNo};
    if (list->type <= NldvSystem && program.module >= 0 && !CheckDateLockForDate(program, poView))
        return nullptr;
    auto* sheet = new TTabSheet(
        this, ("ts" + (list->type == NldvSystem ? list->ViewName : list->Baslik)).toLatin1().constData());
    sheet->SetParent(PcMain);
    sheet->SetCaption(list->Caption);
    // No grid yet: Refresh makes it, so a tab that is never opened costs no query.
    pages.push_back({sheet, list, nullptr});
    return &pages.back();
}

// Null for a number outside the pages and also for a page that has not been opened yet.
TfrmRehItem* TNLDVForm::Item(int page) const
{
    return page >= 0 && page < int(pages.size()) ? pages[size_t(page)].item : nullptr;
}

TNLDVForm::TPage* TNLDVForm::ActivePage()
{
    // Found by its sheet and not by a position in lists, because refused lists have no page. Null
    // when there are no tabs at all.
    const auto found = std::find_if(
        pages.begin(), pages.end(), [this](const TPage& page) { return page.sheet == PcMain->ActivePage(); });
    return found == pages.end() ? nullptr : &*found;
}

void TNLDVForm::Refresh(TPage& page)
{
    if (!page.item) {
        auto* item = new TfrmRehItem(this, ("NldvItem_" + page.sheet->Name()).toLatin1().constData(), page.list, false);
        item->SetParent(page.sheet);
        item->SetAlign(alClient);
        // Both handlers are set before the first RefreshGridData below, so that the first load
        // already reaches the status bar.
        item->OnAction = Method(this, &TNLDVForm::ItemAction);
        item->OnRefreshed = Method(this, &TNLDVForm::ItemRefreshed);
        page.item = item;
    }
    page.item->RefreshGridData();
}

void TNLDVForm::ItemRefreshed(TComponent* sender)
{
    stBar->SetPanel(0, static_cast<TfrmRehItem*>(sender)->RowsText());
    stBar->SetPanel(1, Msg(4451, "Last refreshed") + ": " + QTime::currentTime().toString("HH:mm:ss"));
    stBar->Panels(0).SetWidth(430);
}

void TNLDVForm::PcMainChange(TComponent*)
{
    if (TPage* page = ActivePage())
        Refresh(*page);
}

void TNLDVForm::btnRefreshClick(TComponent*)
{
    PcSettings->SetActivePage(TsMain);
    PcMainChange(this);
}

void TNLDVForm::KeyDown(uint16_t& key, unsigned shift)
{
    if (key == uint16_t(VK_F5) && !shift) {
        // A key of 0 tells the caller that the key is used up. F5 together with Shift or another
        // modifier goes on to the base class.
        key = 0;
        return btnRefreshClick(this);
    }
    TFormChild::KeyDown(key, shift);
}

void TNLDVForm::Timer1Timer(TComponent*)
{
    // Pages without a grid are left alone; refreshing them would load lists that nobody has
    // opened.
    for (TPage& page : pages)
        if (page.item)
            page.item->RefreshGridData();
}

// --- lists of the installation's own

void TNLDVForm::FillOwnLists()
{
    TXQuery query;
    for (query.RecSQL(
             "SELECT BASLIK, TUS, YEDEK4 FROM " + QualifiedTableName("KORVAN", "OZELREHBER") + " ORDER BY TUS, YEDEK4");
         !query.Eof(); query.Next()) {
        // The name carries both keys of the row: TUS 3 and YEDEK4 2 give mn_3_2, which
        // EkRehberClick takes apart again. It is also the Baslik of the list, by which a stored
        // list finds its menu item.
        const QString name =
            QString("mn_%1_%2").arg(query.FieldByName("TUS").AsInteger()).arg(query.FieldByName("YEDEK4").AsInteger());
        TMenuItem* item = PopUpEkRehber->Add(
            query.FieldByName("BASLIK").AsString(), Method(this, &TNLDVForm::EkRehberClick));
        item->SetName(name);
        item->Checked = std::any_of(
            pages.begin(), pages.end(), [&](const TPage& page) { return page.list->Baslik == name; });
    }
    btnEkrehber->SetVisible(!PopUpEkRehber->Items().empty());
}

void TNLDVForm::EkRehberClick(TComponent* sender)
{
    auto* item = static_cast<TMenuItem*>(sender);
    const QString name = item->Name();
    // The item works as a switch. Taking a list away means removing it from lists too, or DoClose
    // would store it and it would be back next time.
    if (item->Checked) {
        item->Checked = false;
        std::erase_if(lists.Rehber, [&](const auto& list) { return list->Baslik == name; });
        for (size_t i = 0; i < pages.size(); i++)
            if (pages[i].list->Baslik == name) {
                // The sheet goes first, while the entry still holds its pointer. The loop must end
                // after the erasure, as the positions behind it have moved.
                pages[i].sheet->Free();
                pages.erase(pages.begin() + qsizetype(i));
                break;
            }
        return;
    }
    const auto define = GetModuleDLLProc<TKorvanRehberType(TBasisClass&, int, int)>("MiretDB.DLL", "GetOzelrehberXml");
    // Without the library or its procedure the click has no effect, and the item stays without a
    // tick.
    if (!define)
        return;
    const TKorvanRehberType definition = define(
        NeededSession(), name.section('_', 1, 1).toInt(), name.section('_', 2, 2).toInt());
    if (definition.Rehber.empty())
        RaiseWarning(GetModuleMessageText(-9342));
    const auto& list = definition.Rehber[0];
    // The definition is adapted before it is stored: the type makes StoredLists keep it as it is,
    // Baslik becomes the key for ticking and removal, and the caption follows the menu.
    list->type = NldvEkRehber;
    list->Caption = item->Caption;
    list->Baslik = name;
    lists.Rehber.push_back(list);
    TPage* page = AddPage(list);
    // Ticked only if the page was really made; AddPage may have refused it.
    item->Checked = page;
    if (page)
        PcMain->SelectPage(page->sheet);
}

// --- what happens with a document

void TNLDVForm::ItemAction(const TAksiyonType& action, const QStringList& values)
{
    const auto allowed = [](int module, int program) {
        return bool(CheckDateLockForDate({module, program}, poView, Today()));
    };
    // What the first value means depends on the command: the customer code for the customer
    // commands, the document number for those on documents. It follows the order of parameters in
    // AddActions.
    const QString& key = values[0];
    // Only the remainder names the command, so a stored 130 works like 2, naOpenDocument.
    switch (action.ID % 128) {
    case naCustomerCard: return allowed(5, 2) ? ShowCariKart(key) : void();
    case naCustomerMovements: return allowed(5, 9) ? ShowCariHareket(key) : void();
    case naCustomerRisk: return allowed(5, 82) ? ShowRiskBilgi(key) : void();
    case naStockCard: return allowed(4, 16) ? ShowStokKart(key) : void();
    case naStockMovements: return allowed(4, 18) ? ShowStokHareket(key) : void();
    case naOpenDocument:
    case naNewDocument: return OpenDocument(action, values, action.ID % 128 == naNewDocument);
    case naChangeNumber:
    case naChangeCustomer:
    case naCopyDocument: return ChangeDocument(action, values);
    case naPrintDocument: return PrintDocument(action, values);
    case naOfferOfPurchaseRequest:
    case naOrderOfPurchaseRequest:
    case naOrderOfPurchaseOffer:
    case naOfferOfSalesRequest:
    case naOrderOfSalesRequest:
    // The conversion windows enter their function through TListConversionEntry, so one such object
    // must have been constructed before this is called.
    case naOrderOfSalesOffer: return TListConversionEntry::Open(Owner(), action.ID % 128, key);
    default: return;
    }
}

// The kind that a row or its list names, where this user may see such documents.
static std::optional<TAltFat> KindOf(const TAksiyonType& action, const QStringList& values)
{
    // rows count the kinds from 1
    const int kind = values.size() < 3 ? -1 : values[2].toInt() - action.params[2].DefaultValue.isEmpty();
    // A kind from the row is lowered by 1, so 3 becomes 2; a kind from the parameter's default is
    // taken as it is. Fewer than three values give -1. The range is tested before the cast, so
    // KindProgram is asked about kinds within it only.
    return kind >= afSFat && kind <= afAKProforma && CheckDateLockForDate(KindProgram(TAltFat(kind)), poView, Today())
        ? std::optional(TAltFat(kind))
        : std::nullopt;
}

void TNLDVForm::ChangeDocument(const TAksiyonType& action, const QStringList& values)
{
    const auto kind = KindOf(action, values);
    if (!kind)
        return;
    const ProgramScope program(KindProgram(*kind));
    // Destruction runs backwards: the document holds a pointer to errors, and errors one to the
    // window, so they have to be declared in this order.
    TErrorWindow window(this);
    THataForm errors(&window);
    TGnlFat document(&errors, GetFatParam(*kind), *kind, true, nullptr);
    if (!document.BulVeGetir(*kind, values[0], values[1], true, false, false) || !document.KalemleriGetir(false)) {
        errors.Ekle(true, 0, 0, THataTip::htIkaz, Msg(3186, "The document to copy could not be read."));
        return;
    }
    // The dialog's operation is the distance from naChangeNumber: 0 for the number, 1 for the
    // customer, 2 for a copy. The three commands must stay neighbours in TNldvAction, in the order
    // of TGnlFatIslem.
    auto* dialog = TForm::New<TGnlFatExt>(this, document, TGnlFatIslem(action.ID % 128 - naChangeNumber));
    // This window may be closed while the dialog is open. The reference shows it afterwards,
    // before any member is touched.
    const TRef<TNLDVForm> self = this;
    const bool done = dialog->ShowModal() == mrOk;
    // Copied out, because the dialog and its result are gone after Free.
    const TKeyResult result = dialog->Sonuc;
    dialog->Free();
    if (!done || !self)
        return;
    PcMainChange(this);
    if (!result.notes.isEmpty())
        ShowMessageDialog(result.notes.join(' '), mkNotice);
    // Number and customer come from the dialog and not from the row, whose key may no longer be
    // the right one.
    const TFormAcInfo made{result.number, result.customer, result.flags};
    if (made.IslemFlag.contains(fgKopyalama))  // its totals are to be confirmed
        TGnlFatFrm::FormOlustur(Owner(), *kind, &made);
}

void TNLDVForm::PrintDocument(const TAksiyonType& action, const QStringList& values)
{
    if (const auto kind = KindOf(action, values)) {
        // The program of the document's kind is in force for both loading and printing, until the
        // block ends.
        const ProgramScope program(KindProgram(*kind));
        BelgeYazdir(*LoadForPrinting(*kind, {values[0], values[1]}), {}, -1, -1);
    }
}

void TNLDVForm::OpenDocument(const TAksiyonType& action, const QStringList& values, bool isNew)
{
    const auto kind = KindOf(action, values);
    if (!kind)
        return;
    TFormAcInfo document;
    if (!isNew) {
        document.GnlFatNo = values[0];
        document.CariKod = values[1];
    }
    // A new document passes null instead of a key: only the kind is taken from the row or list it
    // was started from.
    TGnlFatFrm::FormOlustur(Owner(), *kind, isNew ? nullptr : &document);
}
