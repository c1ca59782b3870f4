// Whoever brings papers into the program, as papers.h has them: types, corrects and cancels them, and has the program
// make one of another. Each deed answers why it was not done; nothing: it was.
#pragma once
#include "module/core/format/dates.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/tests/papers.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include "module/logistics/engine/warehouse/transfer_approval.h"
#include "module/stock/dialogs/serial_form.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// Turns the papers of TPapers into keystrokes on the entry form, or into direct calls where no
// form is needed. The typing deeds open a form with Begin, work on lines, and end with Confirm,
// which also closes it; Told then makes the answer. The callbacks of Answers share told and
// serials with them and have to be in place before a deed opens boxes. For Correct, Add and Delete
// the caller changes the paper first, and the form is brought in line with it. Day 30 of the
// papers is today, day 29 yesterday.
inline QDateTime DateOf(int day) { return Today().addDays(day - 30); }

class TClerk {
public:
    explicit TClerk(const TPapers& papers) : papers(papers) {}
    QString Type(const TPaper& paper);
    QString Correct(const TPaper& paper, const TLine& line);  // it has its new quantity
    QString Add(const TPaper& paper, const TLine& line);      // to a saved one
    QString Delete(const TPaper& paper, int place);
    QString Renumber(const TPaper& paper, const QString& number);
    QString ConfirmAgain(const TPaper& paper);
    QString Cancel(const TPaper& paper);
    QString Approve(const TPaper& transfer, bool arrives);
    QString TakeFrom(const TPaper& source, const TPaper& paper);  // on the page of open orders and waybills
    QString Bill(const TPaper& waybill, const TPaper& invoice);   // as a whole
    TAnswers Answers();
    QStringList told;  // by boxes

private:
    using TFields = QHash<QString, QString>;  // what he fills in; the others keep what they have
    // A deed keeps one as a named local, so branch and program hold until it returns; an unnamed
    // one would end with its statement. The branch is set before the program and given back after
    // it.
    struct TPlace {                           // where he works
        explicit TPlace(const TPaper& paper) : branch(paper.branch), program(KindProgram(KindOf(paper))) {}
        BranchScope branch;
        ProgramScope program;
    };
    // Stored numbers have 15 places: "7" becomes "000000000000007". The form is given the short
    // number, the direct calls this one.
    static QString Full(const QString& number) { return number.rightJustified(15, '0'); }
    static TAltFat KindOf(const TPaper& paper);
    // Null when another window, or none, is active; the loops below end on that.
    static TGnlFatFrm* Window() { return dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm()); }
    static void Settled()
    {
        // Handling one message may bring up others, so it goes on until none is left.
        while (ProcessMessages()) {
        }
    }
    static void Press(const QString& keys)
    {
        Screen().ActiveForm()->Guard([&] { Screen().ActiveForm()->Type(keys.toUtf8()); });
        Settled();
    }
    // Decimal comma, and Tab to leave the field: "1.5" becomes "1,5" and a Tab.
    static QString Typed(const QString& number) { return QString(number).replace('.', ',') + '\t'; }
    static QString Quantity(const TLine& line)
    {
        const TGoods& goods = kGoods[line.goods];
        // Boxes are counted over all pieces, and a remainder is lost: 24 pieces of STK-001 in
        // boxes of 12 give 2. Otherwise only the paid pieces count, in the main unit: 150 of
        // STK-005 at 0.01 give 1,5. TypeLine enters the free ones separately.
        return Typed(line.boxes ? QString::number(line.pieces / goods.box) : goods.Quantity(line.pieces - line.free));
    }
    void EnterSerials(TSeriFrm& window) const;
    bool Begin(const TPaper& paper, TFields header);
    bool TypeLine(const TPaper& paper, const TLine& line, bool linkOffered);
    bool Into(const char* field, const QString& text);
    bool Confirm(double discount = 0);
    // Whatever boxes said is dropped when the deed succeeded, for questions and notices come up
    // then too. "not done" keeps a silent failure from looking like success.
    QString Told(bool done)
    {
        told.removeDuplicates();
        return done ? QString() : told.isEmpty() ? "not done" : told.join('\n');
    }

    // A reference, so later changes to the papers are seen here; they must outlive the clerk.
    const TPapers& papers;
    // Set by TypeLine and kept until the next Begin, so the line must live as long as boxes may
    // still ask for it.
    const TLine* serials = nullptr;  // the line that he types, whose serials may be asked for
};

// Direction comes from party and return together: what customer 120001 gives back is no sale going
// out but comes in, as afAFat. Transfers differ only by whether they leave the branch.
inline TAltFat TClerk::KindOf(const TPaper& paper)
{
    const bool out = paper.GoesOut();
    switch (paper.role) {
    case TRole::Order: return out ? afSSip : afASip;
    case TRole::Waybill: return out ? afSIrs : afAIrs;
    case TRole::Invoice: return out ? afSFat : afAFat;
    case TRole::Slip: return out ? afAmbarC : afAmbarG;
    default: return paper.away ? afDepo : afLokalDepo;
    }
}

// The callbacks hold this, so the clerk must outlive them.
inline TAnswers TClerk::Answers()
{
    return {.Form =
                [this](TForm& box) {
                    if (auto* window = dynamic_cast<TSeriFrm*>(&box); window && serials)
                        EnterSerials(*window);
                    for (TWinControl* field : box.TabOrderList())
                        if (field->Name() == "memAciklama")
                            told += field->Text();
                    // Typing serials may already have given the window a result; that one stays.
                    if (!box.ModalResult)
                        box.ModalResult = mrOk;
                    return true;
                },
        .Question =
            [this](const QString& text, int kind) {
                told += text;
                // Questions get Yes, so a deed goes through wherever the program merely asks.
                return IsQuestion(kind) ? int(mrYes) : int(mrOk);
            }};
}

inline void TClerk::EnterSerials(TSeriFrm& window) const
{
    for (int row = 1; const auto& [serial, count] : serials->serials) {
        if (kGoods[serials->goods].lots)
            window.cgSeri->SelectAndFocusCell(row, TSeriFrm::cSerial);
        window.Type((serial + '\n').toUtf8());
        // Without lots a serial stands for one piece and its count is not typed; Enter alone leads
        // to the next. With lots both cells are chosen by row, which moves on only after the
        // quantity.
        if (!kGoods[serials->goods].lots)
            continue;
        window.cgSeri->SelectAndFocusCell(row++, TSeriFrm::cQuantity);
        window.Type(QByteArray::number(count) + '\n');
    }
}

// ---- The entry form

// From field to field, as far as the lines.
inline bool TClerk::Begin(const TPaper& paper, TFields header)
{
    // Texts and serials of the deed before would otherwise turn up in this one's answer and boxes.
    told.clear();
    serials = nullptr;
    TGnlFatFrm::FormOlustur(nullptr, KindOf(paper));
    Settled();
    if (Window()->SayfaKontrol->ActivePage() == Window()->SipTS)
        TypeInto("SipAktarBtn", "\n");
    header["Numara"] = paper.number;
    // A slip goes to OFIS whoever its party is, and a transfer within the branch has no party
    // here.
    if (paper.role != TRole::Transfer || paper.away)
        header["CariKod"] = paper.role == TRole::Slip ? "OFIS" : kParties[paper.party].code;
    if (paper.away)
        header["GidDepo"] = QString::number(1 - paper.branch);
    // Works only for parties 0 and 1, each being the other's counterpart; party 2 would give index
    // -1.
    if (paper.role == TRole::Transfer)  // of the other branch, or who has the goods on consignment
        header["DCariKodu"] = kParties[1 - paper.party].code;
    // Forty steps at most, so a field that will not let go ends in false and not in an endless
    // loop.
    for (int i = 0; i < 40 && Window() && Window()->ActiveControl()->Name() != "Kod"; i++) {
        // The box has to end up opposite to away. After the space the two differ, so coming by
        // again does not switch it back.
        if (Window()->ActiveControl() == Window()->TransDepoSube && Window()->TransDepoSube->Checked() == paper.away)
            Press(" ");
        // take removes the text, so a field met twice gets it once and then just Enter. A field
        // without an entry gets Enter alone.
        Press(header.take(Window()->ActiveControl()->Name()) + '\n');
    }
    return Window() && Window()->ActiveControl()->Name() == "Kod";
}

// To that field, wherever it is, and over what stands in it.
inline bool TClerk::Into(const char* field, const QString& text)
{
    // Typing nothing only moves there. With an empty text Into stops at that, which TypeLine uses
    // before it presses Delete or Down.
    const bool found = TypeInto(field, "");
    if (auto* edit = found ? dynamic_cast<TCustomEdit*>(Screen().ActiveForm()->ActiveControl()) : nullptr)
        edit->SelectAll();
    found ? Press(text) : void(told += QString("no way to ") + field);
    return found;
}

inline bool TClerk::Confirm(double discount)
{
    // F5 is repeated while the lines page stays in front, four times at most.
    for (int i = 0; i < 4 && Window() && Window()->SayfaKontrol->ActivePage() == Window()->KalemTS; i++) {
        Window()->Key(VK_F5);
        Settled();
    }
    // If the discount field cannot be reached, the button is not pressed and the paper is not
    // saved with a wrong total.
    const bool done = (discount == 0 || Into("GenIsk1__2", QString("%1\t").arg(discount)))
        && TypeInto("ToplamOKBtn", "\n");
    Settled();
    // Closes entry forms until none is active, after a failure too, so the next deed does not land
    // in an old one.
    while (TGnlFatFrm* form = Window()) {
        form->CloseForm();
        Settled();
    }
    return done;
}

inline bool TClerk::TypeLine(const TPaper& paper, const TLine& line, bool linkOffered)
{
    // Must come before the first key, since a serial window may open while the line is typed.
    serials = &line;
    const TPaper* source = line.source ? papers.PaperOf(line.source) : nullptr;
    if (!Into("Kod", QString(kGoods[line.goods].code) + '\n'))
        return false;
    // A line with a source names its paper. One without, coming after a line that had one, must
    // delete the number that the form offers again, or it would be tied to that paper too.
    if (source) {
        // Indexed by TRole, so the order of Order, Waybill and Invoice counts, and a source can be
        // no other role.
        const char* const fields[] = {"SiparisNo", "IrsaliyeNo", "IadeFatNo"};
        if (!Into(fields[int(source->role)], source->number + '\t'))
            return false;
    } else if (linkOffered && !(Into("SiparisNo", "") && Window()->Key(VK_DELETE)))
        return false;
    // A transfer also needs the receiving warehouse: from 1 it is 2 within the branch and 3 in the
    // other one.
    if (!Into("DepoKod", QString("%1\t").arg(line.warehouse))
        || (paper.role == TRole::Transfer
            && !Into("GDKod", QString("%1\t").arg(papers.Receiver(paper, line.warehouse)))))
        return false;
    if (line.boxes && (!source || source->role == TRole::Invoice))  // orders and waybills bring their unit
        if (!Into("FarkliBirim", "") || !Window()->Key(VK_DOWN))
            return false;
    // The unit has to be chosen by now, or 2 boxes would be taken as 2 pieces. Free goods are
    // typed even as 0 where the source line has some, to replace what it brought along. Going back
    // to Kod ends the line, and the first field that fails stops the rest.
    return Into("Miktar", Quantity(line))
        && (!(line.free || (line.source && papers.LineOf(line.source)->free))
            || Into("Malfazlasi", Typed(kGoods[line.goods].Quantity(line.free))))
        && (line.own != TLine::Price || Into("Fiyat", Typed(QString::number(line.price))))
        && (line.own != TLine::Discount || Into("Iskonto1", QString("%1\t").arg(line.off))) && Into("Kod", "");
}

inline QString TClerk::Type(const TPaper& paper)
{
    const TPlace place(paper);
    TFields header{{"Tarih", DateOf(paper.day).toString("dd.MM.yyyy")}};
    if (paper.withVat)
        header["KDVDahil"] = " ";
    // A slip shows its return by its kind alone, through KindOf.
    if (paper.back && paper.role != TRole::Slip)
        header["Tipi"] = "İade";
    bool done = Begin(paper, header), linked = false;
    for (const TLine& line : paper.lines) {
        done = done && TypeLine(paper, line, linked);
        linked = line.source;
    }
    // Confirm stands first so that it runs, and closes the form, even when a line failed. The
    // other deeds keep this order too.
    return Told(Confirm(paper.discount) && done);
}

inline QString TClerk::Correct(const TPaper& paper, const TLine& line)
{
    const TPlace here(paper);
    // The number of shown lines with a smaller key is the place of this one, counted from 0.
    bool done = Begin(paper, {}) && Window()->KalemGetir(papers.Shown(paper, line.key), true);
    Settled();
    // A waybill shows what is still open: with 10 pieces, 4 of them billed, 6 is typed.
    done = done && Into("Miktar", Quantity(paper.role == TRole::Waybill ? papers.Rest(line) : line)) && Into("Kod", "");
    return Told(Confirm() && done);
}

inline QString TClerk::Add(const TPaper& paper, const TLine& line)
{
    const TPlace here(paper);
    // The new line is already the last of the paper, so the one before it, at size - 2, decides
    // whether a link is offered.
    const bool linked = paper.lines.size() > 1 && paper.lines[paper.lines.size() - 2].source,
               done = Begin(paper, {}) && TypeLine(paper, line, linked);
    return Told(Confirm() && done);
}

inline QString TClerk::Delete(const TPaper& paper, int place)
{
    const TPlace here(paper);
    bool done = Begin(paper, {}) && Window()->KalemGetir(place, false);
    if (done)
        Window()->Guard([place] { Window()->AskDeleteLine(place); });
    Settled();
    // The paper no longer has the line, so the form must now show as many as it does. This catches
    // a deletion that was declined.
    done = done && Window()->KalemSayisi() == papers.Shown(paper);
    return Told(Confirm() && done);
}

inline QString TClerk::ConfirmAgain(const TPaper& paper)
{
    const TPlace place(paper);
    // Compares with all lines, so it suits a waybill only while none of its lines is wholly taken.
    const bool opened = Begin(paper, {}) && Window()->KalemSayisi() == int(paper.lines.size());
    return Told(Confirm() && opened);
}

// ---- Without the form

inline QString TClerk::Cancel(const TPaper& paper)
{
    const TPlace place(paper);
    TSampleDocument document(KindOf(paper));
    // Iptal runs only on a loaded document; if either fails, the document's own errors make the
    // answer.
    const bool done = document.Load(qPrintable(Full(paper.number)))
        && document.fat.Iptal(nullptr, true, false, true, fiFromDorbex);
    return done ? QString() : "not cancelled: " + document.errors.HataMesajiGetir();
}

inline QString TClerk::Renumber(const TPaper& paper, const QString& number)
{
    const TPlace place(paper);
    TSampleDocument document(KindOf(paper));
    TKeyChange change{.number = Full(number)};
    // The paper must still have its old number here, for that is what Load looks for.
    const bool done = document.Load(qPrintable(Full(paper.number))) && ChangeDocumentKey(document.fat, change);
    return done ? QString() : "not renumbered: " + document.errors.HataMesajiGetir();
}

inline QString TClerk::Approve(const TPaper& transfer, bool arrives)
{
    // Approval is given where the goods arrive: for a transfer from branch 0 to the other one, in
    // branch 1.
    const BranchScope there(transfer.away ? 1 - transfer.branch : transfer.branch);
    const ProgramScope program(1, 46);
    const char* const account = transfer.away ? kParties[1 - transfer.party].code : "";
    SetTransferApproval({.local = !transfer.away, .number = Full(transfer.number), .account = account}, arrives);
    return {};
}

inline QString TClerk::TakeFrom(const TPaper& source, const TPaper& paper)
{
    const TPlace place(paper);
    // Asked for a line on the page, it answers paid and free amounts in the main unit: 150 pieces
    // of STK-005, 50 of them free, give 1 and 0.5. The first line with the same code decides, so
    // goods should stand only once in the paper. Goods it lacks get 0 and are left on the source.
    const auto pieces = [&](const TGnlKalem& line, double, double) {
        for (const TLine& part : paper.lines)
            if (line.STra_KOD == kGoods[part.goods].code)
                return std::pair(
                    (part.pieces - part.free) * kGoods[part.goods].piece, part.free * kGoods[part.goods].piece);
        return std::pair(0.0, 0.0);
    };
    const bool done = OnOrderPage(KindOf(source), KindOf(paper),
        {.sources = {Full(source.number)},
            .number = Full(paper.number),
            .typed = pieces,
            .day = DateOf(paper.day),
            .customer = kParties[paper.party].code});
    return done ? "" : "refused by the page";
}

inline QString TClerk::Bill(const TPaper& waybill, const TPaper& invoice)
{
    const TPlace place(waybill);
    TSampleDocument document(KindOf(waybill));
    TFaturaDocNumber next(&document.errors);
    TGnlFatNo number = Full(invoice.number);
    const QDateTime day = DateOf(invoice.day);
    // The goods come from the loaded waybill; of the invoice only number, day and kind are used,
    // not its lines.
    const bool done = document.Load(qPrintable(Full(waybill.number)))
        && document.fat.Irs_Fat(number, KindOf(invoice), &next, day, day, false, 0);
    return done ? QString() : "not billed: " + document.errors.HataMesajiGetir();
}
