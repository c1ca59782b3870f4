// What the record navigator and the form's menu do with the record that a form shows. A record without a key is not
// stored yet.
#pragma once
#include "module/ui/tools/tags.h"
#include "module/ui/links/form_link.h"
class TBasisKorForm;

void LogAc(TBasisKorForm& form);  // who changed it; without a record all changes of the program
void LogAc(TProgramNo program, const QStringList& key);
void ShowTagEditor(TBasisKorForm& form, TKorvanTagType type);
// to the record; nothing: it has no key, or no program opens it
std::optional<TKorFormLink> GenerateLink(const TBasisKorForm& form);
void CopyLink(const TBasisKorForm& form);  // the same as text, for mails and notes
void OpenLinkText(const QString& text);    // of CopyLink, or of a link file; tells when it is none
void ShowRecordLock(TBasisKorForm& form);

bool HasRecordTool(const char* mapping, TProgramNo program);  // the table lists the program; false without a database
