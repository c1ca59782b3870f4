// What the module calls by name, and the programs of the menu.
#include "module/core/messages/catalogue.h"
#include "module/core/rights/right_request.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/stock_codes.h"
#include "module/ui/framework/programs.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/screen.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"
#include "suite/cards/movement_forms.h"
#include "suite/cards/risk_form.h"
#include <deque>

// --- programs

// The menu has put the program in force.
static TForm* OpenCardProgram(TComponent& owner)
{
    // Many programs share this one function, so the session's module and program number decide
    // which card is meant.
    const auto isOpened = [](const TCardDef& card) {
        return card.program.module == NeededSession().Module() && card.program.program == NeededSession().Program();
    };
    // The result of find_if is used without comparing it with the end. That holds because this
    // function is registered below just for the customer card, the stock card and the entries of
    // CodeCards; a program registered with it from elsewhere would need its card in that list too.
    const TCardDef& card = isOpened(CustomerCard()) ? CustomerCard()
        : isOpened(StockCard())                     ? StockCard()
                                                    : *std::ranges::find_if(CodeCards(), isOpened);
    auto* form = TForm::New<TCardForm>(&owner, card);
    form->Show();
    return form;
}

// Defined above cardProgramsKnown and therefore initialised before it, as the programs there name
// these two menus.
static const TMenuGroups cardMenus(150, {{"Kartlar_Mi", 30176}, {"Tanimlar_Mi", 30177}});

// The value itself says nothing; initialising it runs the registration once when the library is
// loaded.
static const bool cardProgramsKnown = [] {
    // Being static, the names outlive the lambda, and push_back on a deque leaves the earlier
    // elements where they are, so the pointers handed out remain valid.
    static std::deque<QByteArray> names;  // the table keeps pointers
    const auto add = [](const char* menu, const char* name, TProgramNo no, int title, TForm* (*open)(TComponent&)) {
        // Module and number are added to make the name distinct: AsortiFrm with program 4, 988
        // becomes AsortiFrm__4__988.
        names.push_back(QString("%1__%2__%3").arg(name).arg(no.module).arg(no.program).toLatin1());
        TPrograms(100, {{no.module, no.program, menu, names.back().constData(), title, open}});
    };
    for (const TCardDef* card : {&CustomerCard(), &StockCard()})
        add("Kartlar_Mi", card->name, card->program, card->title, OpenCardProgram);
    add("Kartlar_Mi", "CariHareket", CustomerMovements, 30178, OpenProgram<TCariHareketFrm>);
    add("Kartlar_Mi", "StokHareket", StockMovements, 30179, OpenProgram<TStokHareketFrm>);
    for (const TCardDef& card : CodeCards())
        add("Tanimlar_Mi", card.name, card.program, card.title, OpenCardProgram);
    return true;
}();

// --- cards and views

static void OpenCardOf(const TCardLookup& kind, const QString& code)
{
    // The lookup itself says which program defines its codes and which key field takes the code,
    // so one function serves every kind that names a program.
    OpenProgramAt(kind.program, kind.control, code);
}
static void ShowCustomerCard(TBasisClass&, const QString& code) { OpenCardOf(lookups::Customers, code); }
static void ShowStockCard(TBasisClass&, const QString& code) { OpenCardOf(lookups::Stocks, code); }

// The user is told of a refusal here, so a caller just stops when it gets false.
static bool MayView(TProgramNo program)
{
    const Verdict right = CheckDateLockForDate(program, poView);
    if (!right)
        TellRefusal(program, right);
    return bool(right);
}

using TOwnedForm = std::unique_ptr<TForm, void (*)(TForm*)>;
// Forms are released through Free and not by delete, hence a deleter of its own.
static TOwnedForm Owned(TForm* form)
{
    return {form, [](TForm* done) { done->Free(); }};
}

static void ShowRiskView(TBasisClass&, const QString& customer)
{
    // The temporary owner lives until the end of the statement, so the form is freed only after
    // ShowModal has returned.
    if (MayView(CustomerRisk))
        Owned(TForm::New<TRiskBilgiFrm>(customer))->ShowModal();
}

// The card stands at his limits, and over it the figures that count against them.
static void ShowCustomerCardAtRisk(TBasisClass& session, const QString& code)
{
    // Remembered to find out whether a card really opened. If the active form is still the same
    // afterwards, or is no card, no field is shown.
    const TForm* before = Screen().ActiveForm();
    ShowCustomerCard(session, code);
    if (auto* card = dynamic_cast<TCardForm*>(Screen().ActiveForm()); card && card != before)
        card->ShowField("RISK_SINIRI");
    // Last, because the risk view is modal: the card must already stand at its field when the view
    // covers it.
    ShowRiskView(session, code);
}

static void ShowCustomerMovements(TBasisClass&, const QString& customer)
{
    OpenProgramAt(CustomerMovements, "CARI_KOD", customer);
}

// A null price means that the list is only looked at. Otherwise it offers prices, and the caller's
// number is overwritten with the list's Price once the dialog has closed.
static void ShowStockMovements(TBasisClass&, const QString& stock, const QString& customer, double* const& price)
{
    if (!MayView(StockMovements))
        return;
    auto* list = TBasisKorForm::DilCreate<TStokHareketFrm>({StockMovements.module, StockMovements.program}, nullptr);
    const TOwnedForm owned = Owned(list);
    // The filters are set before Read, so that the list is read for this stock and customer from
    // the start.
    list->Event([&] {
        list->STOK_KODU->SetText(stock);
        list->CARI_KOD->SetText(customer);
        if (price)
            list->OfferPrices();
        list->Read();
        list->FocusLater(list->Liste);
    });
    list->ShowModal();
    // Price and Chosen belong to the form, so they are used after the dialog closes but before the
    // owner frees it at the end of this function.
    if (price)
        *price = list->Price;
    list->Chosen.LinkExecute();
}

// --- a code of any kind

struct TCodeOwner {
    bool isCustomer;
    QString code;
};

// Where a customer and a stock share the code, the field that the user stands in decides.
static std::optional<TCodeOwner> OwnerOfCode(const QString& text)
{
    const TWinControl* field = Screen().ActiveControl();
    const bool customerFirst = field && field->Name().contains("cari", Qt::CaseInsensitive);
    const QString stock = FindStokKoduByCode(text);
    // If customer and stock are both called 100, a field with "cari" in its name gives the
    // customer and any other field the stock. Without such a stock the customer is tried wherever
    // the user stands.
    if ((customerFirst || stock.isEmpty()) && CodeExists(lookups::Customers, text))
        return TCodeOwner{true, text};
    // Also reached from a customer's field when no customer has the code. What is returned is the
    // code that the search found, which need not be the text as typed.
    if (!stock.isEmpty())
        return TCodeOwner{false, stock};
    ShowMessageDialog(Msg(30180, "No customer and no stock has the code %1.").arg(text), mkNotice);
    return {};
}

// False means that neither a customer nor a stock was found; OwnerOfCode has told the user by
// then.
static bool OpenCardOfCode(TBasisClass&, const QString& text)
{
    const std::optional<TCodeOwner> owner = OwnerOfCode(text);
    if (owner)
        OpenCardOf(owner->isCustomer ? lookups::Customers : lookups::Stocks, owner->code);
    return owner.has_value();
}

static bool OpenMovementsOfCode(TBasisClass& session, const QString& text)
{
    const std::optional<TCodeOwner> owner = OwnerOfCode(text);
    // A customer's movements open as a program, and so do a stock's here, not in the modal list of
    // ShowStockMovements, since no price is wanted back.
    if (owner && owner->isCustomer)
        ShowCustomerMovements(session, owner->code);
    else if (owner)
        OpenProgramAt(StockMovements, "STOK_KODU", owner->code);
    return owner.has_value();
}

// --- pickers

// First the kind of code, then the code.
static QString PickAnyCode(TBasisClass&)
{
    using namespace lookups;
    const std::pair<int, const TCardLookup*> kinds[] = {{30181, &Customers}, {30182, &Stocks}, {30183, &Accounts},
        {30184, &Depots}, {30185, &Salespeople}, {30186, &Projects}, {30187, &Currencies}};
    TPickerRequest request{.columns = {{"NO", "#-9104"}, {"LISTE", "#-9105"}}, .caption = Msg(30188, "General picker")};
    // The rows are numbered from 1 in the order of kinds, because the number is the way back to
    // the lookup.
    for (const auto& [title, list] : kinds)
        request.rows.push_back({QString::number(request.rows.size() + 1), InvoiceText(title)});
    const std::optional<TPickedRow> kind = ShowTablePicker(request);
    if (!kind)
        return {};
    // The key picked is that number, so 3 leads to kinds[2], the accounts. The second column, the
    // name of the kind, is passed on to the next picker.
    const std::optional<TPickedRow> row = ShowTablePicker(
        PickerOf(*kinds[kind->Key().toInt() - 1].second, kind->Value(1)));
    return row ? row->Key() : QString();
}

// The sub-codes of a customer, and the customers whose sub-code he is.
static QString PickSubCode(TBasisClass&, const QString& customer)
{
    TXQuery any;
    // Asks in both directions at once, so a customer who is only the sub-code of another one
    // passes too, and nobody is shown an empty picker.
    if (!any.RecSQL(Sql("SELECT 1 FROM CARIALTKOD WHERE %1 IN (CARI_KOD, CALTKOD)", customer))) {
        ShowMessageDialog(Msg(30189, "%1 has no sub-codes.").arg(customer), mkNotice);
        return {};
    }
    TPickerRequest request = PickerOf(lookups::Customers, InvoiceText(30190));
    // One parameter serves both halves of the union. If B is a sub-code of A, the picker offers B
    // for A, and A for B.
    request.restriction = {"CARI_KOD IN (SELECT CALTKOD FROM CARIALTKOD WHERE CARI_KOD = $1"
                           " UNION SELECT CARI_KOD FROM CARIALTKOD WHERE CALTKOD = $1)",
        {customer}};
    const std::optional<TPickedRow> row = ShowTablePicker(request);
    return row ? row->Key() : QString();
}

// Callers find these functions by the strings, so a function here may be renamed freely but its
// string may not. The parameters are part of that agreement as well.
static const bool cardExportsKnown = [] {
    const QString library = "GenelServis";
    RegisterExport(library, "ShowCariKart", ShowCustomerCard);
    RegisterExport(library, "ShowCariKart2", ShowCustomerCardAtRisk);
    RegisterExport(library, "ShowStokKart", ShowStockCard);
    RegisterExport(library, "ShowRiskBilgi", ShowRiskView);
    RegisterExport(library, "ShowCariHareket", ShowCustomerMovements);
    RegisterExport(library, "ShowStokHareket", ShowStockMovements);
    RegisterExport(library, "SabitKartAc", OpenCardOfCode);
    RegisterExport(library, "HareketAc", OpenMovementsOfCode);
    RegisterExport(library, "ShowF2_Rehber", PickAnyCode);
    RegisterExport(library, "ShowCAltkodRehber", PickSubCode);
    return true;
}();
