/*
 * Works out what the electronic ledger records about the document behind one posting of a cheque
 * or note. EDefterBelgeBilgisi splits the posting's key into module and side, adds the settings,
 * and puts both with the row into a TPostedPaper, whose methods answer one field each.
 * BordroTekKalemMi supplies the TekKalem flag and so has to be asked beforehand. KodTipiBaglantisi
 * stands apart and maps the type of a code to a program and its control.
 */
#include "module/banking/rules/cheques/ledger_document.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/text_helpers.h"

static const TSpecialParam noteSlipIsDocument{
    "EDEFTER", "SENET_BORDRO_BILGISI_KULLANILSIN", 43708, "In the e-ledger the slip is the document of a note"},
    chequeSlipIsDocument{
        "EDEFTER", "CEK_BORDRO_BILGISI_KULLANILSIN", 43709, "In the e-ledger the slip is the document of a cheque"};

static bool SlipIsDocument(bool note) { return (note ? noteSlipIsDocument : chequeSlipIsDocument).IsOn(); }

bool BordroTekKalemMi(const QString& ModulNo, int Yon, const QString& BordroNo)
{
    const QString table = CekSenetTablosu(ModulNo);
    // Without a table or a known direction there is no query to build, so the answer is false.
    if (table.isEmpty() || (Yon != byAlindi && Yon != byVerildi))
        return false;
    TXQuery q;
    return q.RecSQL(Sql("Select Count(*) From %1 Where SUBE_KODU = %2 And %3 = %4", SqlPiece{table},
               NeededSession().Branch(), SqlPiece{Yon == byAlindi ? "SC_ALB_NO" : "SC_VERB_NO"}, BordroNo))
        && q.Fields(0).AsInteger() == 1;
}

// Date() reads both settings for cheques only, and the second one wins if both are on.
static const TSpecialParam paperDueDateCounts{
    "EDEFTER", "CEK_VADE_TARIHI_KULLANILSIN", 43710, "Cheques and notes stand in the e-ledger with their due dates."},
    paperDueDateIgnored{"EDEFTER", "CEK_VADE_TARIHI_KULLANILMASIN", 43711,
        "Cheques and notes never stand in the e-ledger with their due"};

namespace {
struct TPostedPaper {
    int module;
    int side;  // TBordroYonu, 0 for other movements
    bool each, slipCounts;
    // A reference, so a TPostedPaper must not outlive the row it was made from.
    const TCekSenetSatiri& row;

    QString Slip() const { return side == byAlindi ? row.SC_ALB_NO : side == byVerildi ? row.SC_VERB_NO : QString(); }
    // A paper that moves on is a payment while it is endorsed or at the bank.
    QString PaymentKind() const
    {
        const bool own = module == mdBorcCek || module == mdBorcSenet;
        if (!own && side != byAlindi && row.SC_YERI != 'C' && row.SC_YERI != 'T')
            return {};
        return SenetMi(module) ? "Senet" : "Çek";
    }
    QString Description() const
    {
        if (!each || slipCounts)
            return SenetMi(module) ? "Senet Bordrosu" : "Çek Bordrosu";
        // Reached when the paper was posted singly and its slip is not the document. The default
        // is module 7, as other modules never ask for a description.
        switch (module) {
        case mdBorcCek: return "B.Çek";
        case mdMusteriCek: return side == byAlindi ? "M.Çek" : "Ç.Ciro";
        case mdBorcSenet: return "B.Senet";
        default: return side == byAlindi ? "M.Senet" : "S.Ciro";
        }
    }
    QString Number() const
    {
        if (each && slipCounts)
            return Slip();
        // A paper posted singly goes by its series, cut to 25 characters, then by SC_NO, and
        // without an SC_NO by its slip.
        if (each)
            return row.SC_NO.isEmpty() ? Slip() : row.CEKSERI.isEmpty() ? row.SC_NO : row.CEKSERI.left(25);
        return side ? Slip() : row.CEKSERI.isEmpty() ? row.SC_NO : row.CEKSERI;
    }
    QDateTime Date() const
    {
        const bool due =
            SenetMi(module) ? slipCounts : (slipCounts || paperDueDateCounts.IsOn()) && !paperDueDateIgnored.IsOn();
        // A posting with side 0 takes the entry date, as a received one does.
        return due ? row.VADETRH : side == byVerildi ? row.SC_CIKTRH : row.SC_GIRTRH;
    }
};
}

TEDefterBelgeKayit EDefterBelgeBilgisi(const QString& Anahtar, bool TekTek, bool TekKalem, const TCekSenetSatiri& Satir)
{
    // "09A..." gives module 9 and side byAlindi; text that is no number gives 0, which is no known
    // kind.
    const int module = Anahtar.left(2).toInt();
    const QChar letter = Anahtar.size() > 2 ? Anahtar[2] : QChar();
    const bool known = !CekSenetTabloAdi(module).isEmpty();
    const TPostedPaper paper{.module = module,
        .side = letter == 'A' ? byAlindi
            : letter == 'V'   ? byVerildi
                              : 0,
        .each = TekTek,
        .slipCounts = known && SlipIsDocument(SenetMi(module)) && !TekKalem,
        .row = Satir};
    TEDefterBelgeKayit document;
    document.BelgeNo = paper.Number();
    document.BelgeTarihi = known ? paper.Date() : letter == 'V' ? Satir.SC_CIKTRH : Satir.SC_GIRTRH;
    document.KurTipi = GetDovizKurTipi(afAIrs);  // what is no invoice has one source of rates
    if (known) {
        document.BelgeAciklama = paper.Description();
        document.OdemeTuru = paper.PaymentKind();
    }
    return document;
}

std::optional<TKodTipiBaglantisi> KodTipiBaglantisi(QChar KodTipi)
{
    if (KodTipi == 'C')
        return TKodTipiBaglantisi{{5, 2}, "cari_kod"};
    if (KodTipi == 'M')
        return TKodTipiBaglantisi{{12, 2}, "hesap_kodu"};
    // Without BankaEntegre 'E' a bank code is treated like an unknown type.
    if (KodTipi == 'B' && NeededSession().Company().BankaEntegre == 'E')
        return TKodTipiBaglantisi{{37, 9}, "korheskodu"};
    return std::nullopt;
}
