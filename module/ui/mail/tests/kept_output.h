// For tests: mails, SMS and printed pages are kept here and do not go out.
#pragma once
#include "module/ui/designs/design_library.h"
#include "module/ui/mail/send.h"
#include "platform/system/files.h"
#include "platform/system/suite_libraries.h"

inline std::vector<TEPosta> mails;
inline QList<QByteArray> attachments;
inline QStringList messages, pages;

// The lists live as long as the program, so a test that counts output must empty them first.
inline void ForgetOutput() { mails.clear(), attachments.clear(), messages.clear(), pages.clear(); }

inline void KeepOutput()
{
    // The plus turns the lambda into a plain function pointer. It can capture nothing, which is
    // why the output is kept in global lists.
    RegisterExport(
        "EPosta", "EPostaGonder", +[](TBasisClass&, const TEPosta& mail) {
            mails.push_back(mail);
            // Files is read as one path, so a test mail should carry a single attachment. Its
            // content is kept, and the file may go afterwards.
            if (!mail.Files.isEmpty())
                attachments += ReadWholeFile(mail.Files);
            return true;
        });
    using Text = const QString&;
    RegisterExport(
        "Sms", "SendSMS", +[](TBasisClass&, bool, Text, Text text, Text, Text, Text) {
            messages += text;
            return true;
        });
    RegisterExport(
        kDesignLibrary, "DizaynBasim", +[](TBasisClass& session, int module, const TDesignData& data) {
            // The page comes from the library's stream export, which must be available when
            // something is printed.
            pages += GetModuleDLLProc<TDizaynBasimWithStream>(kDesignLibrary, "DizaynBasimWithStream")(
                session, module, data);
            return true;
        });
}
