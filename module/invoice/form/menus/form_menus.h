// The menus of the entry form, and the steps that follow a save, as tables. Any file adds rows; none edits a list.
//
//     static const TFormCommands mine{TMenuOf::LineList,
//         {{.name = "Etiket", .text = "Etiket Basımı", .shown = WHEN(d.line), .action = PrintLabel}}};
//
// A row without an action or its screen is not offered. One that stands here with its rule gets its action by name:
//
//     static const TFormActions mine{{"CokluStokGiris", EnterManyStocks}};
#pragma once
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/form_part.h"

// What rules ask and actions work on. Answers that cost a statement are kept while one menu opens.
class TMenuContext {
public:
    explicit TMenuContext(TGnlFatFrm& entry, TGnlKalem* chosen = nullptr) : form(entry), line(chosen) {}

    TGnlFatFrm& form;
    TGnlKalem* const line;  // chosen in the list, or standing in the editor; null: none, or a new one
    TGnlFat& document = *form.GnlFat;
    TUstBilgiler& header = document.Ust;
    const PARAM& prm = *form.GnlPrm;
    const TAltFat kind = !IsStored(document) ? form.AltFat : header.FtIrSip;
    const bool saved = document.Onaylandimi();

    bool Is(TSetOf<TAltFat> kinds) const { return kinds.contains(kind); }
    int LineCount() const { return form.KalemSayisi(); }
    QString Stock() const;  // in the editor, else of the chosen line
    bool PrintLocked();
    bool ExportLocked();  // part of an export file
    bool Settled();       // its special account is closed, it is part of a free transfer, or was approved
    bool EInvoiced();
    bool HasChangeRight();                // a new document needs none
    const TLastSaved* LastSaved() const;  // while nothing else is open: it can be printed and mailed; null: none was
    bool LinesOpen();                     // nothing of the above forbids a change, nor a locked stock
    bool TotalsOpen() const;

    // As one change of the document (document_edit.h), after the line in the editor was stored.
    bool Change(const std::function<bool()>& work) const;
    bool ChangeLines(const std::function<void(TGnlKalem&)>& change) const;  // and their working copies
    bool Open(TDocScreen screen, int key = 0) const;
private:
    std::optional<bool> printLocked, exportLocked, settled, eInvoiced, changeRight, linesOpen;
};

using TMenuRule = bool (*)(TMenuContext&);
using TMenuAction = void (*)(TMenuContext&);
#define WHEN(...) []([[maybe_unused]] TMenuContext& d) -> bool { return __VA_ARGS__; }

enum class TMenuOf : uint8_t {
    Document,
    Number,
    LineList,
    LineEditor,
    Totals,
    DueDates,
    Customer,
    DeliveryCustomer,
    Grid
};

struct TFormCommand {
    const char* name;  // of the item, which the form owns
    const char* text;
    const char* parent = nullptr;  // a row before it; such a row shows while one of its items does
    const char* shortCut = nullptr;
    TMenuRule shown = nullptr, enabled = nullptr;  // null: always
    QString (*caption)(TMenuContext&) = nullptr;   // in the place of the text
    TDocScreen screen = TDocScreen::None;          // that it needs; without an action the row opens it
    TMenuAction action = nullptr;
};
struct TFormCommands {
    TFormCommands(TMenuOf menu, std::vector<TFormCommand> rows, int place = 100);  // lower places stand first
};

// After the commit: a step that fails is told, and the next one follows.
struct TFollowUp {
    int place;
    const char* what;            // for the user, when it fails
    const char* box = nullptr;   // of the totals page: the step runs when it is ticked. Made when there is none
    TMenuRule shown = nullptr;   // without a box: the step runs
    TMenuRule ticked = nullptr;  // as the page proposes it
    QString (*caption)(TMenuContext&) = nullptr;
    TDocScreen screen = TDocScreen::None;
    TMenuAction action = nullptr;
};
struct TFollowUps {
    TFollowUps(std::initializer_list<TFollowUp> rows);
};

struct TFormActions {
    TFormActions(std::initializer_list<std::pair<const char*, TMenuAction>> actions);
};

class TFormMenus : public TFormPart {
public:
    explicit TFormMenus(TGnlFatFrm& entry);

    TPopupMenu* Menu(TMenuOf which) const { return menus[size_t(which)]; }
    bool Offered(const char* name);             // shown and enabled, as if its menu opened now
    bool Run(const char* name);                 // false: it is not offered
    TTabSheet* PageOf(const char* name) const;  // on which its menu opens
    QStringList Commands() const;               // the names of all that can do something

    void ShowFollowUpBoxes(TWinControl& panel);
    void HideFollowUpBoxes();  // for another document they are proposed anew
    void RunFollowUps();
    // with the received e-document that it stands for; true: it was linked now (edocument_commands.cpp)
    bool LinkIncomingEDocument(TGnlFat& document, bool wanted);
private:
    struct TItem {
        TMenuOf menu;
        const TFormCommand* row;
        TMenuItem* item;
    };
    const TItem* Find(const QString& name) const;
    TGnlKalem* LineOf(TMenuOf menu) const;
    void MakeItems(TMenuOf menu);
    void Prepare(TMenuItems& items, TMenuContext& context);
    void MenuPopup(TComponent* sender);
    void ItemClick(TComponent* sender);

    std::array<TPopupMenu*, size_t(TMenuOf::Grid) + 1> menus{};
    std::vector<TItem> items;
};
