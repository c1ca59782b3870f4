// Windows and rules of the suite's neighbours: cards, movements, due dates of a customer's own. Where the neighbour is
// not installed the user is told which window is missing; the installation's own hooks stay silent, and the usual rule
// holds.
#pragma once
#include <QDateTime>
#include <QString>
class TComponent;
class TForm;

void ShowCariKart(const QString& customer);
void ShowCariKart2(const QString& customer);  // with his risk
void ShowCariHareket(const QString& customer);
void ShowRiskBilgi(const QString& customer);
void ShowStokKart(const QString& stock);
// with "price" the user may choose that of a movement; 0: he chose none
void ShowStokHareket(const QString& stock, const QString& customer = {}, double* price = nullptr);
void ShowSeriInfo(const QString& stock, const QString& serial);
void ShowYapilandirmaInfo(const QString& variant);
QString EsnekYapilandirmaRehberiAc();             // a variant code out of all; empty: none chosen
void ShowSmartGrid(TComponent& grid);             // its rows, to sum and group at will
void LoadChartFunction(class TStringGrid& grid);  // a chart of its rows
void ShowKarekodBarkodReader(TComponent& form);   // a window that reads codes into the form
// the card behind a code, whatever kind it is; empty: the text of the active control
bool OpenSabitKartForText(const QString& text);
QString ShowF2Rehber();                          // the general picker; empty: nothing chosen
QString ShowAltCodePicker(const QString& code);  // other codes of the same record
inline const QString OwnLibrary = "MiretDB.DLL";
QString OzelRehber(int digit);                           // Ctrl and a digit: lists of the installation's own
void ShowPrintList(int designKind, const QString& key);  // who printed a record, and when
bool OpenSmartCode(TForm& form);  // builds a code for its active control by the company's rules; false: not installed
QString SessionKeyText();         // "company\branch", as the suite's services name a session
bool IsUserSessionActive();       // the client library of the suite knows who was signed off elsewhere

QDateTime VadeBul(const QString& customer, int days, const QDateTime& date);  // due date of a sale
void VadePenceresiniGoster(bool show);  // may the installation's rule ask the user meanwhile
QDateTime BankaVadeBul(const QString& customer, int days, bool flag, const QDateTime& date);
QDateTime GenelVadeBul(const QString& customer, const QDateTime& date);  // by his calendar; none: by the company's
