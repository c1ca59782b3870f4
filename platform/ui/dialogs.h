// Dialogs of the system: files, folders, printers, fonts. They ask the prepared answers first, as every question does.
#pragma once
#include "platform/base/component.h"
#include "platform/base/value_types.h"
#include <QStringList>

class TCommonDialog : public TComponent {
public:
    using TComponent::TComponent;
    QString Title;
    TNotifyEvent OnShow, OnClose;
    virtual bool Execute();  // false: the user gave up
};

enum TOpenOption : uint8_t {
    ofAllowMultiSelect,
    ofFileMustExist,
    ofPathMustExist,
    ofOverwritePrompt,
    ofReadOnly,
    ofHideReadOnly,
    ofEnableSizing,
    ofPickFolders
};

class TFileDialog : public TCommonDialog {
public:
    using TCommonDialog::TCommonDialog;
    QString FileName;
    QStringList Files;  // all that were chosen
    QString Filter;     // "Excel (*.xls;*.xlsx)|*.xls;*.xlsx|All|*.*"
    int FilterIndex = 1;
    QString DefaultExt, InitialDir;
    TSetOf<TOpenOption> Options;
    struct TFilter {
        QString name;
        QStringList patterns;
    };
    std::vector<TFilter> Filters() const;
    bool Execute() override;
};
class TOpenDialog : public TFileDialog {  // refuses a file whose type the filter does not list
public:
    using TFileDialog::TFileDialog;
    bool Execute() override;
    bool Admits(const QString& file) const;
};
class TSaveDialog : public TFileDialog {
public:
    using TFileDialog::TFileDialog;
};  // adds the default extension
class TFileOpenDialog : public TFileDialog {
public:
    using TFileDialog::TFileDialog;
};  // with ofPickFolders: a folder

class TPrinterSetupDialog : public TCommonDialog {
public:
    using TCommonDialog::TCommonDialog;
    QString Printer;
};
class TPrintDialog : public TPrinterSetupDialog {
public:
    using TPrinterSetupDialog::TPrinterSetupDialog;
    int Copies = 1, FromPage = 0, ToPage = 0;  // 0: all pages
    QString FileName;                          // a PDF in place of paper; empty: a printer was chosen
};
// in millimetres
class TPageSetupDialog : public TCommonDialog {
public:
    using TCommonDialog::TCommonDialog;
    bool Landscape = false;
    int Margin = 10;
};
class TFontDialog : public TCommonDialog {
public:
    using TCommonDialog::TCommonDialog;
    QString FontName;
    int FontSize = 10;
    bool Bold = false, Italic = false, Underline = false, StrikeOut = false;
};
