// Orders, waybills and invoices as a user types them, for the tests of lines that come from other documents.
#pragma once
#include "module/invoice/form/tests/typing_user.h"

// Each helper works the open form as a user would, by typing into named fields, and the two checks
// read the outcome from the database. Begin opens a document and fills in its number, Finish
// totals and confirms it, and Order puts the lines between the two. Reopen, Draw and Store are
// separate steps, so that a test can look at the form between them. All but the two checks and
// those that open a program themselves need a form that is already open.
inline void Begin(TTypingUser& user, int program, const char* number)
{
    if (TGnlFatFrm* form = user.Open(program); form->SayfaKontrol->ActivePage() == form->SipTS)
        user.Enter("SipAktarBtn", "\n");
    user.Header(number);
}

inline void Finish(TTypingUser& user)
{
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
}

inline void Order(TTypingUser& user, const char* number, const char* stock,
    std::initializer_list<std::pair<const char*, const char*>> lines)
{
    Begin(user, 7, number);
    for (const auto& [quantity, price] : lines)
        user.Line(stock, quantity, price);
    Finish(user);
}

inline void Delivered(const char* what, const char* order, const char* expected)
{
    // Numbers are stored with leading zeros to 15 places. A line whose firma_dovtut is null drops
    // out of the list, because string_agg skips nulls.
    Expect(what,
        qPrintable(QString("select string_agg(trim_scale(firma_dovtut)::text,' ' order by sira) from sipatra "
                           "where fisno=lpad('%1',15,'0')")
                       .arg(order)),
        expected);
}

inline void Lines(const char* what, const char* number, const char* expected)  // order/line, quantity, price
{
    Expect(what,
        qPrintable(QString("select string_agg(coalesce(ltrim(sthar_sipnum,'0')||'/'||stra_sipkont,'-')||' '||"
                           "trim_scale(sthar_gcmik)||'x'||trim_scale(sthar_bf),', ' order by sira) from sthar "
                           "where fisno=lpad('%1',15,'0') and sthar_ftirsip in ('1','2','3')")
                       .arg(number)),
        expected);
}

inline void PickFirst(TTypingUser& user, const char* button)
{
    static_cast<TRehberBtn*>(user.Form()->FindComponent(button))->Click();
}

inline void Reopen(TTypingUser& user, int program, const char* number)
{
    if (TGnlFatFrm* form = user.Open(program); form->SayfaKontrol->ActivePage() == form->SipTS)
        user.Enter("SipAktarBtn", "\n");
    user.Form()->Type(number);
    user.Form()->Type("\n");
    user.Enter("Kod");
    user.Form()->StartNewLine();
}

// The line stays in the editor.
inline void Draw(TTypingUser& user, const char* stock, const char* field, const char* source, const char* quantity)
{
    user.Enter("Kod", QString(stock) + '\n');
    user.Enter(field, QString(source) + '\n');
    user.Enter("Miktar", QString(quantity) + '\n');
}

inline void Store(TTypingUser& user)  // the line may be refused
{
    TGnlFatFrm* form = user.Form();
    // Moving the focus here is what hands the line over.
    form->Event([form] { form->FocusControl(form->KalemEkleDuzeltEdit); });
    ProcessMessages();
}
