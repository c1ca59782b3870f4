// Two fields behind one label, from and to, as members of a form. They are named NAME__1 and NAME__2.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"

struct TRangeDef {
    int label = 0;
    const char* text = nullptr;
    short max = 15;
    const TPickerDef* lookup = nullptr;
    bool checked = false;  // a code that the picker does not list keeps the focus
    bool copied = false;   // leaving the first field fills an empty second one
    bool padded = false;   // a document number: filled up to 15 characters with zeros
    TNDSType nds = ndstNone;
};

// The end of a range follows its beginning, until somebody types another one. The copy is remembered for the next time.
void FollowBegin(const QString& begin, TTextControl& end, QString& copy);

// Where each new beginning makes the range that one code, whatever its end was. Who only passes it keeps the end.
class TRangeBegin {
public:
    void Hold(const QString& begin) { left = begin.trimmed(); }  // which was read, not typed
    // A cleared beginning clears an end that was its copy, or any end.
    void Leave(const QString& begin, TTextControl& end, bool clears = false);

private:
    QString left;
};

class TRangeEdit : public TKorEdit {
public:
    using TKorEdit::TKorEdit;
    void DoExit() override;
    QString Code() const;  // trimmed, and whole where it is a document number
    TRangeDef Def;
    TRef<TRangeEdit> Upper;  // of the first field
    TRef<TRehberBtn> Picker;

private:
    bool Lists(const QString& number) const;
    QString copy;  // what the second field got of this one
};

// One that a form places and joins to the other itself. It holds a document's number.
class TNumberRangeEdit : public TRangeEdit {
public:
    using TRangeEdit::TRangeEdit;
    void Declare(const TDef& def) override;
    void JoinWith(TNumberRangeEdit& end);  // which takes this one's number when it is empty
};

class TCodeRangeFields {
public:
    TCodeRangeFields(TWinControl* parent, const char* name, const TRangeDef& def);
    TTextBounds Codes() const { return {From->Code(), To->Code()}; }
    TNumberBounds Numbers() const;                    // raises for a text that is no number
    void Restrict(const TTableCondition& condition);  // what the pickers list
    void SetVisible(bool on);
    void SetEnabled(bool on);
    void LinkLabel(int module, int program, const char* control);  // opens that program on the first code

private:
    const std::string names[4];  // of the fields and their buttons

public:
    Ctl<TRangeEdit> From, To;
};

class TDateRangeFields {
public:
    TDateRangeFields(TWinControl* parent, const char* name, int label);
    TDateBounds Dates() const { return {From->Date(), To->Date()}; }
    void SetDates(const TDateBounds& dates);
    void SetYearOf(const QDateTime& day);

private:
    const std::string names[2];

public:
    Ctl<TKorMaskEdit> From, To;
};

TKorLabel* LabelOf(const TControl& field);  // null without one
// With its label and, where it is named, its picker button.
void ShowField(TControl& field, bool on, const char* button = nullptr);
