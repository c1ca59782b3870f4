// A card or a small definition as data: its table, its key, its fields. Labels are messages of the invoice module.
#pragma once
#include "module/core/session/session_state.h"
#include "platform/base/value_types.h"
#include <QString>
#include <vector>
class TCardForm;

struct TCardLookup {  // a table whose code a field names
    const char *table, *key, *name;
    TProgramNo program{};         // where such codes are defined; the field's label leads there
    const char* control = "";     // the key field of that program
    const char* condition = "";   // which rows count
    bool ofBranch = false;        // only those of the session's branch do
    const char* group = nullptr;  // a code counts within another one, which stands in this column; none there: in all
    const char* id = nullptr;     // a line holds this number of the row; people type and see the code
};

struct TCardChoice {
    const char* value;
    int label;
};

struct TCardField {
    const char* column;
    int label;
    short chars = 18;
    TNDSType nds = ndstNone;
    bool exact = false;      // a number with all the decimals that somebody types, whatever the company's goods have
    bool tick = false;       // "E" or "H"
    bool grouped = false;    // people part it by blanks; it is stored without them, in capitals
    bool time = false;       // of day
    bool shortened = false;  // of a longer word its first letters are kept, also where it isn't typed
    bool single = false;     // a tick that one record has: the first one begins with it
    bool required = false, readOnly = false;
    bool optional = false;   // part of a key: an empty one stands for all codes
    bool extension = false;  // it stands in the card's second table
    double most = 0;         // the largest number, of a key the longest text; 0: any
    const TCardLookup* lookup = nullptr;
    bool several = false;              // of the lookup's codes, parted by ";"
    const char* groupField = nullptr;  // names the group of the lookup's codes: in the line, or in the card
    std::vector<TCardChoice> choices{};
    const char* dayOf = nullptr;     // a day of the week or of the month, chosen by name: that column says "H" or "A"
    const char* initial = nullptr;   // of a new record
    double (*begins)() = nullptr;    // the same, where the company's settings decide
    const char* linkName = nullptr;  // as links call it: the control of a key, a value for a new record otherwise
    const char* heading = nullptr;   // another one under which a workbook may have it
    // Of a line:
    bool detail = false;  // it stands there only where lines are "detailed"
    bool once = false;    // no two lines of a card agree in all such fields
    bool found = false;   // two may, but an import takes a stored line that agrees in them for its own
    bool starts = false;  // a line may start with it, and leave the first one empty
    bool named = false;   // the name of its code stands beside it
    bool repeat = false;  // a new line takes it from the line above
};

struct TCardGroup {
    int page = 0, title = 0;  // groups of the same page follow each other; page 0: above the pages
    std::vector<TCardField> fields;
};

struct TCardColumn {              // of another table; it holds the card's code
    const char *table, *columns;  // a key of several parts has as many, with blanks between them
};

struct TCardLinesDef {  // a table below the fields
    int title = 0;      // of its page, where a card has several or the fields don't say what it is
    const char* table = nullptr;
    std::vector<const char*> keys;  // its columns that hold the card's key, in that order
    std::vector<TCardField> fields;
    const char* kind = "";               // tells them from lines of others in that table
    const char* number = nullptr;        // a column that counts the lines
    const char* condition = "";          // its rows; a field without a label gives new ones what that asks for
    std::vector<TCardColumn> usedIn{};   // they name a line by its number: it stays the same one, and is not removed
    bool (*detailed)() = nullptr;        // false: the first field alone tells the lines apart, whatever is "once"
    const TCardLookup* below = nullptr;  // each stands below such a line of the card, which its first field names
    void (*begun)(TCardForm&, int line) = nullptr;  // somebody types a new one: may it repeat what it took from above?
};

struct TCardDef {
    TProgramNo program;
    const char* name;  // of its form
    int title;
    const char* table;                // as the session sees it; a card may be no more than its lines: then theirs
    const char* id = nullptr;         // its number, which its lines hold in the place of the key
    const char* extension = nullptr;  // one row for each of the table's, written with it
    bool ofBranch = false;            // each branch has records of its own, though the view shows all
    bool branchesFollow = false;      // the others may take over what the head office says in its own
    bool codesOfCompany = false;      // documents name them by the code alone: no two branches have the same
    bool shared = false;              // a record belongs to one branch or to all: the user says which
    std::vector<TCardField> keys;
    std::vector<TCardGroup> groups;
    std::vector<TCardColumn> usedIn{};  // a record that stands there is not deleted
    std::vector<TCardColumn> owns{};    // these rows go with it
    TProgramNo movements{};  // the list that a button of the card opens; its field is named as the key's column
    void (*check)(TCardForm&) = nullptr;    // rules of its own, before a record is written
    std::vector<TCardLinesDef> lines{};     // written with it: below the fields, or on further pages
    void (*written)(TCardForm&) = nullptr;  // what follows in the same transaction, also from a deletion
    QString (*notice)() = nullptr;          // what keeps such records from having an effect; it leads to "remedy"
    TProgramNo remedy{};

    bool IsOfCustomerOrStock() const { return extension; }
    bool HasPages() const { return groups.back().page; }
    // All records stand below the fields, or beside them.
    bool HasList() const { return !HasPages() || keys.size() > 1; }
    bool IsItsLines() const { return !lines.empty() && !qstrcmp(lines[0].table, table); }
};

inline constexpr TProgramNo CustomerMovements{5, 9}, StockMovements{4, 18}, CustomerRisk{5, 82};

const TCardDef& CustomerCard();
// Texts and numbers that customers and stocks have for whatever a company likes.
std::vector<TCardField> FieldsOfOnesOwn();
const TCardDef& StockCard();
const std::vector<TCardDef>& CodeCards();
std::vector<TCardDef> MoneyCards(), TermsCards(), ProductionCards(), LineCards(), ConditionCards(), RecipeCards(),
    FurtherCards(), PlanningCards(), PremiumCards(), MaintenanceCards(), AccountCards(),
    AssortmentCards();                      // among the CodeCards
void CheckFurtherBarcode(TCardForm& card);  // the rule of STOKBAR, which stands with those of the stock card
void AskAboutVariants(TCardForm& card, const char* column);  // that decides which sizes a stock has

namespace lookups {
// clang-format off
inline constexpr TCardLookup Customers{"CASABIT", "CARI_KOD", "CARI_ISIM", {5, 2}, "CARI_KOD"},
    Stocks{"STSABIT", "STOK_KODU", "STOK_ADI", {4, 16}, "STOK_KODUDB"},
    Accounts{"MUPLAN", "HESAP_KODU", "HS_ADI", {12, 2}, "HESAP_KODU", "AGM = 'M'"},
    Salespeople{"CARIPLASIYER", "PLASIYER_KODU", "PLASIYER_ACIKLAMA", {5, 6}, "grup_kod"},
    Projects{"PROJE", "PROJE_KODU", "PROJE_ACIKLAMA", {12, 234}, "PROJE_KODU"},
    Depots{"STOKDP", "DEPO_KODU", "DEPO_ISMI", {4, 70}, "DEPO", "", true},
    Currencies{"KUR", "SIRA", "ISIM", {18, 1}, "SIRA"},
    PriceGroups{"FIATGRUP", "FGRUP", "GACIKLAMA", {4, 319}, "FIYATGRUBU"},
    AccountDetails{"STMUHDETAY", "MUH_DETAYKOD", "SATIS_HESABI", {4, 20}, "MUH_DETAYKODU", "", true},
    Units{"STBIRIM", "INCKEYNO", "OLCUBIRIMI", {4, 990}, "INCKEYNO"},
    Conditions{"KOSULMAS", "KOSUL_KOD", "ACIKLAMA", {5, 991}, "KOSUL_KOD"},
    ConditionKinds{"KOSTIPMAS", "KOSTIPKODU", "ACIKLAMA", {5, 992}, "KOSTIPKODU"},
    DiscountKinds{"ISKONTIP", "ISKONTOTIP", "ACIKLAMA", {5, 993}, "ISKONTOTIP"},
    Banks{"TCMBANASABIT", "BANKAKODU", "BANKAADI", {37, 5}, "BANKAKODU"},
    BankBranches{"TCMBSUBESABIT", "SUBEKODU", "SUBEADI", {37, 6}, "SUBEKODU", "", false, "BANKAKODU"},
    BankAccounts{"BNKHESSABIT", "KORHESKODU", "ACIKLAMA", {37, 9}, "KorHesKodu"},
    Stations{"ISTASYON", "ISTKODU", "ISTISIM", {16, 48}, "ISTKODU"},
    Variants{"ESNYAPMAS", "YAPKOD", "YAPACIK", {}, "", "", false, "YPLNDRSTOKKOD"},
    Features{"ESNOZMAS", "OZKOD", "OZACIK", {4, 339}, "OZELLIKKODU"},
    CashRegisters{"KASAMAS", "KSMAS_KOD", "KSMAS_NAME", {6, 1}, "ks_kod", "", true},
    PaymentPlans{"CAODEMAS", "ODEKOD", "ACIKLAMA", {5, 86}, "ODEKOD"},
    LedgerReferences{"MUHAREF", "GRUP_KOD", "GRUP_ISIM", {12, 6}, "grup_kod"},
    RiskyMaterials{"RISKLIMALZEMEGRUBU", "GRUP_KODU", "UYARI_MESAJI", {4, 986}, "GRUP_KODU"},
    TaxBands{"STOKOTVKODTRA", "OTVKOD", "ORAN", {4, 997}, "OTVKOD"};
// the group, then the report codes 1 to 5
inline constexpr TCardLookup CustomerCodes[] = {{"CAGRUP", "GRUP_KOD", "GRUP_ISIM", {5, 3}, "grup_kod"},
    {"CARIKOD1", "GRUP_KOD", "GRUP_ISIM", {5, 4}, "grup_kod"}, {"CARIKOD2", "GRUP_KOD", "GRUP_ISIM", {5, 5}, "grup_kod"},
    {"CARIKOD3", "GRUP_KOD", "GRUP_ISIM", {5, 89}, "grup_kod"}, {"CARIKOD4", "GRUP_KOD", "GRUP_ISIM", {5, 90}, "grup_kod"},
    {"CARIKOD5", "GRUP_KOD", "GRUP_ISIM", {5, 91}, "grup_kod"}},
    StockCodes[] = {{"STGRUP", "GRUP_KOD", "GRUP_ISIM", {4, 22}, "grup_kod"},
    {"STOKKOD1", "GRUP_KOD", "GRUP_ISIM", {4, 24}, "grup_kod"}, {"STOKKOD2", "GRUP_KOD", "GRUP_ISIM", {4, 26}, "grup_kod"},
    {"STOKKOD3", "GRUP_KOD", "GRUP_ISIM", {4, 328}, "grup_kod"}, {"STOKKOD4", "GRUP_KOD", "GRUP_ISIM", {4, 329}, "grup_kod"},
    {"STOKKOD5", "GRUP_KOD", "GRUP_ISIM", {4, 330}, "grup_kod"}};
// clang-format on
}
