// A way to a record in another program: which program, and what goes into which control of its form. Links travel as
// JSON, between programs and in files that messages to other users carry.
#pragma once
#include "platform/ui/control.h"
#include <QJsonDocument>

struct TKorFormLinkControl {
    QString CtrlName, CtrlValue;      // "Frame1.Numara" names a control of a frame
    QString CtrlPropName{};           // property that takes the value; empty: its text
    TRef<TWinControl> RefCtrlName{};  // field whose text the link of a label takes before it opens; never in JSON
};

struct TKorFormLink {
    int ModulNo = -1, ProgramNo = -1;  // -1: no target; such a link only carries values
    QString Description, RaporHint;
    std::vector<TKorFormLinkControl> Controls;
    std::function<void(TKorFormLink&)> OnLinkBeforeExecute;  // may change the link, or empty it so that nothing opens
    std::function<void(const TKorFormLink&)> SelfExecute;    // in place of opening the program

    bool EmptyLink() const { return ModulNo == -1 || ProgramNo == -1; }
    bool isInitialLink() const;       // no target or no values yet
    bool isValid() const;             // no target, or a target and the first value
    QString HashID() const;           // the same for equal targets and values
    QString ToString() const;         // "NAME=value" lines
    void InitRaporHint(bool detail);  // names program and values, or only says that there is a link

    QString ToJsonFull() const;  // the link itself, as files and deep links hold it
    QString ToJson() const;      // its values alone, for the program that it opens
    static std::optional<TKorFormLink> Deserilize(const QString& json);  // nothing: the text is no link
    QString Savetofile() const;  // path of a new .korvanLnk file; empty when it could not be written
    static std::optional<TKorFormLink> ReadFile(const QString& file);

    void LinkExecute() const;  // opens the program; tells the user when that is not possible
};
