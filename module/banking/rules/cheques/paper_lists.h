// Cheques and notes as mails and messages show them: a table, a line, and the names in them.
#pragma once
#include "module/ui/mail/html_page.h"
class TDataSet;
class TXQuery;

// The rows from the current one to the end. EkTutar is added to the total. Duzen, the layout:
//     1, 3   notes and cheques of a slip received, under who gave them and the slip
//     5, 6   own notes and cheques; 2, 4 given slips; 0 other rows
//     7      the table alone, for a cancelled slip
//     8-11   a list of several slips, with givers, receivers and salespersons; 12 without its total
void CekSenetHtmlTablosu(THTML& Sayfa, TDataSet& Satirlar, int Duzen, double EkTutar = 0);

// What all rows are worth together and when they fall due on average, in one sentence for an SMS.
QString OrtalamaVadeMetni(TXQuery& Satirlar, const QString& Baslik);

// Names for codes. An unknown code leaves the text as it is.
bool CariIsim(const QString& CariKod, QString& Isim);
bool PlasiyerAciklama(const QString& PlasiyerKodu, QString& Aciklama);
QString BankaHesapAciklama(const QString& HesapKodu);
QString CekSenetYeriMetni(QChar Yer);  // where it is, as SC_YERI tells
