// The lines of a card, typed in cells with the keyboard alone: Enter goes on, an empty line waits behind the last one,
// F7 removes a line. They are read with their card and written in its transaction.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/form.h"
#include "suite/cards/card_def.h"
#include <QHash>
#include <QSet>
#include <optional>

void ShowPageOf(TControl* part);

class TCardLines : public TFrame {
public:
    using TKey = std::vector<QVariant>;  // the values of the card's key
    TCardLines(TComponent* owner, const char* name, const TCardLinesDef& def);
    void Read(const std::optional<TKey>& key);                   // none: of a new card
    void Write(const TKey& key);                                 // in the transaction of the card
    QString Condition(const TKey& key, bool all = false) const;  // of the stored ones; all: what no page shows too
    bool Changed() const { return changed || IsTyping(); }
    void Start();  // the user goes on in the empty line: what is typed never replaces one that is stored
    void RemoveLine();
    TNotifyEvent OnChanged, OnDone;  // OnDone: Enter in the empty line

    // For the rules of a card.
    int Count() const { return int(lines.size()) - 1; }  // without the empty one
    const QVariant& Value(int line, const char* column) const;
    void Complete(int line, const char* column, const QVariant& value);  // what follows from other fields
    [[noreturn]] void Refuse(int line, const char* column, const QString& why);
    void Check();

    // Of an import.
    const TCardLinesDef& Def() const { return def; }
    TField& FieldOf(const TCardField& field) { return Satirlar->FieldByName(field.column); }
    // Into the line with the same codes, else into a new one; a missing text leaves the field as it is.
    void Take(const std::vector<std::optional<QString>>& texts);

    // clang-format off
    Ctl<TKorCompGrid> Izgara{this, "Izgara", {.align = alClient}};
    // They lie over the cell that is typed into.
    Ctl<TKorEdit> Metin{this, "Metin", {.at = {0, 0, 90, 22}, .exit = ON(EditorExit), .change = ON(EditorChange)}};
    Ctl<TKorEdit> Sayi{this, "Sayi", {.at = {0, 0, 90, 22}, .max = 24, .nds = ndstTutar, .exit = ON(EditorExit),
        .change = ON(EditorChange)}};
    Ctl<TKorComboBox> Secim{this, "Secim", {.at = {0, 0, 90, 22}, .exit = ON(EditorExit), .change = ON(EditorChange)}};
    Ctl<TPanel> KodPnl{this, "KodPnl", {.at = {0, 0, 90, 22}, .exit = ON(EditorExit)}};
    Ctl<TRehberBtn> KodRehBtn{KodPnl, "KodRehBtn", {.at = {0, 0, 24, 22}, .align = alRight}};
    Ctl<TKorEdit> Kod{KodPnl, "Kod", {.align = alClient, .change = ON(EditorChange)}};
    // clang-format on
private:
    struct TLine {
        std::vector<QVariant> values;  // by field
        int stored = -1;               // its row as it was read
    };
    struct TColumn {
        size_t field;
        bool isName;  // of the code before it
    };

    // card_lines.cpp: the lines
    size_t FieldAt(const char* column) const;
    QString LinesAbove(const TKey& key) const;
    std::optional<QVariant> Typed(const TCardField& field, const QString& text);
    QString NotValid(const TCardField& field, const QString& text) const;
    QString Fault(const TCardField& field, QVariant& value, const TLine& line);
    QString GroupOf(const TCardField& field, const TLine& line);  // of its codes
    QVariant InitialOf(const TCardField& field);
    void Accept(size_t line, size_t field, const QVariant& value);
    void PutValue(TLine& line, size_t field, const QVariant& value);
    QString CodesOf(const TLine& line) const;  // that no other line has; empty: there are none
    QString MarksOf(const TLine& line) const;  // by which an import finds it
    void NeedUnused();                         // the stored line that goes
    QString StoredRows() const;
    void LearnNames(size_t field, const QStringList& codes);
    void Touch();

    // line_cells.cpp: their cells
    void SetUpGrid();
    void ShowLines();
    void ShowLine(size_t line);
    QString CellText(size_t line, const TColumn& column) const;
    const TCardField& FieldOfCell(int col) const { return def.fields[columns[size_t(col - 1)].field]; }
    TWinControl* EditorOf(const TCardField& field) const;
    QString TypedText(const TCardField& field) const;
    void FindEditor(TComponent*, int col, TWinControl*& editor);
    void GetCell(TComponent*, int col, int row, const QString& text);
    void SetCell(TComponent*, int col, int row, QString& text);
    void EditorExit(TComponent*);
    void EditorChange(TComponent*);
    bool IsTyping() const;  // in a cell, something new
    void GiveUpCell();
    void GridKeyDown(TComponent*, uint16_t& key, unsigned shift);
    void CellDone(int col, int row);
    int LineNamed(int line);  // the one that has its code already, if that alone tells lines apart
    bool begun = false;       // a line, with what was typed last

    const TCardLinesDef& def;
    Own<TXQuery> Satirlar{this, "Satirlar"};
    std::vector<TColumn> columns;         // of the grid, behind the number of the line
    std::vector<TLine> lines;             // the last one is empty
    std::vector<int> removed;             // stored rows
    TKey card{0};                         // the key that they were read by
    QString asRead;                       // all that the stored rows held
    QHash<QString, QString> names;        // of codes, by table and what a line holds
    QHash<QString, QString> codeOf;       // the codes of numbers that lines hold, likewise
    QMultiHash<QString, size_t> byMarks;  // for an import
    QSet<QString> known;
    QString given;  // what the editor of a cell began with
    bool changed = false, opening = false;
};
