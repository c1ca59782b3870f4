// Numbers of messages between windows. They overlap: each is read by its receiver, so each receiver has an enumeration
// of its own.
#pragma once

namespace ToForm {  // any form of the module
enum : unsigned {
    NextControl = 40,     // posted by edits
    FocusControl = 1028,  // after the running handler; w: the control
    Navigate = 1030,      // w: TNavAction; sent also when no dataset is bound
    WindowMenu = 1036,    // make or renew the items of the form's own menu
    Clipboard = 1117,     // w: 0 cut, 1 copy, 2 paste, 3 clear
    RunLater = 1480,      // the method kept by CallLater
    WhoAreYou = 2535,     // answers the form
    Ready = 3014
};  // shown, and everything about it is in place
}
namespace ToEntryForm {  // the invoice entry form
enum : unsigned {
    SavedWithCosts = 1105,  // to the form that opened it
    RefreshStatus = 1124,   // status, totals panel, tabs, states of the header
    SerialsOfLine = 1125,   // l: the line
    CustomerLookup = 1135,  // w: digit
    FromCompanion = 1524
};  // w: 10 delete the line, 20 refresh it; l: its index
}
namespace ToGrid {
enum : unsigned {
    Fetch = 1025,
    ReadOn = 1026,        // to itself: further rows
    ColumnRights = 1101,  // l: TColumnRights
    FieldFocused = 1102,  // l: the field, whose column comes into view
    BestFit = 3040
};  // w: 1 all rows
}
namespace ToNumberEdit {  // an edit to itself; w: 0 or 1 groups the digits again, 2 leaves the text
enum : unsigned { Regroup = 1124, RegroupBound = 1074 };
}
namespace ToBulkXml {
enum : unsigned { Progress = 1025, Saved = 1026 };
}
namespace ToWaitDialog {
enum : unsigned { ShowOrHide = 1029 };
}
namespace ToChequeForm {
enum : unsigned { RefreshSlips = 1125 };
}
namespace ToTransferForm {
enum : unsigned { AfterSave = 1074, RefreshAccounts = 1075 };
}
namespace ToPreQuery {
enum : unsigned { LoadSaved = 1084, DynamicDates = 3111 };
}
namespace ToPriceDifference {
enum : unsigned { TotalsOfSelection = 1525 };
}
namespace ToCargoForm {  // to itself: further documents
enum : unsigned { ReadOn = 1525 };
}
namespace ToReport {
enum : unsigned { RunEnded = 1175 };
}
namespace ToWorker {  // the hidden window of a background worker
enum : unsigned { Feedback = 1525, FeedbackAndWait, Progress, ProgressAndWait, RunMethod, Ended };
}
namespace ToDataModule {  // the hidden window of the module's data module
enum : unsigned {
    OpenDocument = 1029,    // w: kind of the document; l: TFormAcInfo
    CustomerLookup = 1032,  // w: the digit's character; l: the form that asks
    OpenForeignTrade = 1106,
    ProgramWindow = 1109,
    NavButton = 3009
};  // w: kind of the button
}

enum TNavAction { naFirst, naLast, naNext, naPrior, naInsert, naCancel, naPost, naDelete };
struct TColumnRights {
    int column;
    bool enabled, visible;
};  // from the customised design of a form
