/*
 * Collects messages while work goes on, then shows them in the view or hands them over as text.
 * Notes (htBilgi) stop nothing; the other types do. Handing messages over empties the list, so
 * each is delivered once.
 */
#include "module/invoice/document/error_list.h"
#include "module/data/dataset/xkorset.h"
#include <functional>

static bool Stops(const THataKayit& message) { return message.HataTip != THataTip::htBilgi; }

void THataForm::Ekle(bool Goster, uint16_t HataKod1, uint16_t HataKod2, THataTip HataTip, const QString& Aciklama)
{
    QString text = Aciklama.isEmpty() ? "(X)" : Aciklama;
    if (!Aciklama.isEmpty() && HataTip == THataTip::htBilgi && !text.endsWith('.'))
        text += '.';
    Liste.push_back({HataKod1, HataKod2, HataTip, text});
    // Kontrol handles the whole list, so earlier messages appear too, and a list of notes alone is
    // dropped unseen.
    if (Goster && view)
        Kontrol();
}

bool THataForm::EkleOK(bool OK, const QString& OKMes, const QString& NOKMes)
{
    Ekle(false, 0, 0, OK ? THataTip::htBilgi : THataTip::htIkaz, OK ? OKMes : NOKMes);
    return OK;
}

bool THataForm::EkleOK(bool OK, const TLastErr& error, const QString& OKMes, const QString& NOKMes)
{
    if (!OK && !error.ErrMes.isEmpty())
        Ekle(false, 0, 0, THataTip::htIkaz,
            error.ErrSQL.isEmpty() ? error.ErrMes.section('\n', 0, 1).trimmed()
                                   : "NATIVE: \r\n" + error.ErrMes + "\r\nSTATEMENT:\r\n" + error.ErrSQL);
    // With both texts empty, a second entry would only read "(X)".
    return OKMes.isEmpty() && NOKMes.isEmpty() ? OK : EkleOK(OK, OKMes, NOKMes);
}

bool THataForm::Kontrol()
{
    if (std::ranges::none_of(Liste, Stops)) {  // notes alone never reach the user
        Liste.clear();
        return false;
    }
    // Without a view the list stays, so that it can still be fetched as text.
    if (view) {
        view->ShowModal(Liste);
        Liste.clear();
    }
    return true;
}

void THataForm::DropNotes() { std::erase_if(Liste, std::not_fn(Stops)); }

QStringList THataForm::HatalariGetir(bool Tumu, THataTip HataTip)
{
    // Indexed by the number of the type, so the order must follow THataTip.
    static constexpr const char* kPrefix[] = {"(Info) ", "(Acik) ", "(Ikaz) "};
    QStringList lines;
    if (view)
        return lines;
    // The exchange empties the list, so messages of types not asked for are lost as well.
    for (const THataKayit& message : std::exchange(Liste, {}))
        if (Tumu || message.HataTip == HataTip)
            lines += kPrefix[int(message.HataTip)] + message.Aciklama;
    return lines;
}

QString THataForm::HataMesajiGetir()
{
    QString text;
    for (const THataKayit& message : std::exchange(Liste, {}))
        if (Stops(message))
            text += message.Aciklama + "\r\n";
    return text;
}
