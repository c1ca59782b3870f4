/*
 * Locks a slip, reads it, and works out the items that its postings are made from. TKilitliBordro
 * is built first, inside a transaction, since row locks end with it; TBordroIsi then takes its
 * items from the rows or from the list of parts and fetches customers, accounts and cash register.
 * Customer movements and ledger lines both read these items, so their amounts agree. TBordroIsi
 * refers to the slip, which has to live as long.
 */
#include "module/banking/engine/cheques/locked_slip.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/cheques/slip_master.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/own_texts.h"
#include "platform/base/errors.h"

// The slip's lock is sent first, then the rows are read under locks of their own, then the
// collections made for them; answers has the same order, and the first is not needed. Ordering by
// SC_NO fixes the row positions that items and own texts use. An empty slip raises a warning, so
// users of a built object can rely on a first row.
TKilitliBordro::TKilitliBordro(int module, const QString& slip) : mdl(module), BordroNo(slip)
{
    // Approvals and other programs change the rows without the slip's own lock.
    auto answers = Database().runMany(std::vector{BordroKilidi(mdl, BordroNo).toStdString(),
        Sql("Select * From TBL%1 Where %2 Order By SC_NO For Update", SqlPiece{CekSenetTabloAdi(mdl)},
            SqlPiece{Kosul()})
            .toStdString(),
        Sql("Select SOZKODU, Substring(ENTEGREFKEY From 19) As CARI_KOD From TAHSILAT Where TAHTIP = %1"  // after kind
            " And SOZKODU In (Select SC_NO From TBL%2 Where %3)",  // and number of the invoice
            SenetMi(mdl) ? 3 : 2, SqlPiece{CekSenetTabloAdi(mdl)}, SqlPiece{Kosul()})
            .toStdString()});
    Satirlar = CekSenetSatirlari(CachedRows(std::move(answers[1])));
    const CachedRows collected(std::move(answers[2]));
    for (int i = 0; i < collected.RowCount(); i++)
        TahsilEdilenler.push_back({collected.Text("SOZKODU", i), collected.Text("CARI_KOD", i)});
    if (Satirlar.empty())
        RaiseWarning(BordroNo + ": " + Msg(100, 459, "The slip has no cheques or notes"));
}

QString TKilitliBordro::Kosul() const
{
    return Sql("SUBE_KODU = %1 And SC_ALB_NO = %2", NeededSession().Branch(), BordroNo);
}

bool TKilitliBordro::IslendiMi() const
{
    // One row that has been entered is enough for the slip to count as such.
    return std::ranges::any_of(Satirlar, [](const TCekSenetSatiri& row) { return row.GIRIS_BORDRO == 'E'; });
}

QString TKilitliBordro::KendiMetni(uint8_t Tur, size_t Satir, const QString& Metin)
{
    if (!HasOwnTexts())
        return Metin;
    // Opened on the first call and kept for the later ones; a company without own texts does not
    // get this far. The order must match that of Satirlar, because Satir is a position in both.
    if (!bul.Active())
        bul.RecSQL(
            Sql("Select * From TBL%1 Where %2 Order By SC_NO", SqlPiece{CekSenetTabloAdi(mdl)}, SqlPiece{Kosul()}));
    bul.First();
    bul.MoveBy(int(Satir));
    return GetCariMuhAciklama(Tur, bul, Metin);
}

// ---- What is posted

static TQuestion<QHash<QString, TBordroCarisi>> SlipCustomers(const QStringList& codes)
{
    // The outer join keeps customers that have no row in CASABITEK. The handler has its own copy
    // of the codes, since it runs when the answer arrives, after this function has returned. A
    // code without a card raises a warning there, so the finished table has an entry for each code
    // asked for.
    return {Sql("Select C.CARI_KOD, C.CARI_ISIM, C.CARI_TIP, C.M_KOD, C.DOVIZ_TIPI, E.I_YEDEK1"
                " From CASABIT C Left Join CASABITEK E On E.CARI_KOD = C.CARI_KOD Where C.CARI_KOD In %1",
                codes),
        [codes](const CachedRows& cards) {
            QHash<QString, TBordroCarisi> customers;
            for (int i = 0; i < cards.RowCount(); i++)
                customers[cards.Text("CARI_KOD", i)] = {.Isim = cards.Text("CARI_ISIM", i).trimmed(),
                    .M_KOD = cards.Text("M_KOD", i),
                    .Tip = cards.Flag("CARI_TIP", 'D', i),
                    .DovizTipi = cards.Integer("DOVIZ_TIPI", i),
                    .YurtIciDovTip = cards.Integer("I_YEDEK1", i)};
            for (const QString& code : codes)
                if (!customers.contains(code))
                    RaiseWarning(code + ' ' + Msg(100, 460, "has no customer card"));
            return customers;
        }};
}

TBordroIsi::TBordroIsi(TKilitliBordro& slip, const TBordroParametreleri& params) : Bordro(slip), Params(params)
{
    const int decimals = GetNDSVal()[ndstTutar];
    if (Params.ParcalamaOK)
        for (const TParcalama& part : Params.ParcalamaList) {
            const TCekSenetSatiri& first = Bordro.Ilk();
            const auto own = [](const QString& text, const QString& otherwise) {
                return text.isEmpty() ? otherwise : text;
            };
            // A part always hangs on the first row, and an empty project or salesperson is taken
            // from there. Parca points into the list of parts, which must therefore stay unchanged
            // while the items are in use.
            Kalemler.push_back({.Satir = 0,
                .Parca = &part,
                .CariKod = part.CariKod,
                .ProjeKodu = own(part.Proje_Kodu, first.PROJE_KODU),
                .PlasiyerKodu = own(part.Plasiyer_Kodu, first.PLASIYER_KODU),
                .Tutar = part.Tutar,
                .DovTip = part.DovTip,
                .DovTut = part.DovTut});
        }
    else
        for (size_t i = 0; const TCekSenetSatiri& row : Bordro.Satirlar)
            Kalemler.push_back({.Satir = i++,
                .CariKod = row.SC_VERENK,
                .ProjeKodu = row.PROJE_KODU,
                .PlasiyerKodu = row.PLASIYER_KODU,
                .Tutar = RoundToDecimals(
                    row.Tutari(), decimals),  // the sums of accounts and ledger are those of their lines
                .DovTip = row.DOVTIP,
                .DovTut = row.DOVTUT});
    const bool projects = NeededSession().State().ProjeUygulamasiVar == 'E',
               salespeople = NeededSession().Company().PlasiyerVar == 'E';
    // The giver is asked for even if no part is his, since the slip's key, texts and accounts need
    // him. He is often among the items as well, so duplicates go before the query.
    QStringList codes{Bordro.VerenKod()};
    for (TBordroKalemi& item : Kalemler) {
        codes += item.CariKod;
        // Cleared here once, so that grouping by project falls into a single group where the
        // company does not use projects.
        if (!projects)
            item.ProjeKodu.clear();
        if (!salespeople)
            item.PlasiyerKodu.clear();
    }
    codes.removeDuplicates();
    // The three questions go out together; the order in the tie must be that of the questions.
    std::tie(Cariler, Hesaplar, Kasa) = AskTogether(
        SlipCustomers(codes), CariHesapKodlariQuestion(codes), DefaultCashRegisterQuestion());
}

QString TBordroIsi::Anahtar() const { return BordroAnahtari(Bordro.mdl, Bordro.BordroNo, Bordro.VerenKod()); }
